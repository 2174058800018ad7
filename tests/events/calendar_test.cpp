// The calendar of events, and how they begin and end.

#include "app/game_mode.h"
#include "app/time_text.h"
#include "calendar/records.h"
#include "calendar/schedule.h"
#include "config/event_feature_config.h"
#include "events/boards/results.h"
#include "events/lifecycle.h"
#include "host/data/record.h"
#include "host/outside/outside.h"
#include "support/event_game.h"

#include <set>

using host::DateTime;
using host::TimeSpan;

namespace {

// The parse result is dereferenced without a check, so the text must be a valid time.
DateTime At(std::string_view text) { return *DateTime::Parse(text); }

// The tests come in two kinds. Some ask the schedule for its events at a given time through
// Listed, whatever the clock says; the others move the game's clock and then look at the running
// events and their records.
class CalendarTest : public EventGame {
protected:
    /// "Race 11-07 02:00 - 11-09 01:59:59" for each event of a layer.
    std::vector<std::string> Listed(std::string_view from, int32_t layer)
    {
        std::vector<std::string> lines;
        // The provider answers for all layers at once. Lines keep its order, so comparing them
        // also checks the order and the number of events.
        for (const EventInfo& event : contexts().service.eventScheduleProvider()->GetEvents(At(from), true))
            if (event.Layer == layer)
                lines.push_back(event.EventName + event.StartDateUtc.GetText(" MM-dd HH:mm") +
                                event.EndDateUtc.GetText(" - MM-dd HH:mm:ss"));
        return lines;
    }
    using Lines = std::vector<std::string>;
};

TEST_F(CalendarTest, EachKindOfEventHasItsOwnSchedule)
{
    // Saved events would be listed with their own dates, so they are cleared to leave the schedule
    // alone to answer.
    savegame().EventsSavegame = {};
    // The race is already listed exactly two days before its start. One second after its end the
    // list is empty, as the next Tuesday is still too far off.
    EXPECT_EQ(Listed("2023-11-05T02:00:00Z", 2), Lines{"Race 11-07 02:00 - 11-09 01:59:59"});
    EXPECT_EQ(Listed("2023-11-09T02:00:00Z", 2), Lines{});
    EXPECT_EQ(Listed("2023-10-19T00:00:00Z", 1), Lines{"Candy 10-20 02:00 - 10-23 01:59:59"});
    // Candy returns on 11-17, four weeks after 10-20, and Chess has the week before it.
    EXPECT_EQ(Listed("2023-11-11T00:00:00Z", 1), Lines{"Chess 11-10 02:00 - 11-13 01:59:59"});
    EXPECT_EQ(Listed("2023-11-18T00:00:00Z", 1), Lines{"Candy 11-17 02:00 - 11-20 01:59:59"});
    // On a Saturday the league lists both the running week and the next one, which follows without
    // a gap.
    EXPECT_EQ(Listed("2024-08-17T12:00:00Z", 4),
              (Lines{"VanguardLeagues 08-12 00:00 - 08-18 23:59:59", "VanguardLeagues 08-19 00:00 - 08-25 23:59:59"}));
    EXPECT_EQ(Listed("2025-04-28T00:00:00Z", 3), Lines{"SlayerSeason 04-28 00:00 - 05-11 23:59:59"});
    // The season's index changes in the very second in which the season begins.
    EXPECT_EQ(GetSeasonIndex(At("2025-04-27T23:59:59Z")), 0);
    EXPECT_EQ(GetSeasonIndex(At("2025-04-28T00:00:00Z")), 1);
}

TEST_F(CalendarTest, APanelOpensOnlyWithItsEvent)
{
    // At the start of a test no story is running, so the command refuses the story's panel, while
    // the season is running and its panel opens.
    EXPECT_THROW(Do("open WeeklyBattleEventPanelUiView"), host::ArgumentError);
    Do("open SlayerSeasonEventPanel");
    EXPECT_TRUE(IsOpen("SlayerSeasonEventPanel"));
}

TEST_F(CalendarTest, SavedEventsKeepTheirDatesEvenWhenLocked)
{
    // These dates differ from the schedule's: a Thursday at midnight, and an end on a full minute.
    // A match can therefore come only from the savegame.
    savegame().EventsSavegame.ActiveEvents.push_back(
        CreateEventSavegame(game(), {"Candy", At("2026-01-08T00:00:00Z"), At("2026-01-10T00:00:00Z"), 1}));
    const Lines saved{"Candy 01-08 00:00 - 01-10 00:00:00"};
    EXPECT_EQ(Listed("2026-01-09T10:00:00Z", 1), saved);
    game().GetEntityWithFeature("Event")->isLocked(true);
    EXPECT_EQ(Listed("2026-01-09T10:00:00Z", 1), saved);
    // The saved story is over by now, and the lock keeps the schedule from offering the next one.
    EXPECT_EQ(Listed("2026-01-16T10:00:00Z", 1), Lines{});
}

TEST_F(CalendarTest, HolidaysBeginAtThePlayersMidnight)
{
    host::SetTimeZone("Europe/Berlin");
    Lines holidays;
    for (const EventInfo& event : SeasonalEventScheduleProvider().GetEvents(At("2026-10-01T00:00:00Z"), {}, true))
        holidays.push_back(event.EventName + event.StartDateUtc.GetText(" yyyy-MM-dd HH:mm") +
                           event.EndDateUtc.GetText(" - MM-dd HH:mm:ss"));
    // The zone is set back before the first assertion, since a failing ASSERT leaves the test at
    // once and would pass Berlin on to later tests.
    host::SetTimeZone("UTC");
    ASSERT_EQ(holidays.size(), 5u);
    // Midnight in Berlin is 23:00 UTC in winter and 22:00 UTC in summer time. Christmas thus runs
    // from 12-22 00:00 to 12-28 23:59:59 for the player, and Oktoberfest from a Thursday to the
    // Sunday after it.
    EXPECT_EQ(holidays[0], "Christmas 2026-12-21 23:00 - 12-28 22:59:59");
    EXPECT_EQ(holidays[1], "Oktoberfest 2027-09-29 22:00 - 10-03 21:59:59");
    EXPECT_EQ(holidays[3], "Oktoberfest 2028-09-27 22:00 - 10-01 21:59:59");
}

TEST_F(CalendarTest, QueriesFollowTheEventsOfTheWeek)
{
    // A story or race runs; one is announced; the race is active in the savegame; its offers are due; how many stories.
    const auto answers = [&] {
        return std::tuple(IsAnyNonMainGameEventActive(game()), IsAnyInstancedEventUpcoming(game()),
                          IsEventActiveInSavegame(game(), "Race"), AreRaceOffersActiveToday(),
                          GetActiveEventEntities(game(), OfferType::Event).size());
    };
    // It is Monday: the race begins on Tuesday at 02:00, so it is announced and its offers are
    // already due, though it has no active record yet.
    EXPECT_EQ(answers(), std::tuple(false, true, false, true, 0u));
    EXPECT_TRUE(IsAnyRaceEventActive(game())) << "the league counts as one";
    ComeBackAt("2026-01-06T10:00:00Z");
    EXPECT_EQ(answers(), std::tuple(true, false, true, true, 0u));
    EXPECT_EQ(GetEventOfferEntity(*Running("Race"))->iapId(), 103);
    // On Friday the race has been over since Thursday, 01:59:59, and the story has taken its
    // place.
    ComeBackAt("2026-01-09T10:00:00Z");
    EXPECT_EQ(answers(), std::tuple(true, false, false, false, 1u));
    EXPECT_EQ(GetEventOfferEntity(*TryGetStoryEventEntity(game()))->iapId(), 101);
}

TEST_F(CalendarTest, ANotificationIsScheduledForTheNextEvent)
{
    const auto calls = [&] {
        // Notifications are read while the game is paused, because the pause is what makes it
        // schedule them. Resuming and running for a second lets the next call start from a running
        // game again.
        engine().Pause(true);
        Lines lines;
        for (const auto& [note, channel] : host::outside().notifications.scheduled)
            if (note.title == game().eventFeatureConfig()->PushNoteTitle.Text())
                lines.push_back(note.text + note.fireTime.toUtc().GetText(" MM-dd HH:mm"));
        engine().Pause(false);
        Run(1);
        return lines;
    };
    EXPECT_EQ(calls(), Lines{"Time Race 01-06 02:00"});
    Do("offline");
    // The game has to notice the lost connection first; otherwise the pause would still find the
    // time known.
    ASSERT_TRUE(RunUntil(5, [&] { return game().isOfflineError(); }));
    EXPECT_EQ(calls(), Lines{}) << "the time isn't known";
    ComeBackAt("2026-01-06T10:00:00Z");
    EXPECT_EQ(calls(), Lines{}) << "nothing is announced";
}

TEST_F(CalendarTest, TheNextSeasonBeginsWithoutARestart)
{
    ComeBackAt("2026-01-18T23:59:50Z");
    // The reference turns false once its entity is gone, which shows that the old season has
    // really been removed and not just renewed in place.
    const GameEntityRef old = Running(EventNames::SlayerSeason);
    ASSERT_TRUE(RunUntil(15, [&] { return !old; }));
    // An end date names the first second in which the event no longer runs, so for one second
    // there is no season at all.
    EXPECT_EQ(DateTimeProvider::UtcNow().GetText("HH:mm:ss"), "23:59:59");
    ASSERT_TRUE(RunUntil(2, [&] { return Running(EventNames::SlayerSeason); }));
    EXPECT_EQ(DateTimeProvider::UtcNow().GetText("dd HH:mm:ss"), "19 00:00:00");
}

TEST_F(CalendarTest, SettingTheClockBackKeepsTheSeasonPass)
{
    RecordOf(EventNames::SlayerSeason).EventSlayerSeasonSavegame->PaidTrackUnlocked = true;
    // This is the day before the season's start. Its record must survive a time at which the
    // season isn't due, or the paid track would be lost on the return.
    ComeBackAt("2026-01-04T10:00:00Z");
    ComeBackAt("2026-01-05T11:00:00Z");
    ASSERT_TRUE(Running(EventNames::SlayerSeason));
    EXPECT_TRUE(RecordOf(EventNames::SlayerSeason).EventSlayerSeasonSavegame->PaidTrackUnlocked);
}

TEST_F(CalendarTest, LaterWeekSavedFirstDoesNotBlockThisOne)
{
    // This has to be a copy, as the insertion below shifts the records.
    const EventSavegame week = RecordOf(EventNames::VanguardLeagues);
    const TimeSpan later = TimeSpan::Days(7);
    auto& records = savegame().EventsSavegame.ActiveEvents; // as if the clock had been ahead at the first start
    // Standing in front, the later week is what a search by name alone would find first.
    records.insert(records.begin(), CreateEventSavegame(game(), {week.EventName, week.StartDateUtc + later,
                                                                 week.EndDateUtc + later, week.Layer}));
    Restart();
    AwaitServerTime();
    ASSERT_TRUE(Running(EventNames::VanguardLeagues));
    EXPECT_EQ(RecordOf(EventNames::VanguardLeagues).StartDateUtc, week.StartDateUtc);
    // Now the week that was saved ahead is due, and its record is the one to be used.
    ComeBackAt("2026-01-12T10:00:00Z");
    ASSERT_TRUE(Running(EventNames::VanguardLeagues));
    EXPECT_EQ(RecordOf(EventNames::VanguardLeagues).StartDateUtc, week.StartDateUtc + later);
}

TEST_F(CalendarTest, SettingTheClockAheadLosesNoProgress)
{
    SignIn();
    ComeBackAt("2026-01-09T10:00:00Z");
    const std::string_view story = EventNames::Candy;
    Enter(story);
    Do("age 1");
    Leave();
    Do("currency Trophy 120");
    Run(1);

    // Eight days lead from Friday, 01-09, to Saturday, 01-17, where the next league week and the
    // next story would be due.
    const TimeSpan ahead = TimeSpan::Days(8);
    engine().Pause(true);
    // Clock and clock error change together during the pause, so that the game meets both at once
    // when it resumes.
    SetClock((DateTimeProvider::UtcNow() + ahead).text());
    host::outside().deviceClockError = ahead;
    engine().Pause(false);
    Run(3);
    // Had the game believed the clock, the league's week would have been closed and the story
    // replaced, and these values would be gone.
    EXPECT_EQ(GetLeaguesTrophyAmount(&RecordOf(EventNames::VanguardLeagues)), 120);
    EXPECT_EQ(RecordOf(story).EventStorySavegame->AgeSavegame.AgeId, 1);
    EXPECT_FALSE(Running(EventNames::DeepSpace)) << "next week's story";
}

TEST_F(CalendarTest, AWeekGoesOnIfTheClockIsSetRightWhileItIsSettled)
{
    SignIn();
    // Moves the clock by a span while the game is paused, so that it meets the jump on resuming.
    const auto moveClock = [&](TimeSpan by) {
        engine().Pause(true);
        SetClock((DateTimeProvider::UtcNow() + by).text());
        engine().Pause(false);
    };
    Do("servers well 2");
    // The jump goes from 01-05 to 01-13, past the end of the league's week, and the way back leads
    // into the middle of that week.
    moveClock(TimeSpan::Days(8));
    Run(0.5f);
    AwaitServerTime(); // from now on, the game waits for the final scores
    moveClock(TimeSpan::Days(-8));
    Run(10);
    ASSERT_TRUE(Running(EventNames::VanguardLeagues));
    // The entity alone isn't enough: settling the week must not have taken its record away either.
    EXPECT_TRUE(GetEventSavegame(*Running(EventNames::VanguardLeagues)));
}

TEST_F(CalendarTest, TravellingWestDoesNotRepeatAStory)
{
    host::SetTimeZone("Asia/Tokyo");
    // In Tokyo, Candy runs from 01-08 17:00 to 01-11 16:59:59 UTC.
    ComeBackAt("2026-01-09T10:00:00Z");
    Enter(EventNames::Candy);
    Leave();
    host::SetTimeZone("America/Los_Angeles");
    // Candy is over in Tokyo's time, but in Los Angeles it would run until 01-12 08:59:59 UTC.
    // Having been played, it must not begin a second time.
    ComeBackAt("2026-01-11T20:00:00Z");
    EXPECT_FALSE(Running(EventNames::Candy));
    // Only the repeated story is held back; the next one comes as usual.
    ComeBackAt("2026-01-16T10:00:00Z");
    EXPECT_TRUE(Running(EventNames::DeepSpace));
    host::SetTimeZone("UTC");
}

TEST_F(CalendarTest, NextStoryIsAnnouncedInTheCurrentTimeZone)
{
    ComeBackAt("2026-01-08T10:00:00Z");
    host::SetTimeZone("America/Los_Angeles");
    RefreshEvent(contexts());
    // With the zone UTC, the start was announced for 02:00; the refresh has to move it to 09:00
    // UTC.
    EXPECT_EQ(GetInstancedEventEntity(game())->startTimeRef().StartTimeUtc, At("2026-01-09T09:00:00Z"));
    host::SetTimeZone("UTC");
}

/// Without its quests, the panel is low.
TEST_F(CalendarTest, AnAnnouncedStorysPanelStandsInTheMiddle)
{
    ComeBackAt("2026-01-08T10:00:00Z");
    OpenEventPanel(ui(), *GetInstancedEventEntity(game()));
    Run(0.5f);
    // The sum is the panel's far edge, which must come before the button's near edge, so the two
    // don't overlap.
    const host::Rect panel = RectOnScreen(Object("WeeklyBattleEventPanelUiView/Container"));
    EXPECT_LT(panel.y + panel.h, RectOnScreen(Object("StartMatchButton")).y);
}

/// Its timer stands still during a video, and is then behind the calendar.
TEST_F(CalendarTest, AnOpenedPanelCountsOnFromTheSecondOfTheTimer)
{
    Do("event SlayerSeason 0.5");
    Run(1);
    host::clock().SetTimeScale(0);
    Run(5);
    host::clock().SetTimeScale(1);
    Do("open SlayerSeasonEventPanel");
    // The time is read from the timer and not worked out from the end date, which would give about
    // five seconds less here.
    const auto left = TimeSpan::Seconds(double(GetEventTimer(*Running(EventNames::SlayerSeason))->remainingSeconds()));
    const std::string shown = TextOf("SlayerSeasonEventPanel/Timer");
    // The brackets belong to the markup around the time. With them, a shorter time isn't found
    // inside a longer one, as 9 would be in 29.
    EXPECT_NE(shown.find(">" + Format(left, 2) + "<"), shown.npos) << shown;
}

// A story begins at 02:00 of the player's summer time, in winter too. In Tokyo that is seven hours
// before Friday, 00:00 UTC, hence a negative number. GoogleTest calls PrintTo to name the zone in
// its messages.
struct Zone {
    const char* name;
    int storyHourUtc; ///< hours after Friday, 00:00 UTC
    friend void PrintTo(const Zone& zone, std::ostream* out) { *out << zone.name; }
};

// Plays through eight weeks in one time zone and compares the running events with a timetable of
// its own, worked out in due() without the game's schedule.
class EightWeeksTest : public EventGame, public testing::WithParamInterface<Zone> {
protected:
    // The destructor also runs after a failed ASSERT, so the zone never reaches another test.
    ~EightWeeksTest() override { host::SetTimeZone("UTC"); }

    /// "Race 03-03 02:00" for each event that must run now.
    std::set<std::string> due() const
    {
        const DateTime now = DateTimeProvider::UtcNow(), monday = At("2026-03-02T00:00:00Z");
        std::set<std::string> events;
        // Hours count from Monday, 03-02. The last second is left out, as an event is already over
        // in it: a race from 03-03 02:00 is due until just before 03-05 01:59:59.
        const auto add = [&](std::string_view name, double startHour, double days) {
            const DateTime start = monday + TimeSpan::Hours(startHour);
            if (start <= now && now < start + TimeSpan::Days(days) - TimeSpan::Seconds(1))
                events.insert(std::string(name) + start.GetText(" MM-dd HH:mm"));
        };
        // The range reaches beyond the eight weeks on both sides, for events that began earlier
        // and for those that begin at the very end. Adding 4 keeps the index of week -1 from being
        // negative.
        for (int week = -1; week <= 9; ++week) {
            add("VanguardLeagues", week * 168, 7);
            add("Race", week * 168 + 26, 2);
            add(EventNames::EventStories[(week + 4) % 4], week * 168 + 96 + GetParam().storyHourUtc, 3);
            if (week % 2 == 0) add("SlayerSeason", week * 168, 14);
        }
        return events;
    }

    /// Exactly the due events run, and each one keeps its record from visit to visit.
    void Check()
    {
        std::set<std::string> found;
        for (const GameEntity& event : game().GetGroup(GameMatcher::ActiveEvent())) {
            EventSavegame& record = *GetEventSavegame(event);
            const std::string name = record.EventName + record.StartDateUtc.GetText(" MM-dd HH:mm");
            EXPECT_TRUE(found.insert(name).second) << name << " runs twice";
            // BattlesCompleted serves as a mark. A record met for the first time must not have it,
            // and one seen before must still have it; a record made anew for the same event would
            // lack it.
            EXPECT_EQ(record.BattlesCompleted.has_value(), !seen_.insert(name).second) << name << " began again";
            record.BattlesCompleted = 1;
        }
        // Comparing whole sets finds missing events as well as surplus ones.
        EXPECT_EQ(found, due()) << DateTimeProvider::UtcNow().text();
        for (const GameEntity& part :
             game().GetGroup(ecs::AllOf(GameMatcher::EventRef(), GameMatcher::ShowRemainingSeconds())))
            EXPECT_TRUE(part.eventRef()) << "a timer has outlived its event";
    }

    void ClaimResults()
    {
        if (!HasUnclaimedVanguardLeaguesPastEvents(game())) return;
        ASSERT_TRUE(RunUntil(5, [&] { return IsOpen(EventPanels::LeagueResult); }));
        UiEntity& panel = *GetUniqueView(ui(), EventPanels::LeagueResult);
        panel.eventRef()->isClaim(true); // another popup may lie over its button
        panel.isOpen(false);
        // The claim needs some frames to be carried out before the clock jumps again.
        Run(1);
    }

    // Jumps ahead within the same run of the game, as if it had been in the background.
    void PauseUntil(DateTime time)
    {
        engine().Pause(true);
        SetClock(time.text());
        engine().Pause(false);
        Step();
        AwaitServerTime();
    }

    // Names with start dates of all events met so far, kept for the whole test.
    std::set<std::string> seen_;
};

// Summer time begins in America in the first week, and in Europe in the fourth.
TEST_P(EightWeeksTest, EveryEventBeginsAndEndsOnceAtItsTime)
{
    host::SetTimeZone(GetParam().name);
    ComeBackAt("2026-03-02T12:00:00Z");
    std::vector<size_t> entities, bytes;
    int visit = 0;
    for (int week = 0; week < 8; ++week) {
        if (week == 4) SignIn();
        const int story = 96 + GetParam().storyHourUtc;
        // The set sorts the hours and merges equal ones. In Berlin the story ends with the week,
        // at 168, which leaves four turns; in Los Angeles it ends at 177, after the next week has
        // begun; in Tokyo at 161.
        std::set<int> turns{26, 74, story, story + 72, 168}; // the hours at which something begins or ends
        if (week == 5) turns = {168};                        // the player is away for a week
        for (const int hour : turns) {
            const DateTime turn = At("2026-03-02T00:00:00Z") + TimeSpan::Hours(week * 168 + hour);
            // Four seconds before a turn, the events that end there are still running, since they
            // stop one second before it.
            const DateTime before = turn - TimeSpan::Seconds(4);
            // As a week has four or five turns, every seventh visit falls on changing kinds of
            // turns.
            if (++visit % 7 == 0)
                ComeBackAt(before.text());
            else
                PauseUntil(before);
            Check();
            // An ended event must have left the active records, not just have stopped.
            EXPECT_EQ(savegame().EventsSavegame.ActiveEvents.size(), due().size());
            ASSERT_TRUE(RunUntil(5, [&] { return DateTimeProvider::UtcNow() > turn + TimeSpan::Seconds(0.5); }));
            Check();
            ClaimResults();
        }
        // Seasons last two weeks, so only sizes taken at the same point of a season can be
        // compared.
        if (week % 2 == 0) continue;
        entities.push_back(game().entities().size());
        bytes.push_back(host::ToJson(savegame()).size() - host::ToJson(savegame().EventsSavegame.PastEvents).size());
    }
    // In Tokyo these are 9 leagues, 7 races, 7 stories and 5 seasons, 28 in all; the week away
    // hides a race and a story.
    EXPECT_GE(seen_.size(), 27u);
    EXPECT_LE(entities.back(), entities.front() + 10);
    EXPECT_LE(bytes.back(), bytes.front() + 1000) << "only the past events may grow";
    EXPECT_EQ(GetAllPastSavegamesForEvent(game(), EventNames::VanguardLeagues).size(), 5u);
    EXPECT_LE(savegame().EventsSavegame.PastEvents.size(), 5u + 6u)
        << "apart from the league, the player took part only in the seasons";
    EXPECT_LE(host::ToJson(savegame().EventsSavegame.PastEvents).size(), 11u * 1000);
    EXPECT_FALSE(HasUnclaimedVanguardLeaguesPastEvents(game()));
}

// The zones let a story end with the week, after it and before it.
INSTANTIATE_TEST_SUITE_P(Zones, EightWeeksTest,
                         testing::Values(Zone{"Europe/Berlin", 0}, Zone{"America/Los_Angeles", 9},
                                         Zone{"Asia/Tokyo", -7}));

} // namespace
