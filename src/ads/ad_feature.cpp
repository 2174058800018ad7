/*
 * Sets up advertising and runs it frame by frame, and tells the ad partners about the player.
 * Setup installs the ad service; after that one system refreshes the stock and publishes which
 * placements are ready, and another takes requesting entities one at a time, shows an ad and
 * writes the outcome back on the entity. The systems share the service and a few flags on the game
 * context, such as the one for a video that is playing. The frame systems use the service without
 * a check, so it has to be installed before their first run. The setup systems at the end fill in
 * the audience record.
 */
#include "ads/ad_feature.h"

#include "ads/ad_info.h"
#include "ads/ad_service.h"
#include "ads/stand_in_ad_view.h"
#include "analytics/experiments.h"
#include "analytics/metrics/metric_service.h"
#include "app/date_time_provider.h"
#include "host/clock.h"
#include "host/outside/outside.h"
#include "platform/consent.h"
#include "platform/remote_config.h"
#include "savegame/records/savegame.h"

namespace {

host::Ads::Audience& audience() { return host::outside().ads.audience; }

struct AdPartnerInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        audience().mayAskPartner = app.consentData()->ContainsAndTrue(DataProcessingServices::AdPartner);
    }
};

struct AdInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        host::outside().ads.play = ShowStandInAd;
        contexts.service.SetAdService(std::make_shared<AdService>(contexts));
        // AdStateSystem and VideoAdSystem dereference the service, so it must be in place before
        // anything acts on this flag.
        app.isAdFeatureInitialized(true); // the game waits for this, so it comes last
    }
};

/// Rules depend on the time, so the placements are looked at again and again.
struct AdStateSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        constexpr double kSecondsBetweenLooks = 0.25;
        AdService& ads = *contexts.service.adService();
        // Runs in each frame, also while an ad is showing, so a replacement can load behind it.
        // Only the look at the rules below is held back.
        ads.Update();
        if (ads.isShowing() || host::clock().unscaledTime() < nextLook_) return;
        nextLook_ = host::clock().unscaledTime() + kSecondsBetweenLooks;
        PlacementStates states = ads.GetPlacementStates();
        // Replaced only on a change. Otherwise whatever watches AdState, such as the rewarded ad
        // buttons, would be woken at each look, up to four times a second.
        if (!game.hasAdState() || *game.adState() != states)
            game.ReplaceAdState(std::make_shared<PlacementStates>(std::move(states)));
    }
    double nextLook_ = 0;
};

/// Closes an ad that hangs: one that is still there some time after the player came back to the game.
struct BadVideoAdSystem final : AppReaction {
    explicit BadVideoAdSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::AppPaused())) {}
    void Execute(AppEntities) override
    {
        constexpr double kPatienceSeconds = 10;
        if (!game.isVideoAdPlaying()) return;
        // Flag and timer are set together, because VideoAdSystem takes the flag without a timer as
        // a sign that the patience has run out.
        game.isBadVideoAd(true);
        game.badVideoAdEntity()->ReplaceTimer(kPatienceSeconds);
    }
};

/// Shows the ads for which entities ask, one after the other. Every request ends, also when there is no ad for it.
struct VideoAdSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        AdService& ads = *contexts.service.adService();
        const bool hangs = game.isBadVideoAd() && !game.badVideoAdEntity()->hasTimer();
        // An ad ends in two ways: its task is over, or it hangs and is closed by force. In the
        // second case Close finds the task unfinished and returns false, so the asker gets no
        // reward.
        if (ads.isShowing() && (ads.isOver() || hangs)) {
            const bool isWatched = ads.Close();
            game.isBadVideoAd(false);
            game.isVideoAdPlaying(false);
            // The asking entity may have gone while the ad was on; then there is nobody to answer.
            if (asker_) Answer(*asker_.get(), isWatched);
        }
        // No return after closing, so the next request can start in the same frame.
        if (ads.isShowing() || asking_.isEmpty()) return;
        GameEntity& next = *asking_.begin();
        // A request that can't be met is answered at once with false instead of waiting for stock.
        // That uses up this frame; the next request has its turn in the following one.
        if (!ads.IsReady(next.adPlacement())) return Answer(next, false);
        asker_ = next;
        game.isVideoAdPlaying(true);
        ads.Show(next.adPlacement());
    }
    static void Answer(GameEntity& entity, bool isWatched)
    {
        // Both branches take the entity out of the group `asking_`, by Destroyed or by the loss of
        // TryGetReward. Without that the same request would be served again and again.
        if (entity.isTryGetForcedAd()) return void(entity.isDestroyed(true));
        entity.isTryGetReward(false);
        entity.ReplaceRewardedAdResult(isWatched);
        if (isWatched) entity.isClaim(true);
    }

    ecs::Group<GameEntity>& asking_ =
        game.GetGroup(GameMatcher::AdPlacement()
                          .WithAny({GameMatcher::TryGetReward(), GameMatcher::TryGetForcedAd()})
                          .NoneOf(GameMatcher::Destroyed()));
    GameEntityRef asker_;
};

/// Only where remote configuration asks for it. The banner stays for a whole session, so that no button moves under the
/// player's thumb.
struct BattleBannerSystem final : GameReaction {
    explicit BattleBannerSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::BattleSession())) {}
    void Execute(GameEntities) override
    {
        // Worked out when a battle session starts or ends and not in between, so a configuration
        // that changes during a battle has no effect on the banner until then.
        game.isShowBanner(game.isBattleSession() &&
                          contexts.service.remoteConfigService()->data().BattleBannersEnabled);
    }
};

} // namespace

void RequestForcedInterstitial(Contexts& contexts)
{
    if (!IsExperimentActive(contexts.app, Experiment::ForcedInterstitialsV2)) return;
    // The entity exists just to carry the request. VideoAdSystem marks it destroyed whether or not
    // an ad was shown.
    GameEntity& ad = contexts.game.CreateEntity();
    ad.AddAdPlacement(AdPlacements::ForcedInterstitial);
    ad.isTryGetForcedAd(true);
}

AdFeature::AdFeature(Contexts& contexts)
{
    Add<AdPartnerInitializeSystem>(contexts);
    Add<AdInitializeSystem>(contexts);
    Add<AdStateSystem>(contexts);
    Add<BadVideoAdSystem>(contexts);
    Add<VideoAdSystem>(contexts);
    Add<BattleBannerSystem>(contexts);
}

void SocialAdSettingsInitSystem::Initialize()
{
    // A question that hasn't been answered yet counts as a refusal.
    audience().mayTrackAdvertiser = app.hasAttConsent() && app.attConsent().value_or(false);
}

void MediationInitSystem::Initialize()
{
    audience().hasConsent = app.consentData()->ContainsAndTrue(DataProcessingServices::AdMediation);
    audience().doNotSell = !audience().hasConsent;
    // Raised after the consent fields are filled in, so whoever waits for it finds them complete.
    contexts.init.isMediationInit(true);
}

void MediationUserIdInitSystem::Initialize() { audience().userId = app.savegame()->Id; }

void SpendReportingSystem::Initialize()
{
    // Copies the sums once, at setup. A purchase made later in the session doesn't change them
    // here.
    const PurchaseHistory& history =
        contexts.service.metricService()->PurchaseRawDataCollector.GetHistory(DateTimeProvider::Now());
    audience().dollarsIn7Days = history.Purchases.Last7Days;
    audience().dollarsIn30Days = history.Purchases.Last30Days;
}
