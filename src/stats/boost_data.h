// Boost data: how much stronger the player's collections make the units.
#pragma once

class GameContext;

struct BoostData {
    double AllUnitDamage = 1;
    double AllUnitHealth = 1;
};

/// The boosts by cards, runes, skills, badges and companion items in the main game, also during an event.
BoostData GetBoostData(GameContext& game);
/// What counts in the race: companions, skills, and the highest value that the runes ever had.
BoostData GetRaceEventBoostData(GameContext& game);
