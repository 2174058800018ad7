/*
 * Checks the rune tree on a running game: what a level is worth, which runes open, and what a
 * reset gives back. Potions are spent by setting a buy flag on a rune's entity and letting frames
 * pass, and the effect is read from the stat tree. Rune levels live in the savegame, so some tests
 * write them there directly and restart to have them loaded.
 */
#include "app/feature_names.h"
#include "config/rune_config.h"
#include "currency/currencies.h"
#include "stats/stat_tree.h"
#include "support/running_game.h"
#include "unlocks/unlocks.h"

namespace {

class RunesTest : public RunningGame {
protected:
    // Indexes of runes in the tree, used both to find entities and as keys in the savegame.
    static constexpr int32_t kRoot = 0, kCriticalChance = 1, kTimelineSkip = 18;

    GameEntity& Rune(int32_t index) { return *game().GetEntityWithRuneIdx(index); }
    RunesSavegame& saved() { return game().gameSavegame()->RunesSavegame; }
    double potions() { return GetCurrencyAmountOwned(game(), CurrencyType::RunePotions); }
    // Each round waits a frame, asks once and gives the purchase time to happen. More rounds than
    // there are levels do no harm, which the tests use to check that nothing is overspent.
    void Buy(GameEntity& product, int times = 1)
    {
        while (times-- > 0) {
            Step();
            product.isTryBuy(true);
            Run(0.05f);
        }
    }
};

TEST_F(RunesTest, InfiniteRunesGrowWithoutATable)
{
    const RuneDataSheetConfig values;
    EXPECT_EQ(values.MaxLevel(RuneType::InfiniteStrongholdHealth), 1000);
    EXPECT_EQ(values.MaxLevel(RuneType::NoBattleReset), 1);
    // The value starts at 1.25 and grows by 0.025 a level: level 3 gives 1.25 + 2 × 0.025 = 1.3,
    // and level 1000 gives 1.25 + 999 × 0.025 = 26.225.
    for (const auto& [level, value] : {std::pair(1, 1.25f), {3, 1.3f}, {1000, 26.225f}})
        EXPECT_FLOAT_EQ(values.GetRuneValue(RuneType::InfiniteUnitDamageMultiplier, level), value);
}

TEST_F(RunesTest, ACompleteRuneOpensTheNextAndTakesNoMorePotions)
{
    Do("currency RunePotions 20");
    const int32_t last = Rune(kRoot).maxLevel();
    // One level short of complete, so the next rune must still be locked.
    Buy(Rune(kRoot), last - 1);
    EXPECT_TRUE(Rune(kTimelineSkip).isLocked());
    // Only the first of these three completes the rune. The other two must cost nothing.
    Buy(Rune(kRoot), 3);
    EXPECT_FALSE(Rune(kTimelineSkip).isLocked());
    Buy(Rune(kTimelineSkip));
    Buy(Rune(kCriticalChance));

    Restart();
    Buy(Rune(kRoot));
    const RuneDataSheetConfig& values = game().runeConfig()->RuneDataSheetConfig;
    // One potion for each level of the root and one for each of the two runes above. The attempt
    // after the restart takes none.
    EXPECT_EQ(potions(), 20 - last - 2);
    EXPECT_NEAR(GetTotalMultiplier(game(), {StatType::UnitDamageMultiplier}),
                values.GetRuneValue(RuneType::UnitDamageMultiplier, last), 1e-6);
    EXPECT_NEAR(GetStatChance(game(), {StatType::CriticalChance}), values.GetRuneValue(RuneType::CriticalChance, 1),
                1e-6);
}

TEST_F(RunesTest, OneCompleteRuneBelowIsEnough)
{
    constexpr int32_t kOverCriticalChance = 4; // and over another rune, which stays at level 0
    Do(host::Format("rune {0} {1}", kCriticalChance, Rune(kCriticalChance).maxLevel()));
    Step();
    EXPECT_FALSE(Rune(kOverCriticalChance).isLocked());
}

TEST_F(RunesTest, TreeStaysAtTheBottomInALowerWindow)
{
    engine().SetScreenSize(1080, 2400);
    Do("open RuneCollectionUiView");
    Run(0.5f);
    // Measured from the tree's own edge, so that a move of the whole view in the lower window
    // doesn't count.
    const auto roots = [&] { return Object("Tree/Content").worldRect().y - Object("Tree").worldRect().y; };
    const float before = roots();
    engine().SetScreenSize(1080, 1920);
    Run(0.5f);
    EXPECT_NEAR(roots(), before, 1);
}

TEST_F(RunesTest, AResetRefundsEveryLevelButNotTheRecords)
{
    Do("currency RunePotions 6");
    // Exactly the price, so the gems must be at 0 after the reset.
    Do(host::Format("currency Gems {0}", game().runeConfig()->RuneDataSheetConfig.RunesResetGemPrice));
    // Five levels here and one of the next rune use up the six potions that the reset has to
    // return.
    Buy(Rune(kRoot), 5);
    Buy(Rune(kTimelineSkip));
    ASSERT_TRUE(IsRuneApplied(game(), RuneType::TimelineSkip));
    // Taken before the reset, to be compared with the record that outlives it.
    const double damage = GetTotalMultiplier(game(), {StatType::UnitDamageMultiplier});

    // Looks the entity up on each use, because the game is loaded again in between. The return
    // type is spelled out, as a plain auto would return a copy.
    const auto reset = [this]() -> GameEntity& { return *game().GetEntityWithFeature(Features::RuneReset); };
    EXPECT_TRUE(reset().isActive());
    reset().isTryBuy(true);
    contexts().app.isSavegameWrite(true);
    Step();
    Kill(); // the refund's frame may be the last one that is written
    EXPECT_EQ(potions(), 6);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), 0);
    EXPECT_FALSE(reset().isActive());
    EXPECT_TRUE(Rune(kCriticalChance).isLocked());
    EXPECT_TRUE(Rune(kRoot).hasPrice());
    EXPECT_FALSE(IsRuneApplied(game(), RuneType::TimelineSkip));
    EXPECT_EQ(GetTotalMultiplier(game(), {StatType::UnitDamageMultiplier}), 1);
    // What was once reached stays on record, though the rune itself no longer applies.
    EXPECT_TRUE(saved().TimelineSkipUsed);
    EXPECT_DOUBLE_EQ(saved().MaxUnitDamage, damage);
}

TEST_F(RunesTest, ALevelBeyondTheTableRefundsTheWholeTree)
{
    // Level 9 is beyond the root's table, so the valid rune is reset as well: 9 + 2 = 11 potions.
    // The 4 levels of the unknown index 777 aren't refunded.
    saved().RuneSavegames = {{kRoot, 9}, {kCriticalChance, 2}, {777, 4}};
    Restart();
    EXPECT_EQ(potions(), 11);
    EXPECT_EQ(Rune(kCriticalChance).level(), 0);
    // A second load must not pay the refund again.
    Restart();
    EXPECT_EQ(potions(), 11);
}

TEST_F(RunesTest, BadgeShowsPotionsThatWereNotSeenYet)
{
    Do("timeline 7");
    Run(0.5f);
    // Visits the runes and leaves again, because the badge is checked from outside the tab.
    const auto look = [this] {
        OpenCardTab(contexts().ui, CardTabType::Runes);
        Run(0.1f);
        OpenMainScreen(contexts().ui, MainScreenType::Home);
        Run(0.1f);
    };
    const GameEntity& runes = *game().GetEntityWithFeature(Features::Runes);
    // The second round shows that the badge comes back after it has been cleared once.
    for (const char* gift : {"currency RunePotions 1", "currency RunePotions 2"}) {
        look();
        EXPECT_FALSE(runes.isNotification());
        Do(gift);
        Run(0.1f);
        EXPECT_TRUE(runes.isNotification());
    }
}

} // namespace
