// Service helper: the one way to the game's backend. A call is one request; nothing is tried again, kept or queued.
#pragma once

#include "app/logging.h"
#include "app/strings.h"
#include "backend/messages.h"
#include "host/outside/http.h"

namespace ServiceHelper {

/// The configured server's address with "/api/v1". Without a server it is only that path.
std::string BackendBaseUrl(const Contexts& contexts);

/// Sends the request as it is: to the network, or to the stand-in when its address is only a path.
host::Task<host::HttpResponse> Send(host::HttpRequest request, host::Cancellation cancellation = {});
/// With the headers that name the game, the device and the player.
host::Task<host::HttpResponse> TrySendRequestAsync(Contexts& contexts, host::HttpVerb verb, std::string url,
                                                   std::string json = {}, host::Cancellation cancellation = {});

/// Throws the exception that an `AppSpecificError` stands for.
using BadRequestHandler = void (*)(const std::string& appSpecificError);
/// Throws the exception of errors.h that an answer other than 200 stands for.
void ThrowIfError(Contexts& contexts, const host::HttpResponse& response, BadRequestHandler handler = nullptr);

/// The one short line that a successful answer consists of, without blanks at its ends. Throws for other statuses.
std::string PlainText(const host::HttpResponse& response);

/// In characters. More of a server's message isn't kept: it may end up in the log.
inline constexpr size_t kLongestMessage = 1000;

/// Throws a DataError for a document that no server of ours would send, and whose parsing could cost seconds or the
/// stack.
void CheckShape(std::string_view json);

template <class T>
T TryDeserializeAs(std::string_view json)
{
    if constexpr (std::is_same_v<T, OkResponse>) {
        return {};
    } else {
        CheckShape(json);
        std::optional<T> response;
        try {
            host::FromJson(json, response);
        } catch (const host::DataError& error) { // which may quote the whole answer
            throw host::DataError(Truncate(error.what(), kLongestMessage));
        }
        if (!response) throw host::DataError("Unknown response type: null");
        return std::move(*response);
    }
}

struct Call {
    std::string baseUrl;
    std::string action;
    BadRequestHandler badRequestHandler = nullptr;
    std::optional<ModuleLogger> logger = {}; ///< hears of every failure
    host::Cancellation cancellation = {};
    host::HttpVerb verb = host::HttpVerb::Post;
};

template <class Response, class Request>
host::Task<Response> TrySendRequestAndUnwrapAsync(Contexts& contexts, Call call, Request request)
{
    try {
        auto sent = TrySendRequestAsync(contexts, call.verb, call.baseUrl + "/" + call.action,
                                        host::ToJson(request, host::EnumStyle::Number), call.cancellation);
        const host::HttpResponse& response = co_await sent;
        ThrowIfError(contexts, response, call.badRequestHandler);
        co_return TryDeserializeAs<Response>(response.body);
    } catch (...) {
        if (call.logger)
            call.logger->Warning(std::current_exception(), "Error while processing response from {0}", call.action);
        throw;
    }
}

/// For callers without errors, a logger or a time-out of their own.
template <class Response, class Request>
host::Task<Response> PostToBackend(Contexts& contexts, std::string segment, Request request)
{
    return TrySendRequestAndUnwrapAsync<Response>(contexts, {BackendBaseUrl(contexts), std::move(segment)},
                                                  std::move(request));
}

} // namespace ServiceHelper
