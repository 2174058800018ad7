/*
 * Trackers subscribe to a service's events in their constructors, and one event is then followed
 * through them, even when a listener throws.
 */
#include "analytics/tracking_service.h"

#include <gtest/gtest.h>

namespace {

TEST(TrackingService, TellsTheTrackersInTheirOrder)
{
    struct Tracker {
        Tracker(TrackingService& service, std::string& calls, char name)
        {
            service.TrackEvolve.Listen([&calls, name](int32_t timeline, int32_t age) {
                if (name == 'b' && age == 9) throw std::runtime_error("full");
                calls += name + std::to_string(timeline) + std::to_string(age) + " ";
            });
        }
    };
    std::string calls;
    TrackingService service;
    for (const char name : {'a', 'b', 'c'}) service.Install<Tracker>(calls, name);

    service.TrackEvolve(2, 3);
    EXPECT_EQ(calls, "a23 b23 c23 ");
    // 'b' throws before it appends, so the exception leaves the call at once: "a29 " is already
    // added and 'c' isn't reached.
    EXPECT_THROW(service.TrackEvolve(2, 9), std::runtime_error);
    EXPECT_EQ(calls, "a23 b23 c23 a29 ");
    service.TrackShopUnlock(); // nobody listens
}

} // namespace
