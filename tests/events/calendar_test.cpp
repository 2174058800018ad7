// The calendar, and the life of the events in it.

#include "events/records.h"
#include "events/schedule.h"
#include "support/event_game.h"

#include <map>
#include <set>

using host::DateTime;
using host::TimeSpan;

namespace {

DateTime at(std::string_view text) { return *DateTime::parse(text); }

class CalendarTest : public EventGame {
protected:
    /// "Race 11-07 02:00 - 11-09 01:59:59" for each event of a layer.
    std::vector<std::string> listed(std::string_view from, int32_t layer)
    {
        std::vector<std::string> lines;
        for (const EventInfo& event : contexts().service.eventScheduleProvider()->GetEvents(at(from), true))
            if (event.Layer == layer)
                lines.push_back(event.EventName + event.StartDateUtc.text(" MM-dd HH:mm") +
                                event.EndDateUtc.text(" - MM-dd HH:mm:ss"));
        return lines;
    }
    using Lines = std::vector<std::string>;
};

TEST_F(CalendarTest, EachKindKeepsItsRhythm)
{
    savegame().EventsSavegame = {};
    EXPECT_EQ(listed("2023-11-05T02:00:00Z", 2), Lines{"Race 11-07 02:00 - 11-09 01:59:59"});
    EXPECT_EQ(listed("2023-11-09T02:00:00Z", 2), Lines{});
    EXPECT_EQ(listed("2023-10-19T00:00:00Z", 1), Lines{"Candy 10-20 02:00 - 10-23 01:59:59"});
    EXPECT_EQ(listed("2023-11-11T00:00:00Z", 1), Lines{"Chess 11-10 02:00 - 11-13 01:59:59"});
    EXPECT_EQ(listed("2023-11-18T00:00:00Z", 1), Lines{"Candy 11-17 02:00 - 11-20 01:59:59"});
    EXPECT_EQ(listed("2024-08-17T12:00:00Z", 4),
              (Lines{"VanguardLeagues 08-12 00:00 - 08-18 23:59:59", "VanguardLeagues 08-19 00:00 - 08-25 23:59:59"}));
    EXPECT_EQ(listed("2025-04-28T00:00:00Z", 3), Lines{"SlayerSeason 04-28 00:00 - 05-11 23:59:59"});
    EXPECT_EQ(GetSeasonIndex(at("2025-04-27T23:59:59Z")), 0);
    EXPECT_EQ(GetSeasonIndex(at("2025-04-28T00:00:00Z")), 1);
}

TEST_F(CalendarTest, ASavedEventKeepsItsPlaceAndALockHidesOnlyNewOnes)
{
    savegame().EventsSavegame.ActiveEvents.push_back(
        CreateEventSavegame(game(), {"Candy", at("2026-01-08T00:00:00Z"), at("2026-01-10T00:00:00Z"), 1}));
    const Lines saved{"Candy 01-08 00:00 - 01-10 00:00:00"};
    EXPECT_EQ(listed("2026-01-09T10:00:00Z", 1), saved);
    game().GetEntityWithFeature("Event")->isLocked(true);
    EXPECT_EQ(listed("2026-01-09T10:00:00Z", 1), saved);
    EXPECT_EQ(listed("2026-01-16T10:00:00Z", 1), Lines{});
}

TEST_F(CalendarTest, OneSeasonFollowsTheOtherWhileThePlayerWatches)
{
    ComeBackAt("2026-01-18T23:59:50Z");
    const GameEntityRef old = running(EventNames::SlayerSeason);
    ASSERT_TRUE(RunUntil(15, [&] { return !old; }));
    EXPECT_EQ(DateTimeProvider::UtcNow().text("HH:mm:ss"), "23:59:59");
    ASSERT_TRUE(RunUntil(2, [&] { return running(EventNames::SlayerSeason); }));
    EXPECT_EQ(DateTimeProvider::UtcNow().text("dd HH:mm:ss"), "19 00:00:00");
}

TEST_F(CalendarTest, AClockThatIsSetBackLosesNothing)
{
    recordOf(EventNames::SlayerSeason).EventSlayerSeasonSavegame->PaidTrackUnlocked = true;
    ComeBackAt("2026-01-04T10:00:00Z");
    ComeBackAt("2026-01-05T11:00:00Z");
    ASSERT_TRUE(running(EventNames::SlayerSeason));
    EXPECT_TRUE(recordOf(EventNames::SlayerSeason).EventSlayerSeasonSavegame->PaidTrackUnlocked);
}

} // namespace
