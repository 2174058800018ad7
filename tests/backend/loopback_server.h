// A real server on a free port of this machine.
#pragma once

#include "host/outside/http.h"

#include <filesystem>

class LoopbackServer {
public:
    /// Called on the server's threads, with the path as the address.
    using Handler = std::function<host::HttpResponse(const host::HttpRequest&)>;
    static constexpr int kCut = -1;  ///< as a status: announces a longer body than it sends, and hangs up
    static constexpr int kSlow = -2; ///< doesn't answer for five seconds, or until the handler changes

    /// A self-signed certificate: a client that trusts this file trusts the server.
    struct Certificate {
        std::filesystem::path file; ///< written by the server
        std::string address = "127.0.0.1";
        int daysLeft = 1;
    };

    /// With a certificate the server speaks https.
    explicit LoopbackServer(const std::optional<Certificate>& certificate = {});
    ~LoopbackServer();

    std::string url() const;
    void SetHandler(Handler handler);
    /// Returns the requests since the last call.
    std::vector<host::HttpRequest> TakeRequests();

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};
