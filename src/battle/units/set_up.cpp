/*
 * Registers pilot commands that put units into a running battle or harm those that are there. Each
 * constant pairs a usage line with a lambda, which gets the words after the command's name and
 * works on the contexts. Wrong input ends in an exception: some checks throw with a message, and
 * the number parsing throws by itself.
 */
#include "battle/combat_effects.h"
#include "battle/map.h"
#include "battle/unit_config.h"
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
                             // SpawnMainBattleUnit looks the index up with `at`, so one outside
                             // the age throws. A count of 0 makes nobody.
                             for (int i = 0; i < std::stoi(words[2]); ++i)
                                 SpawnMainBattleUnit(contexts, base->spawnPoint(), std::stoi(words[1]), isPlayer);
                         }};

/// Anybody from assets/config: "powder-2".
const PilotCommand spawn{"spawn SIDE UNIT X Y", [](Contexts& contexts, const PilotCommand::Words& words) {
                             const auto config = host::loadConfig<UnitConfig>(words[1]);
                             const host::Vec2 place{std::stof(words[2]), std::stof(words[3])};
                             // Health and damage come straight from the config, without factors of
                             // age or stats. The line offset equals the height of the place, so
                             // the unit's own line runs where it was put.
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
                              // `units.front()` below needs at least one unit.
                              if (units.empty()) throw std::runtime_error("nobody is there");
                              FreezeEffect freeze;
                              freeze.value = 3;
                              BurnEffect burn;
                              burn.value = {0.1, 5, 1, words[1] == "fire" ? BurnType::Fire : BurnType::Poison};
                              // The cast gives both branches the type IEffect&, so the reference
                              // binds to the chosen local object and nothing is sliced.
                              const IEffect& effect = words[1] == "ice" ? static_cast<IEffect&>(freeze) : burn;
                              CreateCombatEffect(game, effect, units.front(), units);
                          }};

} // namespace
