/*
 * Brings up the outside services once their dependencies are found, then announces it with the
 * flag CloudProviderInit. The start is a coroutine that nobody waits for: analytics, messaging and
 * the remote config are set up after its one suspension point, or not at all when a dependency is
 * missing. A separate reaction to the flag asks analytics for its instance id and passes it on to
 * the tracking service. The consent data and the services used here must therefore be in place
 * before the coroutine resumes.
 */
#include "platform/cloud_provider.h"

#include "analytics/tracking_service.h"
#include "app/logging.h"
#include "app/threads.h"
#include "ecs/bases.h"
#include "host/outside/outside.h"
#include "platform/consent.h"
#include "platform/push_notifications.h"
#include "platform/remote_config.h"
#include "platform/sign_in.h"
#include "platform/watchdog.h"

namespace {

// Consent for the analytics service decides about ad personalisation and ad consent. Collection
// itself is switched on with either answer.
void StartAnalytics(const ConsentData& consent)
{
    host::AnalyticsClient& analytics = host::outside().analytics;
    const bool isGranted = consent.ContainsAndTrue(DataProcessingServices::ProviderAnalytics);
    analytics.SetUserProperty("allow_personalized_ads", isGranted ? "true" : "false");
    analytics.SetCollectionEnabled(true);
    analytics.SetAdConsent(isGranted);
    if (HasUser()) analytics.SetUserId(UserId());
}

void StartMessaging(Contexts& contexts)
{
    // The handler is set before the start, so that a message arriving right afterwards finds it.
    host::outside().messaging.onMessage = [](const host::Messaging::Message& message) {
        Logger::Log(host::Format("Push message: {0}, id {1}, from {2}, to {3}", message.notification, message.id,
                                 message.from, message.to));
    };
    host::outside().messaging.Start([&app = contexts.app](std::string token) {
        Logger::Log("Set new notification token");
        app.ReplacePushToken(std::move(token));
    });
    contexts.service.pushNotificationService()->RequestAuthorization();
}

/// Continues in a later frame, when all features of the app have been set up.
host::Task<> StartCloudProvider(Contexts& contexts)
{
    auto checked = host::outside().CheckDependencies();
    if (const std::optional<std::string> missing = co_await checked) {
        // Leaving here means that the flag is not set, so the systems that react to it don't run.
        Logger::LogError("Could not resolve all Firebase dependencies: " + *missing);
        co_return;
    }
    Logger::Log("Firebase Initialized");
    // The flag goes through the dispatcher's queue instead of being set in the middle of this
    // coroutine.
    contexts.app.mainThreadDispatcher()->Enqueue([&app = contexts.app] { app.isCloudProviderInit(true); });
    if (HasUser()) host::outside().crashReporter.SetUserId(UserId());
    StartWatchdog();
    // The consent data is dereferenced, so the consent phase must have stored it by now.
    StartAnalytics(*contexts.app.consentData());
    StartMessaging(contexts);
    InitializeRemoteConfig(contexts);
}

struct CloudProviderInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { StartCloudProvider(contexts); }
};

struct CloudProviderTrackUserPseudoIdSystem final : AppReaction {
    explicit CloudProviderTrackUserPseudoIdSystem(Contexts& all)
        : AppReaction(all, Gained(AppMatcher::CloudProviderInit()))
    {}
    void Execute(AppEntities) override
    {
        host::outside().analytics.GetInstanceId().Then([&service = contexts.service](const auto& id) {
            // A failure is logged and then stops at the next line too, since only a finished
            // request has a result to track.
            if (id.isFailed()) Logger::LogException(id.error());
            if (!id.isDone()) return;
            Logger::Log("Pseudonymous id: " + id.result());
            service.trackingService()->TrackUserProperty(TrackingService::UserPseudoIdProperty, id.result());
        });
    }
};

} // namespace

CloudProviderFeature::CloudProviderFeature(Contexts& contexts)
{
    Add<CloudProviderInitializeSystem>(contexts);
    Add<CloudProviderTrackUserPseudoIdSystem>(contexts);
}
