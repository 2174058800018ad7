// Event schedule: the calendar of the live events. It keeps nothing: every answer follows from the time that is asked
// for and the savegame.
#pragma once

#include "host/data/date_time.h"

#include <memory>
#include <string>
#include <vector>

class GameContext;

struct EventInfo {
    std::string EventName;
    host::DateTime StartDateUtc;
    host::DateTime EndDateUtc; ///< its last second
    int32_t Layer = 0;
    bool operator==(const EventInfo&) const = default;
};

/// Held by the Service context.
class IEventScheduleProvider {
public:
    virtual ~IEventScheduleProvider() = default;

    /// The events that aren't over at `from` and begin by `to`. `useFeatureLock`: without events that aren't unlocked
    /// yet.
    virtual std::vector<EventInfo> GetEvents(host::DateTime from, host::DateTime to, bool useFeatureLock) const = 0;
    /// Events are announced two days ahead.
    std::vector<EventInfo> GetEvents(host::DateTime from, bool useFeatureLock) const
    {
        return GetEvents(from, from + host::TimeSpan::Days(2), useFeatureLock);
    }
};

/// Events of all kinds, by their start. An event in the savegame wins over one that the calendar has at the same time.
std::shared_ptr<IEventScheduleProvider> CreateEventSchedule(const GameContext& game);

/// Oktoberfest and Christmas, year after year, in the stories' layer. They have no worlds, so the game's schedule
/// leaves them out. It gives the next four or five that haven't begun, however far away.
class SeasonalEventScheduleProvider final : public IEventScheduleProvider {
public:
    std::vector<EventInfo> GetEvents(host::DateTime from, host::DateTime to, bool useFeatureLock) const override;
};

/// The first season is 0.
int32_t GetSeasonIndex(host::DateTime date);
