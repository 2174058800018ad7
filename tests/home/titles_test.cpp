/*
 * Checks the texts of the battle title and the event strip in a running game: after a change of
 * language, after a kill and at the last battle of a timeline. The tests steer the game with Do
 * and Tap, let time pass with Run and then read labels with TextOf.
 */
#include "support/running_game.h"

namespace {

using Titles = RunningGame;

TEST_F(Titles, FollowTheLanguageWhichSurvivesAKill)
{
    Do("timeline 2");
    Do("event Candy 1");
    Do("enter Candy");
    Run(3);
    Do("open SettingsMenuView");
    Run(0.5f);
    Do("open LanguageSelectionUiView");
    Run(0.5f);
    Tap("List/de");
    Run(0.5f);
    EXPECT_EQ(TextOf("TopUiView/Title"), "Kampf 1");
    EXPECT_EQ(TextOf("EventStrip/EventName"), "Süße Rache");
    Tap("SettingsMenuView/CloseButton");
    Run(0.5f);
    Kill();
    // No Run follows Kill, so the title must already be German when Kill returns.
    EXPECT_EQ(TextOf("TopUiView/Title"), "Kampf 1");
}

TEST_F(Titles, SayThatTheLastBattleIsWon)
{
    Do("age 5");
    Do("battle 5");
    Run(0.5f);
    EXPECT_EQ(TextOf("TopUiView/SubTitle"), "Timeline 1 · Spark Age");
    Do("battle 6");
    Run(0.5f);
    EXPECT_EQ(TextOf("TopUiView/Title"), "Battle 6");
    EXPECT_EQ(TextOf("TopUiView/SubTitle"), "<color=#FFC144>Timeline complete</color>");
}

TEST_F(Titles, CreateNoNewEntityWhenSetAgain)
{
    const int before = ui().entityCount();
    // Setting the title again has to reuse its entities; otherwise each call would add some.
    for (int i = 0; i < 5; ++i) SetBattleTitle(ui());
    EXPECT_EQ(ui().entityCount(), before);
}

} // namespace
