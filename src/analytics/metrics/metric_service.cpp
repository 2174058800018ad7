#include "analytics/metrics/metric_service.h"

#include "analytics/metric_service_config.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"

MetricSaveGame MetricService::Save() const
{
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
    AdRawDataCollector.FilterExpiredData(expiry);
    PurchaseRawDataCollector.FilterExpiredData(expiry);
    WalletRawDataCollector.FilterExpiredData(expiry);
}

namespace {

class MetricServiceInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit MetricServiceInitializeSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override { contexts_.service.SetMetricService(std::make_shared<MetricService>()); }
    Contexts& contexts_;
};

class MetricSavegameReadSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit MetricSavegameReadSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override
    {
        const auto& saved = contexts_.app.savegame()->Data.MetricSaveGame;
        if (!saved) return;
        const auto lifetime = host::TimeSpan::Days(contexts_.game.metricServiceConfig()->MaxDataLifetimeInDays);
        contexts_.service.metricService()->Load(*saved);
        contexts_.service.metricService()->FilterExpiredData(DateTimeProvider::Now() - lifetime);
    }
    Contexts& contexts_;
};

class MetricSavegameWriteSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit MetricSavegameWriteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::SavegameWrite())),
          contexts_(contexts)
    {}

private:
    void Execute(std::span<AppEntity* const>) override
    {
        contexts_.app.savegame()->Data.MetricSaveGame = contexts_.service.metricService()->Save();
    }
    Contexts& contexts_;
};

class SessionTrackingSystem final : public ecs::System, public ecs::InitializeSystem, public ecs::ExecuteSystem {
public:
    explicit SessionTrackingSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override
    {
        contexts_.service.metricService()->SessionRawDataCollector.StartSession(DateTimeProvider::UtcNow());
    }

    void Execute() override
    {
        // The first frames are as long as the loading that they contain.
        if (skippedFrames_ < 2)
            ++skippedFrames_;
        else
            contexts_.service.trackingService()->TrackSessionElapsedTime(host::clock().unscaledDelta());
    }

    Contexts& contexts_;
    int skippedFrames_ = 0;
};

} // namespace

MetricFeature::MetricFeature(Contexts& contexts)
{
    Add<MetricServiceInitializeSystem>(contexts);
    Add<MetricSavegameReadSystem>(contexts);
    Add<MetricSavegameWriteSystem>(contexts);
    Add<SessionTrackingSystem>(contexts);
}
