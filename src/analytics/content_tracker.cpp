/*
 * Keeps time and values for running content and turns its start and end into reports. An entry
 * lives in `running_` from `TryStartContent` until `End`, which the three outcomes share and which
 * differs only in the report it calls. `Save` and `Load` carry the entries over to the next run of
 * the program, with ids as text.
 */
#include "analytics/content_tracker.h"

bool ContentTracker::TryStartContent(const ContentId& id)
{
    // A second start must not reset the time and values gathered so far.
    if (running_.contains(id)) return false;
    running_[id] = {};
    reports_.TrackOnContentStarted(id, {});
    return true;
}

bool ContentTracker::TryTickContentTime(const ContentId& id, double seconds)
{
    ContentData* content = running_.find(id);
    if (content) content->ElapsedTime += seconds;
    return content;
}

// Adds up: 2 and then 3 give 5, where `TryReplaceAttachedValue` would leave 3.
bool ContentTracker::TryAddAttachedValue(const ContentId& id, const std::string& key, double value)
{
    ContentData* content = running_.find(id);
    if (content) content->AttachedData[key] += value;
    return content;
}

bool ContentTracker::TryReplaceAttachedValue(const ContentId& id, const std::string& key, double value)
{
    ContentData* content = running_.find(id);
    if (content) content->AttachedData[key] = value;
    return content;
}

bool ContentTracker::TryCompleteContent(const ContentId& id) { return End(id, reports_.TrackOnContentCompleted); }
bool ContentTracker::TryFailContent(const ContentId& id) { return End(id, reports_.TrackOnContentFailed); }
bool ContentTracker::TryAbandonContent(const ContentId& id) { return End(id, reports_.TrackOnContentAbandoned); }
void ContentTracker::UnlockContent(const ContentId& id) { reports_.TrackOnContentUnlocked(id, {}); }

bool ContentTracker::End(const ContentId& id, const ContentReport& report)
{
    ContentData* content = running_.find(id);
    if (!content) return false;
    // Taken out before the erase, which ends the life of what `content` points to. The report then
    // runs when the id is already free.
    const ContentData ended = std::move(*content);
    running_.erase(id);
    report(id, ended);
    return true;
}

ContentTrackerSaveData ContentTracker::Save() const
{
    ContentTrackerSaveData saved;
    for (const auto& [id, content] : running_) saved.SavedContentData[id.text()] = content;
    return saved;
}

// Replaces what was running. Entries whose text can't be read as an id are dropped.
void ContentTracker::Load(const ContentTrackerSaveData& saved, const std::function<void(const ContentId&)>& resolve)
{
    running_.clear();
    for (const auto& [text, content] : saved.SavedContentData)
        if (const auto id = ContentId::TryParse(text)) running_[*id] = content;
    // Goes through a copy, because `resolve` may end content and so erase from `running_` during
    // the loop.
    for (const auto& [id, content] : host::OrderedMap(running_)) resolve(id);
}
