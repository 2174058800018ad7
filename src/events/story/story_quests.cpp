/*
 * Creates a story's quests from its config and save records, describes them, and takes each from
 * completion to payout. A quest that gains `Complete` gets `Collect`, which writes it to its
 * record, claims its rewards and sets `Apply`. Collecting the quest for completing all the others
 * completes the event entity itself, and that stores the badge and the finishing time. Config,
 * entity and record of a quest are tied together only by its index, so the order of the config
 * list matters to saved progress. When the event stops being active, its quests are destroyed with
 * their rewards.
 */
#include "events/story/story_quests.h"

#include "ages/balancing.h"
#include "analytics/content_tracking.h"
#include "app/date_time_provider.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "events/story/prestige.h"
#include "events/story/story.h"
#include "host/log.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"
#include "ui/prefabs.h"

namespace {

void AddScaledRewards(GameContext& game, GameEntity& quest, const RewardsConfig& rewards, double multiplier)
{
    rewards.AddRewardsToEntity(game, quest);
    for (const GameEntityRef& reward : quest.rewards()) {
        if (reward->hasCurrencyType()) reward->ReplaceCurrencySource(CurrencySources::SharedSources::EventStoryReward);
        if (!reward->hasRewardAmount()) continue;
        // The limit of 10 applies to the multiplied amount. With 1.28, a reward of 100 becomes 128
        // and then 130, while 5 becomes 6.4 and then 6. With 1.6, a reward of 8 becomes 12.8 and
        // so is rounded to 15.
        const double amount = reward->rewardAmount() * multiplier;
        reward->ReplaceRewardAmount(amount > 10 ? RoundToNearestFive(amount) : std::nearbyint(amount));
    }
}

void AddBadgeReward(GameContext& game, GameEntity& quest, GameEntity& event)
{
    GameEntity& badge = game.CreateEntity();
    badge.AddRewardType(RewardType::Badge);
    // Ties the badge to its event; the quest gets a reference of its own in
    // EventQuestCreateSystem.
    badge.AddEventRef(event);
    quest.AddRewards({GameEntityRef(badge)});
}

std::string DescribeUpgrade(const EventStoryConfig& story, const EventQuestConfig& quest)
{
    const std::string goal = FormatMultiplier(quest.ProductionGoal, 2);
    if (quest.StatType == StatType::StrongholdHealth) return Translate("Events", "BaseHealth", goal);
    // Only these two stats have a text. An upgrade quest for another stat throws as soon as it is
    // described.
    if (quest.StatType != StatType::FoodProduction) throw host::ArgumentOutOfRangeError("StatType");
    return Translate("Events", "FoodProduction", story.InstancedEventConfig.EventFoodName.Text(), goal) + "/" +
           Translate("General/SecondsAbbr");
}

} // namespace

// The result has no index, no event reference and no saved state yet; the caller must add them.
// Until it has the reference, StoryQuestsOf doesn't find it.
GameEntity& CreateQuest(GameContext& game, const EventQuestConfig& config, GameEntity& event, double rewardMultiplier)
{
    GameEntity& quest = game.CreateEntity();
    quest.isEventQuest(true);
    quest.AddEventQuestType(config.EventQuestType);
    // Keeps the address, so the config must outlive the quest.
    quest.AddEventQuestConfig(&config);
    switch (config.EventQuestType) {
    case EventQuestType::StatUpgrade:
        // Has a goal but no `TaskProgress`: the stat's value is compared directly, and there is no
        // count to save or restore.
        quest.AddTaskMaxProgress(config.ProductionGoal);
        break;
    case EventQuestType::CollectCoins:
        quest.AddTaskProgress(0);
        quest.AddTaskMaxProgress(config.Amount);
        break;
    case EventQuestType::KillUnits:
    case EventQuestType::SpawnUnits:
        quest.AddTaskProgress(0);
        quest.AddTaskMaxProgress(config.UnitCount);
        break;
    case EventQuestType::UnlockUnit:
    // Reached or not, with nothing to count, so no progress is added.
    case EventQuestType::DestroyBase:
        break;
    case EventQuestType::CompleteAllQuests:
        AddBadgeReward(game, quest, event);
        // Leaves before the scaled rewards are added, so this quest pays the badge alone, whatever
        // its config lists and whatever the multiplier.
        return quest;
    }
    AddScaledRewards(game, quest, config.RewardsConfig, rewardMultiplier);
    return quest;
}

std::string GetDescription(const GameEntity& event, const GameEntity& quest)
{
    const EventStoryConfig& story = StoryConfigOf(event);
    const EventQuestConfig& config = *quest.eventQuestConfig();
    // Quests that don't count have no progress component and read as 0.
    const double progress = quest.taskProgressOr(0);
    switch (config.EventQuestType) {
    case EventQuestType::StatUpgrade:
        return DescribeUpgrade(story, config);
    case EventQuestType::UnlockUnit:
        return Translate(
            "Events", "UnlockX",
            story.TimeLineConfig.Ages.at(size_t(config.AgeIdx))->Units.at(size_t(config.UnitIdx))->UnitName.Text());
    case EventQuestType::CollectCoins:
        return Translate("Events", "CollectCoins", FormatNumber(progress), FormatNumber(config.Amount),
                         story.InstancedEventConfig.EventCurrencyName.Text());
    case EventQuestType::KillUnits:
        return Translate("Events", "DefeatUnits", progress, config.UnitCount);
    case EventQuestType::SpawnUnits:
        return Translate("Events", "SpawnUnits", progress, config.UnitCount);
    case EventQuestType::DestroyBase:
        // Indices start at 0, so `AgeIdx` 0 is shown as battle 1.
        return Translate("Events", "WinBattleX", config.AgeIdx + 1);
    case EventQuestType::CompleteAllQuests:
        break;
    }
    return Translate("Events/CompleteAllTasks");
}

std::vector<GameEntity*> StoryQuestsOf(const GameEntity& event)
{
    std::vector<GameEntity*> quests;
    for (GameEntity& quest : GameOf(event).GetGroup(GameMatcher::EventQuest()))
        if (quest.eventRefOr(nullptr) == event && !quest.isDestroyed()) quests.push_back(&quest);
    // Puts the quests in the order of the config, whatever order the group has. Each quest with an
    // event reference must therefore have an index already.
    std::ranges::sort(quests, {}, [](const GameEntity* quest) { return quest->index(); });
    return quests;
}

namespace {

// nullptr both for a quest without a reference and for one whose event entity is gone.
GameEntity* StoryOf(const GameEntity& quest) { return quest.eventRefOr(nullptr).get(); }

/// nullptr once the event is over.
EventQuestSavegame* RecordOfQuest(const GameEntity& quest)
{
    const GameEntity* event = StoryOf(quest);
    EventStorySavegame* story = event && event->isActiveEvent() ? TryGetStoryEventSavegame(*event) : nullptr;
    // Points into the vector of records, which EventQuestCreateSystem may refill, so look it up
    // each time instead of keeping it.
    return story ? &story->EventQuestSavegames.at(size_t(quest.index())) : nullptr;
}

struct CollectCompletedQuestSystem final : GameReaction {
    explicit CollectCompletedQuestSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Complete())) {}
    // A quest restored as completed gains `Complete` as well. Its `Apply` flag keeps it from being
    // collected and paid a second time.
    bool Accepts(const GameEntity& quest) const override { return quest.isEventQuest() && !quest.isApply(); }
    void Execute(GameEntities quests) override
    {
        for (GameEntity* quest : quests) quest->isCollect(true);
    }
};

struct EventQuestProgressSavegameSystem final : GameReaction {
    explicit EventQuestProgressSavegameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::TaskProgress())) {}
    bool Accepts(const GameEntity& quest) const override { return quest.isEventQuest(); }
    void Execute(GameEntities quests) override
    {
        for (const GameEntity* quest : quests)
            if (EventQuestSavegame* record = RecordOfQuest(*quest)) record->ProgressOnTask = quest->taskProgress();
    }
};

/// A quest is left with an empty reference when its event was destroyed at the end of the last frame.
struct EventQuestCleanupSystem final : GameReaction {
    explicit EventQuestCleanupSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::ActiveEvent())) {}
    void Execute(GameEntities) override
    {
        // Covers both ways in which an event can end: its entity is gone, or it still exists but
        // is no longer active.
        for (GameEntity& quest : game.GetGroup(ecs::AllOf(GameMatcher::EventQuest(), GameMatcher::EventRef())))
            if (!StoryOf(quest) || !StoryOf(quest)->isActiveEvent()) DestroyWithRewards(quest);
    }
};

struct EventQuestCreateSystem final : GameReaction {
    explicit EventQuestCreateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ActiveEvent())) {}
    bool Accepts(const GameEntity& event) const override { return IsStoryEventActive(event); }
    void Execute(GameEntities events) override
    {
        for (GameEntity* event : events)
            if (EventStorySavegame* story = TryGetStoryEventSavegame(*event))
                Create(*event, story->EventQuestSavegames);
    }
    void Create(GameEntity& event, std::vector<EventQuestSavegame>& records)
    {
        const std::vector<EventQuestConfig>& configs = StoryConfigOf(event).Quests;
        // The records of another list of quests would be put to the wrong ones.
        if (records.size() != configs.size()) records.assign(configs.size(), {});
        // Fixed when the quests are created, so all rewards of a run are scaled by the level with
        // which it began.
        const double multiplier = GetPrestigeRewardMultiplier(event.prestigeOr(Prestige::Normal));
        for (size_t i = 0; i < configs.size(); ++i) {
            EventQuestSavegame& record = records[i];
            record.Index = int32_t(i);
            GameEntity& quest = CreateQuest(game, configs[i], event, multiplier);
            // The index comes before the event reference, because StoryQuestsOf sorts the quests
            // it finds by that reference.
            quest.AddIndex(record.Index);
            quest.AddEventRef(event);
            // Set before `Complete`, so that the quest already counts as collected when its
            // completion is noticed.
            quest.isApply(record.Completed);
            quest.isComplete(record.Completed);
            // CreateQuest started the count at 0; a quest saved at 7 of 20 goes on from 7.
            if (quest.hasTaskProgress()) quest.ReplaceTaskProgress(record.ProgressOnTask);
        }
    }
};

struct EventQuestCollectSystem final : GameReaction {
    explicit EventQuestCollectSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Collect())) {}
    // A quest whose event is over has no record and is not paid. Execute relies on this when it
    // uses the record without a check.
    bool Accepts(const GameEntity& quest) const override { return quest.isEventQuest() && RecordOfQuest(quest); }
    void Execute(GameEntities quests) override
    {
        std::vector<GameEntityRef> collected;
        for (GameEntity* quest : quests) {
            RecordOfQuest(*quest)->Completed = true;
            quest->isClaim(true);
            // Closes the quest: it takes no further progress, is not collected again and is
            // included in the event's count.
            quest->isApply(true);
            collected.emplace_back(*quest);
        }
        UiEntity& banners = ui.CreateEntity();
        banners.AddGameEntityRefs(std::move(collected));
        banners.AddEventRef(quests.front()->eventRef()); // one story runs at a time
        AddPrefab(banners, "RewardBannerParentView");
    }
};

struct EventRewardCountSystem final : GameReaction {
    explicit EventRewardCountSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Complete()), Gained(GameMatcher::EventQuest()))
    {}
    // Needs a living event, since the counts are stored on its entity.
    bool Accepts(const GameEntity& quest) const override { return quest.isEventQuest() && StoryOf(quest); }
    void Execute(GameEntities changed) override
    {
        GameEntity& event = *StoryOf(*changed.back());
        const std::vector<GameEntity*> quests = StoryQuestsOf(event);
        event.ReplaceMaxCount(int32_t(quests.size()));
        // Counts `Apply` and not `Complete`, so with 3 of 10 quests collected and a fourth only
        // just complete, the event shows 3 of 10.
        event.ReplaceCount(
            int32_t(std::ranges::count_if(quests, [](const GameEntity* quest) { return quest->isApply(); })));
    }
};

struct StoryEventCompletedSystem final : GameReaction {
    explicit StoryEventCompletedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Collect())) {}
    bool Accepts(const GameEntity& quest) const override
    {
        return quest.isEventQuest() && quest.eventQuestType() == EventQuestType::CompleteAllQuests && StoryOf(quest);
    }
    // Quests and events share the `Complete` component. Setting it on the event is what
    // StoryEventCompletedSaveSystem waits for.
    void Execute(GameEntities quests) override { StoryOf(*quests.front())->isComplete(true); }
};

/// Notes the badge, and stops the run's clock, once.
struct StoryEventCompletedSaveSystem final : GameReaction {
    explicit StoryEventCompletedSaveSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Complete())) {}
    // Lets through story events only, as quests gain `Complete` too.
    bool Accepts(const GameEntity& event) const override { return IsStoryEventActive(event); }
    void Execute(GameEntities events) override
    {
        for (GameEntity* event : events) Save(*event);
    }
    void Save(GameEntity& event)
    {
        EventSavegame* record = GetEventSavegameUntilStopped(event);
        PastEventSavegame* past = record ? GetPastEventSavegame(game, *record) : nullptr;
        if (!past || !record->EventStorySavegame) return;
        // Comes before the check of the dates, so the badge is stored even for a run whose start
        // was not recorded.
        record->BadgeTier = past->BadgeTier = 1;
        std::optional<EventStoryCompletionSavegame>& run = record->EventStorySavegame->EventStoryCompletionSavegame;
        // A run that has an end date keeps it. When `Complete` is gained again later, the time
        // doesn't grow.
        if (!run || !run->EventFirstEnterDateUtc || run->EventCompletionDateUtc) return;

        const host::DateTime start = *run->EventFirstEnterDateUtc, end = DateTimeProvider::UtcNow();
        run->EventCompletionDateUtc = end;
        // Copied only after the end date is set, as TryGetFastestStoryEventCompletionTime reads
        // the times of past runs from this copy.
        past->EventStoryCompletionSavegame = run;
        host::log().Info(host::Format("Event completed in {0} Start: {1} - End: {2}", (end - start).text(),
                                      start.text(), end.text()));
        // Whole seconds, cut off and not rounded: 1799.6 is reported as 1799.
        ReplaceContentData(event, {{AttachedParams::QuestsCompletionTime, std::trunc((end - start).totalSeconds())}});
        if (event.hasPrestige())
            ReplaceContentData(event, {{AttachedParams::PrestigeAtCompletion, int(event.prestige())}});
    }
};

} // namespace

EventQuestsFeature::EventQuestsFeature(Contexts& contexts)
{
    Add<CollectCompletedQuestSystem>(contexts);
    Add<EventQuestProgressSavegameSystem>(contexts);
    Add<EventQuestCleanupSystem>(contexts);
    Add<EventQuestCreateSystem>(contexts);
    Add<EventQuestCollectSystem>(contexts);
    // Added after EventQuestCollectSystem, which sets the `Apply` flags that this one counts.
    Add<EventRewardCountSystem>(contexts);
}

// The caller chooses the feature, so these two can run apart from the quest systems. The first
// sets the event's `Complete`, to which the second reacts.
void AddStoryCompletionSystems(ecs::Feature& events, Contexts& contexts)
{
    events.Add<StoryEventCompletedSystem>(contexts);
    events.Add<StoryEventCompletedSaveSystem>(contexts);
}
