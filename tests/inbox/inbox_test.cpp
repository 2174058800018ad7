/*
 * Puts messages into the inbox of a running game and checks what the popup shows and what the
 * player owns afterwards. A message comes either from the mail command or from cloud/inbox.json in
 * the data folder, and the game is then restarted to receive it. Gains are measured as the
 * difference between the gem balance read before the restart and after the tap on CloseButton.
 * Some tests split the restart into HeadlessGame::Restart and RunToHomeScreen, so that they can
 * slow down the connection in between.
 */
#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "currency/currencies.h"
#include "host/data/files.h"
#include "host/outside/outside.h"
#include "rewards/reward_box.h"
#include "support/running_game.h"

namespace {

class Inbox : public RunningGame {
protected:
    double gems() { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); }
};

TEST_F(Inbox, AMessagePaysExactlyOnceWheneverTheGameIsKilled)
{
    Do("mail currency-Gems 150 Hello");
    // Taken before the message is received, so it covers a payment in any of the runs below.
    const double before = gems();
    Restart();
    // The game ends at once, after half a second and after 11 seconds, each time without a tap on
    // the popup. None of these ends may pay the reward or use up the message.
    for (const float seconds : {0.f, 0.5f, 11.f}) {
        Run(seconds);
        Kill();
    }
    Run(1.5f);
    // Still unpaid after four starts, since the payment hangs on the tap and not on receiving the
    // message.
    EXPECT_EQ(gems(), before);
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    EXPECT_EQ(gems(), before + 150);
    // This kill comes right after the payment. Both the new balance and the fact that the message
    // is done must survive it, or the reward would be lost or offered twice.
    Kill();
    Run(1.5f);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    EXPECT_EQ(gems(), before + 150);
}

TEST_F(Inbox, MessageReceivedInBattleWaitsForItsEnd)
{
    Do("mail currency-Gems 20 Hello");
    HeadlessGame::Restart();
    // Set after the restart and before the home screen, so that the answer arrives during the
    // battle: it takes 3 seconds, and the battle has run for 5 when the popup is looked for.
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

/// Its coins are meant for the main game.
TEST_F(Inbox, MessageReceivedWhileAStoryBeginsWaitsForItsEnd)
{
    Do("timeline 2");
    Do("event Candy 5");
    Do("mail currency-Coins 1000 Hello");
    HeadlessGame::Restart();
    RunToHomeScreen();
    Do("enter Candy");
    // Elsewhere a popup is open 1.5 seconds after a restart, so its absence after 2 means that it
    // is being held back.
    Run(2);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    Do("leave");
    Run(2);
    EXPECT_TRUE(IsVisible("MessagePopupUiView"));
}

TEST_F(Inbox, ATapOnTheHomeScreenDoesNotCloseAMessageUnread)
{
    Do("mail currency-Gems 20 Hello");
    HeadlessGame::Restart();
    host::outside().connection.secondsToAnswer = 2;
    RunToHomeScreen();
    // Waits for the popup itself instead of a fixed time, because the taps below depend on how
    // long it has been open.
    ASSERT_TRUE(RunUntil(5, [&] { return IsVisible("MessagePopupUiView"); }));
    Run(0.2f);
    // The place is kept and touched directly, like a finger that was aimed at the home screen and
    // happens to land on the button.
    const host::Vec2 collect = PlaceOf("MessagePopupUiView/CloseButton");
    Touch(collect, 1, {});
    // The first tap comes about 0.2 seconds after the opening and is ignored. The same tap, some
    // 0.6 seconds later, closes the popup.
    Run(0.6f);
    EXPECT_TRUE(IsVisible("MessagePopupUiView")) << "it had only just opened";
    Touch(collect, 1, {});
    Run(0.4f);
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
}

TEST_F(Inbox, AProgressMessageMovesThePlayerOnce)
{
    Do("mail progress-2-0-0 1 Welcome back");
    Restart();
    Run(1.5f);
    // The player has moved without any tap on the popup.
    EXPECT_EQ(game().currentTimeLine(), 2);
    // If the message were applied again at the next start, it would take the player from timeline
    // 3 back to 2.
    Do("timeline 3");
    Restart();
    Run(1.5f);
    EXPECT_EQ(game().currentTimeLine(), 3);
}

TEST_F(Inbox, AMessagePutsThePlayerIntoAnExperimentAndOutAgain)
{
    // Replaces the whole inbox by one message and returns the variant the player has after the
    // next start. The day gives each message its own CreatedAt. The doubled braces are literal
    // ones for Format.
    const auto receive = [&](int amount, const char* day) {
        host::WriteFile(dataFolder() / "cloud/inbox.json",
                        host::Format(R"({{"Messages": [{{"Title": "Hello", "CreatedAt": "2025-03-{0}T00:00:00Z",
                                         "Rewards": [{{"Type": "experiment-93", "Amount": {1}}}]}}]}})",
                                     day, amount));
        Restart();
        Run(1.5f);
        return TryGetExperimentVariant(contexts().app, Experiment::NoRelicGemChests);
    };
    EXPECT_EQ(receive(1, "01"), 1);
    // An amount of 1 selects variant 1, and -1 leaves the player with no variant at all, which is
    // not the same as variant 0.
    EXPECT_EQ(receive(-1, "02"), std::nullopt);
}

TEST_F(Inbox, ShopProductInAMessageIsShownAndGranted)
{
    Do("mail iapid-3 1 A pot of gems");
    const double before = gems();
    Restart();
    Run(1.5f);
    // The popup counts what the product contains, 1000 gems, and not the amount of 1 in the
    // message.
    EXPECT_EQ(TextOf("MessagePopupUiView/Count"), "1000");
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_EQ(gems(), before + 1000);
}

/// Two offers of the shop have gems, cards and different chests.
TEST_F(Inbox, AMessageShowsTheSumOfEachReward)
{
    // The names expected below are those of variant 0, so it is fixed before the message arrives.
    Do("experiment RelicShardsInRaceOffers 0");
    // Gems come from four places: 20 and 3 directly, and some from each of the two products. They
    // must end up in a single line.
    host::WriteFile(dataFolder() / "cloud/inbox.json", R"({"Messages": [
        {"Title": "Sorry!", "CreatedAt": "2025-03-01T00:00:00Z",
         "Rewards": [{"Type": "currency-Gems", "Amount": 20}, {"Type": "iapid-101", "Amount": 1},
                     {"Type": "iapid-103", "Amount": 1}, {"Type": "currency-Gems", "Amount": 3}]}]})");
    const double before = gems();
    Restart();
    Run(1.5f);
    const host::Object& list = Object("MessagePopupUiView/RewardsParent");
    std::vector<std::string> names;
    for (const RewardEntryUIView* line : list.findAll<RewardEntryUIView>())
        names.push_back(line->object().GetChild<host::Text>("Name").text());
    // Equal rewards are merged and different chests stay apart. The comparison includes the order
    // of the lines.
    EXPECT_EQ(names, (std::vector<std::string>{"Gems", "Sweet Chest", "Cards", "War Chest"}));
    EXPECT_EQ(list.size().y, list.GetChild("Content").size().y) << "there is room for all of them";
    // Read before the tap, as the popup is gone afterwards. It is compared with the gems really
    // gained, so no price list has to be repeated here.
    const std::string sum = TextOf("MessagePopupUiView/Count");
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_EQ(sum, std::to_string(int(gems() - before)));
}

TEST_F(Inbox, AMessageGrantsAProductAsOftenAsItIsListed)
{
    const std::string pot = R"({"Type": "iapid-3", "Amount": 1})";
    host::WriteFile(dataFolder() / "cloud/inbox.json",
                    host::Format(R"({{"Messages": [{{"Title": "Sorry!", "CreatedAt": "2025-03-01T00:00:00Z",
                                     "Rewards": [{0}, {0}, {0}]}}]}})",
                                 pot));
    const double before = gems();
    Restart();
    Run(1.5f);
    EXPECT_EQ(TextOf("MessagePopupUiView/Count"), "3000");
    std::set<std::string> sources;
    // Listens only after the restart, so that it hears the service of the game in which the tap
    // takes place.
    contexts().service.trackingService()->TrackCurrencyReceived.Listen(
        [&](CurrencyType, double, std::string_view source) { sources.emplace(source); });
    Tap("MessagePopupUiView/CloseButton");
    engine().Pause(true); // the player leaves at once, and the system ends the game
    Kill();
    // All three grants must be stored although no further frame was run between the tap and the
    // end.
    EXPECT_EQ(gems(), before + 3000);
    // A set tells which sources were named but not how often, so several reports are fine as long
    // as they agree.
    EXPECT_EQ(sources, std::set<std::string>{"mediumgempack"});
}

TEST_F(Inbox, MessagesOpenOneByOneWithoutMarkup)
{
    // The first message has only rewards that give nothing here: a negative amount, a currency
    // called Pebbles and a companion item. The second has null for its rewards, and the third is
    // dated in the future and must not open.
    host::WriteFile(dataFolder() / "cloud/inbox.json", R"({"Messages": [
        {"Title": "<sprite name=nothing>", "Content": "<size=9999>Boo", "CreatedAt": "2025-03-05T23:30:00-05:00",
         "Rewards": [{"Type": "currency-Gems", "Amount": -5000}, {"Type": "currency-Pebbles", "Amount": 1},
                     {"Type": "companionitem-crown", "Amount": 1}]},
        {"Title": "The\nsecond", "Rewards": null, "CreatedAt": "2025-01-01T00:00:00Z"},
        {"Title": "Not yet", "CreatedAt": "2027-01-01T00:00:00Z"}]})");
    const double before = gems();
    Restart();
    Run(1.5f);
    // The day is shown as the message writes it. In UTC, 23:30 at -05:00 is already 04:30 on 6
    // March.
    EXPECT_EQ(TextOf("MessagePopupUiView/Date"), "05.03.2025");
    // A size tag that took effect would stretch the page far beyond this height.
    EXPECT_LT(Object("MessagePopupUiView/Page").size().y, 100);
    EXPECT_FALSE(IsVisible("MessagePopupUiView/Rewards"));
    TapAndWait("MessagePopupUiView/CloseButton");
    // The line break in the title has become a space.
    EXPECT_EQ(TextOf("MessagePopupUiView/Ribbon"), "The second");
    EXPECT_EQ(TextOf("MessagePopupUiView/CloseButton"), "OK");
    // A popup that has just opened ignores taps, so the second one needs a moment before it can be
    // closed.
    Run(0.4f);
    TapAndWait("MessagePopupUiView/CloseButton");
    EXPECT_FALSE(IsVisible("MessagePopupUiView"));
    EXPECT_EQ(gems(), before);
}

TEST_F(Inbox, OfManyMessagesNoneIsLost)
{
    std::string messages;
    for (int i = 0; i < 50; ++i)
        messages += host::Format(R"({0}{{"Title": "{1}", "CreatedAt": "2025-03-0{2}T00:00:00Z"}})", i ? "," : "", i,
                                 i < 20 ? 1 : 2);
    host::WriteFile(dataFolder() / "cloud/inbox.json", "{\"Messages\": [" + messages + "]}");
    // The first start yields 20 popups, as many as are dated 1 March, and the second brings the
    // total to 50. Nothing is tapped, so the first 20 must come back and the other 30 must not
    // count as received.
    for (const int received : {20, 50}) {
        Restart();
        Run(1.5f);
        EXPECT_EQ(ui().GetGroup(UiMatcher::InfoMessage()).size(), received);
    }
}

} // namespace
