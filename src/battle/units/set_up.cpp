#include "battle/map.h"
#include "battle/units.h"
#include "game/pilot.h"

#include <stdexcept>

namespace {

/// Units of the battle's ages, as if they were bought or came in a wave.
const PilotCommand units{"units SIDE INDEX COUNT", [](Contexts& contexts, const PilotCommand::Words& words) {
                             const bool isPlayer = words[0] == "player";
                             if (!isPlayer && words[0] != "enemy") throw std::runtime_error("SIDE: player or enemy");
                             const GameEntity* base = TryGetBase(contexts.game, isPlayer);
                             if (!base) throw std::runtime_error("there is no battle with both strongholds");
                             for (int i = 0; i < std::stoi(words[2]); ++i)
                                 SpawnMainBattleUnit(contexts, base->spawnPoint(), std::stoi(words[1]), isPlayer);
                         }};

} // namespace
