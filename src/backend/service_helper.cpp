#include "backend/service_helper.h"

#include "backend/backend_config.h"
#include "backend/local/local_backend.h"
#include "host/clock.h"
#include "host/device.h"
#include "host/language/texts.h"
#include "host/outside/outside.h"
#include "savegame/records/savegame.h"

std::span<const host::EnumEntry> EnumEntries(BadRequestType)
{
    static constexpr host::EnumEntry kEntries[] = {
        {"Unspecified", 0},
        {"NoUserTokenSupplied", 1},
        {"NoClientVersionSupplied", 2},
        {"InvalidClientVersionSupplied", 3},
        {"SaveGameIdNotSupplied", 4},
        {"DeviceIdNotSupplied", 5},
        {"ClientOutdated", 6},
        {"Other", 7},
    };
    return kEntries;
}

namespace ServiceHelper {
namespace {

constexpr size_t kDeepestNesting = 32;
constexpr int kMostMembers = 256;

[[noreturn]] void ThrowBadRequest(GameContext& game, const BadRequestResponse& response, BadRequestHandler handler)
{
    const std::string message = Truncate(response.Message, kLongestMessage);
    if (response.Type == BadRequestType::ClientOutdated) {
        game.isClientOutdated(true);
        game.isClientUpdatedRequiredForLeaderboards(true);
        throw ClientOutDatedException();
    }
    if (response.Type == BadRequestType::Other) {
        const std::string error = Truncate(response.AppSpecificError.value_or(""), kLongestMessage);
        if (handler) handler(error);
        throw AppSpecificBadRequestException(error);
    }
    if (response.Type < BadRequestType::Unspecified || response.Type > BadRequestType::Other)
        throw std::runtime_error(
            host::Format("Unknown bad request type: {0}, Message: {1}", int(response.Type), message));
    throw BadRequestException(response.Type, message);
}

} // namespace

std::string BackendBaseUrl(const Contexts& contexts) { return contexts.game.backendsConfig()->ServerUrl + "/api/v1"; }

host::Task<host::HttpResponse> Send(host::HttpRequest request, host::Cancellation cancellation)
{
    if (request.url.starts_with('/')) {
        host::Outside& outside = host::outside();
        auto reached = outside.connection.Reach(request.timeoutSeconds, cancellation);
        if (!co_await reached) throw host::HttpError("The server can't be reached");
        const host::DateTime now = host::clock().utcNow() - outside.deviceClockError;
        co_return outside.connection.Return(AnswerLocally(request, now, outside.cloudFolder()));
    }
    co_await host::NextFrame();
    cancellation.ThrowIfCancelled();
    if (host::device().reachability() == host::Reachability::None) throw host::HttpError("There is no network");
    auto answer = host::SendOverNetwork(std::move(request), cancellation);
    co_return std::move(co_await answer);
}

host::Task<host::HttpResponse> TrySendRequestAsync(Contexts& contexts, host::HttpVerb verb, std::string url,
                                                   std::string json, host::Cancellation cancellation)
{
    const host::Device& device = host::device();
    host::HttpRequest request{verb, std::move(url)};
    request.headers = {
        {"Accept-Language", host::texts().selected().Identifier.substr(0, 2)},
        {"X-Firebase-Client", device.platformName + "/" + device.version},
        {"X-Tallowin-SaveGameId", contexts.app.savegame()->Id},
        {"X-Tallowin-DeviceId", device.uniqueId},
        {"X-Tallowin-AppVersion", device.version},
    };
    if (const auto& user = host::outside().accounts.currentUser(); user && !user->IdToken.empty())
        request.headers.emplace_back("X-Firebase-UserToken", user->IdToken);
    if (verb == host::HttpVerb::Post || verb == host::HttpVerb::Put) {
        request.headers.emplace_back("Content-Type", "application/json; charset=utf-8");
        request.body = std::move(json);
    }
    return Send(std::move(request), std::move(cancellation));
}

void ThrowIfError(Contexts& contexts, const host::HttpResponse& response, BadRequestHandler handler)
{
    if (response.status == 200) return;
    const std::string message = Truncate(response.body, kLongestMessage);
    switch (response.status) {
    case 400:
        ThrowBadRequest(contexts.game, TryDeserializeAs<BadRequestResponse>(response.body), handler);
    case 401:
        throw UserBannedException();
    case 403:
        throw ForbiddenException(message);
    case 404:
        throw NotFoundException(message);
    case 409:
        throw ConflictException(message);
    case 500:
        throw std::runtime_error("Internal server error: " + message);
    default:
        throw host::ArgumentOutOfRangeError("StatusCode: " + std::to_string(response.status));
    }
}

std::string PlainText(const host::HttpResponse& response)
{
    if (!response.isSuccess()) throw host::HttpError("StatusCode: " + std::to_string(response.status));
    return Truncate(Trim(response.body), kLongestMessage);
}

void CheckShape(std::string_view json)
{
    std::vector<int> members; // of each object or list that is open
    bool isInText = false;
    for (size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (c == '"') {
            isInText = !isInText;
        } else if (isInText) {
            i += c == '\\';
        } else if (c == '{' || c == '[') {
            members.push_back(0);
            if (members.size() > kDeepestNesting) throw host::DataError("The answer is nested too deeply");
        } else if (!members.empty()) {
            if (c == ':' && ++members.back() > kMostMembers) throw host::DataError("The answer has too many members");
            if (c == '}' || c == ']') members.pop_back();
        }
    }
}

} // namespace ServiceHelper
