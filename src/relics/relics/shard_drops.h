// Shard drops: fallen enemies leave relic shards by a chance that grows with the time in battle and falls with each
// find. The next battle continues with it.
#pragma once

#include "ecs/system.h"

class Contexts;

/// The timer, the counters and the drop itself.
void AddShardDropSystems(ecs::Feature& relics, Contexts& contexts);
/// The developers' display of the chance, and the end of all drops when nothing is left to summon.
void AddShardDropStateSystems(ecs::Feature& relics, Contexts& contexts);
