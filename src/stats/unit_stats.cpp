/*
 * Multiplies a unit's own damage or health by its balancing and by the stat tree, and keeps one
 * record for each stat with the multiplier that the player last saw. Age and Config choose the
 * unit: the player's by the current age, the enemy's by the current battle, both in the current
 * timeline. The update functions write the records, and GetDisplayedUnitStat reads them back.
 */
#include "stats/unit_stats.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "app/game_mode.h"
#include "config/age_config.h"
#include "host/errors.h"

namespace {

constexpr StatType kShown[]{StatType::UnitDamageMultiplier, StatType::UnitHealthMultiplier};

GameEntity* FindDisplayed(GameContext& game, const StatId& id)
{
    for (GameEntity& record : game.GetGroup(GameMatcher::DisplayedUnitStat()))
        if (record.displayedUnitStat().StatId == id) return &record;
    return nullptr;
}

} // namespace

int32_t ShownUnit::Age(const GameContext& game) const { return IsPlayer ? game.currentAge() : game.currentBattle(); }

const UnitConfig& ShownUnit::Config(const GameContext& game) const
{
    // at throws for a slot that the age doesn't have.
    return *GetAgeConfig(game, game.currentTimeLine(), Age(game)).Units.at(size_t(Slot));
}

double ShownUnit::Balancing(const GameContext& game, StatType stat) const
{
    const int32_t timeline = game.currentTimeLine();
    // The first age makes some units stronger, which isn't shown.
    if (Age(game) == 0 && timeline == 0 && Slot < 2 && !IsGameMode(game, GameMode::EventStory)) return 1;
    switch (stat) {
    case StatType::UnitDamageMultiplier:
        return Balancing::UnitDamageMultiplier(game, Age(game), timeline, IsPlayer, Slot);
    case StatType::UnitHealthMultiplier:
        return Balancing::UnitHpMultiplier(game, Age(game), timeline, IsPlayer, Slot);
    default:
        throw host::ArgumentError("Unknown stat type: " + std::string(host::EnumName(stat)));
    }
}

double ShownUnit::Value(const GameContext& game, StatType stat) const
{
    const UnitConfig& unit = Config(game);
    const double own = stat == StatType::UnitDamageMultiplier ? unit.Damage : unit.Hp;
    // A unit with 10 damage, a balancing of 2 and a multiplier of 1.5 shows 30.
    return Balancing(game, stat) * GetTotalMultiplier(game, OfUnit(stat, Slot, IsPlayer)) * own;
}

void UpdateDisplayedUnitStat(GameContext& game, int32_t slot)
{
    for (const StatType stat : kShown) {
        const StatId id = OfUnit(stat, slot, true);
        // Reusing the record keeps one for each id; FindDisplayed would return just the first of
        // several.
        GameEntity* known = FindDisplayed(game, id);
        (known ? *known : game.CreateEntity()).ReplaceDisplayedUnitStat(id, GetTotalMultiplier(game, id));
    }
}

void UpdateDisplayedUnitStat(GameContext& game)
{
    for (int32_t slot = 0; slot < 3; ++slot) UpdateDisplayedUnitStat(game, slot);
}

double GetDisplayedUnitStat(GameContext& game, const StatId& id)
{
    const GameEntity* record = FindDisplayed(game, id);
    return record ? record->displayedUnitStat().Multiplier : 1;
}

UpdateDisplayedUnitStatOnGameModeSystem::UpdateDisplayedUnitStatOnGameModeSystem(Contexts& all)
    : GameReaction(all, Added(GameMatcher::GameMode()))
{}

// Runs when a game mode is set, so that the next look doesn't count up from multipliers of the
// former mode.
void UpdateDisplayedUnitStatOnGameModeSystem::Execute(GameEntities) { UpdateDisplayedUnitStat(game); }
