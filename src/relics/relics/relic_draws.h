// Relic draws: every relic comes from here, whether it is summoned with shards or found in a chest.
#pragma once

#include "gacha/draws.h"

struct RelicChestConfig;

/// Uses the odds and the ultimate relics of the chest. Without one, it uses the odds of the summoning level, which the
/// draws raise; a new player's first relics are `RelicSeeds`. It gives fewer than asked for only when nothing is left.
SummonResults SummonRelics(GameContext& game, int32_t amount, const RelicChestConfig* chest = nullptr);
/// The relic itself, or one more copy of it.
GameEntity& GetOrCreateRelic(GameContext& game, const std::string& id);
/// Copies until every relic is at its last level. Ultimate ones don't count.
int32_t RemainingRelicsToSummon(GameContext& game);
