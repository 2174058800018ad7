/*
 * Makes the network as slow, lossy or damaging as its fields say. Reach covers a request's way out
 * and the wait, Return the answer's way back, where kSpoilers may alter it.
 */
#include "host/outside/connection.h"

#include "host/clock.h"
#include "host/device.h"

namespace host {
namespace {

void CutInHalf(HttpResponse& response) { response.body.resize(response.body.size() / 2); }
/// Well-formed, and nonsense: other times, ranks and names.
void ExchangeDigits(HttpResponse& response) { std::ranges::replace(response.body, '1', '7'); }
void Negate(HttpResponse& response)
{
    // At the end find gives npos, and npos + 1 is 0, which ends the loop. {"a":5} becomes
    // {"a":-5}; a colon inside a text counts too, so 12:30 becomes 12:-30.
    for (size_t at = 0; (at = response.body.find(':', at) + 1) != 0;)
        if (at < response.body.size() && std::isdigit(uint8_t(response.body[at]))) response.body.insert(at, "-");
}
template <int kStatus>
void Refuse(HttpResponse& response)
{
    response = {kStatus, "<html>" + std::to_string(kStatus) + "</html>"};
}

constexpr void (*kSpoilers[])(HttpResponse&){
    CutInHalf,
    Refuse<503>,
    ExchangeDigits,
    Refuse<200>, // the log-in page of a hotel
    [](HttpResponse& response) { response.body = "null"; },
    Refuse<404>,
    [](HttpResponse& response) { response.body = "{}"; },
    Refuse<401>,
    Negate,
    [](HttpResponse& response) { response.body.clear(); },
    Refuse<302>,
    [](HttpResponse& response) {
        response = {400, R"({"Type": 7, "AppSpecificError": "ParticipantNotInDivision"})"};
    },
    Refuse<400>,
};

} // namespace

Task<bool> Connection::Reach(float timeoutSeconds, Cancellation cancellation) const
{
    const bool arrives = trouble != Trouble::LosesRequests && secondsToAnswer <= timeoutSeconds;
    // An answer that takes 40 seconds, with a timeout of 30, ends the wait at 30 with false.
    const double due = clock().unscaledTime() + std::min(secondsToAnswer, timeoutSeconds);
    co_await NextFrame();
    if (device().reachability() == Reachability::None) co_return false;
    auto answer = WaitUntil([=] { return cancellation.isCancelled() || clock().unscaledTime() >= due; });
    co_await answer;
    cancellation.ThrowIfCancelled();
    co_return arrives;
}

HttpResponse Connection::Return(HttpResponse response)
{
    if (trouble == Trouble::LosesAnswers) throw HttpError("The connection broke");
    // The counter runs on between calls: the 13 entries take turns, and the 14th damaged answer is
    // cut in half again.
    if (trouble == Trouble::SpoilsAnswers) kSpoilers[spoilt_++ % std::size(kSpoilers)](response);
    return response;
}

} // namespace host
