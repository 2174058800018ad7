#include "events/story/story.h"

#include "ages/ages.h"
#include "ages/event_battle_balancing.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "host/random.h"
#include "stats/stat_tree.h"

const EventStoryConfig& storyConfigOf(const GameEntity& event)
{
    return event.context().contexts().game.eventConfigs()->GetStory(event.eventName());
}

EventStorySavegame* TryGetStoryEventSavegame(const GameEntity& event)
{
    EventSavegame* record = GetEventSavegameUntilStopped(event);
    return record && record->EventStorySavegame ? &*record->EventStorySavegame : nullptr;
}

std::optional<host::TimeSpan> TryGetStoryEventCompletionTime(const GameEntity& event)
{
    const EventStorySavegame* story = TryGetStoryEventSavegame(event);
    return story ? TryGetStoryEventCompletionTime(story->EventStoryCompletionSavegame) : std::nullopt;
}

std::optional<host::TimeSpan> TryGetFastestStoryEventCompletionTime(const GameContext& game, std::string_view eventName)
{
    std::optional<host::TimeSpan> fastest;
    for (const PastEventSavegame* run : GetAllPastSavegamesForEvent(game, eventName)) {
        const auto time = TryGetStoryEventCompletionTime(run->EventStoryCompletionSavegame);
        if (time && (!fastest || time < fastest)) fastest = time;
    }
    return fastest;
}

GameEntity& SpawnStoryUnit(Contexts& contexts, host::Vec2 position, int32_t unitIdx, bool isPlayer)
{
    constexpr float kEnemyLanes = 1.5f;
    constexpr int32_t kEnemyFoodCost = 3;
    GameContext& game = contexts.game;
    const int32_t age = isPlayer ? game.currentAge() : game.currentBattle();
    const UnitConfig& config = *GetAgeConfig(game, game.currentTimeLine(), age).Units.at(size_t(unitIdx));
    // What the player has for a single one of his units belongs to the main game.
    const auto stat = [&](StatType type) {
        return GetTotalMultiplier(game, isPlayer ? StatId{type} : OfUnit(type, unitIdx, false));
    };

    UnitStrength strength;
    strength.Hp = EventBattleBalancing::UnitHpMultiplier(age, isPlayer, unitIdx) *
                  stat(StatType::UnitHealthMultiplier) * config.Hp;
    strength.Damage = EventBattleBalancing::UnitDamageMultiplier(age, isPlayer, unitIdx) *
                      stat(StatType::UnitDamageMultiplier) * config.Damage;
    strength.FoodCost = isPlayer ? EventBattleBalancing::UnitFoodCost(unitIdx, age) : kEnemyFoodCost;
    strength.MoveOffset =
        isPlayer ? float(host::random().Range(-1, 1)) : host::random().Range(-kEnemyLanes, kEnemyLanes);
    strength.MoveSpeed = strength.AttackSpeedMulti = float(battleSpeed(game));
    return SpawnUnit(contexts, position, config, strength, isPlayer);
}
