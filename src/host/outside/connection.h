// Connection: the simulated network to the stand-ins. It is fast and safe, until a test makes it as bad as a real one.
#pragma once

#include "host/outside/http.h"

namespace host {

class Connection {
public:
    enum class Trouble {
        None,
        LosesRequests,
        LosesAnswers,  ///< the server does what it is asked, but its answer is lost
        SpoilsAnswers, ///< HTTP answers arrive damaged, each in another way; others are lost
    };
    Trouble trouble = Trouble::None;
    float secondsToAnswer = 0;

    /// Ends in a later frame, when the answer is due. False when the request didn't arrive or the answer takes too
    /// long.
    Task<bool> Reach(float timeoutSeconds = HttpRequest().timeoutSeconds, Cancellation cancellation = {}) const;
    /// Whether the stand-in's answers arrive.
    bool bringsAnswers() const { return trouble == Trouble::None; }
    /// What becomes of an answer on its way. Throws an HttpError when it is lost.
    HttpResponse Return(HttpResponse response);

private:
    size_t spoilt_ = 0;
};

} // namespace host
