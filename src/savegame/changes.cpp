/*
 * Keeps a date for each pair of savegame and device. NoteChange moves this device's date forward,
 * IncludesChanges compares two sets of dates, and AddChanges merges them by the later date.
 */
#include "savegame/changes.h"

#include "app/date_time_provider.h"
#include "host/device.h"

std::string ChangesKey(const Savegame& savegame) { return savegame.Id + "/" + host::device().uniqueId; }

void NoteChange(Savegame& savegame)
{
    host::DateTime& last = savegame.Data.LastChanges[ChangesKey(savegame)];
    last = std::max(DateTimeProvider::UtcNow(), last + host::TimeSpan::Ticks(1)); // the clock may have been set back
}

bool IncludesChanges(const ChangeDates& changes, const ChangeDates& others)
{
    return std::ranges::all_of(others, [&](const auto& other) {
        const auto same = changes.find(other.first);
        // A key that is missing counts as a default date. Without any `others` the answer is true.
        return other.second <= (same == changes.end() ? host::DateTime() : same->second);
    });
}

void AddChanges(ChangeDates& changes, const ChangeDates& others)
{
    for (const auto& [key, date] : others) changes[key] = std::max(changes[key], date);
}
