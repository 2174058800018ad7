#include "loopback_server.h"

#include <httplib.h>

#include <condition_variable>
#include <thread>

struct LoopbackServer::Parts {
    void Serve(const httplib::Request& in, httplib::Response& out)
    {
        const host::HttpRequest request{in.method == "GET" ? host::HttpVerb::Get : host::HttpVerb::Post,
                                        in.path,
                                        {in.headers.begin(), in.headers.end()},
                                        in.body};
        std::unique_lock lock(mutex);
        requests.push_back(request);
        const host::HttpResponse response = handler(request);
        if (response.status == kSlow) ending.wait_for(lock, std::chrono::seconds(5), [this] { return isEnding; });
        out.status = response.status > 0 ? response.status : 200;
        if (response.status != kCut) return out.set_content(response.body, "application/json");
        out.set_content_provider(response.body.size() + 100, "application/json", [=](size_t, size_t, auto& sink) {
            sink.write(response.body.data(), response.body.size());
            return false;
        });
    }

    httplib::Server server;
    int port = 0;
    std::thread thread;
    std::mutex mutex;
    std::condition_variable ending;
    bool isEnding = false;
    Handler handler;
    std::vector<host::HttpRequest> requests;
};

LoopbackServer::LoopbackServer() : parts_(std::make_unique<Parts>())
{
    setenv("no_proxy", "127.0.0.1", 1);
    Parts& parts = *parts_;
    const auto serve = [&parts](const httplib::Request& in, httplib::Response& out) { parts.Serve(in, out); };
    parts.server.Get(".*", serve).Post(".*", httplib::Server::Handler(serve));
    parts.port = parts.server.bind_to_any_port("127.0.0.1");
    if (parts.port < 0) throw std::runtime_error("No port on loopback");
    parts.thread = std::thread([&parts] { parts.server.listen_after_bind(); });
    while (!parts.server.is_running()) std::this_thread::yield(); // a stop before that would be lost
}

LoopbackServer::~LoopbackServer()
{
    {
        const std::lock_guard lock(parts_->mutex);
        parts_->isEnding = true;
    }
    parts_->ending.notify_all();
    parts_->server.stop();
    parts_->thread.join();
}

std::string LoopbackServer::url() const { return "http://127.0.0.1:" + std::to_string(parts_->port); }

void LoopbackServer::SetHandler(Handler handler)
{
    const std::lock_guard lock(parts_->mutex);
    parts_->handler = std::move(handler);
}

std::vector<host::HttpRequest> LoopbackServer::TakeRequests()
{
    const std::lock_guard lock(parts_->mutex);
    return std::exchange(parts_->requests, {});
}
