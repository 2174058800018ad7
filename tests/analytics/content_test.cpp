/*
 * Checks how progress through content such as battles and events is tracked, reported and kept
 * across a restart. The fixture listens to the tracking service and turns every report into a line
 * of text, which Take hands over and clears. One test drives ContentTracker directly, another only
 * builds battle ids, and the rest run ContentTrackingFeature frame by frame on entities and
 * savegame data. Savegame contents for a restart must be in place before Start, because leftover
 * content is already settled there.
 */
#include "analytics/content_tracker.h"
#include "analytics/content_tracking.h"
#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "host/clock.h"
#include "host/language/format.h"
#include "savegame/records/savegame.h"

#include <gtest/gtest.h>

namespace {

using host::DateTime;
using host::TimeSpan;

const DateTime kNow = DateTime::Utc(2026, 3, 5, 12);

/// Records the reports as text: "completed Battle-Main_0_3_2 after 1.5 Skulls=12".
class ContentTracking : public testing::Test {
protected:
    ContentTracking()
    {
        // Returns a listener for one kind of report. The time is left out when it is 0, which is
        // why a start reads just "started T_7".
        const auto write = [this](const char* what) {
            return [this, what](const ContentId& id, const ContentData& data) {
                std::string line = std::string(what) + " " + id.text();
                if (data.ElapsedTime > 0) line += host::Format(" after {0}", data.ElapsedTime);
                for (const auto& [key, value] : data.AttachedData) line += host::Format(" {0}={1}", key, value);
                reports_.push_back(line);
            };
        };
        auto service = std::make_shared<TrackingService>();
        service->TrackOnContentStarted.Listen(write("started"));
        service->TrackOnContentCompleted.Listen(write("completed"));
        service->TrackOnContentFailed.Listen(write("failed"));
        service->TrackOnContentAbandoned.Listen(write("abandoned"));
        service->TrackOnContentUnlocked.Listen(write("unlocked"));
        contexts_.service.SetTrackingService(service);
        contexts_.app.SetAfterGameBarrier(std::make_shared<Barrier>());
        contexts_.app.SetSavegame(std::make_shared<Savegame>());
        // Three different numbers make a mixed-up order visible: the ids below must end in
        // timeline, battle, age, here 0_3_2.
        contexts_.game.SetCurrentTimeLine(0);
        contexts_.game.SetCurrentBattle(3);
        contexts_.game.SetCurrentAge(2);
    }

    // Kept out of the constructor so that a test can first fill the savegame that the feature
    // picks up.
    void Start()
    {
        feature_ = std::make_shared<ContentTrackingFeature>(contexts_);
        feature_->Initialize();
    }
    // Time moves before the feature runs, and the barrier comes last, so work that was put off
    // until after the game is done within the same frame.
    void Frame()
    {
        clock_.Advance(0.5f);
        feature_->Execute();
        contexts_.app.afterGameBarrier()->Execute();
    }
    std::vector<std::string> Take() { return std::exchange(reports_, {}); }
    // Refers to the live savegame data, so each call sees what the latest frame has saved.
    const auto& saved() { return contexts_.app.savegame()->Data.ContentTrackerSaveData.SavedContentData; }

    host::Clock clock_{kNow};
    DateTimeProvider dateTimeProvider_;
    Contexts contexts_;
    std::shared_ptr<ContentTrackingFeature> feature_;
    std::vector<std::string> reports_;
};
using Lines = std::vector<std::string>;

TEST_F(ContentTracking, ContentEndsOnceAndCanStartAgain)
{
    ContentTracker tracker(*contexts_.service.trackingService());
    const ContentId id = ContentId::Create("T", 7);
    // Content that was never started cannot be completed, and the refused call must not leave a
    // report either.
    EXPECT_FALSE(tracker.TryCompleteContent(id));
    EXPECT_TRUE(tracker.TryStartContent(id));
    EXPECT_FALSE(tracker.TryStartContent(id));
    tracker.TryTickContentTime(id, 0.5);
    tracker.TryTickContentTime(id, 0.25);
    // Adding sums up, 3 + 1 = 4, while replacing sets the value. The ticks add up in the same way
    // to 0.75.
    tracker.TryAddAttachedValue(id, "a", 3);
    tracker.TryAddAttachedValue(id, "a", 1);
    tracker.TryReplaceAttachedValue(id, "b", 2);
    EXPECT_TRUE(tracker.TryCompleteContent(id));
    // Completing closed the content, so a second ending is refused, yet the same id may be started
    // afresh.
    EXPECT_FALSE(tracker.TryFailContent(id));
    EXPECT_TRUE(tracker.TryStartContent(id));
    // Unlocking needs no start before it.
    tracker.UnlockContent(ContentId::Create("U"));
    EXPECT_EQ(Take(), (Lines{"started T_7", "completed T_7 after 0.75 a=4 b=2", "started T_7", "unlocked U"}));
}

TEST_F(ContentTracking, AWonBattleIsReportedWithItsTimeAndValues)
{
    Start();
    GameEntity& session = contexts_.game.CreateEntity();
    session.isMainGameBattle(true);
    session.AddContentId(ConstructBattleContentId(contexts_.game, session));
    session.isStartContent(true);
    session.isAutoTickContent(true);
    Frame();
    Frame();
    Frame();
    EXPECT_TRUE(saved().contains("Battle-Main_0_3_2")) << "saved one frame later";

    ReplaceContentData(session, {{AttachedParams::Skulls, 1}, {AttachedParams::MaxTier, 4}});
    // Values are replaced key by key: Skulls becomes 12, not 13, and MaxTier keeps its 4, which is
    // reported under the key p5.
    ReplaceContentData(session, {{AttachedParams::Skulls, 12}});
    session.isCompleteContent(true);
    Frame();
    // Four frames of 0.5 seconds have run by now, but the report says 1.5: one of the start and
    // end frames does not count.
    EXPECT_EQ(Take(), (Lines{"started Battle-Main_0_3_2", "completed Battle-Main_0_3_2 after 1.5 Skulls=12 p5=4"}));
    // The id and the ticking flag are taken off the session, so it cannot go on feeding content
    // that has ended.
    EXPECT_FALSE(session.hasContentId());
    EXPECT_FALSE(session.isAutoTickContent());
    Frame();
    EXPECT_TRUE(saved().empty());
}

TEST_F(ContentTracking, BattlesAreNamedByTheirKind)
{
    const auto id = [&](auto prepare) {
        GameEntity& session = contexts_.game.CreateEntity();
        prepare(session);
        const auto id = ConstructBattleContentId(contexts_.game, session);
        return id ? id->text() : "none";
    };
    // The session carries both marks, and the dungeon type must win over the main battle.
    const auto bosses = [](GameEntity& session) {
        session.isMainGameBattle(true);
        session.AddDungeonType(DungeonType::Bosses);
    };
    EXPECT_EQ(id(bosses), "Battle-Dungeon-Bosses");
    // The level comes from a separate entity with the same dungeon type; before it exists, the id
    // simply has no level suffix.
    GameEntity& dungeon = contexts_.game.CreateEntity();
    dungeon.AddDungeonProxy(DungeonType::Bosses);
    dungeon.AddLevel(7);
    EXPECT_EQ(id(bosses), "Battle-Dungeon-Bosses_7");

    EXPECT_EQ(id([](GameEntity& session) { session.isEventRaceBattle(true); }), "Battle-Event-Race_0_3_2");
    const auto story = [](GameEntity& session) { session.isEventStoryBattle(true); };
    // A story battle takes its name from the active event, so without one there is no id at all.
    EXPECT_EQ(id(story), "none");
    GameEntity& event = contexts_.game.CreateEntity();
    event.isActiveEvent(true);
    event.AddEventName("Chess");
    EXPECT_EQ(id(story), "Battle-Event-Story-Chess_0_3_2");
}

TEST_F(ContentTracking, AfterARestartOnlyRunningEventsGoOn)
{
    SavegameData& data = contexts_.app.savegame()->Data;
    // The end is given in hours from now: -1 is an event that is over, 1 is one still running.
    const auto addEvent = [&](const char* name, int endHour, int badgeTier) {
        auto event = std::make_shared<EventSavegame>();
        event->EventName = name;
        event->StartDateUtc = kNow - TimeSpan::Days(2);
        event->EndDateUtc = kNow + TimeSpan::Hours(endHour);
        event->BadgeTier = badgeTier;
        data.GameSavegame->EventsSavegame.ActiveEvents.push_back(event);
    };
    addEvent("Candy", -1, 1); // an earlier event of this name
    addEvent("Candy", 1, 0);
    addEvent("Chess", -1, 2);
    addEvent("DeepSpace", -1, 0);
    // Every entry gets the same time, so "after 40" in a report proves that the saved time was
    // restored.
    for (const char* text : {"Battle-Main_0_3_2", "Event-Story-Candy", "Event-Story-Chess", "Event-Story-DeepSpace",
                             "Event-Main-SlayerSeason", "Event-Main", "X_a"})
        data.ContentTrackerSaveData.SavedContentData[text].ElapsedTime = 40;

    Start();
    // A battle cannot survive a restart and is abandoned. Chess is over with badge tier 2, so it
    // counts as completed; DeepSpace ended with tier 0 and failed. SlayerSeason has no matching
    // event and fails too. Candy stays because its second entry is still running.
    EXPECT_EQ(Take(), (Lines{"abandoned Battle-Main_0_3_2 after 40", "completed Event-Story-Chess after 40",
                             "failed Event-Story-DeepSpace after 40", "failed Event-Main-SlayerSeason after 40"}));
    Frame();
    // Only Candy and Event-Main remain. X_a is dropped without any report.
    EXPECT_EQ(saved().size(), 2u);
    EXPECT_TRUE(saved().contains("Event-Story-Candy"));
    EXPECT_TRUE(saved().contains("Event-Main"));
}

} // namespace
