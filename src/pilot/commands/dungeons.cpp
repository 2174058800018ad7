// For tests and for looking at dungeons.

#include "app/feature_names.h"
#include "ecs/contexts.h"
#include "host/data/enum_names.h"
#include "pilot/pilot.h"

#include <stdexcept>

namespace {

// Looks the type up by its enum name, unlocks it and makes LEVEL both the highest and the current
// level.
const PilotCommand dungeon{"dungeon TYPE LEVEL", [](Contexts& contexts, const PilotCommand::Words& words) {
                               for (const host::EnumEntry& entry : enumEntries(DungeonType{})) {
                                   if (entry.name != words[0]) continue;
                                   GameContext& game = contexts.game;
                                   GameEntity& dungeon = *game.GetEntityWithDungeonProxy(DungeonType(entry.value));
                                   // The dungeon and the Dungeons feature are separate entities
                                   // with a lock each, so both are opened.
                                   for (GameEntity* feature : {&dungeon, game.GetEntityWithFeature(Features::Dungeons)})
                                       feature->isLocked(false);
                                   dungeon.ReplaceMaxLevel(std::stoi(words[1]));
                                   // Read back from the line above: "5" gives a highest and a
                                   // current level of 5.
                                   dungeon.ReplaceLevel(dungeon.maxLevel());
                                   return;
                               }
                               // Reached only if no name matched, as a match returns.
                               throw std::runtime_error("there is no dungeon " + words[0]);
                           }};

} // namespace
