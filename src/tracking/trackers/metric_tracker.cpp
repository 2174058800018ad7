// Metric tracker: keeps the metrics that the game itself reads.
#include "ads/ad_config.h"
#include "ads/ad_info.h"
#include "analytics/metrics/metric_service.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "app/prism_product.h"
#include "backend/currency_exchange.h"
#include "ecs/contexts.h"
#include "tracking/trackers/common.h"
#include "tracking/trackers/trackers.h"

namespace {

/// In US dollars. The contexts may be gone when the rate comes.
host::Task<> RecordPurchase(const Contexts& contexts, PrismProduct product)
{
    // Taken before the first wait, so that the catch block needs nothing from the contexts.
    const ModuleLogger logger = GetTrackingLogger(contexts.service);
    try {
        // Purchases that the store merely restores, and those without a positive price, add no
        // revenue.
        if (product.IsRestoredByStore || product.Metadata.LocalizedPrice <= 0) co_return;
        // Held weakly, so that waiting for the rate doesn't keep the metric service alive.
        const std::weak_ptr<MetricService> metrics = contexts.service.metricService();
        host::Task<float> rate =
            contexts.service.currencyExchangeService()->GetExchangeRate(product.Metadata.IsoCurrencyCode);
        // From here on only locals are used, among them the coroutine's own copy of the product. A
        // price of 5 at a rate of 1.2 is recorded as 6 dollars.
        const double revenue = product.Metadata.LocalizedPrice * co_await rate;
        // If the service went away during the wait, the purchase is dropped.
        if (const auto alive = metrics.lock())
            alive->PurchaseRawDataCollector.PurchaseMade(DateTimeProvider::Now(), revenue);
    } catch (...) {
        logger.Error(std::current_exception(), "Failed to track in-app purchase");
    }
}

} // namespace

void AddMetricTracker(TrackingService& tracking, Contexts& contexts)
{
    // Looks the service up at each event, so it must be set before the first one arrives. The
    // listeners copy this lambda, but share the reference to the contexts, which must outlive
    // them.
    const auto metrics = [&contexts]() -> MetricService& { return *contexts.service.metricService(); };

    tracking.TrackSessionElapsedTime.Listen(
        [metrics](double seconds) { metrics().SessionRawDataCollector.TickSessionElapsedTime(seconds); });

    // Serves rewarded and interstitial ads alike: the placement alone decides whether an ad counts
    // as forced.
    const auto watched = [&contexts, metrics](const AdInfo& ad, double) {
        const bool isForced = contexts.game.adConfig()->IsPlacementForced(ad.Placement);
        metrics().AdRawDataCollector.AdWatched(DateTimeProvider::Now(), ad.Revenue, isForced);
    };
    tracking.TrackRewardedImpression.Listen(watched);
    tracking.TrackInterstitialImpression.Listen(watched);
    tracking.TrackAdLoaded.Listen(
        [metrics](const AdInfo& ad) { metrics().AdRawDataCollector.AdLoaded(DateTimeProvider::Now(), ad.Revenue); });

    // The returned task isn't kept, which is why RecordPurchase catches and logs its own errors.
    tracking.TrackInAppPurchase.Listen([&contexts](const PrismProduct& product) { RecordPurchase(contexts, product); });
    // The reason is ignored: each gain counts, even one that the gameplay event tracker leaves
    // out.
    tracking.TrackCurrencyReceived.Listen([metrics](CurrencyType currency, double amount, auto) {
        metrics().WalletRawDataCollector.CurrencyIsGained(DateTimeProvider::Now(), NameOf(currency), amount);
    });
    tracking.TrackCurrencySpent.Listen([metrics](CurrencyType currency, double amount, auto) {
        metrics().WalletRawDataCollector.CurrencyIsSpent(DateTimeProvider::Now(), NameOf(currency), amount);
    });

    tracking.TrackShopUnlock.Listen(
        [metrics] { metrics().GameProgressRawDataCollector.RecordGameProgress("Shop Unlocked", 1); });
    tracking.TrackEvolve.Listen([metrics](int32_t timeline, int32_t age) {
        metrics().GameProgressRawDataCollector.RecordGameProgress("Timeline", timeline);
        metrics().GameProgressRawDataCollector.RecordGameProgress("Age", age);
    });
}
