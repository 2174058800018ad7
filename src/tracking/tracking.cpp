/*
 * Builds the tracking service at setup, lets each tracker add its listeners, and then publishes
 * the service in the contexts.
 */
#include "tracking/tracking.h"

#include "analytics/tracking_service.h"
#include "ecs/bases.h"
#include "platform/consent.h"
#include "tracking/trackers/trackers.h"

namespace {

struct TrackingFrameworkInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const auto service = std::make_shared<TrackingService>();
        AddMetricTracker(*service, contexts);
        AddDebugTracker(*service, contexts);
        AddAnalyticsTracker(*service, contexts);
        AddAttributionTracker(*service, contexts);
        AddSocialTracker(*service, contexts);
        // Asked once, at setup: consent that is given later doesn't add this tracker until setup
        // runs again.
        if (app.consentData()->ContainsAndTrue(DataProcessingServices::AdPartner))
            AddGameplayEventTracker(*service, contexts);
        // Published last, so that whoever gets the service from the contexts finds the listeners
        // in place.
        contexts.service.SetTrackingService(service);
    }
};

} // namespace

TrackingFeature::TrackingFeature(Contexts& contexts)
{
    Add<TrackingFrameworkInitializeSystem>(contexts);
    Add<ConsentTrackingSystem>(contexts);
    Add<AttConsentTrackingSystem>(contexts);
}
