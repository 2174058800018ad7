// Item draws: which companion items a summon gives. They use only the records, so they also work in a story event,
// where the results are previews.
#pragma once

#include "gacha/draws.h"

/// Draws new items only for kinds that have an open slot. While any of those isn't complete, every draw gives one.
SummonResults SummonItems(GameContext& game, int32_t amount, int32_t summonLevel);
/// Copies for an item that was already complete become gems.
SummonResults SummonItemId(GameContext& game, std::string_view id, int32_t amount);
