/*
 * Works out which events run or come up, from fixed rhythms and from the records in the savegame.
 * CreateEventSchedule lines up one provider for the savegame and one for each rhythm, and the
 * layered provider asks them in that order. An event is accepted when nothing accepted before it
 * overlaps it in its layer, so the order of the providers decides who wins. The seasonal provider
 * stands outside that chain and shares just the helpers for dates.
 */
#include "calendar/schedule.h"

#include "app/event_names.h"
#include "app/feature_names.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

using host::DateTime;
using host::TimeSpan;

namespace {

/// One kind of event, repeated after a fixed time.
struct EventRhythm {
    std::vector<std::string_view> names; ///< in turn
    DateTime anchor;                     ///< the first start
    int periodDays;
    int days;
    const char* feature;
};

// Period and length of a season at once, so that seasons follow each other without a gap.
// GetSeasonIndex divides by it too: another value would renumber the seasons that have passed.
constexpr int kSeasonDays = 14;
DateTime firstSeasonStart() { return DateTime::Utc(2025, 4, 14); }

/// Stories begin in the night to Friday in the player's time zone; events against others begin everywhere at the same
/// moment.
std::vector<EventRhythm> eventRhythms()
{
    using namespace EventNames;
    const DateTime firstStory(2023, 10, 20, 2, 0, 0, DateTime::Kind::Local);
    return {{{std::begin(EventStories), std::end(EventStories)}, firstStory, 7, 3, Features::Event},
            {{Race}, DateTime::Utc(2023, 11, 7, 2), 7, 2, Features::Race},
            {{VanguardLeagues}, DateTime::Utc(2024, 8, 12), 7, 7, Features::VanguardLeagues},
            {{SlayerSeason}, firstSeasonStart(), kSeasonDays, kSeasonDays, Features::SlayerSeason}};
}

// One second short, so that an event as long as its period ends before the next one starts. The
// season of 14 April 2025 ends on 27 April at 23:59:59, and the next begins at midnight.
DateTime AddEventRuntime(DateTime start, int days) { return start + TimeSpan::Days(days) - TimeSpan::Seconds(1); }

class PeriodicEventScheduleProvider final : public IEventScheduleProvider {
public:
    PeriodicEventScheduleProvider(const GameContext& game, EventRhythm rhythm) : game_(game), rhythm_(std::move(rhythm))
    {}

    std::vector<EventInfo> GetEvents(DateTime from, DateTime to, bool useFeatureLock) const override
    {
        // Limits the answer however far away `to` lies.
        constexpr size_t kMost = 4;
        const GameEntity* feature = game_.GetEntityWithFeature(rhythm_.feature);
        // A feature without an entity counts as unlocked.
        if (useFeatureLock && feature && feature->isLocked()) return {};

        // The steps are whole days of UTC: with summer time, a story begins an hour earlier or later.
        const DateTime anchor = rhythm_.anchor.toUtc();
        const int64_t period = TimeSpan::Days(rhythm_.periodDays).ticks();
        // Nothing takes place before the anchor. This also keeps `step` from being negative, which
        // the choice of the name relies on.
        from = std::max(from, anchor);
        std::vector<EventInfo> events;
        // Starts with the period that `from` falls into, as its event may still be running. For a
        // story 16 days after the anchor, 16 / 7 gives step 2, which began on day 14.
        for (int64_t step = (from - anchor).ticks() / period; events.size() < kMost; ++step) {
            const DateTime start = anchor + TimeSpan::Ticks(step * period);
            if (start > to) break;
            // The name depends on the step alone, so the same date gets the same event whenever it
            // is asked for. Adding or reordering names changes the events of steps that have
            // passed.
            const std::string_view name = rhythm_.names[size_t(step) % rhythm_.names.size()];
            const DateTime end = AddEventRuntime(start, rhythm_.days);
            // The first step may be over already: a story of three days that began on day 14 is
            // left out on day 18.
            if (end > from) events.push_back({std::string(name), start, end, EventNames::GetEventLayer(name)});
        }
        return events;
    }

private:
    const GameContext& game_;
    const EventRhythm rhythm_;
};

class SaveGameEventScheduleProvider final : public IEventScheduleProvider {
public:
    explicit SaveGameEventScheduleProvider(const GameContext& game) : game_(game) {}

    // Neither the end of the range nor the feature lock matters here: what is in the savegame has
    // begun for this player.
    std::vector<EventInfo> GetEvents(DateTime from, DateTime, bool) const override
    {
        std::vector<EventInfo> events;
        const auto add = [&](const auto& records) {
            for (const auto& record : records) {
                const EventInfo event{record->EventName, record->StartDateUtc, record->EndDateUtc, record->Layer};
                // An event that the player takes part in is in both lists. It is added once,
                // provided that name, dates and layer all agree.
                if (event.EndDateUtc >= from && !std::ranges::count(events, event)) events.push_back(event);
            }
        };
        add(game_.gameSavegame()->EventsSavegame.PastEvents);
        // Sorts the past records alone; running ones that aren't among them follow. The layered
        // provider goes by this order when records overlap.
        std::ranges::stable_sort(events, {}, &EventInfo::StartDateUtc);
        add(game_.gameSavegame()->EventsSavegame.ActiveEvents);
        return events;
    }

private:
    const GameContext& game_;
};

/// Where two events of a layer overlap, that of the earlier provider stays.
class LayeredEventScheduleProvider final : public IEventScheduleProvider {
public:
    // In order of precedence, the strongest first.
    std::vector<std::unique_ptr<IEventScheduleProvider>> providers;

    std::vector<EventInfo> GetEvents(DateTime from, DateTime to, bool useFeatureLock) const override
    {
        // For all providers together. Once it is reached, events of later providers are left out,
        // even those that start sooner.
        constexpr size_t kMost = 20;
        std::vector<EventInfo> accepted;
        for (const auto& provider : providers)
            for (EventInfo& event : provider->GetEvents(from, to, useFeatureLock)) {
                // Both comparisons are strict, so an event may start at the very moment at which
                // another ends.
                const auto overlaps = [&](const EventInfo& other) {
                    return other.Layer == event.Layer && other.StartDateUtc < event.EndDateUtc &&
                           other.EndDateUtc > event.StartDateUtc;
                };
                if (accepted.size() < kMost && std::ranges::none_of(accepted, overlaps))
                    accepted.push_back(std::move(event));
            }
        // Until here the order is that of the providers.
        std::ranges::stable_sort(accepted, {}, &EventInfo::StartDateUtc);
        return accepted;
    }
};

/// Whole days of the player's calendar.
EventInfo Holiday(std::string name, DateTime firstDay, int days)
{
    // Has to be read before the name is moved away below.
    const int32_t layer = EventNames::GetEventLayer(name);
    // The days are added in local time, and start and end are converted to UTC each by itself.
    return {std::move(name), firstDay.toUtc(), AddEventRuntime(firstDay, days).toUtc(), layer};
}

DateTime LocalDay(int year, int month, int day) { return {year, month, day, 0, 0, 0, DateTime::Kind::Local}; }

DateTime LastThursdayOfSeptember(int year)
{
    constexpr int kThursday = 4;
    const DateTime last = LocalDay(year, 9, 30);
    // Goes back from 30 September to the nearest Thursday; the 7 keeps the remainder from being
    // negative. In 2025 the 30th is a Tuesday: (2 - 4 + 7) % 7 = 5 days back, the 25th.
    return last - TimeSpan::Days((last.dayOfWeek() - kThursday + 7) % 7);
}

} // namespace

std::vector<EventInfo> SeasonalEventScheduleProvider::GetEvents(DateTime from, DateTime, bool) const
{
    // Checked once a year, not after each event. Asked in November, it takes one event of that
    // year and two of each of the next two, which makes five.
    constexpr size_t kEnough = 4;
    // The first holiday of all is Christmas 2022.
    from = std::max(from, LocalDay(2022, 12, 22).toUtc());
    std::vector<EventInfo> events;
    for (int year = from.year(); events.size() < kEnough; ++year)
        for (const EventInfo& event : {Holiday("Oktoberfest", LastThursdayOfSeptember(year), 4),
                                       Holiday("Christmas", LocalDay(year, 12, 22), 7)})
            if (event.StartDateUtc >= from) events.push_back(event);
    return events;
}

std::shared_ptr<IEventScheduleProvider> CreateEventSchedule(const GameContext& game)
{
    auto schedule = std::make_shared<LayeredEventScheduleProvider>();
    // Has to come first. Stories are anchored in local time, so their computed dates move with the
    // time zone; the recorded event then keeps its place, and the shifted one in its layer is
    // turned down.
    schedule->providers.push_back(std::make_unique<SaveGameEventScheduleProvider>(game));
    for (EventRhythm& rhythm : eventRhythms())
        schedule->providers.push_back(std::make_unique<PeriodicEventScheduleProvider>(game, std::move(rhythm)));
    return schedule;
}

// Whole days since the first start, divided without remainder: 27 April 2025 is day 13 and still
// season 0, 28 April is day 14 and season 1.
int32_t GetSeasonIndex(DateTime date) { return (date - firstSeasonStart()).days() / kSeasonDays; }
