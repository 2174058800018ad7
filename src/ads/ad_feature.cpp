#include "ads/ad_feature.h"

#include "ads/ad_config.h"
#include "ads/ad_info.h"
#include "analytics/tracking_service.h"
#include "ecs/bases.h"
#include "host/clock.h"
#include "host/outside/outside.h"

namespace {

struct AdInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    /// The game waits for this before it shows its home screen.
    void Initialize() override { app.isAdFeatureInitialized(true); }
};

/// Shows the ads for which entities ask, one after the other. Who asked for a reward may claim it after a whole ad.
struct VideoAdSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    using Kind = host::Ads::Kind;

    void Execute() override
    {
        if (ad_ && ad_.isOver()) End();
        if (!ad_ && asking_.size() > 0) Begin(*asking_.begin());
    }

    void Begin(GameEntity& asker)
    {
        asker_ = GameEntityRef(asker);
        kind_ = asker.isTryGetReward() ? Kind::Rewarded : Kind::Interstitial;
        info_ = {};
        info_.AdUnitId = unitId();
        info_.Placement = asker.adPlacement();
        start_ = host::clock().unscaledTime();
        game.isVideoAdPlaying(true);
        ad_ = host::outside().ads.Show(kind_);
    }
    void End()
    {
        const double seconds = host::clock().unscaledTime() - start_;
        const bool isWatched = ad_.isDone() && ad_.result() && seconds >= game.adConfig()->BadAdMinDuration;
        Report(seconds);
        ad_ = {};
        game.isVideoAdPlaying(false);

        GameEntity* asker = asker_.get();
        if (!asker) return;
        if (kind_ == Kind::Interstitial) {
            asker->isDestroyed(true);
            return;
        }
        asker->isTryGetReward(false);
        asker->ReplaceRewardedAdResult(isWatched);
        if (isWatched) asker->isClaim(true);
    }
    void Report(double seconds)
    {
        const TrackingService& tracking = *contexts.service.trackingService();
        const bool isRewarded = kind_ == Kind::Rewarded;
        if (ad_.isFailed())
            (isRewarded ? tracking.TrackRewardedFailedToDisplay : tracking.TrackInterstitialFailedToDisplay)(info_);
        else
            (isRewarded ? tracking.TrackRewardedImpression : tracking.TrackInterstitialImpression)(info_, seconds);
    }
    std::string unitId() const
    {
        const AdUnitType wanted = kind_ == Kind::Rewarded ? AdUnitType::Rewarded : AdUnitType::Interstitial;
        for (const AdSetConfig& set : game.adConfig()->AdUnitDatas)
            for (const AdUnitConfig& unit : set.AdUnits)
                if (unit.Type == wanted) return unit.Id;
        return {};
    }

    ecs::Group<GameEntity>& asking_ =
        game.GetGroup(GameMatcher::AdPlacement()
                          .WithAny({GameMatcher::TryGetReward(), GameMatcher::TryGetForcedAd()})
                          .NoneOf(GameMatcher::Destroyed()));
    host::Task<bool> ad_; // while one is shown
    Kind kind_{};
    AdInfo info_;
    GameEntityRef asker_;
    double start_ = 0;
};

} // namespace

AdFeature::AdFeature(Contexts& contexts)
{
    Add<AdInitializeSystem>(contexts);
    Add<VideoAdSystem>(contexts);
}
