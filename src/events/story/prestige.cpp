/*
 * Lets a story be replayed at a higher level, with stronger enemies and larger rewards. When a
 * story with a level becomes active, stat entities are created for it, and each change of game
 * mode switches them on or off. The start and the completion of the event also set the two flags
 * that a request to go up a level must pass. A granted request closes the present run, stores the
 * next level under the event's name and opens a run for the remaining time. The new run's entity
 * is then marked, so that its panel opens in the main game.
 */
#include "events/story/prestige.h"

#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/game_mode.h"
#include "app/lists.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "calendar/schedule.h"
#include "ecs/bases.h"
#include "events/lifecycle.h"
#include "events/panels.h"
#include "events/story/story.h"
#include "savegame/records/savegame.h"

// The level's number is the index into the table of the stat's group. Index 2 gives 2.5 for health
// and damage, 1.05 for the critical chance and 1.2 for the critical damage. Each table begins with
// 1, so the lowest level leaves the enemy as it is.
double GetPrestigeStatMultiplier(Prestige prestige, StatType stat)
{
    constexpr double kStrength[]{1, 1.5, 2.5, 5.5};
    constexpr double kCriticalChance[]{1, 1.025, 1.05, 1.075};
    constexpr double kCriticalDamage[]{1, 1.2, 1.2, 1.2};
    switch (stat) {
    case StatType::StrongholdHealth:
    case StatType::UnitDamageMultiplier:
    case StatType::UnitHealthMultiplier:
        return GetAtIndexClamped(kStrength, int32_t(prestige));
    case StatType::CriticalChance:
        return GetAtIndexClamped(kCriticalChance, int32_t(prestige));
    case StatType::CriticalDamage:
        return GetAtIndexClamped(kCriticalDamage, int32_t(prestige));
    default:
        return 1;
    }
}

double GetPrestigeRewardMultiplier(Prestige prestige)
{
    constexpr double kRewards[]{1, 1.28, 1.6, 2};
    return GetAtIndexClamped(kRewards, int32_t(prestige));
}

void NotePrestigeSeen(Contexts& contexts, const GameEntity& event)
{
    VanguardsSavegame& savegame = *contexts.game.gameSavegame();
    // Sets the flag and reads its old value in one step, so a second call returns before it tracks
    // anything. The flag is shared by all events, not kept for each.
    if (std::exchange(savegame.EventsSavegame.PrestigeIsSeenForAnyEvent, true)) return;
    contexts.service.trackingService()->TrackPrestigeSeen(event.eventName(),
                                                          savegame.AgesSavegame.CurrentAge.TimelineId);
}

namespace {

struct CreatePrestigeStatsOnStoryEventStartedSystem final : GameReaction {
    explicit CreatePrestigeStatsOnStoryEventStartedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ActiveEvent()))
    {}
    bool Accepts(const GameEntity& event) const override { return IsStoryEventActive(event) && event.hasPrestige(); }
    void Execute(GameEntities events) override
    {
        for (GameEntity* event : events) CreateStats(*event);
    }
    void CreateStats(GameEntity& event)
    {
        using enum StatType;
        constexpr int32_t kEnemySide = 1;
        // ReplaceChildRefs below sets the whole list, so it has to start from the children that
        // the event already has, or they would be dropped from it.
        std::vector<GameEntityRef> children = event.hasChildRefs() ? event.childRefs() : std::vector<GameEntityRef>();
        for (StatType type :
             {UnitDamageMultiplier, UnitHealthMultiplier, StrongholdHealth, CriticalChance, CriticalDamage}) {
            GameEntity& stat = game.CreateEntity();
            stat.AddStatId({type, StatLayerType::All, kEnemySide});
            stat.AddMultiplier(GetPrestigeStatMultiplier(event.prestige(), type));
            stat.AddPrestige(event.prestige());
            // PrestigeApplyOnGameModeChangeSystem compares this reference with the event being
            // played.
            stat.AddEventRef(event);
            children.emplace_back(stat);
        }
        event.ReplaceChildRefs(std::move(children));
    }
};

// Both times come from the savegame, so a run's completion must be stored there before this reacts
// to `Complete`. Reacting to `ActiveEvent` as well sets the flags again for a story that was
// finished earlier.
struct StoryEventPrestigePossibilityAndUnlockSystem final : GameReaction {
    explicit StoryEventPrestigePossibilityAndUnlockSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ActiveEvent()), Gained(GameMatcher::Complete()))
    {}
    bool Accepts(const GameEntity& event) const override { return IsStoryEventActive(event) && event.hasPrestige(); }
    void Execute(GameEntities events) override
    {
        const host::TimeSpan timeToShowOption = host::TimeSpan::Hours(6);
        for (GameEntity* event : events) {
            const auto fastest = TryGetFastestStoryEventCompletionTime(game, event->eventName());
            const auto time = TryGetStoryEventCompletionTime(*event);
            // The best run ever decides whether the option shows, but only the present run decides
            // whether it may be used. If both took 45 minutes, the option is unlocked (within 6
            // hours) but not possible (over 30 minutes).
            event->isPrestigeUnlocked(fastest && *fastest <= timeToShowOption);
            event->isPrestigePossible(event->isComplete() && time && *time <= kRequiredTimeToPrestige);
        }
    }
};

/// The enemy is stronger only inside the story.
struct PrestigeApplyOnGameModeChangeSystem final : GameReaction {
    explicit PrestigeApplyOnGameModeChangeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    void Execute(GameEntities) override
    {
        const GameEntity* played = TryGetGameModeEventEntity(game, GameMode::EventStory);
        // The event entity has a `Prestige` too; asking for `StatId` as well picks out the stats.
        // Outside a story `played` is nullptr, which switches all of them off.
        for (GameEntity& stat : game.GetGroup(ecs::AllOf(GameMatcher::Prestige(), GameMatcher::StatId())))
            stat.isApply(played && stat.eventRef().get() == played);
    }
};

/// Shows the new run as soon as the player is back in the main game.
struct StoryEventOpenEventPanelOnPrestige final : GameReaction {
    // The mark and the return to the main game can come in either order, so each of them triggers
    // the check.
    explicit StoryEventOpenEventPanelOnPrestige(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::TryShowPrestigeChange()), Gained(GameMatcher::GameMode()))
    {}
    void Execute(GameEntities) override
    {
        GameEntity* event = TryGetStoryEventEntity(game);
        if (!event || !event->isTryShowPrestigeChange()) return;
        if (IsGameMode(game, GameMode::Normal)) OpenEventPanel(ui, *event);
    }
};

/// Ends the run now, and begins another one that lasts as long as it would have.
struct EventTryPrestigeSystem final : GameReaction {
    explicit EventTryPrestigeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::TryPrestige())) {}
    void Execute(GameEntities events) override
    {
        for (GameEntity* event : events) {
            // Cleared before the checks, so that a refused request doesn't stay set and the next
            // one counts as newly gained.
            event->isTryPrestige(false);
            if (!event->isActiveEvent() || !event->isPrestigeUnlocked() || !event->isPrestigePossible()) continue;
            if (EventSavegame* record = GetEventSavegame(*event)) Step(*event, *record);
        }
    }
    void Step(GameEntity& event, EventSavegame& record)
    {
        const std::string name = event.eventName();
        const Prestige next = StepEnum(event.prestige(), 1);
        const host::DateTime now = DateTimeProvider::UtcNow();
        // The old end goes to the new run. If a story due to end on day 7 is restarted on day 3,
        // this run ends on day 3 and the next one lasts from day 3 to day 7.
        const host::DateTime end = std::exchange(event.EditEndTimeRef().EndTimeUtc, now);
        record.ForcedEarlyEndDateUtc = now;
        if (PastEventSavegame* past = GetPastEventSavegame(game, record)) past->ForcedEarlyEndDateUtc = now;
        // Must come while the event still has its old level, which the report reads from it.
        Report(event, next, now);

        EventsSavegame& events = game.gameSavegame()->EventsSavegame;
        events.PrestigeByEventName[name] = next;
        const std::shared_ptr<EventSavegame> run = CreateEventSavegame(game, {name, now, end, record.Layer});
        // The record is a new one, so the offers bought in this run have to be carried over to it.
        run->PurchasedEventOfferIapIds = record.PurchasedEventOfferIapIds;
        events.ActiveEvents.push_back(run);

        // Sends the player home, and starts the new run before it waits for anything.
        RefreshEvent(contexts);
        // Looked up anew, because the mark belongs on the new run's entity and not on `event`,
        // whose run has just ended.
        if (GameEntity* started = TryGetStoryEventEntity(game)) started->isTryShowPrestigeChange(true);
    }
    void Report(GameEntity& event, Prestige next, host::DateTime now)
    {
        const AgeSavegame& main = game.gameSavegame()->AgesSavegame.CurrentAge;
        ReplaceContentData(event, {{AttachedParams::OldPrestige, int(event.prestige())},
                                   {AttachedParams::NewPrestige, int(next)},
                                   {AttachedParams::TimelineWhenPrestiged, main.TimelineId},
                                   {AttachedParams::MaxBattleWhenPrestiged, main.MaxBattle},
                                   {AttachedParams::AgeWhenPrestiged, main.AgeId}});
        contexts.service.trackingService()->TrackPrestigeAdjustment(event.eventName(), int32_t(next),
                                                                    now.GetText("MM/dd/yyyy HH:mm:ss"));
    }
};

} // namespace

StoryEventPrestigeFeature::StoryEventPrestigeFeature(Contexts& contexts)
{
    Add<CreatePrestigeStatsOnStoryEventStartedSystem>(contexts);
    Add<StoryEventPrestigePossibilityAndUnlockSystem>(contexts);
    Add<PrestigeApplyOnGameModeChangeSystem>(contexts);
    Add<StoryEventOpenEventPanelOnPrestige>(contexts);
    // Added to the barrier instead of this feature, so a restart happens there and not among the
    // systems above.
    contexts.app.beforeGameBarrier()->Add<EventTryPrestigeSystem>(contexts);
}
