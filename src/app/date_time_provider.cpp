/*
 * Each query takes the host's clock, subtracts the drift where it applies, and passes the result
 * through a replaceable function. The settings live in the current service instance, so a change
 * affects the queries that follow.
 */
#include "app/date_time_provider.h"

#include "host/clock.h"

using host::DateTime;
using host::TimeSpan;

DateTime DateTimeProvider::Now()
{
    // With a drift of 30, a device showing 12:00:30 yields 12:00:00 before the transformation.
    const DateTime local = host::clock().now() - TimeSpan::Seconds(current().localFromServerTimeDrift_);
    return current().now_(local).WithKind(DateTime::Kind::None);
}

DateTime DateTimeProvider::UtcNow()
{
    return current().utcNow_(host::clock().utcNow() - TimeSpan::Seconds(current().localFromServerTimeDrift_));
}

DateTime DateTimeProvider::UtcNowRaw() { return current().utcNow_(host::clock().utcNow()); }
DateTime DateTimeProvider::ApplyUtcTransformation(DateTime utc) { return current().utcNow_(utc); }
void DateTimeProvider::SetTimeDrift(int32_t seconds) { current().localFromServerTimeDrift_ = seconds; }
void DateTimeProvider::SetNowTransformationFunction(Transform transform) { current().now_ = std::move(transform); }
void DateTimeProvider::SetUtcNowTransformationFunction(Transform transform)
{
    current().utcNow_ = std::move(transform);
}
