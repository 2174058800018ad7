// HTTP: one request to a server and its whole answer, without ever delaying a frame.
#pragma once

#include "host/scene/task.h"

#include <string>
#include <utility>
#include <vector>

namespace host {

enum class HttpVerb : int32_t { Get, Post, Put, Delete };

struct HttpRequest {
    HttpVerb verb = HttpVerb::Get;
    std::string url;
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = {}; ///< sent with Post and Put only
    float timeoutSeconds = 30;
};

struct HttpResponse {
    int status = 0;
    std::string body = {};

    bool isSuccess() const { return status >= 200 && status < 300; }
};

/// No whole answer came: no route, a bad certificate, a time-out, a broken connection, or more than
/// `kLongestHttpAnswer`.
struct HttpError : std::runtime_error {
    using runtime_error::runtime_error;
};

inline constexpr size_t kLongestHttpAnswer = 1 << 20; ///< bytes

/// Speaks http and https. Redirections aren't followed: they would take the headers, tokens included, elsewhere.
/// It trusts the system's authorities, and those in the file that the variable SSL_CERT_FILE names.
Task<HttpResponse> SendOverNetwork(HttpRequest request, Cancellation cancellation = {});

} // namespace host
