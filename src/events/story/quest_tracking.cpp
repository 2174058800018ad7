/*
 * Turns what happens in a story's battles, upgrades and purse into progress on its quests. The
 * reactions find the quests of one type that are still open, and either complete those whose goal
 * is reached or hand an amount to those that count. Only quests of the story in play are found
 * this way, so the same reactions do nothing in the main game. The quest for completing all the
 * others is handled apart, by looking at the whole list whenever a quest becomes complete. A
 * change of game mode checks again the goals that can be read from the present state.
 */
#include "events/story/quest_tracking.h"

#include "app/game_mode.h"
#include "battle/flow/battle.h"
#include "config/event_quest_config.h"
#include "ecs/bases.h"
#include "events/story/story_quests.h"
#include "stats/stat_tree.h"

namespace {

/// The open quests of the story that is being played; none in the main game.
std::vector<GameEntity*> GetOpenQuestsOfType(const GameContext& game, EventQuestType type)
{
    const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory);
    if (!event) return {};
    std::vector<GameEntity*> quests = StoryQuestsOf(*event);
    // `Apply` marks a quest whose completion is already in the savegame; such quests take no more
    // progress.
    std::erase_if(quests, [&](const GameEntity* quest) { return quest->isApply() || quest->eventQuestType() != type; });
    return quests;
}

void CompleteQuests(const GameContext& game, EventQuestType type, std::predicate<EventQuestConfig> auto isReached)
{
    for (GameEntity* quest : GetOpenQuestsOfType(game, type))
        if (isReached(*quest->eventQuestConfig())) quest->isComplete(true);
}

// The increment is replaced, not added to. Callers therefore pass the total of their batch in one
// call; separate calls for each coin gain or unit would overwrite each other.
void AdvanceQuests(const GameContext& game, EventQuestType type, double amount)
{
    for (GameEntity* quest : GetOpenQuestsOfType(game, type)) quest->ReplaceTaskProgressIncrement(amount);
}

void CompleteUnlockedUnits(const GameContext& game)
{
    // A unit index has a meaning only within its age, so the age is compared first. Unit 1 of age
    // 0 doesn't complete a quest for unit 1 of age 2. The unit of a quest for the current age must
    // exist, as its entity is used without a check.
    CompleteQuests(game, EventQuestType::UnlockUnit, [&](const EventQuestConfig& quest) {
        return quest.AgeIdx == game.currentAge() && !game.GetEntityWithUnitProxy(quest.UnitIdx)->isLocked();
    });
}

struct StatUpgradeQuestTracking final : GameReaction {
    explicit StatUpgradeQuestTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& upgrade) const override { return upgrade.hasUpgradeStat(); }
    void Execute(GameEntities) override
    {
        // Any stat upgrade tests all open upgrade quests, each against the value of its own stat.
        CompleteQuests(game, EventQuestType::StatUpgrade, [&](const EventQuestConfig& quest) {
            constexpr double kTolerance = 0.0001; // steps of 0.02 don't add up exactly
            // With a goal of 1.06, a sum of 1.0599999 still counts, while 1.04, one step below,
            // does not.
            return GetStatBaseValue(game, {quest.StatType}) + kTolerance >= quest.ProductionGoal;
        });
    }
};

struct UnitUnlockQuestTracking final : GameReaction {
    explicit UnitUnlockQuestTracking(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& unit) const override { return unit.hasUnitProxy(); }
    void Execute(GameEntities) override { CompleteUnlockedUnits(game); }
};

/// There is no way back to an age, so its units count as unlocked.
struct UnitUnlockEvolveQuestTracking final : GameReaction {
    explicit UnitUnlockEvolveQuestTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrentAge())) {}
    void Execute(GameEntities) override
    {
        // At age 2 this completes the quests for ages 0 and 1. Those for age 2 itself wait until
        // their unit is unlocked.
        CompleteQuests(game, EventQuestType::UnlockUnit,
                       [&](const EventQuestConfig& quest) { return quest.AgeIdx < game.currentAge(); });
    }
};

struct CoinQuestTracking final : GameReaction {
    explicit CoinQuestTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrencyReceived())) {}
    bool Accepts(const GameEntity& gain) const override { return gain.hasCurrencyType(CurrencyType::Coins); }
    void Execute(GameEntities gains) override
    {
        // Several gains can arrive in one batch, so 5 and 7 coins become a single increment of 12.
        double coins = 0;
        for (const GameEntity* gain : gains) coins += gain->currencyReceived();
        AdvanceQuests(game, EventQuestType::CollectCoins, coins);
    }
};

struct KillUnitQuestTracking final : GameReaction {
    explicit KillUnitQuestTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        return unit.isUnit() && unit.isEnemy() && IsEventStoryBattle(game);
    }
    void Execute(GameEntities units) override { AdvanceQuests(game, EventQuestType::KillUnits, double(units.size())); }
};

struct SpawnUnitQuestTracking final : GameReaction {
    explicit SpawnUnitQuestTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::Unit())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        // The type is read only after `hasUnitType`, since a unit may come without one. Decoys
        // don't count as spawned.
        return unit.isPlayer() && unit.hasUnitType() && unit.unitType() != UnitType::Decoy && IsEventStoryBattle(game);
    }
    void Execute(GameEntities units) override { AdvanceQuests(game, EventQuestType::SpawnUnits, double(units.size())); }
};

struct DestroyBaseQuestTrackingSystem final : GameReaction {
    explicit DestroyBaseQuestTrackingSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& base) const override
    {
        return base.isBase() && base.isEnemy() && IsEventStoryBattle(game);
    }
    void Execute(GameEntities) override
    {
        // The quest's age index is compared with the index of the battle: destroying the enemy
        // base in battle 1 completes the quest with `AgeIdx` 1.
        CompleteQuests(game, EventQuestType::DestroyBase,
                       [&](const EventQuestConfig& quest) { return quest.AgeIdx == game.currentBattle(); });
    }
};

struct CompleteAllQuestsTracking final : GameReaction {
    explicit CompleteAllQuestsTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::Complete())) {}
    bool Accepts(const GameEntity& quest) const override
    {
        return quest.isEventQuest() && quest.hasEventRef() && quest.eventRef();
    }
    void Execute(GameEntities completed) override
    {
        const std::vector<GameEntity*> quests = StoryQuestsOf(*completed.back()->eventRef().get());
        // The quest for completing all is left out of the test, or it would wait for itself. At
        // the loop below all others are complete, so only this one changes.
        for (const GameEntity* quest : quests)
            if (!quest->isComplete() && quest->eventQuestType() != EventQuestType::CompleteAllQuests) return;
        for (GameEntity* quest : quests) quest->isComplete(true);
    }
};

/// Catches up with what was reached in the last moment of an earlier visit.
struct CheckQuestCompletionOnEventEntryTrackingSystem final : GameReaction {
    explicit CheckQuestCompletionOnEventEntryTrackingSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::GameMode()))
    {}
    void Execute(GameEntities) override
    {
        // Reaching battle 2 means that battles 0 and 1 were won. The current battle is still open,
        // hence `<` here and not `==` as in DestroyBaseQuestTrackingSystem.
        CompleteQuests(game, EventQuestType::DestroyBase,
                       [&](const EventQuestConfig& quest) { return quest.AgeIdx < game.currentBattle(); });
        CompleteUnlockedUnits(game);
    }
};

} // namespace

QuestTrackingFeature::QuestTrackingFeature(Contexts& contexts)
{
    Add<StatUpgradeQuestTracking>(contexts);
    Add<UnitUnlockQuestTracking>(contexts);
    Add<UnitUnlockEvolveQuestTracking>(contexts);
    Add<CoinQuestTracking>(contexts);
    Add<KillUnitQuestTracking>(contexts);
    Add<SpawnUnitQuestTracking>(contexts);
    Add<DestroyBaseQuestTrackingSystem>(contexts);
    Add<CompleteAllQuestsTracking>(contexts);
    Add<CheckQuestCompletionOnEventEntryTrackingSystem>(contexts);
}
