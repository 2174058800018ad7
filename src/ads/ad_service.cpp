/*
 * Keeps one rewarded and one interstitial ad in stock, shows them and reports what became of them.
 * Update drives loading in small steps; Show moves an ad out of the stock into `showing_`, and
 * Close empties that again and decides whether the ad counts as watched. A placement is ready when
 * the configuration knows it, an ad of its kind is in stock and its rules hold. Callers must check
 * IsReady before Show, and isShowing before isOver or Close.
 */
#include "ads/ad_service.h"

#include "ads/ad_config.h"
#include "analytics/metrics/metric_service.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "ecs/contexts.h"
#include "host/clock.h"
#include "host/language/format.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "savegame/records/savegame.h"

namespace {

constexpr double kSecondsBetweenAttempts = 15;
constexpr char kNetworkName[] = "local";

AdInfo AdOfType(const AdConfig& config, AdUnitType type)
{
    AdInfo ad;
    ad.AdFormat = host::EnumName(type);
    ad.NetworkName = kNetworkName;
    // The first unit of the type with an id wins. If there is none, the id stays empty.
    for (const AdSetConfig& set : config.AdUnitDatas)
        for (const AdUnitConfig& unit : set.AdUnits)
            if (unit.Type == type && ad.AdUnitId.empty()) ad.AdUnitId = unit.Id;
    return ad;
}

} // namespace

bool IsAdReady(const GameContext& game, std::string_view placement)
{
    // Also false before the first AdState is set, and for a placement that isn't listed in it.
    return game.hasAdState() && std::ranges::any_of(game.adState()->States, [&](const auto& state) {
               return state.first == placement && state.second;
           });
}

void AdService::Update()
{
    Restock(Kind::Rewarded);
    Restock(Kind::Interstitial);
}

void AdService::Restock(Kind kind)
{
    Stock& stock = stocks_[size_t(kind)];
    const double now = host::clock().unscaledTime();
    // Nothing to do while an ad is in stock or the pause after a failed attempt lasts. Otherwise a
    // load is started once, and later frames come back here until it is over.
    if (stock.ad || now < stock.retryTime) return;
    if (!stock.loading) stock.loading = host::outside().ads.Load(kind);
    if (!stock.loading.isOver()) return;

    const TrackingService& tracking = *contexts_.service.trackingService();
    const bool isRewarded = kind == Kind::Rewarded;
    AdInfo ad = AdOfType(*contexts_.game.adConfig(), isRewarded ? AdUnitType::Rewarded : AdUnitType::Interstitial);
    try {
        // Empties `loading` before result() can throw. A failed task would otherwise stay there
        // and the next attempt would never start.
        ad.Revenue = std::exchange(stock.loading, {}).result();
    } catch (const std::exception& error) {
        stock.retryTime = now + kSecondsBetweenAttempts;
        (isRewarded ? tracking.TrackRewardedCantLoad
                    : tracking.TrackInterstitialCantLoad)(ad.AdUnitId, ++stock.attempts, error.what());
        return;
    }
    // Assigning a whole new Stock also sets `attempts` and `retryTime` back to 0, so the count
    // covers failures since the last success.
    stock = {.ad = ad, .loading = {}};
    // The first ad of either kind is reported with the time since the session began, 2.5 seconds
    // as 2500; later ones get the plain event.
    if (std::exchange(hasLoadedAny_, true)) return tracking.TrackAdLoaded(ad);
    const SessionHistory& session =
        contexts_.service.metricService()->SessionRawDataCollector.GetHistory(DateTimeProvider::Now());
    tracking.TrackFirstAdLoadTimeMs(ad, int32_t(session.CurrentSessionTimeSeconds * 1000));
}

PlacementStates AdService::GetPlacementStates() const
{
    PlacementStates states;
    for (const AdPlacementConfig& placement : contexts_.game.adConfig()->PlacementConfigs)
        states.States.emplace_back(placement.Id, IsReady(placement.Id));
    return states;
}

bool AdService::IsPlacementForced(std::string_view placement) const
{
    return contexts_.game.adConfig()->IsPlacementForced(placement);
}

AdService::Kind AdService::KindAt(std::string_view placement) const
{
    return IsPlacementForced(placement) ? Kind::Interstitial : Kind::Rewarded;
}

bool AdService::IsReady(std::string_view placement) const
{
    const AdPlacementConfig* config = contexts_.game.adConfig()->FindPlacement(placement);
    // The order matters: an unknown placement has no rules to read, and with no ad in stock the
    // metrics needn't be measured. A placement without rules needs just the stock.
    return config && stocks_[size_t(KindAt(placement))].ad &&
           std::ranges::all_of(config->Rules, [&](const AdRule& rule) {
               return rule.Holds(*contexts_.service.metricService(), DateTimeProvider::Now());
           });
}

void AdService::Show(const std::string& placement)
{
    const Kind kind = KindAt(placement);
    // The stock must hold an ad here, since the optional is dereferenced unchecked. Taking it out
    // lets the next Update start loading its successor.
    AdInfo ad = *std::exchange(stocks_[size_t(kind)].ad, std::nullopt);
    ad.Placement = placement;
    showing_ = {kind, std::move(ad), host::outside().ads.Show(kind), host::clock().unscaledTime()};
}

bool AdService::Close()
{
    const Showing shown = *std::exchange(showing_, std::nullopt);
    const TrackingService& tracking = *contexts_.service.trackingService();
    const bool isRewarded = shown.kind == Kind::Rewarded;
    // Either the ad failed or it is being closed before its end. Neither counts as an impression,
    // and the savegame isn't touched.
    if (!shown.watched.isDone()) {
        (void)shown.watched.error(); // marks the error as seen: the trackers report it
        (isRewarded ? tracking.TrackRewardedFailedToDisplay : tracking.TrackInterstitialFailedToDisplay)(shown.ad);
        return false;
    }
    if (shown.ad.Revenue > 0)
        tracking.TrackAdRevenuePaid(shown.ad); // before the impression, which adds it to all revenue so far
    else
        host::log().Info(host::Format("{0} Ad revenue is less than or equal 0, not tracking", shown.ad.NetworkName));
    const double seconds = host::clock().unscaledTime() - shown.startTime;
    (isRewarded ? tracking.TrackRewardedImpression : tracking.TrackInterstitialImpression)(shown.ad, seconds);
    Remember(shown.ad);
    // Watching to the end isn't enough. If BadAdMinDuration were 5, an ad that finished after 3
    // seconds would be reported as an impression above and still return false.
    return shown.watched.result() && seconds >= contexts_.game.adConfig()->BadAdMinDuration;
}

// Close calls this for an ad that the player skipped as well, so the count goes up for each ad
// that ran without an error.
void AdService::Remember(const AdInfo& ad) const
{
    AdSavegame& record = contexts_.app.savegame()->Data.AdSavegame;
    record.LastAdInfo = {ad.AdUnitId,
                         ad.AdFormat,
                         ad.NetworkName,
                         ad.NetworkPlacement,
                         ad.Placement,
                         ad.CreativeIdentifier,
                         DateTimeProvider::UtcNow()};
    ++record.WatchedAdsCount;
}
