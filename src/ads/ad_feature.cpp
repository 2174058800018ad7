#include "ads/ad_feature.h"

#include "ads/ad_config.h"
#include "ads/ad_info.h"
#include "analytics/tracking_service.h"
#include "ecs/contexts.h"
#include "host/clock.h"
#include "host/outside/outside.h"

namespace {

class AdInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit AdInitializeSystem(Contexts& contexts) : app_(contexts.app) {}

private:
    /// The game waits for this before it shows its home screen.
    void Initialize() override { app_.isAdFeatureInitialized(true); }
    AppContext& app_;
};

/// Shows the ads for which entities ask, one after the other. Who asked for a reward may claim it after a whole ad.
class VideoAdSystem final : public ecs::System, public ecs::ExecuteSystem {
public:
    explicit VideoAdSystem(Contexts& contexts)
        : contexts_(contexts),
          asking_(contexts.game.GetGroup(GameMatcher::AdPlacement()
                                             .WithAny({GameMatcher::TryGetReward(), GameMatcher::TryGetForcedAd()})
                                             .NoneOf(GameMatcher::Destroyed())))
    {}

private:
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
        contexts_.game.isVideoAdPlaying(true);
        ad_ = host::outside().ads.Show(kind_);
    }
    void End()
    {
        const double seconds = host::clock().unscaledTime() - start_;
        const bool isWatched = ad_.isDone() && ad_.result() && seconds >= contexts_.game.adConfig()->BadAdMinDuration;
        Report(seconds);
        ad_ = {};
        contexts_.game.isVideoAdPlaying(false);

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
        const TrackingService& tracking = *contexts_.service.trackingService();
        const bool isRewarded = kind_ == Kind::Rewarded;
        if (ad_.isFailed())
            (isRewarded ? tracking.TrackRewardedFailedToDisplay : tracking.TrackInterstitialFailedToDisplay)(info_);
        else
            (isRewarded ? tracking.TrackRewardedImpression : tracking.TrackInterstitialImpression)(info_, seconds);
    }
    std::string unitId() const
    {
        const AdUnitType wanted = kind_ == Kind::Rewarded ? AdUnitType::Rewarded : AdUnitType::Interstitial;
        for (const AdSetConfig& set : contexts_.game.adConfig()->AdUnitDatas)
            for (const AdUnitConfig& unit : set.AdUnits)
                if (unit.Type == wanted) return unit.Id;
        return {};
    }

    Contexts& contexts_;
    ecs::Group<GameEntity>& asking_;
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
