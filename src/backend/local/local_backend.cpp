/*
 * Answers the game's requests from JSON files in one folder instead of over the network.
 * `AnswerLocally` hands each request to `Answer`, which picks a handler by verb and address, and
 * turns what the handlers throw into status codes. The boards are loaded anew for each request,
 * changed in memory and written back, so nothing is kept here between calls. Writes are queued on
 * the shared file writer, which `ContentOf` waits for before it reads.
 */
#include "backend/local/local_backend.h"

#include "backend/local/local_boards.h"
#include "backend/messages.h"
#include "host/data/files.h"
#include "host/log.h"

namespace {

template <class Record>
Record Parsed(std::string_view json)
{
    Record record;
    host::FromJson(json, record);
    return record;
}

std::string Written(const auto& record) { return host::ToJson(record, host::EnumStyle::Number); }

/// Empty when there is no such file.
std::string ContentOf(const std::filesystem::path& file)
{
    host::fileWriter().Wait(); // the last request's change may still be on its way to the disk
    return host::ReadFile(file).value_or("");
}

LocalBoards BoardsFrom(const std::string& json, const std::filesystem::path& file)
{
    try {
        if (!json.empty()) return Parsed<LocalBoards>(json);
    } catch (const host::DataError& error) { // then the game gets a 404 and joins again
        host::log().Warning(file.string() + " is damaged: " + error.what());
    }
    // Serves for a missing file and for a damaged one. The text of these empty boards differs from
    // the damaged text, so the first request that succeeds afterwards replaces the file.
    return {};
}

std::string AnswerForBoards(std::string_view action, std::string_view body, const host::DateTime& now,
                            const std::filesystem::path& file)
{
    if (action == "UpdateNotificationToken" || action == "RemoveNotificationToken") return "{}"; // it sends none

    const std::string before = ContentOf(file);
    LocalBoards boards = BoardsFrom(before, file);
    // Stays the answer to "UpdateScore", which has nothing to tell but its success.
    std::string answer = "{}";
    if (action == "JoinLeaderboard")
        answer = Written(boards.Join(Parsed<JoinLeaderboardRequest>(body), now));
    else if (action == "UpdateScore")
        boards.UpdateScore(Parsed<LeaderboardUpdateScoreRequest>(body), now);
    else if (action == "GetTopLeaderboardScores")
        answer = Written(boards.GetScores(Parsed<GetLeaderboardScoresRequest>(body), false, now));
    else if (action == "GetLeaderboardScoresAroundParticipant")
        answer = Written(boards.GetScores(Parsed<GetLeaderboardScoresRequest>(body), true, now));
    else if (action == "GetLeaderboardSnapshots")
        answer = Written(boards.GetSnapshots(Parsed<GetLeaderboardSnapshotsRequest>(body), now));
    else
        throw NotFoundException("No such action");

    // Compared for every action, because reads can change the boards too: they may carry a score.
    // A handler that throws never gets here, so its changes are dropped.
    if (std::string after = Written(boards); after != before) host::fileWriter().Write(file, std::move(after));
    return answer;
}

std::string NewMessages(const GetNewMessagesRequest& request, const host::DateTime& now,
                        const std::filesystem::path& file)
{
    // A missing file reads as an inbox without messages.
    auto inbox = Parsed<GetInboxResponse>(host::ReadFile(file).value_or("{}"));
    // Keeps what lies after the start date and up to now: for a search from 10:00 at 12:00, a
    // message of 10:00 is left out, those of 10:01 and 12:00 are kept, and one of 12:01 waits for
    // its time.
    std::erase_if(inbox.Messages, [&](const InboxMessage& message) {
        return message.CreatedAt <= request.SearchStartDate || message.CreatedAt.utc() > now;
    });
    return Written(inbox);
}

std::string Answer(const host::HttpRequest& request, const host::DateTime& now, const std::filesystem::path& folder)
{
    constexpr std::string_view kBoards = "/api/v1/Leaderboards/";
    // Compared from its first character, so the address must come without a server in front.
    const std::string_view path = request.url;
    if (request.verb == host::HttpVerb::Get) {
        if (path == "/api/v1/ServerTime/") return now.text();
        if (path == "/api/v1/CurrencyConversion/GetExchangeRateToUSD/USD") return "1"; // the local store's only money
    } else if (path.starts_with(kBoards)) {
        return AnswerForBoards(path.substr(kBoards.size()), request.body, now, folder / "boards.json");
    } else if (path == "/api/v1/Inbox/GetNewMessages") {
        return NewMessages(Parsed<GetNewMessagesRequest>(request.body), now, folder / "inbox.json");
    } else if (path == "/api/v1/Feedback/") {
        const std::filesystem::path file = folder / "feedback.jsonl";
        // Adds one line by writing the whole file again. `ContentOf` waits for the previous write,
        // so two messages in quick succession both stay.
        host::fileWriter().Write(file, ContentOf(file) + Written(Parsed<FeedbackRequest>(request.body)) + "\n");
        return "{}";
    }
    // A GET for another address ends here as well, since the later branches serve only the other
    // verbs.
    throw NotFoundException("No such address");
}

} // namespace

host::HttpResponse AnswerLocally(const host::HttpRequest& request, const host::DateTime& now,
                                 const std::filesystem::path& folder)
{
    // The two specific types derive from `std::runtime_error`, so their handlers must come before
    // the general one, or every failure would be a 500.
    try {
        return {200, Answer(request, now, folder)};
    } catch (const AppSpecificBadRequestException& error) {
        return {400, Written(BadRequestResponse{error.Type, error.what(), error.AppSpecificError})};
    } catch (const NotFoundException& error) {
        return {404, error.what()};
    } catch (const std::exception& error) {
        return {500, error.what()};
    }
}

void ForgetPlayer(const std::string& userId, const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "boards.json";
    const std::string before = ContentOf(file);
    // No file means no boards to clear, and none is created.
    if (before.empty()) return;
    LocalBoards boards = BoardsFrom(before, file);
    boards.Forget(userId);
    host::fileWriter().Write(file, Written(boards));
}
