#include "battle/map.h"
#include "battle/units.h"
#include "game/pilot.h"

#include <stdexcept>

namespace {

bool isPlayers(const std::string& side)
{
    if (side != "player" && side != "enemy") throw std::runtime_error("SIDE: player or enemy");
    return side == "player";
}

GameEntity& strongholdOf(Contexts& contexts, const std::string& side)
{
    GameEntity* base = TryGetBase(contexts.game, isPlayers(side));
    if (!base) throw std::runtime_error("there is no battle with both strongholds");
    return *base;
}

/// Units of the battle's ages, as if they were bought or came in a wave.
const PilotCommand units{"units SIDE INDEX COUNT", [](Contexts& contexts, const PilotCommand::Words& words) {
                             const host::Vec2 place = strongholdOf(contexts, words[0]).spawnPoint();
                             for (int i = 0; i < std::stoi(words[2]); ++i)
                                 SpawnMainBattleUnit(contexts, place, std::stoi(words[1]), isPlayers(words[0]));
                         }};

/// Ends the fight with the fall of a stronghold.
const PilotCommand fell{"fell SIDE", [](Contexts& contexts, const PilotCommand::Words& words) {
                            strongholdOf(contexts, words[0]).isDead(true);
                        }};

} // namespace
