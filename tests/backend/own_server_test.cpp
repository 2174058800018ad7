// The whole game with a server of its own at the other end of a socket: one that is slow, answers nonsense, pays twice
// or forgets.

#include "backend/backend_config.h"
#include "backend/local/local_backend.h"
#include "backend/messages.h"
#include "currency/currencies.h"
#include "events/boards/boards.h"
#include "host/data/files.h"
#include "loopback_server.h"
#include "support/event_game.h"

#include <atomic>
#include <thread>

namespace {

/// A loaded configuration stays in memory, so that the next start of the game uses the changed address.
std::string& serverUrl()
{
    return const_cast<std::string&>(host::LoadConfig<BackendsConfig>("BackendsConfig")->ServerUrl);
}

// Lets the game talk to a LoopbackServer that answers through AnswerLocally and keeps its files in
// the folder "server". Handlers run on the server's threads, so the game's time reaches them
// through an atomic instead of the game's clock.
class OwnServer : public EventGame {
protected:
    OwnServer()
    {
        // Each call lets a real millisecond pass, publishes the game's time for the server's
        // threads and returns the length of the frame, which Wait changes.
        nextFrameSeconds = [this] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // or the game's time outruns the server
            secondsSinceStart_ = (host::clock().utcNow() - kStart).totalSeconds();
            return frameSeconds;
        };
        // The address and the handler must be in place before the restart, because the game begins
        // to ask the server as it starts.
        serverUrl() = server.url();
        AnswerWell();
        Restart();
        AwaitServerTime();
    }
    ~OwnServer() override
    {
        // The game quits while the server still runs. The address is cleared because the
        // configuration outlives this fixture, and a later test would otherwise call a server that
        // is gone.
        Quit();
        serverUrl().clear();
    }

    host::HttpResponse WellAnswered(const host::HttpRequest& request) const
    {
        // Runs on a server thread. The server's date follows the game's clock, so the two agree
        // unless a test answers with a date of its own.
        return AnswerLocally(request, kStart + host::TimeSpan::Seconds(secondsSinceStart_), dataFolder() / "server");
    }
    void AnswerWell()
    {
        server.SetHandler([this](const auto& request) { return WellAnswered(request); });
    }
    void Wait(float seconds)
    {
        // Longer frames make long waits affordable: at 0.05 a frame, 20 seconds take about 400
        // frames, each with its real millisecond.
        frameSeconds = 0.05f;
        Run(seconds);
        frameSeconds = kFrameSeconds;
    }
    /// Requests for this action since the last call.
    std::vector<std::string> TakeBodies(std::string_view action)
    {
        // Takes all recorded requests and drops those for other actions, so two calls in a row
        // can't be used to look at two actions of the same period.
        std::vector<std::string> bodies;
        for (const host::HttpRequest& request : server.TakeRequests())
            if (request.url.ends_with(action)) bodies.push_back(request.body);
        return bodies;
    }
    void LoseBoards() { std::filesystem::remove(dataFolder() / "server/boards.json"); }
    std::string boardsOfServer() const
    {
        // Files are written in the background; without this wait, the read could find an old
        // state. A file that doesn't exist reads as empty text.
        host::fileWriter().Wait();
        return host::ReadFile(dataFolder() / "server/boards.json").value_or("");
    }

    const host::DateTime kStart = host::DateTime::Utc(2026, 1, 5, 10);
    LoopbackServer server;
    float frameSeconds = kFrameSeconds;

private:
    std::atomic<double> secondsSinceStart_ = 0;
};

// Each round raises the trophies by one, to 101 in the first, and meets another failure: a busy
// server, an internal error, a transfer that is cut off. One upload may be tried in the 20
// seconds; after the server recovers, the same score must reach its boards without another change
// of the trophies.
TEST_F(OwnServer, ScoreIsSentAgainAfterAFailedUpload)
{
    SignIn();
    int trophies = 100;
    for (const host::HttpResponse& failure :
         {host::HttpResponse{503, "later"}, {500, ""}, {LoopbackServer::kCut, "{"}}) {
        SCOPED_TRACE(failure.status);
        // The server time is still answered: the player is never offline.
        server.SetHandler([this, failure](const auto& request) {
            return request.url.ends_with("ServerTime/") ? WellAnswered(request) : failure;
        });
        Do("currency Trophy " + std::to_string(++trophies));
        Wait(20);
        EXPECT_EQ(TakeBodies("UpdateScore").size(), 1u) << "the next upload comes only after a pause";
        AnswerWell();
        Wait(20);
        const std::string score = "\"Scores\":[" + std::to_string(trophies) + "]";
        EXPECT_TRUE(RunUntil(40, [&] { return boardsOfServer().find(score) != std::string::npos; }))
            << "on a busy computer, the failure comes later, and so does the next upload";
        // Forgets the uploads of the recovered server, so that the next round counts from zero.
        server.TakeRequests();
    }
}

// The game comes back after an hour while the server is slow to tell the time. Until it answers,
// the race goes on though the time counts as unreliable; the answer then keeps the race or ends
// it. The round that ends it has to be the second.
TEST_F(OwnServer, LateServerTimeDecidesWhetherARaceContinues)
{
    SignIn();
    Do("event Race 5");
    Enter("Race");
    Tap("StartMatchButton");
    ASSERT_TRUE(RunUntil(1, [&] { return game().isActiveBattle(); }));
    for (const bool isInSync : {true, false}) {
        const host::DateTime now = host::clock().utcNow() + host::TimeSpan::Hours(1);
        // In the first round the server agrees that an hour has passed, as after a sleep. In the
        // second it names the hour before, so the device's clock is 3600 seconds ahead.
        const host::DateTime told = isInSync ? now : now - host::TimeSpan::Hours(1);
        server.SetHandler([told](const auto&) { return host::HttpResponse{LoopbackServer::kSlow, told.text()}; });
        server.TakeRequests();
        // The clock is set during the pause, and the return from it makes the game ask for the
        // time, once.
        engine().Pause(true);
        SetClock(now.text());
        engine().Pause(false);
        Run(3);
        EXPECT_FALSE(IsServerTimeInSyncAndReliable(game()));
        EXPECT_TRUE(IsGameMode(game(), GameMode::EventRace) && game().isBattleSession());
        EXPECT_EQ(TakeBodies("ServerTime/").size(), 1u);
        // Replacing the handler releases the held request, which still answers with the date in
        // told. WellAnswered would have repeated the device's clock and hidden the difference.
        AnswerWell();
        Run(3);
        EXPECT_EQ(IsServerTimeInSyncAndReliable(game()), isInSync);
        EXPECT_EQ(IsGameMode(game(), GameMode::EventRace), isInSync);
    }
}

// The server sends the same three messages each time, so the game itself must remember what it has
// paid and sort out what isn't due. The undated one, worth 7 gems, never pays.
TEST_F(OwnServer, EachMessageIsPaidOnceFromItsDateOn)
{
    const auto gems = [&] { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); };
    // Restarts the game, puts away the panels that open by themselves, then closes message after
    // message and returns how many there were. The half second gives the next one time to open.
    const auto comeBack = [&](host::TimeSpan away = {}) {
        Restart(away);
        AwaitServerTime();
        TryCloseCurrentEventPanel(ui());
        Run(1);
        TryDestroyUniqueView(ui(), EventPanels::SignIn);
        Step();
        int closed = 0;
        for (; IsVisible("MessagePopupUiView"); ++closed) {
            Tap("MessagePopupUiView/CloseButton");
            Run(0.5f);
        }
        return closed;
    };
    // This server ignores the requested date, and sends a message without a date.
    server.SetHandler([this](const host::HttpRequest& request) {
        if (!request.url.ends_with("GetNewMessages")) return WellAnswered(request);
        return host::HttpResponse{200, R"({"Messages": [
            {"Title": "Undated", "Rewards": [{"Type": "currency-Gems", "Amount": 7}]},
            {"Title": "Soon", "CreatedAt": "2026-01-07T00:00:00Z", "Rewards": [{"Type": "currency-Gems", "Amount": 500}]},
            {"Title": "Now", "CreatedAt": "2026-01-05T00:00:00Z", "Rewards": [{"Type": "currency-Gems", "Amount": 50}]}
        ]})"};
    });
    // The game starts on 5 January at 10:00, so "Now" is due and "Soon" isn't: one popup and 50
    // gems, then no popup and still just those 50.
    double before = gems();
    for (const int messages : {1, 0, 0}) {
        EXPECT_EQ(comeBack(), messages);
        EXPECT_EQ(gems(), before + 50);
    }
    before = gems();
    // Two days away lead past the start of 7 January, which makes "Soon" due: 500 gems, and
    // nothing more on the next start.
    for (const int messages : {1, 0}) {
        EXPECT_EQ(comeBack(messages ? host::TimeSpan::Days(2) : host::TimeSpan()), messages);
        EXPECT_EQ(gems(), before + 500);
    }
}

// The server sends 3000 messages in one answer, and the game must keep no more than 100 of them.
TEST_F(OwnServer, OnlyAHundredMessagesAreTaken)
{
    std::string messages;
    for (int i = 0; i < 3000; ++i)
        messages += host::Format(R"({0}{{"Title": "{1}", "CreatedAt": "2026-01-05T00:00:00Z"}})", i ? "," : "", i);
    server.SetHandler([this, answer = "{\"Messages\": [" + messages + "]}"](const host::HttpRequest& request) {
        return request.url.ends_with("GetNewMessages") ? host::HttpResponse{200, answer} : WellAnswered(request);
    });
    Restart();
    Run(1.5f);
    EXPECT_EQ(ui().GetGroup(UiMatcher::InfoMessage()).size(), 100);
}

TEST_F(OwnServer, LostBoardsAreJoinedAgainWithPauses)
{
    SignIn();
    // Scores can't be read or written, as if the division were gone, while joining still succeeds.
    // A client without pauses would therefore join again and again.
    server.SetHandler([this](const host::HttpRequest& request) {
        const bool isForgotten = request.url.find("Scores") != request.url.npos || request.url.ends_with("UpdateScore");
        return isForgotten ? host::HttpResponse{404, "No such division"} : WellAnswered(request);
    });
    server.TakeRequests();
    Running(EventNames::VanguardLeagues)->isRefresh(true);
    size_t joins = 0;
    // The condition empties the server's list each time it is asked, so the count has to be kept
    // outside it.
    ASSERT_TRUE(RunUntil(20, [&] { return (joins += TakeBodies("JoinLeaderboard").size()) > 0; }))
        << "the first one comes at once";
    Wait(150);
    joins = TakeBodies("JoinLeaderboard").size();
    // Bounds the pause from both sides: fewer than 2 joins in 150 seconds would mean giving up,
    // more than 4 would mean pressing the server.
    EXPECT_TRUE(joins >= 2 && joins <= 4) << joins;

    AnswerWell();
    // Has to outlast what is left of the current pause before the next join can succeed.
    Wait(65);
    EXPECT_TRUE(HasLeaderboard(RecordOf(EventNames::VanguardLeagues)));
    EXPECT_TRUE(Running(EventNames::VanguardLeagues)->hasLeaderboardScores());
}

TEST_F(OwnServer, WorldRankingLostByTheServerIsJoinedAgain)
{
    SignIn();
    Do("timeline 3");
    ASSERT_TRUE(RunUntil(30, [&] { return game().hasGlobalLeaderboard(); }));
    Do("open GlobalLeaderboardUiView");
    GameEntity& board = *game().globalLeaderboardEntity();
    // A request for rows is ignored while another one is under way.
    ASSERT_TRUE(RunUntil(30, [&] { return !board.isRefresh(); }));
    // The server forgets the division while the game still holds its id. The refresh must first
    // drop that id and then obtain a new one, which the two waits below observe in this order.
    LoseBoards();
    board.isRefresh(true);
    ASSERT_TRUE(RunUntil(30, [&] { return !board.hasDivisionId(); }));
    ASSERT_TRUE(RunUntil(30, [&] { return board.hasDivisionId(); }));
    Run(0.5f);
    EXPECT_NE(boardsOfServer().find("global_leaderboard"), std::string::npos);
    EXPECT_TRUE(IsVisible("GlobalLeaderboardOwnEntry"));
    EXPECT_FALSE(IsVisible("GlobalLeaderboardUiView/Waiting"));
}

} // namespace
