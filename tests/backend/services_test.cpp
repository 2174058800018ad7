// Inbox, rating, the player's name and the world ranking, in the running game with the local server.

#include "backend/player.h"
#include "currency/currencies.h"
#include "host/data/files.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "host/scene/input.h"
#include "host/widgets/text.h"
#include "platform/sign_in.h"
#include "support/running_game.h"

namespace {

// Works on the local server's files in the folder "cloud", which tests write to prepare answers
// and read to see what the game has sent.
class BackendServices : public RunningGame {
protected:
    double gems() { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); }
    void TapAndWait(std::string_view name)
    {
        Tap(name);
        Run(0.4f);
    }
    std::string CloudFile(const char* name)
    {
        // Pending writes must be finished first, or the test would read an older file. A file that
        // was never written gives empty text.
        host::fileWriter().Wait();
        return host::ReadFile(dataFolder() / "cloud" / name).value_or("");
    }
};

// Kills the game right after the start, half a second later and after 11 seconds, always before
// the message is closed. Nothing may be paid until then, and the message must come back. Once it
// is closed, one more kill must neither show it again nor lose or repeat the 150 gems.
TEST_F(BackendServices, AMessagePaysExactlyOnceWheneverTheGameIsKilled)
{
    Do("mail currency-Gems 150 Hello");
    const double before = gems();
    Restart();
    for (const float seconds : {0.f, 0.5f, 11.f}) {
        Run(seconds);
        Kill();
    }
    Run(1.5f);
    EXPECT_EQ(gems(), before);
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    EXPECT_EQ(gems(), before + 150);
    Kill();
    Run(1.5f);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    EXPECT_EQ(gems(), before + 150);
}

TEST_F(BackendServices, MessageReceivedInBattleWaitsForItsEnd)
{
    Do("mail currency-Gems 20 Hello");
    // The plain restart of the base class leaves room to slow the connection before the way to the
    // home screen. The inbox then answers after 3 seconds, within the 5 spent in battle.
    HeadlessGame::Restart();
    host::outside().connection.secondsToAnswer = 3;
    RunToHomeScreen();
    StartBattle();
    Run(5);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    Fell(false);
    GoHome();
    Run(1);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
}

TEST_F(BackendServices, AProgressMessageMovesThePlayerOnce)
{
    Do("mail progress-2-0-0 1 Welcome back");
    Restart();
    Run(1.5f);
    EXPECT_EQ(game().currentTimeLine(), 2);
    // The player moves on to 3 by other means. If the message were applied again on the next
    // start, it would throw the player back to 2.
    Do("timeline 3");
    Restart();
    Run(1.5f);
    EXPECT_EQ(game().currentTimeLine(), 3);
}

TEST_F(BackendServices, ShopProductInAMessageIsShownAndGranted)
{
    Do("mail iapid-3 1 A pot of gems");
    const double before = gems();
    Restart();
    Run(1.5f);
    // The message names one product, but the popup counts what is in it: 1000 gems.
    EXPECT_EQ(TextOf("MessagePopupUiView/Count"), "1000");
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_EQ(gems(), before + 1000);
}

TEST_F(BackendServices, MessagesOpenOneByOneWithoutMarkup)
{
    // None of the first message's rewards is valid: a negative amount, an unknown currency and an
    // unknown item. The second has null for a list, and the third is dated in the future and must
    // not open.
    host::WriteFile(dataFolder() / "cloud/inbox.json", R"({"Messages": [
        {"Title": "<sprite name=nothing>", "Content": "<size=9999>Boo", "CreatedAt": "2025-03-05T23:30:00-05:00",
         "Rewards": [{"Type": "currency-Gems", "Amount": -5000}, {"Type": "currency-Pebbles", "Amount": 1},
                     {"Type": "companionitem-crown", "Amount": 1}]},
        {"Title": "The\nsecond", "Rewards": null, "CreatedAt": "2025-01-01T00:00:00Z"},
        {"Title": "Not yet", "CreatedAt": "2027-01-01T00:00:00Z"}]})");
    const double before = gems();
    Restart();
    Run(1.5f);
    // The date is shown as the sender wrote it. In UTC this moment is already 04:30 on 6 March.
    EXPECT_EQ(TextOf("MessagePopupUiView/Date"), "05.03.2025");
    // A size tag that took effect would blow up the text far beyond this height.
    EXPECT_LT(Object("MessagePopupUiView/Page/Content").size().y, 100);
    EXPECT_FALSE(IsVisible("MessagePopupUiView/Rewards"));
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_EQ(TextOf("MessagePopupUiView/Ribbon"), "The second");
    EXPECT_EQ(TextOf("MessagePopupUiView/CloseButton"), "OK");
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    EXPECT_EQ(gems(), before);
}

// Twenty messages bear the first date and thirty the second. The first start shows the 20, and the
// next adds the remaining 30, so the border between the two dates neither loses nor repeats one.
TEST_F(BackendServices, OfManyMessagesNoneIsLost)
{
    std::string messages;
    for (int i = 0; i < 50; ++i)
        messages += host::Format(R"({0}{{"Title": "{1}", "CreatedAt": "2025-03-0{2}T00:00:00Z"}})", i ? "," : "", i,
                                 i < 20 ? 1 : 2);
    host::WriteFile(dataFolder() / "cloud/inbox.json", "{\"Messages\": [" + messages + "]}");
    for (const int received : {20, 50}) {
        Restart();
        Run(1.5f);
        EXPECT_EQ(ui().GetGroup(UiMatcher::InfoMessage()).size(), received);
    }
}

TEST_F(BackendServices, TapsMeantForTheBattleButtonGiveNoStars)
{
    savegame().RateUsSavegame.HasRated = false;
    SetBattlesCompleted(0);
    // Remembered before the battle, because the rating view later covers the button at this place.
    const host::Vec2 place = RectOnScreen(Object("StartMatchButton")).center();
    StartBattle();
    Fell(false);
    ASSERT_TRUE(RunUntil(10, [this] { return IsVisible("RateTheGameView"); }));
    // The player keeps tapping where the battle button was. The taps must lead into the next
    // battle within ten tries, without one of them being taken for a choice of stars.
    for (int taps = 0; !game().isBattleSession(); ++taps, Run(0.4f)) {
        ASSERT_LT(taps, 10);
        ASSERT_FALSE(IsOpen("OpinionView"));
        Touch(place, 1, {});
    }
}

TEST_F(BackendServices, FewStarsOpenTheFeedbackAndFiveTheStore)
{
    savegame().RateUsSavegame.HasRated = false;
    const auto fight = [&](bool wins) {
        StartBattle();
        // The argument says whether the player fell, the opposite of winning.
        Fell(!wins);
        GoHome();
        Run(1);
    };
    fight(false);
    EXPECT_FALSE(IsOpen("RateTheGameView"));

    // Resetting the number of battles makes the question due again; it is repeated below because
    // the second round needs it as well.
    SetBattlesCompleted(0);
    fight(true);
    TapAndWait("Stars1to4");
    host::input().Text("More geese");
    TapAndWait("SubmitButton");
    EXPECT_TRUE(CloudFile("feedback.jsonl").starts_with(R"({"Feedback":"More geese")"));
    // Feedback doesn't count as a rating, so the game may ask again. Five stars do count, and they
    // open the one page recorded below.
    EXPECT_FALSE(savegame().RateUsSavegame.HasRated);

    SetBattlesCompleted(0);
    fight(true);
    TapAndWait("Stars5");
    EXPECT_TRUE(savegame().RateUsSavegame.HasRated);
    EXPECT_EQ(host::device().openedUrls.size(), 1u);
}

TEST_F(BackendServices, NamesAreTidiedCutAndFiltered)
{
    // A null name means that the typed one is refused.
    const std::pair<const char*, const char*> cases[] = {
        {" Pip   Pop ", "Pip Pop"}, {"Cassandra", "Cassandra"}, {"Mr.Dean", "Mr.Dean"}, {"Jörg_77", "Jörg_77"},
        {"   ", nullptr},           {"\u00A0", nullptr},        {"Sh1t", nullptr},      {"f u c k", nullptr},
        {"big ass", nullptr},       {"win.com", nullptr},       {"a?#?#", nullptr},
    };
    for (const auto& [typed, name] : cases)
        EXPECT_EQ(AcceptedPlayerName(typed), name ? std::optional<std::string>(name) : std::nullopt) << typed;
    EXPECT_EQ(CutPlayerName("0123456789"), "012345678");
    // An emoji takes two of the nine units: after eight digits it no longer fits and is dropped
    // whole, after seven it does.
    EXPECT_EQ(CutPlayerName("01234567\U0001F986"), "01234567");
    EXPECT_EQ(CutPlayerName("0123456\U0001F986x"), "0123456\U0001F986");
}

TEST_F(BackendServices, WorldRankingNeedsAccountNetworkAndProgress)
{
    Do("signin");
    Run(1);
    EXPECT_FALSE(game().hasGlobalLeaderboard()) << "the ranking is still locked";
    // The connection goes first, so that the progress which unlocks the ranking is made offline
    // and can't trigger a join at once.
    Do("offline");
    Run(0.1f);
    Do("timeline 3");
    Run(6);
    EXPECT_FALSE(game().hasGlobalLeaderboard());
    Do("online");
    ASSERT_TRUE(RunUntil(5.5f, [&] { return game().hasGlobalLeaderboard(); }));

    game().ReplacePlayerName("Pebbles");
    Do("timeline 9");
    Run(5.5f);
    // The timeline reached is the first of the two scores, and it is uploaded without a further
    // command.
    EXPECT_NE(CloudFile("boards.json").find(R"("Pebbles","Scores":[9,0])"), std::string::npos);

    game().ReplacePlayerName("<color=#F8B10A><b>Pip");
    Step();
    Do("open GlobalLeaderboardUiView");
    Run(0.5f);
    game().globalLeaderboardEntity()->isRefresh(true);
    Run(0.2f);
    EXPECT_EQ(TextOf("GlobalLeaderboardOwnEntry/PlayerName"), "<b>Pip") << "only the colour tag is markup";

    game().globalLeaderboardEntity()->isRefresh(true);
    // One step sends the request, and the logout comes before its answer. An answer applied
    // regardless would bring the ranking back.
    Step();
    LogOutCurrentUser(contexts());
    Run(1);
    EXPECT_FALSE(game().hasGlobalLeaderboard()) << "the answer was for a player who has logged out";
}

} // namespace
