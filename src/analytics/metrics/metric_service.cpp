/*
 * Ties the collectors to the savegame and the frame loop. At the start a fresh service is made,
 * filled from the savegame and trimmed to the configured lifetime, and then the new session is
 * counted. Later, frame times go out through the tracking service, and each added SavegameWrite
 * copies the collectors' state into the savegame data.
 */
#include "analytics/metrics/metric_service.h"

#include "analytics/metric_service_config.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"

MetricSaveGame MetricService::Save() const
{
    // Filled by position, so the order must match the fields of MetricSaveGame.
    return {AdRawDataCollector.Save(), GameProgressRawDataCollector.Save(), PurchaseRawDataCollector.Save(),
            SessionRawDataCollector.Save(), WalletRawDataCollector.Save()};
}

void MetricService::Load(const MetricSaveGame& saved)
{
    if (saved.AdSaveData) AdRawDataCollector.Load(*saved.AdSaveData);
    if (saved.PurchaseSaveData) PurchaseRawDataCollector.Load(*saved.PurchaseSaveData);
    if (saved.SessionSaveData) SessionRawDataCollector.Load(*saved.SessionSaveData);
    if (saved.WalletSaveData) WalletRawDataCollector.Load(*saved.WalletSaveData);
    if (saved.GameProgressionSaveData) GameProgressRawDataCollector.Load(*saved.GameProgressionSaveData);
}

void MetricService::FilterExpiredData(const host::DateTimeOffset& expiry)
{
    // Sessions and progress keep no daily values, so they have nothing to expire.
    AdRawDataCollector.FilterExpiredData(expiry);
    PurchaseRawDataCollector.FilterExpiredData(expiry);
    WalletRawDataCollector.FilterExpiredData(expiry);
}

namespace {

struct MetricServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { contexts.service.SetMetricService(std::make_shared<MetricService>()); }
};

struct MetricSavegameReadSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const auto& saved = app.savegame()->Data.MetricSaveGame;
        if (!saved) return;
        const auto lifetime = host::TimeSpan::Days(game.metricServiceConfig()->MaxDataLifetimeInDays);
        contexts.service.metricService()->Load(*saved);
        // Has to follow Load, which brings in the old days. With a lifetime of 30 days, a start on
        // 31 March at 10:00 forgets 1 March, whose midnight is before 10:00, and keeps 2 March.
        contexts.service.metricService()->FilterExpiredData(DateTimeProvider::Now() - lifetime);
    }
};

struct MetricSavegameWriteSystem final : AppReaction {
    explicit MetricSavegameWriteSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::SavegameWrite())) {}
    void Execute(AppEntities) override
    {
        app.savegame()->Data.MetricSaveGame = contexts.service.metricService()->Save();
    }
};

struct SessionTrackingSystem final : FrameSystem, ecs::InitializeSystem {
    using FrameSystem::FrameSystem;
    void Initialize() override
    {
        contexts.service.metricService()->SessionRawDataCollector.StartSession(DateTimeProvider::UtcNow());
    }

    void Execute() override
    {
        // The first frames are as long as the loading that they contain.
        if (skippedFrames_ < 2)
            ++skippedFrames_;
        else
            contexts.service.trackingService()->TrackSessionElapsedTime(host::clock().unscaledDelta());
    }

    // Stops at 2, so the third frame is the first one reported.
    int skippedFrames_ = 0;
};

} // namespace

MetricFeature::MetricFeature(Contexts& contexts)
{
    // The order matters: the service must exist before the savegame is read into it, and the
    // reading must come before StartSession, or the saved session count would overwrite the new
    // start.
    Add<MetricServiceInitializeSystem>(contexts);
    Add<MetricSavegameReadSystem>(contexts);
    Add<MetricSavegameWriteSystem>(contexts);
    Add<SessionTrackingSystem>(contexts);
}
