// The settings, the support mail and the rating.

#include "analytics/tracking_service.h"
#include "host/data/files.h"
#include "host/device.h"
#include "host/language/texts.h"
#include "host/scene/input.h"
#include "support/pilot_script.h"
#include "support/running_game.h"

namespace {

using Settings = RunningGame;

TEST_F(Settings, TheSwitchOfTheDamageNumbersIsReported)
{
    std::vector<bool> reports;
    contexts().service.trackingService()->TrackDamageNumberEnabled.Listen([&](bool on) { reports.push_back(on); });
    Run(1.5f);
    Do("open SettingsMenuView");
    Run(0.5f);
    // The setting is read and not assumed. Two taps must report the opposite first and then the
    // old value again.
    const bool wasOn = game().isShowDamageNumbers();
    Tap("DamageNumbers/Button");
    Tap("DamageNumbers/Button");
    EXPECT_EQ(reports, (std::vector{!wasOn, wasOn}));
}

TEST_F(Settings, OnlyWhatWasMutedIsMutedAfterARestart)
{
    contexts().audio.isMuteMusic(true);
    // Gives the game a step to take in the change before it restarts.
    Step();
    Restart();
    // Taken after the restart, since the contexts from before it are gone.
    const AudioContext& audio = contexts().audio;
    EXPECT_TRUE(audio.isMuteMusic());
    EXPECT_FALSE(audio.isMuteAudio() || audio.isMuteAmbience() || audio.isMuteHaptics());
}

TEST_F(Settings, TheSupportMailIsEscapedAndHasACopy)
{
    // Each of these characters could break the link: a bare ampersand would end the body, and a
    // plus may be read as a space. They become %27, %2B and %26, and spaces become %20.
    host::device().name = "Pip's C++ & Co";
    Do("open SettingsMenuView");
    Run(1.5f);
    Tap("WriteUs/Button");
    Run(0.3f);
    ASSERT_EQ(host::device().openedUrls.size(), 1u);
    const std::string& link = host::device().openedUrls[0];
    EXPECT_TRUE(link.starts_with("mailto:support@example.com?body=%0D%0AApplication%20Version%3A%20"));
    EXPECT_NE(link.find("Pip%27s%20C%2B%2B%20%26%20Co"), link.npos);

    // The copy is plain text, so it is searched without escapes. Reading the first entry needs the
    // mail to have been written by now.
    const std::string copy = *host::ReadFile(*std::filesystem::directory_iterator(dataFolder() / "outbox"));
    EXPECT_NE(copy.find("Savegame Id: " + contexts().app.savegame()->Id), copy.npos);
    EXPECT_NE(copy.find("AEs: "), copy.npos) << "the player's experiments";
    for (const char* absent : {"FbUid", "TRV", "TPC"}) EXPECT_EQ(copy.find(absent), copy.npos);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
}

TEST_F(Settings, TapsMeantForTheBattleButtonGiveNoStars)
{
    savegame().RateUsSavegame.HasRated = false;
    SetBattlesCompleted(0);
    // Measured before the battle, while the button is on screen.
    const host::Vec2 place = PlaceOf("StartMatchButton");
    StartBattle();
    Fell(false);
    ASSERT_TRUE(RunUntil(10, [this] { return IsVisible("RateTheGameView"); }));
    // Touches the same place until the next battle begins, at most ten times. If the stars lay
    // under the finger, a touch would open the OpinionView instead.
    for (int taps = 0; !game().isBattleSession(); ++taps, Run(0.4f)) {
        ASSERT_LT(taps, 10);
        ASSERT_FALSE(IsOpen("OpinionView"));
        Touch(place, 1, {});
    }
}

TEST_F(Settings, FewStarsOpenTheFeedbackAndFiveTheStore)
{
    savegame().RateUsSavegame.HasRated = false;
    const auto fight = [&](bool wins) {
        StartBattle();
        // The argument tells whether the player falls, so a win is its opposite.
        Fell(!wins);
        GoHome();
        Run(1);
    };
    fight(false);
    EXPECT_FALSE(IsOpen("RateTheGameView"));

    // Sets the count back before each fight that should ask for a rating, so that the earlier
    // fights don't matter.
    SetBattlesCompleted(0);
    fight(true);
    TapAndWait("Stars1to4");
    host::input().Text("More geese");
    TapAndWait("SubmitButton");
    // The file is written in the background and may not be complete before this.
    host::fileWriter().Wait();
    EXPECT_TRUE(
        host::ReadFile(dataFolder() / "cloud/feedback.jsonl").value_or("").starts_with(R"({"Feedback":"More geese")"));
    // A few stars don't count as rated, which is why the next victory asks again.
    EXPECT_FALSE(savegame().RateUsSavegame.HasRated);

    SetBattlesCompleted(0);
    fight(true);
    TapAndWait("Stars5");
    EXPECT_TRUE(savegame().RateUsSavegame.HasRated);
    // One link in all: the five stars opened it, the feedback none.
    EXPECT_EQ(host::device().openedUrls.size(), 1u);
}

TEST_F(Settings, EachLanguageIsWithinReachAndSoIsTheCross)
{
    Run(1.5f);
    for (const host::Locale& locale : host::texts().locales()) {
        Do("open LanguageSelectionUiView");
        Run(0.5f);
        Tap("List/" + locale.Identifier);
        Run(0.5f);
        // Compared by address: the selected language is the very entry of the list.
        EXPECT_EQ(&host::texts().selected(), &locale);
    }
    // The cross is tried with the last language of the list still chosen.
    Do("open LanguageSelectionUiView");
    Run(0.5f);
    Tap("LanguageSelectionUiView/CloseButton");
}

TEST(Language, ChangesAtOnceAndStays)
{
    // Choosing a language closes the view by itself and changes the button without a restart. The
    // second look at the button, after one, shows that the choice was saved.
    PlayScript(R"(
        run 1
        open LanguageSelectionUiView
        run 0.5
        tap List/de
        run 0.5
        gone LanguageSelectionUiView
        expect StartMatchButton KAMPF
        restart
        run 1
        expect StartMatchButton KAMPF
    )");
}

} // namespace
