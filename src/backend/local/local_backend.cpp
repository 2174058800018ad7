#include "backend/local/local_backend.h"

#include "backend/local/local_boards.h"
#include "backend/messages.h"
#include "host/data/files.h"
#include "host/log.h"

namespace {

template <class Record>
Record parsed(std::string_view json)
{
    Record record;
    host::FromJson(json, record);
    return record;
}

std::string written(const auto& record) { return host::toJson(record, host::EnumStyle::Number); }

/// Empty when there is no such file.
std::string contentOf(const std::filesystem::path& file)
{
    host::fileWriter().Wait(); // the last request's change may still be on its way to the disk
    return host::readFile(file).value_or("");
}

LocalBoards boardsFrom(const std::string& json, const std::filesystem::path& file)
{
    try {
        if (!json.empty()) return parsed<LocalBoards>(json);
    } catch (const host::DataError& error) { // then the game gets a 404 and joins again
        host::log().Warning(file.string() + " is damaged: " + error.what());
    }
    return {};
}

std::string AnswerForBoards(std::string_view action, std::string_view body, const host::DateTime& now,
                            const std::filesystem::path& file)
{
    if (action == "UpdateNotificationToken" || action == "RemoveNotificationToken") return "{}"; // it sends none

    const std::string before = contentOf(file);
    LocalBoards boards = boardsFrom(before, file);
    std::string answer = "{}";
    if (action == "JoinLeaderboard")
        answer = written(boards.Join(parsed<JoinLeaderboardRequest>(body), now));
    else if (action == "UpdateScore")
        boards.UpdateScore(parsed<LeaderboardUpdateScoreRequest>(body), now);
    else if (action == "GetTopLeaderboardScores")
        answer = written(boards.GetScores(parsed<GetLeaderboardScoresRequest>(body), false, now));
    else if (action == "GetLeaderboardScoresAroundParticipant")
        answer = written(boards.GetScores(parsed<GetLeaderboardScoresRequest>(body), true, now));
    else if (action == "GetLeaderboardSnapshots")
        answer = written(boards.GetSnapshots(parsed<GetLeaderboardSnapshotsRequest>(body), now));
    else
        throw NotFoundException("No such action");

    if (std::string after = written(boards); after != before) host::fileWriter().Write(file, std::move(after));
    return answer;
}

std::string newMessages(const GetNewMessagesRequest& request, const host::DateTime& now,
                        const std::filesystem::path& file)
{
    auto inbox = parsed<GetInboxResponse>(host::readFile(file).value_or("{}"));
    std::erase_if(inbox.Messages, [&](const InboxMessage& message) {
        return message.CreatedAt <= request.SearchStartDate || message.CreatedAt.utc() > now;
    });
    return written(inbox);
}

std::string Answer(const host::HttpRequest& request, const host::DateTime& now, const std::filesystem::path& folder)
{
    constexpr std::string_view kBoards = "/api/v1/Leaderboards/";
    const std::string_view path = request.url;
    if (request.verb == host::HttpVerb::Get) {
        if (path == "/api/v1/ServerTime/") return now.text();
        if (path == "/api/v1/CurrencyConversion/GetExchangeRateToUSD/USD") return "1"; // the local store's only money
    } else if (path.starts_with(kBoards)) {
        return AnswerForBoards(path.substr(kBoards.size()), request.body, now, folder / "boards.json");
    } else if (path == "/api/v1/Inbox/GetNewMessages") {
        return newMessages(parsed<GetNewMessagesRequest>(request.body), now, folder / "inbox.json");
    } else if (path == "/api/v1/Feedback/") {
        const std::filesystem::path file = folder / "feedback.jsonl";
        host::fileWriter().Write(file, contentOf(file) + written(parsed<FeedbackRequest>(request.body)) + "\n");
        return "{}";
    }
    throw NotFoundException("No such address");
}

} // namespace

host::HttpResponse AnswerLocally(const host::HttpRequest& request, const host::DateTime& now,
                                 const std::filesystem::path& folder)
{
    try {
        return {200, Answer(request, now, folder)};
    } catch (const AppSpecificBadRequestException& error) {
        return {400, written(BadRequestResponse{error.Type, error.what(), error.AppSpecificError})};
    } catch (const NotFoundException& error) {
        return {404, error.what()};
    } catch (const std::exception& error) {
        return {500, error.what()};
    }
}

void ForgetPlayer(const std::string& userId, const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "boards.json";
    const std::string before = contentOf(file);
    if (before.empty()) return;
    LocalBoards boards = boardsFrom(before, file);
    boards.Forget(userId);
    host::fileWriter().Write(file, written(boards));
}
