// Track rolls: which card, item or skill each tier gives. The season's start is the seed, so all players get the same.
#pragma once

#include "host/data/date_time.h"
#include "savegame/records/messages.h"

class GameContext;

struct RolledTracks {
    std::vector<Reward> free;
    std::vector<Reward> paid;
};

enum class RollOrder {
    ByTrack,
    SkillsFirst ///< of savegames from before the rolls were stored: it gives them the rewards that they had
};
/// From the tracks that this player gets. Doesn't use up the game's random numbers.
RolledTracks RollSlayerRewards(const GameContext& game, host::DateTime seasonStartUtc, RollOrder order);
