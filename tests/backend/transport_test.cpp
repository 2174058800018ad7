// The real client over a real socket, against the local server's answers and against servers that misbehave.

#include "backend/backend_config.h"
#include "backend/currency_exchange.h"
#include "backend/leaderboards/leaderboards_service.h"
#include "backend/local/local_backend.h"
#include "backend/server_time.h"
#include "backend/service_helper.h"
#include "host/device.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "loopback_server.h"
#include "platform/sign_in.h"
#include "settings/feedback.h"
#include "support/running_game.h"

#include <thread>

using namespace std::chrono_literals;
using host::DateTime;

namespace {

const DateTime kNow = DateTime::Utc(2026, 1, 7, 12);

// Sends the running game's requests through real sockets to a LoopbackServer. Tests start a call,
// wait for it with Over and look at what arrived with Sent. Sent expects exactly one request, so
// each one has to be fetched before the next is made.
class Transport : public RunningGame {
protected:
    Transport()
    {
        // The game starts with its usual connection before the address changes, so that requests
        // of the start don't mix with those a test counts.
        Run(0.2f);
        // A copy, so that the loaded configuration keeps its address. The game holds a pointer to
        // config_, which is why later changes to it take effect without another replacement.
        config_ = *game().backendsConfig();
        config_.ServerUrl = server.url();
        game().ReplaceBackendsConfig(&config_);
        server.SetHandler(
            [folder = dataFolder() / "server"](const auto& request) { return AnswerLocally(request, kNow, folder); });
    }
    // Quits while server and config_ still exist: members are destroyed after this body, and the
    // game uses both.
    ~Transport() override { Quit(); }

    /// The game's time hardly moves meanwhile: time-outs count in it, and a busy machine would be too slow for them.
    void Await(const std::function<bool()>& condition)
    {
        // Up to 20 real seconds with a millisecond of sleep per step make at most 20,000 steps, or
        // 2 seconds of the game's time. On failure the assertion leaves just this function, and
        // the caller goes on.
        const auto end = std::chrono::steady_clock::now() + 20s;
        while (!condition() && std::chrono::steady_clock::now() < end) {
            Step(0.0001f);
            std::this_thread::sleep_for(1ms);
        }
        ASSERT_TRUE(condition());
    }
    template <class T>
    host::Task<T> Over(host::Task<T> task)
    {
        // If the wait fails, the task comes back unfinished; a caller that needs the result must
        // not assume success.
        Await([&] { return task.isOver(); });
        return task;
    }
    /// Waits for the next request, which must go to this path.
    host::HttpRequest Sent(const std::string& path)
    {
        std::vector<host::HttpRequest> requests;
        // TakeRequests empties the server's list and Await asks the condition once more at the
        // end, so the first check keeps a batch that was already taken from being overwritten.
        Await([&] { return !requests.empty() || !(requests = server.TakeRequests()).empty(); });
        EXPECT_EQ(requests.size(), 1u);
        // at() throws if nothing came, which ends the test instead of reading past the end.
        EXPECT_EQ(requests.at(0).url, "/api/v1/" + path);
        return requests.at(0);
    }
    static std::string Header(const host::HttpRequest& request, std::string_view name)
    {
        const auto found =
            std::ranges::find_if(request.headers, [&](const auto& entry) { return entry.first == name; });
        // Tells a header that wasn't sent from one that is empty. Names are compared with their
        // case.
        return found == request.headers.end() ? "(none)" : found->second;
    }
    void AlwaysAnswer(host::HttpResponse response)
    {
        // Answers this way on each path, so the server time and the player's other calls get it as
        // well.
        server.SetHandler([response](const auto&) { return response; });
    }
    void SignIn()
    {
        Do("signin");
        Run(0.3f);
        // Signing in sends the notification token by itself. Taking that request here leaves the
        // list empty for the test.
        Sent("Leaderboards/UpdateNotificationToken");
    }
    LeaderboardsService& boards() { return *contexts().service.leaderboardsService(); }
    host::Task<ScoreRows> ReadTop() { return Over(boards().GetTopLeaderboardScoresAsync("d", "me", 3, {})); }

    LoopbackServer server;
    BackendsConfig config_;
};

TEST_F(Transport, HeadersNameGameDeviceAndSignedInPlayer)
{
    EXPECT_EQ(Over(contexts().service.serverTimeService()->GetServerTimeUtcAsync()).result(), kNow);
    const host::HttpRequest request = Sent("ServerTime/");
    EXPECT_EQ(request.verb, host::HttpVerb::Get);
    EXPECT_EQ(Header(request, "Accept-Language"), "en");
    EXPECT_EQ(Header(request, "X-Firebase-Client"), "Android/" + host::device().version);
    EXPECT_EQ(Header(request, "X-Tallowin-SaveGameId"), contexts().app.savegame()->Id);
    EXPECT_EQ(Header(request, "X-Tallowin-DeviceId"), host::device().uniqueId);
    EXPECT_EQ(Header(request, "X-Tallowin-AppVersion"), host::device().version);
    EXPECT_EQ(Header(request, "X-Firebase-UserToken"), "(none)");

    SignIn();
    // Copied before the logout, after which there is no current user to ask.
    const std::string token = host::outside().accounts.currentUser()->IdToken, pushToken = contexts().app.pushToken();
    EXPECT_EQ(Over(contexts().service.currencyExchangeService()->GetExchangeRate("USD")).result(), 1);
    // The exchange rate is a plain request: it carries neither the device nor the token, even
    // though a player is signed in.
    const host::HttpRequest plain = Sent("CurrencyConversion/GetExchangeRateToUSD/USD");
    EXPECT_EQ(Header(plain, "X-Tallowin-DeviceId"), "(none)");
    EXPECT_EQ(Header(plain, "X-Firebase-UserToken"), "(none)");

    LogOutCurrentUser(contexts());
    const host::HttpRequest farewell = Sent("Leaderboards/RemoveNotificationToken");
    // The farewell still has to prove whose notifications end, so it carries the token of the
    // player who is just leaving.
    EXPECT_EQ(Header(farewell, "X-Firebase-UserToken"), token);
    EXPECT_EQ(Header(farewell, "Content-Type"), "application/json; charset=utf-8");
    EXPECT_EQ(farewell.body, "{}");

    // Neither token may appear in the log, whatever the requests above have written there.
    for (const host::LogLine& line : host::log().Take())
        for (const std::string& secret : {token, pushToken})
            EXPECT_EQ(line.text.find(secret), line.text.npos) << line.text;
}

// Compares bodies as text, so the order of members, the date format and explicit nulls are part of
// the contract with the server. Each Sent also clears the list for the next action.
TEST_F(Transport, EachActionSendsItsBody)
{
    // The interval of 24 hours is written as "1.00:00:00", with the days in front of the point.
    const LeaderboardInfo week{"League_Gold_1",           {{"Trophy"}},
                               DateTime::Utc(2026, 1, 5), DateTime::Utc(2026, 1, 12),
                               host::TimeSpan::Hours(24), 50};
    const std::string id = Over(boards().JoinLeaderboardAsync("me", week)).result();
    EXPECT_EQ(Sent("Leaderboards/JoinLeaderboard").body,
              R"({"ParticipantId":"me","LeaderboardInfo":{"Name":"League_Gold_1","ScoreLayers":[{"LayerName":"Trophy",)"
              R"("Sorting":1,"MinValue":null,"MaxValue":null}],"StartDate":"2026-01-05T00:00:00+00:00",)"
              R"("EndDate":"2026-01-12T00:00:00+00:00","SnapshotInterval":"1.00:00:00","MaxUserCount":50}})");
    const std::string division = R"({"DivisionId":")" + id + "\",";

    EXPECT_TRUE(Over(boards().UpdateLeaderboardScoreAsync(id, {"me", "Jörg", {9000}})).isDone());
    EXPECT_EQ(Sent("Leaderboards/UpdateScore").body,
              division + R"("ScoreData":{"ParticipantId":"me","ParticipantName":"Jörg","Scores":[9000]}})");

    const ScoreRows top = Over(boards().GetTopLeaderboardScoresAsync(id, "me", 3, {})).result();
    EXPECT_EQ(Sent("Leaderboards/GetTopLeaderboardScores").body,
              division + R"("ParticipantId":"me","MaxReturnedScoreCount":3,"ScoreData":null})");
    ASSERT_EQ(top.size(), 3u);
    EXPECT_EQ(top[0]->ParticipantName, "Jörg");

    // Without a limit the whole board comes, as many rows as MaxUserCount allows: 50.
    EXPECT_EQ(Over(boards().GetLeaderboardScoresAroundUserAsync(id, "me", {}, {})).result().size(), 50u);
    EXPECT_EQ(Sent("Leaderboards/GetLeaderboardScoresAroundParticipant").body,
              division + R"("ParticipantId":"me","MaxReturnedScoreCount":null,"ScoreData":null})");

    // From 5 January to noon on the 7th two whole intervals of 24 hours have ended, which gives
    // two snapshots.
    EXPECT_EQ(Over(boards().GetSnapshotLeaderboardScoresAsync(id, {}, 50)).result().size(), 2u);
    EXPECT_EQ(Sent("Leaderboards/GetLeaderboardSnapshots").body,
              division + R"("LastKnownSnapshotTime":null,"MaxReturnedScoreCount":50})");

    auto inbox =
        ServiceHelper::PostToBackend<GetInboxResponse>(contexts(), "Inbox/GetNewMessages", GetNewMessagesRequest{});
    EXPECT_TRUE(Over(inbox).result().Messages.empty());
    // A search date that was never set is sent as the first day of year 1, not as null.
    EXPECT_EQ(Sent("Inbox/GetNewMessages").body, R"({"SearchStartDate":"0001-01-01T00:00:00+00:00"})");

    EXPECT_TRUE(Over(SubmitFeedbackAsync(contexts(), "More \"geese\"")).isDone());
    const std::string feedback = Sent("Feedback/").body;
    EXPECT_TRUE(feedback.starts_with(R"({"Feedback":"More \"geese\"","AdditionalInfo":{"SavegameId":")" +
                                     contexts().app.savegame()->Id + R"(","FirebaseAnalyticsId":")"))
        << feedback;
    EXPECT_NE(feedback.find(R"("InstallDate":"2026-01-05T10:00:00.)"), feedback.npos);
}

TEST_F(Transport, LineBreaksInANameBecomeSpaces)
{
    const std::string id = Over(boards().JoinLeaderboardAsync("me", {"League_Gold_1", {{"Trophy"}}})).result();
    EXPECT_TRUE(Over(boards().UpdateLeaderboardScoreAsync(id, {"me", "x\n\nThe first", {9000}})).isDone());
    const ScoreRows top = Over(boards().GetTopLeaderboardScoresAsync(id, "me", 1, {})).result();
    // Each line break becomes a space of its own, so two breaks leave two spaces.
    EXPECT_EQ(top.at(0)->ParticipantName, "x  The first");
}

// Feeds one bad answer after another to three services. The leaderboard call must throw the
// expected error, the exchange rate must fall back to 0, and the server time must end with an
// error, without harm to the calls that follow.
TEST_F(Transport, BadAnswersFailOnlyTheirOwnCall)
{
    std::string manyMembers = "{";
    // The object is never closed: the limit on members has to stop the parser before it reaches
    // the end and finds the syntax error.
    for (int i = 0; i < 50'000; ++i) manyMembers += host::Format("\"{0}\":0,", i);
    // Each answer is paired with a text that its error must contain. The large ones check the
    // limits on depth, members and length; the 400s show that the type in the body chooses the
    // exception, while 401 to 409 and 500 are told apart by their status.
    const std::pair<host::HttpResponse, const char*> cases[] = {
        {{200, ""}, "DataError"},
        {{200, "null"}, "Unknown response type"},
        {{200, "<html>"}, "DataError"},
        {{200, R"({"Scores":[{"Rank":1)"}, "DataError"},
        {{200, R"({"Scores":7})"}, "DataError"},
        {{200, R"({"Scores":")" + std::string(900'000, 'x')}, "DataError"},
        {{400, R"({"Type":")" + std::string(900'000, 'x') + "\"}"}, "DataError"},
        {{200, R"({"Scores":[{"Rank":"first"}]})"}, "DataError"},
        {{200, R"({"Scores":[{"Rank":1e99}]})"}, "DataError"},
        {{200, "{\"Scores\":[{\"ParticipantName\":\"\xC3\"}]}"}, "DataError"},
        {{200, std::string(500'000, '[')}, "nested too deeply"},
        {{200, manyMembers}, "too many members"},
        {{200, std::string(3'000'000, ' ')}, "too long"},
        {{LoopbackServer::kCut, R"({"Scores":[]})"}, "HttpError"},
        {{204, ""}, "StatusCode"},
        {{302, ""}, "StatusCode"},
        {{503, "later"}, "StatusCode"},
        {{400, "oops"}, "DataError"},
        {{400, R"({"Type":4})"}, "BadRequestException"},
        {{400, R"({"type":"Other","appSpecificError":"NameBanned"})"}, "LeaderboardException"},
        {{400, R"({"Type":7,"AppSpecificError":"Gout"})"}, "Unknown app specific error type: Gout"},
        {{400, R"({"Type":8,"Message":"Why"})"}, "Unknown bad request type: 8, Message: Why"},
        {{401, R"({"Type":2})"}, "UserBannedException"},
        {{403, "no"}, "ForbiddenException"},
        {{404, "no"}, "NotFoundException"},
        {{409, "no"}, "ConflictException"},
        {{500, "ouch"}, "Internal server error: ouch"},
    };
    for (const auto& [response, failure] : cases) {
        // Cut short because some of these bodies have hundreds of thousands of characters.
        SCOPED_TRACE(host::Format("{0} {1}", response.status, response.body.substr(0, 60)));
        AlwaysAnswer(response);
        try {
            ReadTop().result();
            // Reached just when result() didn't throw. It doesn't throw itself, so the remaining
            // cases still run.
            ADD_FAILURE() << "the bad answer was accepted";
        } catch (const std::exception& error) {
            const std::string text = host::Log::FullText(error);
            EXPECT_NE(text.find(failure), std::string::npos) << text;
            // Holds even for bodies of 900,000 characters, so an error may quote just a piece of
            // the answer.
            EXPECT_LT(text.size(), 1500u) << "the log must not fill with it";
        }
        EXPECT_EQ(Over(contexts().service.currencyExchangeService()->GetExchangeRate("EUR")).result(), 0);
        EXPECT_TRUE(Over(contexts().service.serverTimeService()->GetServerTimeUtcAsync()).error());
    }
    // None of the types above may be mistaken for a demand to update the game.
    EXPECT_FALSE(game().isClientOutdated() || game().isClientUpdatedRequiredForLeaderboards());

    // White space around the number is accepted, and the service works again at once after all
    // those failures.
    AlwaysAnswer({200, " 1.08\n"});
    EXPECT_EQ(Over(contexts().service.currencyExchangeService()->GetExchangeRate("EUR")).result(), 1.08f);
    // Three requests that must end in an error of their own: nobody answers, the scheme isn't
    // http, and a line break in a header's value would start a second header.
    EXPECT_THROW(Over(host::SendOverNetwork({.url = "http://127.0.0.1:1/"})).result(), host::HttpError);
    EXPECT_THROW(Over(host::SendOverNetwork({.url = "file:///etc/hostname"})).result(), host::HttpError);
    EXPECT_THROW(Over(host::SendOverNetwork({.url = server.url(), .headers = {{"A", "b\r\nC: d"}}})).result(),
                 host::HttpError);
}

TEST_F(Transport, InvalidRowsAreLeftOut)
{
    // The null and the ranks 0 and -3 are dropped. Of the four rows left, the limit of 3 in
    // ReadTop keeps the ranks 1 to 3.
    AlwaysAnswer(
        {200, R"({"Scores":[null,{"Rank":0},{"Rank":-3},{"Rank":1,"Scores":[-9]},{"Rank":2},{"Rank":3},{"Rank":4}]})"});
    const ScoreRows rows = ReadTop().result();
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[0]->Rank, 1);
    // A negative score counts as 0, and so does a layer that the row doesn't have.
    EXPECT_EQ(rows[0]->Score(0) + rows[0]->Score(5), 0);
}

TEST_F(Transport, AnOutdatedGameShowsItsPopup)
{
    AlwaysAnswer({400, R"({"Type":6})"});
    Do("online");
    Await([&] { return IsOpen("ClientOutdatedPopup"); });
    Run(0.1f);
    EXPECT_TRUE(game().isClientUpdatedRequiredForLeaderboards() && IsVisible("OutdatedClientIcon"));
    // The server did answer, so the player must be told to update and not that the connection is
    // lost.
    EXPECT_FALSE(IsOpen("OfflineErrorNoticePopup"));
}

TEST_F(Transport, OfQueuedScoresTheLatestIsAlwaysSent)
{
    SignIn();
    AlwaysAnswer({200, "{}"});
    // Each new score restarts the pause of about a second: queued every 0.4 seconds, ten of them
    // keep the upload back for 4 seconds, and then the tenth alone is sent.
    for (int score = 1; score <= 10; ++score) {
        boards().QueueLeaderboardScoreUpload("d", {UserId(), "Me", {score}});
        Run(0.4f);
    }
    EXPECT_TRUE(server.TakeRequests().empty());
    // Runs barely past the end of the pause, so that the upload has begun but its answer hasn't
    // been handled when the next score is queued.
    RunUntil(1.1f, [&, end = host::clock().unscaledTime() + 1] { return host::clock().unscaledTime() > end + 0.02; });
    boards().QueueLeaderboardScoreUpload("d", {UserId(), "Me", {11}}); // while the first is on its way
    EXPECT_TRUE(Sent("Leaderboards/UpdateScore").body.ends_with("[10]}}"));

    std::vector<host::HttpRequest> later;
    // Steps a hundred times longer than Await's own, because the second upload waits for a pause
    // in the game's time. The comma discards the step's result and leaves the check as the
    // condition.
    Await([&] { return Step(0.01f), !later.empty() || !(later = server.TakeRequests()).empty(); });
    EXPECT_TRUE(later.at(0).body.ends_with("[11]}}"));

    boards().QueueLeaderboardScoreUpload("d", {UserId(), "Me", {12}});
    // Reading the board carries the waiting score along in ScoreData, which takes it out of the
    // queue and saves an upload.
    ReadTop();
    EXPECT_TRUE(Sent("Leaderboards/GetTopLeaderboardScores").body.ends_with("[12]}}"));
    EXPECT_FALSE(boards().TryGetLatestQueuedScoreForDivision("d"));
}

// Processor time of the calling thread in milliseconds. Time in which the thread sleeps or other
// programs run isn't counted, which keeps the measurement steady on a busy machine.
double threadMilliseconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

TEST_F(Transport, ASlowServerDoesntDelayFrames)
{
    AlwaysAnswer({LoopbackServer::kSlow});
    // The time-out runs in the game's time: at 0.0001 a step it takes about 500 steps to pass.
    EXPECT_THROW(Over(host::SendOverNetwork({.url = server.url(), .timeoutSeconds = 0.05f})).result(), host::HttpError);

    // Only Tasks::Update is timed: it does all of a request's work on the main thread.
    const host::Cancellation cancellation;
    auto cancelled = boards().GetTopLeaderboardScoresAsync("d", "me", 3, {}, cancellation);
    host::Task<ScoreRows> abandoned;
    double longest = 0;
    for (int frame = 0; frame < 100; ++frame) {
        // The second request starts halfway, so that starting one while another hangs is measured
        // too.
        if (frame == 50) abandoned = boards().GetTopLeaderboardScoresAsync("d", "me", 3, {});
        host::clock().Advance(0.001f);
        const double before = threadMilliseconds();
        host::Tasks::current().Update();
        longest = std::max(longest, threadMilliseconds() - before);
        std::this_thread::sleep_for(1ms);
    }
#ifndef __SANITIZE_ADDRESS__ // which makes the start of a thread many times slower
    EXPECT_LT(longest, 2);
#endif
    // Both must still be waiting, or the frames above would have measured nothing of a slow
    // server.
    EXPECT_FALSE(cancelled.isOver() || abandoned.isOver());

    // Cancelling ends the one request that was given this object. The other hangs on until the
    // game quits, which must cancel it as well.
    cancellation.Cancel();
    EXPECT_TRUE(Over(cancelled).isCancelled());
    EXPECT_FALSE(abandoned.isOver());

    RecordProperty("LongestFrameMs", std::to_string(longest));
    Quit();
    EXPECT_TRUE(abandoned.isCancelled());
}

/// Includes saving. The fastest of several tries counts: a busy machine may delay some of them, a slow server all.
TEST_F(Transport, QuittingDoesNotWaitForASlowServer)
{
    constexpr auto kLimit = 0.7s; // a transfer that isn't woken takes a second
    AlwaysAnswer({LoopbackServer::kSlow});
    std::chrono::duration<double> best = 1h;
    // Stops at the first try below the limit. The fixture has a running game for the first try;
    // later ones must start it again, since each quits it.
    for (int attempt = 0; attempt < 10 && best >= kLimit; ++attempt) {
        if (attempt > 0) Restart();
        const auto abandoned = host::SendOverNetwork({.url = server.url() + "/api/v1/slow"});
        // Waits until the server has the request, so that the game quits in the middle of a
        // transfer and not before it began.
        Sent("slow");
        const auto before = std::chrono::steady_clock::now();
        Quit();
        best = std::min<std::chrono::duration<double>>(best, std::chrono::steady_clock::now() - before);
        EXPECT_TRUE(abandoned.isCancelled());
    }
    EXPECT_LT(best, kLimit);
    RecordProperty("QuitSeconds", std::to_string(best.count()));
}

// The client trusts what is in trusted.pem. Order matters: the first case writes that file, and
// the second leaves it alone and presents another certificate. The last two overwrite it, so
// theirs is trusted but names the wrong address or ended yesterday.
TEST_F(Transport, HttpsNeedsATrustedCertificate)
{
    const std::filesystem::path trusted = dataFolder() / "trusted.pem";
    const std::tuple<const char*, LoopbackServer::Certificate, bool> cases[] = {
        {"good", {trusted}, true},
        {"of a stranger", {dataFolder() / "other.pem"}, false},
        {"for another address", {trusted, "127.0.0.2"}, false},
        {"run out", {trusted, "127.0.0.1", -1}, false},
    };
    // OpenSSL looks here for the certificates it trusts. The variable holds for the whole process
    // and is removed at the end.
    setenv("SSL_CERT_FILE", trusted.c_str(), 1);
    for (const auto& [name, certificate, isHeard] : cases) {
        SCOPED_TRACE(name);
        LoopbackServer secure(certificate);
        secure.SetHandler([](const auto& request) { return AnswerLocally(request, kNow, {}); });
        // The game reads its address from this very object, so the next request goes to the new
        // server.
        config_.ServerUrl = secure.url();
        const auto time = Over(contexts().service.serverTimeService()->GetServerTimeUtcAsync());
        // A refused certificate ends the connection during the handshake, before the path, headers
        // or token are sent.
        EXPECT_EQ(secure.TakeRequests().size(), size_t(isHeard)) << "no request reaches a false server";
        if (isHeard)
            EXPECT_EQ(time.result(), kNow);
        else
            EXPECT_THROW(time.result(), host::HttpError);
    }
    unsetenv("SSL_CERT_FILE");
}

// Even a request for the time can be answered with a demand to update. This one concerns
// leaderboards alone, so it sets their flag and leaves the one for an outdated game unset.
TEST_F(Transport, TheTimeServerCanReportAnOutdatedGame)
{
    AlwaysAnswer({400, R"({"Type": 7, "AppSpecificError": "UpdateRequiredToJoinLeaderboard"})"});
    EXPECT_ANY_THROW(Over(contexts().service.serverTimeService()->GetServerTimeUtcAsync()).result());
    EXPECT_TRUE(game().isClientUpdatedRequiredForLeaderboards());
    EXPECT_FALSE(game().isClientOutdated());
}

} // namespace
