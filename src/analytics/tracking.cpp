/*
 * Sets up reporting: one system creates the tracking service, adds the trackers and only then puts
 * the service into the context, and two more systems handle consent. Reports reach listeners in
 * the order in which they registered, so the order of the tracker calls can matter.
 */
#include "analytics/tracking.h"

#include "analytics/trackers/trackers.h"
#include "analytics/tracking_service.h"
#include "ecs/contexts.h"
#include "platform/consent.h"

namespace {

class TrackingFrameworkInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit TrackingFrameworkInitializeSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override
    {
        const auto service = std::make_shared<TrackingService>();
        AddMetricTracker(*service, contexts_);
        AddDebugTracker(*service, contexts_);
        AddAnalyticsTracker(*service, contexts_);
        AddAttributionTracker(*service, contexts_);
        AddSocialTracker(*service, contexts_);
        // Consent is read once, while the service is set up; a later change doesn't repeat this
        // check.
        if (contexts_.app.consentData()->ContainsAndTrue(DataProcessingServices::Nefta))
            AddGameplayEventTracker(*service, contexts_);
        contexts_.service.SetTrackingService(service);
    }
    Contexts& contexts_;
};

} // namespace

TrackingFeature::TrackingFeature(Contexts& contexts)
{
    Add<TrackingFrameworkInitializeSystem>(contexts);
    Add<ConsentTrackingSystem>(contexts);
    Add<AttConsentTrackingSystem>(contexts);
}
