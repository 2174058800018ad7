/*
 * Starts the social network's client and reports ad revenue to it. At setup the client gets the
 * player's consent as user properties and then an activation event. Later, each paid ad goes into
 * the total in the savegame first, and to the client only if that is ready. The two halves share
 * just the client and its isInitialised state, since the start ends in a callback and revenue may
 * come before it.
 */
#include "tracking/trackers/social.h"

#include "ads/ad_info.h"
#include "ecs/bases.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "platform/consent.h"
#include "platform/remote_config.h"
#include "platform/remote_config_data.h"
#include "savegame/records/savegame.h"
#include "tracking/trackers/common.h"
#include "tracking/trackers/trackers.h"

namespace {

struct SocialInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const bool hasConsent = app.consentData()->ContainsAndTrue(DataProcessingServices::SocialNetwork);
        host::SocialClient& client = host::outside().social;
        // A client that already runs isn't started twice; it gets only the activation event.
        if (client.isInitialised()) {
            client.LogEvent("activate_app");
            return;
        }
        // The callback may run later, so it captures the client and a copy of the consent, but not
        // this system.
        client.Initialise([&client, hasConsent] {
            // Set before the activation event, so that the player's choice is in place when the
            // first event is logged.
            for (const char* collected : {"advertiser_id_collection", "auto_log_app_events", "advertiser_tracking"})
                client.SetUserProperty(collected, hasConsent ? "true" : "false");
            // The callback also comes after a failed start, so the state has to be asked again.
            if (client.isInitialised())
                client.LogEvent("activate_app");
            else
                host::log().Info("Failed to Initialize the Facebook SDK");
        });
    }
};

void OnAdRevenue(Contexts& contexts, const AdInfo& ad)
{
    if (ad.Revenue <= 0) return;
    // Saved before the client is looked at: the total grows even when nothing can be reported.
    contexts.app.savegame()->Data.AdSavegame.TotalAdRevenue += ad.Revenue;
    contexts.app.isSavegameWrite(true);

    host::SocialClient& client = host::outside().social;
    if (!client.isInitialised()) {
        host::log().Warning("Facebook SDK not initialized. Skipping ad revenue reporting.");
        return;
    }
    client.LogEvent("AdImpression", {{"value", ad.Revenue}, {"fb_currency", "USD"}});

    const RemoteConfigData& config = contexts.service.remoteConfigService()->data();
    // An empty result means that there is nothing to report for now. Otherwise the event below
    // carries the returned sum, not the revenue of this one ad.
    const auto sum = CumulativeAdRevenue(contexts, ad.Revenue, config.SocialAdRevReportThresholdCents,
                                         config.SocialAdRevReportWindowDays);
    if (!sum || *sum <= 0) return;
    client.LogEvent("purchase", {{"value", *sum},
                                 {"currency", "USD"},
                                 {"fb_content_id", "ad-revenue"},
                                 {"fb_content_type", "ad-revenue"},
                                 {"fb_currency", "USD"},
                                 {"fb_description", "Cumulative ad revenue"},
                                 {"fb_success", true}});
}

} // namespace

SocialFeature::SocialFeature(Contexts& contexts) { Add<SocialInitializeSystem>(contexts); }

void AddSocialTracker(TrackingService& tracking, Contexts& contexts)
{
    tracking.TrackAdRevenuePaid.Listen([&contexts](const AdInfo& ad) { OnAdRevenue(contexts, ad); });
}
