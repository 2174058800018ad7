// Unit stats: how strong the player's units are, as the interface shows it. It remembers what the player saw last, so
// that the next look shows what has grown.
#pragma once

#include "ecs/bases.h"
#include "stats/stat_tree.h"

struct UnitConfig;

/// One of the three units of a side: the player's of the present age, or the enemy's of the next battle.
struct ShownUnit {
    int32_t Slot = 0;
    bool IsPlayer = true;

    const UnitConfig& Config(const GameContext& game) const;
    int32_t Age(const GameContext& game) const;
    /// `stat`: damage or health. By age and timeline, without the stat tree.
    double Balancing(const GameContext& game, StatType stat) const;
    /// With everything that raises it.
    double Value(const GameContext& game, StatType stat) const;
};

/// Remembers the present values as seen.
void UpdateDisplayedUnitStat(GameContext& game, int32_t slot);
void UpdateDisplayedUnitStat(GameContext& game);
/// The multiplier that the player saw last; 1 when never.
double GetDisplayedUnitStat(GameContext& game, const StatId& id);

/// An event has units of its own: their values count as seen.
struct UpdateDisplayedUnitStatOnGameModeSystem final : GameReaction {
    explicit UpdateDisplayedUnitStatOnGameModeSystem(Contexts& all);
    void Execute(GameEntities) override;
};
