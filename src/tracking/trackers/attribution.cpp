/*
 * Sends a chosen part of the game's tracking signals to the attribution client that
 * host::outside() holds. Two systems prepare that client: one sets user properties and logs the
 * start, the other installs the link handler. AddAttributionTracker then subscribes handlers to
 * the tracking service's signals, and these turn their arguments into named events through Send.
 * The pseudo user id links both halves, as a handler stores it in the preferences and the setup
 * system reads it back at the next start.
 */
#include "tracking/trackers/attribution.h"

#include "ads/ad_info.h"
#include "app/logging.h"
#include "app/prism_product.h"
#include "ecs/bases.h"
#include "host/data/preferences.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "platform/consent.h"
#include "platform/remote_config.h"
#include "platform/remote_config_data.h"
#include "tracking/trackers/common.h"
#include "tracking/trackers/trackers.h"

using host::EventParameters;

namespace {

void Send(std::string_view name, const EventParameters& parameters = {})
{
    host::outside().attribution.LogEvent(name, parameters);
}

// Tells the client about the user and the consent at startup. The consent is read once here, so a
// later change of it does not reach these properties through this system.
struct AttributionInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        host::AttributionClient& client = host::outside().attribution;
        const bool hasConsent = app.consentData()->ContainsAndTrue(DataProcessingServices::Attribution);
        // The id stored by an earlier run is set before the first event below is logged. On a
        // first start there is none yet, and the TrackUserProperty handler supplies it later.
        if (host::preferences().Has(TrackingService::UserPseudoIdProperty))
            client.SetUserProperty("custom_user_id",
                                   host::preferences().GetText(TrackingService::UserPseudoIdProperty));
        client.LogEvent("initialise");
        // The property is the reverse of the consent: with consent it is "false", without it
        // "true". The opt-in event follows only with consent, and a refusal logs no event of its
        // own here.
        client.SetUserProperty("limit_data_sharing", hasConsent ? "false" : "true");
        if (hasConsent) client.LogEvent("tracking_opt_in");
    }
};

/// Links open nothing in the game yet.
struct AttributionSetLinkHandlerSystem final : AppReaction {
    explicit AttributionSetLinkHandlerSystem(Contexts& all)
        : AppReaction(all, Added(AppMatcher::AppSystemsInitialized())),
          service_(contexts.service)
    {}
    void Execute(AppEntities) override
    {
        // Assigning replaces the handler set before. The lambda owns its logger and doesn't
        // capture the system, so it doesn't depend on the system's lifetime.
        host::outside().attribution.onLink = [logger = GetTrackingLogger(service_)](const std::string& link,
                                                                                    bool isDeferred) {
            logger.Debug("Deeplink: {0}, isDeferred: {1}", link, isDeferred ? "True" : "False");
        };
    }
    // Held by reference, so the contexts must outlive this system.
    ServiceContext& service_;
};

// Builds the parameters that the ad events share and puts those of the single event behind them.
// Revenue is left out, as SendRevenue reports it with its own list.
EventParameters AttributionParameters(const AdInfo& ad, EventParameters more = {})
{
    EventParameters parameters{{"ad_platform", "AppLovin"},         {"ad_mediation_platform", ad.NetworkName},
                               {"ad_unit_id", ad.AdUnitId},         {"ad_type", ad.AdFormat},
                               {"ad_placement_name", ad.Placement}, {"ad_creative_id", ad.CreativeIdentifier}};
    // Appends without looking for equal keys, so a key in more must differ from the six above.
    parameters.insert(parameters.end(), more.begin(), more.end());
    return parameters;
}

// Reports each payment, then checks whether it also carries the player's total over a threshold.
// The currency is fixed, so ad.Revenue has to be in US dollars.
void SendRevenue(const Contexts& contexts, const AdInfo& ad)
{
    Send("ad_revenue", {{"ad_platform", "AppLovin"},
                        {"currency", "USD"},
                        {"revenue", ad.Revenue},
                        {"ad_unit_id", ad.AdUnitId},
                        {"ad_type", ad.AdFormat},
                        {"network_name", ad.NetworkName},
                        {"placement_name", ad.Placement}});

    // Read anew for each payment, so changed remote values count from the next payment on.
    const RemoteConfigData& config = contexts.service.remoteConfigService()->data();
    const int32_t threshold = config.AttributionAdRevReportThresholdCents;
    // Just the presence of a result matters here, its amount is dropped. With a threshold of 50
    // cents, 0.48 earned before and 0.03 now, the total of 0.51 passes 0.50 and the event goes
    // out. A threshold of 0 ends the method here.
    if (!CumulativeAdRevenue(contexts, ad.Revenue, threshold, config.AttributionAdRevReportWindowDays)) return;
    host::log().Info(host::Format("Passed reporting threshold of {0} cents. Reporting ad revenue threshold reached to "
                                  "Singular.",
                                  threshold));
    Send(TrackingEvents::CustomAdRevThreshold);
}

void SendPurchase(const PrismProduct& product)
{
    // The price and currency are those of the store's localized metadata, with no conversion.
    Send("in_app_purchase", {{"product_id", product.StoreId},
                             {"price", product.Metadata.LocalizedPrice},
                             {"currency", product.Metadata.IsoCurrencyCode}});
    // Without a store id there is nothing to name the second event after, so only the general one
    // is sent.
    if (product.StoreId.empty()) return;
    // The second event is named after the last part of the id: "com.game.gems" gives "iap_gems".
    // An id with no dot, or whose only dot comes first, is used whole.
    const size_t dot = product.StoreId.rfind('.');
    Send("iap_" + (dot == 0 || dot == std::string::npos ? product.StoreId : product.StoreId.substr(dot + 1)));
}

/// Reports the first victory in each battle of the main game; after the first timelines, only that in a timeline's last
/// battle.
void SendFirstWin(const GameContext& game, int32_t timeline, int32_t battle)
{
    constexpr int32_t kLastTimeline = 70;
    // Timelines 0 and 1 report each battle; from 2 on the limit below applies.
    constexpr int32_t kAllBattlesUntilTimeline = 2;
    constexpr int32_t kLastBattle = 5;

    // A higher maximum means the player is already past this battle, so the win is a repeat. With
    // a maximum of 3, winning battle 2 is skipped and battle 3 goes on.
    if (!game.hasMaxBattleInTimeline() || game.maxBattleInTimeline() > battle) return;
    if (const GameEntity* current = game.currentBattleEntity(); current && current->isMaxed()) return;
    // Timeline 1, battle 3 passes; timeline 2, battle 3 does not, but battle 5 does. Timeline 70
    // is the last to report.
    if (timeline > kLastTimeline || (timeline >= kAllBattlesUntilTimeline && battle < kLastBattle)) return;
    // The numbers are part of the event name, so each pair is an event of its own. They go in as
    // passed, without the 1 that the debug tracker adds.
    Send(host::Format("Timeline {0} Age {1} completed", timeline, battle));
}

} // namespace

AttributionFeature::AttributionFeature(Contexts& contexts)
{
    Add<AttributionInitSystem>(contexts);
    Add<AttributionSetLinkHandlerSystem>(contexts);
}

// The handlers for ad revenue and battle ends keep a reference to contexts, which must therefore
// live as long as signals can arrive.
void AddAttributionTracker(TrackingService& tracking, Contexts& contexts)
{
    namespace Events = TrackingEvents;

    // The arguments are ignored, so the attempts and the error text appear in the debug log but
    // not in this event.
    tracking.TrackRewardedCantLoad.Listen([](auto, auto, auto) { Send(Events::RewardedCantLoad); });
    tracking.TrackRewardedNotInitialized.Listen([] { Send(Events::RewardedNotInitialized); });
    tracking.TrackRewardedImpression.Listen([](const AdInfo& ad, double seconds) {
        Send(Events::RewardedImpression, AttributionParameters(ad, {{"ad_duration_sec", seconds}}));
    });
    tracking.TrackRewardedCancelled.Listen(
        [](const AdInfo& ad) { Send(Events::RewardedCancelled, AttributionParameters(ad)); });
    tracking.TrackRewardedFailedToDisplay.Listen(
        [](const AdInfo& ad) { Send(Events::RewardedFailedToDisplay, AttributionParameters(ad)); });
    tracking.TrackInterstitialCantLoad.Listen([](auto, auto, auto) { Send(Events::InterstitialCantLoad); });
    tracking.TrackInterstitialImpression.Listen([](const AdInfo& ad, double seconds) {
        Send(Events::InterstitialImpression, AttributionParameters(ad, {{"ad_duration_sec", seconds}}));
    });
    tracking.TrackInterstitialFailedToDisplay.Listen(
        [](const AdInfo& ad) { Send(Events::InterstitialFailedToDisplay, AttributionParameters(ad)); });
    tracking.TrackAdRevenuePaid.Listen([&contexts](const AdInfo& ad) { SendRevenue(contexts, ad); });
    tracking.TrackAdLoaded.Listen([](const AdInfo& ad) { Send(Events::AdLoaded, AttributionParameters(ad)); });

    tracking.TrackUserProperty.Listen([](std::string_view name, std::string_view value) {
        // Other user properties are dropped here.
        if (name != TrackingService::UserPseudoIdProperty) return;
        host::outside().attribution.SetUserProperty("custom_user_id", value);
        host::preferences().Set(TrackingService::UserPseudoIdProperty,
                                std::string(value)); // the next start needs it early
        host::preferences().Flush();
    });
    tracking.TrackInAppPurchase.Listen(SendPurchase);
    // Flags are sent as the integers 0 and 1.
    tracking.TrackConsent.Listen([](bool all) { Send(Events::Consent, {{"consent_all", int64_t(all)}}); });
    tracking.TrackAttConsent.Listen([](bool consent) {
        Send(Events::AttConsent, {{"att_consent", int64_t(consent)}});
    });
    tracking.TrackDamageNumberEnabled.Listen([](bool isEnabled) {
        Send(Events::ShowDamageNumbers, {{"is_enabled", int64_t(isEnabled)}});
    });

    tracking.TrackEvolve.Listen([](int32_t timeline, int32_t age) {
        Send(Events::Evolve, {{"timelineId", timeline}, {"ageId", age}});
    });
    tracking.TrackNewSkillDiscovered.Listen([](ActiveSkill skill, int32_t total) {
        Send(Events::NewSkillDiscovered, {{"Skill", NameOf(skill)}, {"TotalSkillsUnlocked", total}});
    });
    tracking.TrackSkillsUsedInBattle.Listen([](std::span<const ActiveSkill> skills, std::string_view battleType) {
        Send(Events::SkillsUsedInBattle, ParametersOf(skills, battleType));
    });
    tracking.TrackDoubleBattleReward.Listen([](int32_t timeline, int32_t age, bool usedGems) {
        Send(Events::DoubleBattleReward, {{"timelineId", timeline}, {"ageId", age}, {"usedGems", usedGems}});
    });
    tracking.TrackBattleEnd.Listen([&contexts](const BattlePlace& at, std::optional<DungeonType> dungeon, bool isWin) {
        // Dungeon battles, other modes and defeats end here; SendFirstWin sorts out repeated wins.
        if (at.mode == GameMode::Normal && !dungeon && isWin) SendFirstWin(contexts.game, at.timeline, at.battle);
    });
    tracking.TrackShopUnlock.Listen([] { Send(Events::ShopUnlock); });
    tracking.TrackDailyGemsClaim.Listen([](int32_t pack) { Send(Events::DailyGemsClaim, {{"idx", pack}}); });
    tracking.TrackDailyTaskComplete.Listen([](int32_t task) { Send(Events::DailyTaskComplete, {{"idx", task}}); });
}
