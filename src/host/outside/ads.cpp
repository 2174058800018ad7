/*
 * Simulates ads with settable results: Load needs a connection that brings answers, while Show
 * never asks it and follows `answer` and `play`.
 */
#include "host/outside/ads.h"

#include "host/outside/connection.h"

namespace host {

Task<double> Ads::Load(Kind)
{
    auto reached = connection_.Reach();
    if (!co_await reached || !connection_.bringsAnswers() || !hasAds)
        throw std::runtime_error("There is no ad to show");
    co_return revenue;
}

Task<bool> Ads::Show(Kind kind)
{
    if (answer == Answer::Fails) throw std::runtime_error("The ad can't be shown");
    // Cancelled wins even when `play` is set; after that the result of `play` counts, not
    // `answer`.
    if (!play || answer == Answer::Cancelled) {
        co_await Delay(seconds);
        co_return answer == Answer::Watched;
    }
    Task<bool> played = play(kind, seconds);
    co_return co_await played;
}

} // namespace host
