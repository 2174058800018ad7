// The help for players who keep losing.

#include "config/world_config.h"
#include "host/device.h"
#include "host/world/figure.h"
#include "support/progress_test.h"
#include "ui/unique_views.h"

namespace {

class HelpTest : public ProgressTest {
protected:
    // The defaults describe a hopeless battle, lost but with a kill, so Fight({}) is one and a
    // case names only what differs.
    struct Battle {
        bool isWon = false;
        bool hasKilled = true;
        bool isStory = false;
    };
    /// Fights, and returns to the home screen.
    void Fight(const Battle& battle)
    {
        // Raises and lowers the flags of a battle instead of playing it. The Step in between lets
        // the systems see the battle begin before its outcome is known.
        game().isBattleSession(true);
        GameEntity& session = *game().battleSessionEntity();
        battle.isStory ? session.isEventStoryBattle(true) : session.isMainGameBattle(true);
        game().isActiveBattle(true);
        Step();
        if (battle.hasKilled) {
            GameEntity& enemy = game().CreateEntity();
            enemy.isEnemy(true);
            enemy.isDead(true);
        }
        // A victory has no flag of its own here: it is a battle that ends without isBattleLost.
        if (!battle.isWon) game().isBattleLost(true);
        Step();
        game().isActiveBattle(false);
        game().isBattleLost(false);
        game().isBattleSession(false);
        contexts().ui.ReplaceMainScreenType(MainScreenType::Home);
        Run(0.05f);
    }
    // Also closes the view, so the next call reports only a popup opened since.
    bool WasHelped(const char* view = "StuckMainUiView")
    {
        const bool isShown = IsOpen(view);
        TryDestroyUniqueView(contexts().ui, view);
        return isShown;
    }
};

TEST_F(HelpTest, ComesAfterTwoHopelessBattlesInARow)
{
    const struct {
        const char* what;
        Battle second;
        bool isHelped;
    } cases[] = {{"another one", {}, true},
                 {"a victory", {.isWon = true}, false},
                 {"no enemy killed", {.hasKilled = false}, false}};
    for (const auto& [what, second, isHelped] : cases) {
        Fight({});
        EXPECT_FALSE(WasHelped()) << what;
        Fight(second);
        EXPECT_EQ(WasHelped(), isHelped) << what;
        // The next case expects no help after its first defeat, so that defeat must not follow on
        // from those of this run.
        Restart();
    }
}

TEST_F(HelpTest, WaitsThreeBattlesAndComesTwice)
{
    const auto battlesUntilHelp = [&] {
        int battles = 1;
        // The count includes the fight after which help came; 20 ends the loop if none does.
        for (Fight({}); !WasHelped() && battles < 20; ++battles) Fight({});
        return battles;
    };
    EXPECT_EQ(battlesUntilHelp(), 2);
    // Three battles of waiting, then two hopeless ones in a row: 3 + 2.
    EXPECT_EQ(battlesUntilHelp(), 5);
    EXPECT_EQ(battlesUntilHelp(), 20) << "never again in this run";
}

TEST_F(HelpTest, AnUpgradeBetweenDefeatsPreventsIt)
{
    Fight({});
    game().GetEntityWithUpgradeStat(StatType::FoodProduction)->ReplaceLevel(3);
    // Lets the new level be noticed before the next defeat.
    Step();
    Fight({});
    EXPECT_FALSE(WasHelped());
}

TEST_F(HelpTest, PointsAtTheFirstStrongholdOfTheTimeline)
{
    WorldConfig world = *game().worldConfig();
    // The ages are reordered in a copy, and before the popup opens, so that its picture is made
    // from the changed config.
    std::ranges::reverse(world.TimeLines.front().Ages);
    game().ReplaceWorldConfig(&world);
    OpenUniqueView(contexts().ui, "StuckMainUiView");
    Step();
    EXPECT_EQ(Object("StuckMainUiView/Stronghold").findAll<host::Figure>().back()->sprite,
              host::Sprite::Find("world/bases/spark-intact/enemy/front"));
}

TEST_F(HelpTest, StoriesHaveTheirOwnPopup)
{
    Fight({.isStory = true});
    Fight({.isStory = true});
    EXPECT_TRUE(WasHelped("StuckEventUiView"));
}

TEST_F(ProgressTest, LowMemoryIsReportedOnce)
{
    Run(1.5f); // until the loading screen has gone
    host::device().lowMemory().Raise();
    Run(0.2f);
    Touch({540, 1500}, 1, {});
    EXPECT_TRUE(IsOpen("LowMemoryPopup")) << "the tap was meant for the home screen";
    TryDestroyUniqueView(contexts().ui, "LowMemoryPopup");
    // The first popup is closed by now, so one that opened again would be seen.
    host::device().lowMemory().Raise();
    Step();
    EXPECT_FALSE(IsOpen("LowMemoryPopup"));
}

} // namespace
