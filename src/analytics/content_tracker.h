// Content tracker: follows content from its start to its end and reports both, with the time spent and values attached
// on the way.
#pragma once

#include "analytics/tracking_service.h"
#include "ecs/content_id.h"
#include "savegame/records/content.h"

#include <functional>

/// Content runs from its first start to its first end; then the same id may start again. What asks for content that
/// doesn't run is ignored and answered with false.
class ContentTracker {
public:
    explicit ContentTracker(const TrackingService& reports) : reports_(reports) {}

    bool TryStartContent(const ContentId& id);
    bool TryTickContentTime(const ContentId& id, double seconds);
    bool TryAddAttachedValue(const ContentId& id, const std::string& key, double value);
    bool TryReplaceAttachedValue(const ContentId& id, const std::string& key, double value);
    bool TryCompleteContent(const ContentId& id);
    bool TryFailContent(const ContentId& id);
    bool TryAbandonContent(const ContentId& id);
    /// Only a report.
    void UnlockContent(const ContentId& id);

    ContentTrackerSaveData Save() const;
    /// Continues what was running; `resolve` may end what can't continue.
    void Load(const ContentTrackerSaveData& saved, const std::function<void(const ContentId&)>& resolve);

private:
    bool End(const ContentId& id, const ContentReport& report);

    const TrackingService& reports_;
    host::OrderedMap<ContentId, ContentData> running_;
};
