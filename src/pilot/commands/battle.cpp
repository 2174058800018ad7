/*
 * Changes a running battle directly on command: it places units, puts a combat effect on a whole
 * side or marks a stronghold as dead. Each command is a constant that pairs a usage line with a
 * lambda, which gets the contexts and the words after the command's name, so words[0] is the side.
 * What can't be carried out ends in an exception with the reason.
 */
#include "battle/combat/combat_effects.h"
#include "battle/field/map.h"
#include "battle/units/unit_config.h"
#include "battle/units/units.h"
#include "pilot/pilot.h"

#include <stdexcept>

namespace {

// Throws on any other word, so that a misspelt side isn't taken for the enemy.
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
                             // Read once, so all COUNT units start at the same point; a COUNT of 0
                             // places none.
                             const host::Vec2 place = strongholdOf(contexts, words[0]).spawnPoint();
                             for (int i = 0; i < std::stoi(words[2]); ++i)
                                 SpawnMainBattleUnit(contexts, place, std::stoi(words[1]), isPlayers(words[0]));
                         }};

/// Anybody from assets/config: "powder-2".
const PilotCommand spawn{"spawn SIDE UNIT X Y", [](Contexts& contexts, const PilotCommand::Words& words) {
                             const auto config = host::loadConfig<UnitConfig>(words[1]);
                             const host::Vec2 place{std::stof(words[2]), std::stof(words[3])};
                             // Y serves twice, as the height of the place and as MoveOffset.
                             SpawnUnit(contexts, place, *config,
                                       {.Hp = config->Hp, .Damage = config->Damage, .MoveOffset = place.y},
                                       words[0] == "player");
                         }};

/// All units of a side burn, are poisoned or freeze.
const PilotCommand suffer{"suffer SIDE fire|poison|ice", [](Contexts& contexts, const PilotCommand::Words& words) {
                              GameContext& game = contexts.game;
                              std::vector<GameEntityRef> units;
                              for (GameEntity& unit : game.GetGroup(GameMatcher::Unit()))
                                  if (unit.isPlayer() == (words[0] == "player")) units.emplace_back(unit);
                              // Must come before units.front() below, which needs at least one
                              // unit.
                              if (units.empty()) throw std::runtime_error("nobody is there");
                              FreezeEffect freeze;
                              freeze.value = 3;
                              BurnEffect burn;
                              burn.value = {0.1, 5, 1, words[1] == "fire" ? BurnType::Fire : BurnType::Poison};
                              // The cast gives both branches the type IEffect&, so the reference
                              // binds to the effect itself and not to a copy.
                              const IEffect& effect = words[1] == "ice" ? static_cast<IEffect&>(freeze) : burn;
                              CreateCombatEffect(game, effect, units.front(), units);
                          }};
/// Ends the fight with the fall of a stronghold.
const PilotCommand fell{"fell SIDE", [](Contexts& contexts, const PilotCommand::Words& words) {
                            // Sets only the flag; nothing is removed or paid out here.
                            strongholdOf(contexts, words[0]).isDead(true);
                        }};

} // namespace
