// Item draws: which companion items a summon gives. They go by the records, so they also work in a story event; the
// results are previews then.
#pragma once

#include "gacha/draws.h"

/// New ones only of the kinds that have an open slot. While any of those isn't complete, every draw gives one.
SummonResults SummonItems(GameContext& game, int32_t amount, int32_t summonLevel);
/// Copies for an item that the player had, and that is complete, become gems.
SummonResults SummonItemId(GameContext& game, std::string_view id, int32_t amount);
