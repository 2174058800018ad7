/*
 * Checks how the levels, prices, badges and saved records of upgrades follow from buying them. The
 * Upgrades fixture wires a few systems to a fresh savegame; its tests set flags or levels on the
 * entities, call Run(0) to let the systems answer, then read back entities, stat values and
 * records. The UpgradesPanel tests use commands and taps in a running game instead, which brings
 * in the texts, the locks and a restart.
 */
#include "progression/upgrades/upgrades.h"

#include "ages/unit_picture.h"
#include "app/barriers.h"
#include "app/feature_names.h"
#include "ecs/systems.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "support/app_test.h"
#include "support/running_game.h"
#include "ui/destroy.h"

namespace {

class Upgrades : public AppTest {
protected:
    Upgrades()
    {
        // Must come before the systems are added, as the barrier is fetched from the context and
        // put among them below. The members declared at the end of the class are already
        // initialized when this body runs.
        contexts.app.SetAfterGameBarrier(std::make_shared<Barrier>());
        game.SetGameSavegame(savegame);
        game.SetCurrentTimeLine(0);
        game.SetCurrentAge(1);
        game.SetGameMode(GameMode::Normal);
        systems.Add<UpgradesFeature>(contexts);
        systems.Add<StatTreeFeature>(contexts);
        systems.Add<StatsCalculateFeature>(contexts);
        // The order counts: the barrier runs after the upgrades and stats have been worked out,
        // and before cleanup and destruction.
        systems.Add(contexts.app.afterGameBarrier());
        systems.Add<GameCleanupSystems>(contexts);
        systems.Add<DestroyFeature>(contexts);
        systems.Initialize();
        // The age is 1 already, but putting it in again after Initialize makes it count as a new
        // age, so each test starts with fresh upgrades.
        game.ReplaceCurrentAge(1);
        Run(0);
    }
    GameEntity& Upgrade(StatType stat) { return *game.GetEntityWithUpgradeStat(stat); }
    // Refers to the savegame itself. Food production comes first and stronghold health second,
    // which the tests rely on when they index it.
    std::vector<StatUpgradeSavegame>& records() { return savegame->AgesSavegame.CurrentAge.UpgradeSavegame.Upgrades; }
    /// What the badge of the panel depends on.
    std::pair<bool, bool> panel()
    {
        const GameEntity& feature = *game.GetEntityWithFeature(Features::Upgrade);
        return {feature.isAffordable(), feature.isDiscovered()};
    }

    GameContext& game = contexts.game;
    const std::shared_ptr<VanguardsSavegame> savegame = std::make_shared<VanguardsSavegame>();
};

TEST_F(Upgrades, HaveTheirBasePricesInANewAge)
{
    ASSERT_EQ(records().size(), 2u);
    EXPECT_EQ(records()[0].Type, StatType::FoodProduction);
    EXPECT_EQ(records()[1].Type, StatType::StrongholdHealth);
    EXPECT_NEAR(Upgrade(StatType::FoodProduction).price(), 10, 1e-9);
    EXPECT_NEAR(Upgrade(StatType::StrongholdHealth).price(), 320, 1e-9);
    EXPECT_NEAR(GetStatValue(game, {StatType::StrongholdHealth}), 6, 1e-9);
    EXPECT_NEAR(GetStatValue(game, {StatType::FoodProduction}), 0.18, 1e-9);
}

TEST_F(Upgrades, AreBoughtLevelByLevel)
{
    // The level is put at 4 by hand and the claim adds one, giving 5.
    Upgrade(StatType::FoodProduction).ReplaceLevel(4);
    Run(0);
    Upgrade(StatType::FoodProduction).isClaim(true);
    Run(0);
    const GameEntity& food = Upgrade(StatType::FoodProduction);
    EXPECT_EQ(food.level(), 5);
    EXPECT_DOUBLE_EQ(food.price(), GetUpgradePrice(game, StatType::FoodProduction, 5));
    // Each level adds 0.02 to the base of 0.18, so level 5 gives 0.18 + 5 * 0.02 = 0.28.
    EXPECT_NEAR(GetStatValue(game, {StatType::FoodProduction}), 0.28, 1e-9);
    Run(0);
    EXPECT_EQ(records()[0].Level, 5);

    // The mode doesn't change, but replacing it has the upgrades made again. A group of 2
    // afterwards shows that the old entities didn't stay beside the new ones.
    game.ReplaceGameMode(GameMode::Normal);
    Run(0);
    EXPECT_EQ(Upgrade(StatType::FoodProduction).level(), 5) << "made again from the savegame";
    EXPECT_EQ(game.GetGroup(GameMatcher::UpgradeStat()).size(), 2);
}

TEST_F(Upgrades, NotifyOnceWhenAnotherIsAffordable)
{
    using Panel = std::pair<bool, bool>;
    // The pair is affordable, then discovered: at first nothing can be bought, so nothing is new
    // either.
    EXPECT_EQ(panel(), Panel(false, true));
    GameEntity &food = Upgrade(StatType::FoodProduction), &health = Upgrade(StatType::StrongholdHealth);
    health.isAffordable(true);
    Run(0);
    EXPECT_EQ(panel(), Panel(true, false));
    Run(0);

    // A stand-alone entity plays the open page. Opening it marks as discovered what can be bought
    // at that moment, which is health but not food.
    UiEntity& page = contexts.ui.CreateEntity();
    page.AddPrefabId("UpgradesUiView");
    page.isUniqueView(true);
    page.isOpen(true);
    Run(0);
    EXPECT_TRUE(health.isDiscovered());
    EXPECT_FALSE(food.isDiscovered());
    EXPECT_EQ(panel(), Panel(true, true));
    EXPECT_TRUE(game.GetEntityWithFeature(Features::Upgrade)->isVisible());

    // With the page still open, a second affordable upgrade makes the panel new again, and health
    // loses its mark too.
    food.isAffordable(true);
    Run(0);
    Run(0);
    EXPECT_EQ(panel(), Panel(true, false));
    EXPECT_FALSE(health.isDiscovered()) << "all count as new again";
    page.isOpen(false);
    Run(0);
    EXPECT_FALSE(game.GetEntityWithFeature(Features::Upgrade)->isVisible());
}

using UpgradesPanel = RunningGame;

TEST_F(UpgradesPanel, SellsUpgradesThatSurviveARestart)
{
    const auto open = [&] {
        Do("upgrades");
        Run(0.5f);
    };
    const auto buy = [&](const char* name) {
        Tap(std::string(name) + "/PriceButton");
        Run(0.1f);
    };
    Run(1);
    Do("currency Coins 5000");
    open();
    buy("FoodProduction");
    buy("FoodProduction");
    // Two purchases from level 0: 0.18 + 2 * 0.02 = 0.22.
    EXPECT_EQ(TextOf("FoodProduction/ValueText"), "0.22/s");
    // Buys the next unit, whose lock is checked after the restart together with that of the one
    // behind it.
    buy("LockedFrame");
    Restart();
    open();
    EXPECT_EQ(TextOf("FoodProduction/LevelText"), "Level 2");
    EXPECT_FALSE(game().GetEntityWithUnitProxy(1)->isLocked());
    EXPECT_TRUE(game().GetEntityWithUnitProxy(2)->isLocked());
}

TEST_F(UpgradesPanel, TapWhereFoodWasDoesntEvolve)
{
    Run(1);
    Do("timeline 1");
    Do("currency Coins 5000");
    Do("upgrades");
    Run(0.5f);
    // The place is remembered in screen coordinates, because the button is no longer shown when it
    // is touched.
    const host::Rect food = RectOnScreen(Object("FoodProduction/PriceButton"));
    TapAndWait("BottomUiView/Home");
    TapAndWait("BottomUiView/UpgradeTab");
    ASSERT_TRUE(IsVisible("EvolveUiView")) << "since the next age can be paid";
    // A quarter of the width left of the centre is still inside the old button. The age must stay
    // 0 although evolving could be paid.
    Touch(food.center() - host::Vec2{food.w / 4, 0}, 1, {});
    Run(0.1f);
    EXPECT_EQ(game().currentAge(), 0);
}

TEST_F(UpgradesPanel, OpensAComparisonThatHidesLockedUnits)
{
    Run(1);
    Do("upgrades");
    Run(0.5f);
    TapAndWait("StatsButton");
    // White leaves the picture in its own colours, while black turns a locked unit into a
    // silhouette.
    EXPECT_EQ(Object("Units/Fighter").find<UnitPicture>()->color, host::kWhite);
    EXPECT_EQ(Object("Units/Heavy").find<UnitPicture>()->color, host::Color::Hex(0x000000));
}

} // namespace
