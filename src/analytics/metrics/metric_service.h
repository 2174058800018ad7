// Metric service: the player's metrics in the running game. Ad rules and trackers read them:
//     contexts.service.metricService()->PurchaseRawDataCollector.GetHistory(DateTimeProvider::Now())
#pragma once

#include "analytics/metrics/data_collectors.h"
#include "ecs/system.h"

class Contexts;

class MetricService {
public:
    AdDataCollector AdRawDataCollector;
    GameProgressDataCollector GameProgressRawDataCollector;
    PurchaseDataCollector PurchaseRawDataCollector;
    SessionDataCollector SessionRawDataCollector;
    WalletDataCollector WalletRawDataCollector;

    MetricSaveGame Save() const;
    /// What the savegame lacks stays as it is.
    void Load(const MetricSaveGame& saved);
    void FilterExpiredData(const host::DateTimeOffset& expiry);
};

/// Saves the metrics with the savegame, and counts the time that is played.
class MetricFeature final : public ecs::Feature {
public:
    explicit MetricFeature(Contexts& contexts);
};
