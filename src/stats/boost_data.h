// Boost data: how strong a player's collections make his units.
#pragma once

class GameContext;

struct BoostData {
    double AllUnitDamage = 1;
    double AllUnitHealth = 1;
};

/// By cards, runes, skills, badges and what the companions wear.
BoostData GetBoostData(GameContext& game);
/// What counts in the race: companions, skills, and the best that the runes ever gave.
BoostData GetRaceEventBoostData(GameContext& game);
