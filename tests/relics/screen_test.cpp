#include "gacha/slots.h"
#include "host/world/puppet.h"
#include "relics/relics/relic_screen.h"
#include "relics/relics/relics.h"
#include "support/running_game.h"
#include "ui/unique_views.h"

namespace {

using RelicScreen = RunningGame;

TEST_F(RelicScreen, TabOpenedAsTheScreenClosesLeavesNoViews)
{
    Do("timeline 2");
    Run(1);
    OpenRelicTab(ui(), RelicTabType(0));
    Run(0.5f);
    OpenRelicTab(ui(), RelicTabType::Crafting);
    GetUniqueView(ui(), "RelicCollectionUiView")->isOpen(false);
    Run(0.5f);
    EXPECT_TRUE(ui().GetGroup(UiMatcher::GachaUi()).isEmpty());
}

/// Three quick taps do this. The view of the empty slot asked for a slot that was no longer selected.
TEST_F(RelicScreen, ARelicCanBeTakenOffWhileTheScreenFadesOut)
{
    Do("timeline 2");
    Do("relic hasty_sandal 1");
    GameEntity& relic = *GetRelicEntity(game(), "hasty_sandal");
    ToggleEquip(relic);
    OpenRelicTab(ui(), RelicTabType(relic.unitIdx()));
    Run(0.5f);
    GetUniqueView(ui(), "RelicCollectionUiView")->isOpen(false);
    Step();
    ToggleEquip(relic);
    Run(0.5f);
    EXPECT_FALSE(relic.isEquipped());
}

/// Two fingers do this within a frame: one opens the relic, the other another unit's tab.
TEST_F(RelicScreen, ARelicGoesToItsOwnUnitWhateverTabIsOpen)
{
    Do("timeline 2");
    Do("relic rude_lamp 1");
    GameEntity& relic = *GetRelicEntity(game(), "rude_lamp");
    OpenRelicTab(ui(), RelicTabType(2));
    ToggleEquip(relic);
    EXPECT_EQ(relic.slotId(), 1);
}

TEST_F(RelicScreen, TheTutorialHandDoesntCoverTheUnitsStats)
{
    constexpr int kFramesOfABounce = 42;
    Do("timeline 2");
    Do("upgrades");
    Run(0.5f);
    ASSERT_TRUE(IsVisible("RelicButton/TutorialArrow"));
    for (int frame = 0; frame < kFramesOfABounce; ++frame, Step())
        for (const char* stat : {"UnitUnlockView/Damage", "UnitUnlockView/Health"})
            ASSERT_FALSE(Object("TutorialArrow/Arrow").worldRect().Overlaps(Object(stat).worldRect())) << stat;
}

/// It may come from a chest, before the tutorial has led to the workshop.
TEST_F(RelicScreen, TheTutorialDoesntTakeOffARelicThatIsWorn)
{
    Do("timeline 2");
    Do("relic elder_star 1");
    GameEntity& worn = *GetRelicEntity(game(), "elder_star");
    ToggleEquip(worn);
    Do("currency RelicShards 5000");
    OpenRelicTab(ui(), RelicTabType::Crafting);
    Run(1);
    TapAndWait("RelicsInfoUiView/CloseButton");
    TapAndWait("Package10/PriceButton");
    const std::vector<GameEntity*> relics = game().GetGroup(GameMatcher::Relic()).entities();
    const auto suggested = std::ranges::find_if(relics, [](const GameEntity* relic) { return relic->isTutorial(); });
    ASSERT_NE(suggested, relics.end());
    EXPECT_NE((*suggested)->unitIdx(), worn.unitIdx()) << (*suggested)->relicId() << " would take its place";

    const std::string relicId = (*suggested)->relicId();
    Restart();
    EXPECT_TRUE(GetRelicEntity(game(), relicId)->isTutorial()) << "nothing has been put on since";
    ToggleEquip(*GetRelicEntity(game(), relicId));
    Run(0.1f);
    EXPECT_FALSE(GetRelicEntity(game(), relicId)->isTutorial());
}

TEST_F(RelicScreen, TheHelpShowsAFighterOfThePresentAge)
{
    Do("timeline 1");
    Run(0.5f);
    OpenUniqueView(ui(), "RelicsInfoUiView");
    Step();
    EXPECT_EQ(Object("RelicsInfoUiView/Wearer").get<host::Puppet>()->unit().id, "frost-0");
}

/// A unit's own card has no place for a badge before the unit is bought.
TEST_F(RelicScreen, RelicForALockedUnitIsMarkedOnAnotherCard)
{
    Do("timeline 2");
    Run(1);
    Do("currency RelicShards 0"); // or they would show a badge themselves
    Do("relic bossy_knocker 1");
    const int32_t unit = GetRelicEntity(game(), "bossy_knocker")->unitIdx();
    ASSERT_TRUE(game().GetEntityWithUnitProxy(unit)->isLocked());
    Do("upgrades");
    Run(0.5f);
    EXPECT_TRUE(IsVisible("RelicButton/RelicBadge"));
}

} // namespace
