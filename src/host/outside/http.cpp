/*
 * Sends one request on a thread of its own and hands the answer to the awaiting task.
 * SendOverNetwork starts the thread, Transfer sets up libcurl, Perform runs the transfer until it
 * ends or is stopped, and a Completion carries the response or the exception back. Cancelling and
 * the end of the task both stop the thread through the same token.
 */
#include "host/outside/http.h"

#include <curl/curl.h>

#include <cstdlib>
#include <thread>

namespace host {
namespace {

// The deleter is a type that converts to the release function, so the pointer needs no deleter
// passed in.
template <class T, auto kRelease>
using Handle = std::unique_ptr<T, std::integral_constant<decltype(kRelease), kRelease>>;

const char* NameOf(HttpVerb verb)
{
    constexpr const char* kNames[] = {"GET", "POST", "PUT", "DELETE"};
    if (size_t(verb) >= std::size(kNames)) throw ArgumentOutOfRangeError("verb: " + std::to_string(int(verb)));
    return kNames[size_t(verb)];
}

Handle<curl_slist, curl_slist_free_all> HeaderList(const HttpRequest& request)
{
    Handle<curl_slist, curl_slist_free_all> list(curl_slist_append(nullptr, "Expect:")); // sends a body without asking
    for (const auto& [name, value] : request.headers) {
        const std::string line = value.empty() ? name + ";" : name + ": " + value; // "Name:" would remove the header
        if (line.find_first_of("\r\n") != line.npos) throw HttpError("A line break in the header " + name);
        curl_slist_append(list.get(), line.c_str());
    }
    return list;
}

size_t Receive(char* bytes, size_t, size_t count, void* target)
{
    std::string& body = *static_cast<std::string*>(target);
    // Taking fewer bytes than offered makes libcurl end with CURLE_WRITE_ERROR, which Transfer
    // reports as too long. A body of exactly 1048576 bytes still passes.
    if (body.size() + count > kLongestHttpAnswer) return 0;
    body.append(bytes, count);
    return count;
}

CURLcode Perform(CURL* transfer, const std::stop_token& stop)
{
    const Handle<CURLM, curl_multi_cleanup> multi(curl_multi_init());
    if (!multi) return CURLE_FAILED_INIT;
    // Cuts a poll short. Declared after `multi`, so it is gone before the handle that it wakes.
    const std::stop_callback wake(stop, [&] { curl_multi_wakeup(multi.get()); });
    curl_multi_add_handle(multi.get(), transfer);
    int running = 1;
    while (!stop.stop_requested() && curl_multi_perform(multi.get(), &running) == CURLM_OK && running)
        curl_multi_poll(multi.get(), nullptr, 0, 1000, nullptr);
    int left = 0;
    const CURLMsg* message = curl_multi_info_read(multi.get(), &left);
    // There is no message when the transfer was stopped before its end.
    const CURLcode result = message ? message->data.result : CURLE_ABORTED_BY_CALLBACK;
    curl_multi_remove_handle(multi.get(), transfer);
    return result;
}

HttpResponse Transfer(const HttpRequest& request, const std::stop_token& stop)
{
    // Runs once, before the first transfer; other threads wait for it and share its result.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    // libcurl keeps only a pointer to the list, so it is declared before `transfer` and outlives
    // it.
    const auto headers = HeaderList(request);
    const Handle<CURL, curl_easy_cleanup> transfer(started == CURLE_OK ? curl_easy_init() : nullptr);
    if (!transfer) throw HttpError(curl_easy_strerror(CURLE_FAILED_INIT));

    HttpResponse response;
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(transfer.get(), option, value); };
    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_CUSTOMREQUEST, NameOf(request.verb));
    set(CURLOPT_HTTPHEADER, headers.get());
    // libcurl doesn't copy the body, which stays in `request` until the end. With its size set,
    // zero bytes don't cut it short.
    if (request.verb == HttpVerb::Post || request.verb == HttpVerb::Put) {
        set(CURLOPT_POSTFIELDSIZE, long(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.data());
    }
    set(CURLOPT_WRITEFUNCTION, Receive);
    set(CURLOPT_WRITEDATA, &response.body);
    set(CURLOPT_TIMEOUT_MS, long(request.timeoutSeconds * 1000));
    if (const char* trusted = std::getenv("SSL_CERT_FILE")) set(CURLOPT_CAINFO, trusted);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // or stopping would wait for a slow name look-up

    const CURLcode result = Perform(transfer.get(), stop);
    // Checked first: a stop shows up as an aborted transfer, and would otherwise become an
    // HttpError.
    if (stop.stop_requested()) throw TaskCancelled();
    if (result == CURLE_WRITE_ERROR) throw HttpError("The answer is too long");
    if (result != CURLE_OK) throw HttpError(curl_easy_strerror(result));
    // A 404 or 503 is an answer too, not an exception; isSuccess() tells them apart.
    long status = 0;
    curl_easy_getinfo(transfer.get(), CURLINFO_RESPONSE_CODE, &status);
    response.status = int(status);
    return response;
}

/// On a thread of its own: the handshake of one secure connection alone would cost a frame 30 ms.
std::jthread StartTransfer(HttpRequest request, Completion<HttpResponse> answer)
{
    return std::jthread([request = std::move(request), answer = std::move(answer)](const std::stop_token& stop) {
        try {
            answer.Complete(Transfer(request, stop));
        } catch (...) {
            // An exception that left the thread would end the program.
            answer.Fail(std::current_exception());
        }
    });
}

} // namespace

Task<HttpResponse> SendOverNetwork(HttpRequest request, Cancellation cancellation)
{
    const Completion<HttpResponse> completion;
    std::jthread thread = StartTransfer(std::move(request), completion); // stopped with this task, when the game ends
    // A stop source keeps its state alive, so cancelling after the thread has ended does nothing.
    cancellation.OnCancel([stop = thread.get_stop_source()]() mutable { stop.request_stop(); });
    auto answer = completion.task();
    co_return std::move(co_await answer);
}

} // namespace host
