// Connection: the way to the stand-ins. It is short and sure, until a test makes it as bad as those to real servers.
#pragma once

#include "host/outside/http.h"

namespace host {

class Connection {
public:
    enum class Trouble {
        None,
        LosesRequests,
        LosesAnswers,  ///< the server did what it was asked, and nobody hears of it
        SpoilsAnswers, ///< those of HTTP, each in another way; others are lost
    };
    Trouble trouble = Trouble::None;
    float secondsToAnswer = 0;

    /// Over in a later frame, when the answer is due. False when the request didn't arrive, or that takes too long.
    Task<bool> Reach(float timeoutSeconds = HttpRequest().timeoutSeconds, Cancellation cancellation = {}) const;
    /// Whether the game hears what the stand-in has done.
    bool bringsAnswers() const { return trouble == Trouble::None; }
    /// What becomes of an answer on its way. Throws an HttpError when it is lost.
    HttpResponse Return(HttpResponse response);

private:
    size_t spoilt_ = 0;
};

} // namespace host
