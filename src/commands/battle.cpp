/*
 * Steers a running battle from outside: it adds units, harms them or ends the fight. Each command
 * names a side first, and that word picks the stronghold, the owner of new units or the group to
 * harm. A side without a stronghold or units is reported by throwing.
 */
#include "battle/combat/combat_effects.h"
#include "battle/field/map.h"
#include "battle/units/units.h"
#include "commands/commands.h"
#include "config/unit_config.h"

namespace {

bool IsPlayersSide(const Arguments& words) { return words.Choice(0, {"player", "enemy"}) == 0; }

// Doubles as the check that a battle is on, since its callers need a stronghold to work with.
GameEntity& StrongholdOf(Contexts& contexts, const Arguments& words)
{
    GameEntity* base = TryGetBase(contexts.game, IsPlayersSide(words));
    if (!base) throw std::runtime_error("there is no battle with that stronghold");
    return *base;
}

void SendUnits(Contexts& contexts, const Arguments& words)
{
    // Looked up once, before the loop, so a missing stronghold is reported even for a COUNT of 0.
    const host::Vec2 place = StrongholdOf(contexts, words).spawnPoint();
    for (int32_t i = words.Integer(2, 0, 1000); i > 0; --i)
        SpawnMainBattleUnit(contexts, place, words.Integer(1, 0, 2), IsPlayersSide(words));
}

void PlaceUnit(Contexts& contexts, const Arguments& words)
{
    const auto config = host::LoadConfig<UnitConfig>(words.Text(1));
    const host::Vec2 place{float(words.Number(2)), float(words.Number(3))};
    // Health and damage come straight from the unit's config. Y is passed twice, in the place and
    // as the offset for moving.
    SpawnUnit(contexts, place, *config, {.Hp = config->Hp, .Damage = config->Damage, .MoveOffset = place.y},
              IsPlayersSide(words));
}

void MakeUnitsSuffer(Contexts& contexts, const Arguments& words)
{
    enum Kind { Fire, Poison, Ice };
    const size_t kind = words.Choice(1, {"fire", "poison", "ice"});
    std::vector<GameEntityRef> units;
    for (GameEntity& unit : contexts.game.GetGroup(GameMatcher::Unit()))
        if (unit.isPlayer() == IsPlayersSide(words)) units.emplace_back(unit);
    // Must come before the effect is created, because front() needs at least one unit.
    if (units.empty()) throw std::runtime_error("there is no unit on that side");
    FreezeEffect freeze;
    freeze.value = 3;
    BurnEffect burn;
    // For ice this is filled in too, but the choice below then takes the freeze effect.
    burn.value = {0.1, 5, 1, kind == Fire ? BurnType::Fire : BurnType::Poison};
    // The cast gives both branches the common type IEffect&, without which the two effects
    // couldn't stand in one conditional. The first unit is passed on its own as well as within the
    // list.
    CreateCombatEffect(contexts.game, kind == Ice ? static_cast<IEffect&>(freeze) : burn, units.front(), units);
}

// Only marks the stronghold as dead; what follows from a fallen stronghold is left to the battle
// itself.
void FellStronghold(Contexts& contexts, const Arguments& words) { StrongholdOf(contexts, words).isDead(true); }

const SetupCommands kBattleCommands{
    {"units SIDE INDEX COUNT", "sends units of the battle's ages, as if bought or in a wave; INDEX is 0 to 2",
     SendUnits},
    {"spawn SIDE UNIT X Y", "places any unit of assets/config: player powder-2 0 0", PlaceUnit},
    {"suffer SIDE fire|poison|ice", "burns, poisons or freezes all units of a side", MakeUnitsSuffer},
    {"fell SIDE", "destroys the stronghold of a side, which ends the fight", FellStronghold},
};

} // namespace
