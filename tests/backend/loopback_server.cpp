#include "loopback_server.h"

#include <httplib.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <condition_variable>
#include <thread>

namespace {

std::unique_ptr<httplib::Server> MakeSecureServer(const LoopbackServer::Certificate& wanted)
{
    constexpr long kDay = 24 * 60 * 60;
    const std::shared_ptr<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::shared_ptr<X509> owned(X509_new(), X509_free);
    X509* const certificate = owned.get();
    X509_set_version(certificate, X509_VERSION_3);
    // The period begins a week ago, so that it stays well-formed for an expired certificate:
    // daysLeft = -1 gives one that ran from seven days ago until yesterday.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -7 * kDay);
    X509_gmtime_adj(X509_getm_notAfter(certificate), wanted.daysLeft * kDay);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("Loopback"), -1, -1, 0);
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    // Clients compare the address they connect to with this entry. Another address here gives a
    // certificate that is trusted but doesn't fit the server.
    const std::shared_ptr<X509_EXTENSION> address(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("IP:" + wanted.address).c_str()),
        X509_EXTENSION_free);
    X509_add_ext(certificate, address.get(), -1);
    X509_set_pubkey(certificate, key.get());
    // The signature covers the fields set above, so it has to come last.
    X509_sign(certificate, key.get(), EVP_sha256());

    const std::shared_ptr<BIO> file(BIO_new_file(wanted.file.c_str(), "w"), BIO_free);
    PEM_write_bio_X509(file.get(), certificate);
    return std::make_unique<httplib::SSLServer>(certificate, key.get());
}

} // namespace

struct LoopbackServer::Parts {
    void Serve(const httplib::Request& in, httplib::Response& out)
    {
        const host::HttpRequest request{in.method == "GET" ? host::HttpVerb::Get : host::HttpVerb::Post,
                                        in.path,
                                        {in.headers.begin(), in.headers.end()},
                                        in.body};
        // Held while the handler runs: a handler that calls SetHandler or TakeRequests on its own
        // server would block itself.
        std::unique_lock lock(mutex);
        requests.push_back(request);
        const host::HttpResponse response = handler(request);
        // Waiting releases the mutex, so SetHandler can get in. The response was made before the
        // wait, so the old handler's body goes out even if a new handler ended the wait.
        if (response.status == kSlow)
            change.wait_for(lock, std::chrono::seconds(5), [this, now = changes] { return changes != now; });
        out.status = response.status > 0 ? response.status : 200;
        if (response.status != kCut) return out.set_content(response.body, "application/json");
        // Announces 100 bytes more than it has: a body of "{" promises 101 bytes and delivers one,
        // then false breaks off the transfer. The provider runs after Serve has returned, hence
        // the copies.
        out.set_content_provider(response.body.size() + 100, "application/json", [=](size_t, size_t, auto& sink) {
            sink.write(response.body.data(), response.body.size());
            return false;
        });
    }

    std::unique_ptr<httplib::Server> server;
    std::string url;
    std::thread thread;
    std::mutex mutex;
    std::condition_variable change; // the handler has changed, or the server stops
    int changes = 0;
    Handler handler;
    std::vector<host::HttpRequest> requests;
};

LoopbackServer::LoopbackServer(const std::optional<Certificate>& certificate) : parts_(std::make_unique<Parts>())
{
    setenv("no_proxy", "127.0.0.1", 1);
    Parts& parts = *parts_;
    const auto serve = [&parts](const httplib::Request& in, httplib::Response& out) { parts.Serve(in, out); };
    parts.server = certificate ? MakeSecureServer(*certificate) : std::make_unique<httplib::Server>();
    parts.server->Get(".*", serve).Post(".*", httplib::Server::Handler(serve));
    const int port = parts.server->bind_to_any_port("127.0.0.1");
    if (port < 0) throw std::runtime_error("No port on loopback");
    parts.url = std::string(certificate ? "https" : "http") + "://127.0.0.1:" + std::to_string(port);
    parts.thread = std::thread([&parts] { parts.server->listen_after_bind(); });
    while (!parts.server->is_running()) std::this_thread::yield(); // a stop before that would be lost
}

LoopbackServer::~LoopbackServer()
{
    {
        // Counting first releases a request that waits in Serve. Otherwise the join below could
        // take up to five seconds.
        const std::lock_guard lock(parts_->mutex);
        ++parts_->changes;
    }
    parts_->change.notify_all();
    parts_->server->stop();
    parts_->thread.join();
}

std::string LoopbackServer::url() const { return parts_->url; }

void LoopbackServer::SetHandler(Handler handler)
{
    const std::lock_guard lock(parts_->mutex);
    parts_->handler = std::move(handler);
    ++parts_->changes;
    parts_->change.notify_all();
}

std::vector<host::HttpRequest> LoopbackServer::TakeRequests()
{
    const std::lock_guard lock(parts_->mutex);
    return std::exchange(parts_->requests, {});
}
