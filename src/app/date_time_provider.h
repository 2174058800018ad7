// Date time provider: the game's calendar clock.
#pragma once

#include "host/data/date_time.h"
#include "host/service.h"

#include <functional>

/// What game logic asks for "now": the device's clock, corrected by its distance from server time, so that a clock that
/// was set wrong neither shortens a wait nor skips a day. Waits counted in frames don't use it.
class DateTimeProvider : public host::Service<DateTimeProvider> {
public:
    using Transform = std::function<host::DateTime(host::DateTime)>;

    /// Local time without a zone: saved like this, a day stays the same in every time zone.
    static host::DateTime Now();
    static host::DateTime UtcNow();
    static host::DateTime UtcNowRaw(); ///< without the correction
    static host::DateTime ApplyUtcTransformation(host::DateTime utc);

    /// How many whole seconds the device's clock runs ahead of server time.
    static void SetTimeDrift(int32_t seconds);

    // Developers move the game's time with these; they are applied last.
    static void SetNowTransformationFunction(Transform transform);
    static void SetUtcNowTransformationFunction(Transform transform);

private:
    int32_t localFromServerTimeDrift_ = 0;
    Transform now_ = [](host::DateTime time) { return time; };
    Transform utcNow_ = [](host::DateTime time) { return time; };
};
