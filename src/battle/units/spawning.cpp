// Spawning: how units are made, and how strong they are.

#include "ages/ages.h"
#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "analytics/tracking_service.h"
#include "battle/field/layers.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "config/age_config.h"
#include "config/boss_config.h"
#include "host/log.h"
#include "host/random.h"
#include "stats/stat_tree.h"
#include "ui/prefabs.h"

namespace {

// Lower bound for how far a unit looks for targets, whatever its weapon: a range of 2 still gives
// a targeting radius of 8, a range of 12 gives 12.
constexpr float kLeastTargetingRadius = 8;
// Fifty times the default mass in UnitStrength.
constexpr float kBossMass = 50;

double UnitStat(const GameContext& game, StatType stat, int32_t unitIdx, bool isPlayer)
{
    return GetTotalMultiplier(game, OfUnit(stat, unitIdx, isPlayer));
}

/// The config of the first unit that can be bought; nullptr when nobody fights.
const UnitConfig* StartingUnit(const GameContext& game)
{
    // The proxy is looked up in a battle session only. Outside of one, or when index 0 isn't on
    // offer, the error is logged and callers get nullptr.
    const GameEntity* proxy = game.isBattleSession() ? game.GetEntityWithUnitSpawnProxy(0) : nullptr;
    if (!proxy) host::log().Error("Only available in battle session");
    return proxy ? proxy->unitConfig() : nullptr;
}

// Health factor of the player's unit 0 for the battle that runs. Battles that are neither main
// game nor story, such as dungeons, leave the config's value as it is.
double HpFactor(const GameContext& game)
{
    if (IsMainGameBattle(game))
        return Balancing::UnitHpMultiplier(game, game.currentAge(), game.currentTimeLine(), true, 0);
    return IsEventStoryBattle(game) ? EventBattleBalancing::UnitHpMultiplier(game.currentAge(), true, 0) : 1;
}

// Counterpart of HpFactor for damage; both must tell the kinds of battle apart in the same way, or
// the two values of TryGetStartingUnitData drift apart.
double DamageFactor(const GameContext& game)
{
    if (IsMainGameBattle(game))
        return Balancing::UnitDamageMultiplier(game, game.currentAge(), game.currentTimeLine(), true, 0);
    return IsEventStoryBattle(game) ? EventBattleBalancing::UnitDamageMultiplier(game.currentAge(), true, 0) : 1;
}

/// Makes a unit of the story that is being played, with the strength that its age and the stats give it.
GameEntity& SpawnStoryUnit(Contexts& contexts, host::Vec2 position, int32_t unitIdx, bool isPlayer)
{
    GameContext& game = contexts.game;
    // The enemy's age is the number of the current battle: in battle 2 its units come from age 2,
    // whatever age the player has reached.
    const int32_t age = isPlayer ? game.currentAge() : game.currentBattle();
    const UnitConfig& config = *GetAgeConfig(game, game.currentTimeLine(), age).Units.at(size_t(unitIdx));
    // The player's stats for single units belong to the main game.
    const auto stat = [&](StatType type) {
        return GetTotalMultiplier(game, isPlayer ? StatId{type} : OfUnit(type, unitIdx, false));
    };

    UnitStrength strength;
    // Three factors are multiplied: with 2 from the balancing, 1.5 from the stats and 10 in the
    // config, the unit gets 30 hit points.
    strength.Hp = EventBattleBalancing::UnitHpMultiplier(age, isPlayer, unitIdx) *
                  stat(StatType::UnitHealthMultiplier) * config.Hp;
    strength.Damage = EventBattleBalancing::UnitDamageMultiplier(age, isPlayer, unitIdx) *
                      stat(StatType::UnitDamageMultiplier) * config.Damage;
    strength.FoodCost = isPlayer ? EventBattleBalancing::UnitFoodCost(unitIdx, age) : kEnemyFoodCost;
    strength.MoveOffset = isPlayer ? float(host::random().Range(-1, 1)) // -1 or 0
                                   : host::random().Range(-kLaneSpread, kLaneSpread);
    // Walking and attacking both follow the battle's speed here; the config's own MoveSpeed isn't
    // used for story units.
    strength.MoveSpeed = strength.AttackSpeedMulti = float(GetBattleSpeed(game));
    return SpawnUnit(contexts, position, config, strength, isPlayer);
}

} // namespace

GameEntity& SpawnMainBattleUnit(Contexts& contexts, host::Vec2 position, int32_t unitIdx, bool isPlayer)
{
    GameContext& game = contexts.game;
    // Stories have their own balancing and stat rules, so they branch off before anything of the
    // main game is computed.
    if (IsEventStoryBattle(game)) return SpawnStoryUnit(contexts, position, unitIdx, isPlayer);
    const int32_t age = isPlayer ? game.currentAge() : game.currentBattle(), timeLine = game.currentTimeLine();
    const UnitConfig& config = *GetAgeConfig(game, timeLine, age).Units.at(size_t(unitIdx));
    const auto stat = [&](StatType type) { return UnitStat(game, type, unitIdx, isPlayer); };

    UnitStrength strength;
    strength.Hp = Balancing::UnitHpMultiplier(game, age, timeLine, isPlayer, unitIdx) *
                  (stat(StatType::UnitHealthMultiplier) * config.Hp);
    strength.Damage = Balancing::UnitDamageMultiplier(game, age, timeLine, isPlayer, unitIdx) *
                      (stat(StatType::UnitDamageMultiplier) * config.Damage);
    strength.FoodCost = Balancing::UnitFoodCost(unitIdx, age, timeLine);
    strength.MoveOffset = host::random().Range(-kLaneSpread, kLaneSpread);
    // Speeds go through GetTotalSpeed instead of GetTotalMultiplier. The config's walking speed is
    // a factor here, while the attack speed stays a pure multiplier, because the cooldown is a
    // component of its own.
    strength.MoveSpeed =
        float(GetTotalSpeed(game, OfUnit(StatType::MovementSpeed, unitIdx, isPlayer))) * config.MoveSpeed;
    strength.AttackSpeedMulti = float(GetTotalSpeed(game, OfUnit(StatType::AttackSpeed, unitIdx, isPlayer)));
    strength.AttackRangeMulti = float(stat(StatType::AttackRange));
    GameEntity& unit = SpawnUnit(contexts, position, config, strength, isPlayer);
    // Among the functions here that make units, this one alone records the index in the age. Story
    // units, clones and bosses go without, so code that reads it must check for it.
    unit.AddUnitIdx(unitIdx);
    return unit;
}

GameEntity& SpawnUnit(Contexts& contexts, host::Vec2 position, const UnitConfig& config, const UnitStrength& strength,
                      bool isPlayer)
{
    GameContext& game = contexts.game;
    GameEntity& unit = CreateBattleSessionEntity(game);
    AddUnitComponents(unit, position, config, strength, isPlayer);

    // Tracking sits here and not in AddUnitComponents, so clones, which call that function
    // directly, aren't reported as spawned.
    contexts.service.trackingService()->TrackUnitSpawned(config.UnitName.Key, isPlayer, GetBattlePlace(game),
                                                         DungeonOfBattle(game));
    return unit;
}

void AddUnitComponents(GameEntity& unit, host::Vec2 position, const UnitConfig& config, const UnitStrength& strength,
                       bool isPlayer)
{
    unit.AddAttackSpeedMultiplier(strength.AttackSpeedMulti);
    // The entity gets a pointer, so the config has to outlive the unit.
    unit.AddUnitConfig(&config);
    unit.AddMass(strength.Mass);
    unit.isUnit(true);
    unit.hasLoopedAttack(config.HasLoopedAttack);

    // With a range of 5 and a multiplier of 1.2 the attack radius is 6, and the targeting radius
    // is raised to 8. The stat thus widens targeting only once the range passes the minimum.
    const float range = config.AttackRange * strength.AttackRangeMulti;
    unit.AddAttackRadius(range);
    unit.AddTargetingRadius(std::max(range, kLeastTargetingRadius));
    unit.AddHp(strength.Hp);
    unit.AddMaxHp(strength.Hp);
    unit.AddBaseDamage(strength.Damage);
    unit.AddBaseAttackCooldown(config.AttackDuration);

    unit.AddMoveSpeed(strength.MoveSpeed);
    unit.AddMoveOffset(strength.MoveOffset);
    unit.AddUnitType(config.UnitType);
    // A cost of 0 leaves the component out, so `hasFoodCost` tells whether the unit has a price at
    // all.
    if (strength.FoodCost > 0) unit.AddFoodCost(strength.FoodCost);
    (isPlayer ? unit.isPlayer(true) : unit.isEnemy(true));

    // Comes last, since the layer depends on side and type, and the views of the new object read
    // the other components.
    GiveBody(unit, "Unit", position);
}

// Builds a fresh unit from the original's current values, then overwrites what AddUnitComponents
// derived from the config. The original needs a UnitConfig, which SpawnBoss doesn't give: a boss
// can't be cloned this way.
GameEntity& SpawnClone(Contexts& contexts, const GameEntity& unit, host::Vec2 position, float moveOffset,
                       int32_t foodCost, bool isPlayer)
{
    GameEntity& clone = CreateBattleSessionEntity(contexts.game);
    clone.isClone(true);
    UnitStrength strength;
    strength.Hp = unit.maxHp();
    strength.Damage = unit.baseDamageOr(0);
    // Without the bonus of a battle cry or a multi attack, which ends with the original: the clone would keep it for
    // ever.
    strength.MoveSpeed = unit.moveSpeed() - (unit.hasBattleCry() ? unit.battleCry().MoveSpeedIncrease : 0);
    strength.MoveOffset = moveOffset;
    strength.Mass = unit.mass();
    strength.FoodCost = foodCost;
    // Division takes the factor of the multi attack out again: a speed of 3 under a factor of 2
    // gives the clone 1.5.
    strength.AttackSpeedMulti =
        unit.attackSpeedMultiplier() / (unit.hasMultiAttack() ? unit.multiAttack().AttackSpeedMultiplier : 1);
    AddUnitComponents(clone, position, *unit.unitConfig(), strength, isPlayer);

    // AddUnitComponents knew only the config's range with a multiplier of 1. Copying both radii
    // brings back what the stats had added to the original.
    clone.ReplaceTargetingRadius(unit.targetingRadius());
    clone.ReplaceAttackRadius(unit.attackRadius());
    // Until here the clone had full health. An original with 40 of 100 hit points gets a clone
    // with 40 of 100.
    clone.ReplaceHp(unit.hp());
    clone.isChampion(unit.isChampion());
    clone.isBuffed(unit.isBuffed());
    clone.isPetrified(unit.isPetrified());
    clone.isMoraleActive(unit.isMoraleActive());
    clone.isHealing(unit.isHealing());
    clone.isFrozen(unit.isFrozen());
    if (unit.isFrozen()) // the clone thaws with the original
        for (GameEntity& freeze : contexts.game.GetGroup(ecs::AllOf(GameMatcher::Freeze(), GameMatcher::Targets())))
            if (std::ranges::any_of(freeze.targets(), [&](const GameEntityRef& held) { return held == unit; }))
                freeze.EditTargets().emplace_back(clone);
    // The original's price wins over the `foodCost` argument, which stays in force only if the
    // original has none.
    if (unit.hasFoodCost()) clone.ReplaceFoodCost(unit.foodCost());
    // Has to follow the lines that copy ice and stone, because it derives the disabled flags from
    // them.
    UpdateHold(clone);
    clone.gameObjectLink()->SetScale(unit.gameObjectLink()->scale());
    return clone;
}

GameEntity& SpawnBoss(Contexts& contexts, host::Vec2 position, const BossConfig& config, const UnitStrength& strength,
                      bool isPlayer)
{
    GameEntity& boss = CreateBattleSessionEntity(contexts.game);
    boss.AddBossConfig(&config);
    boss.AddMass(kBossMass);
    boss.isUnit(true);
    boss.isBoss(true);
    // Same minimum as for other units, but no stat widens a boss's range: AttackRangeMulti isn't
    // read here.
    boss.AddTargetingRadius(std::max(config.AttackRange, kLeastTargetingRadius));
    boss.AddAttackRadius(config.AttackRange);
    boss.AddHp(strength.Hp);
    boss.AddMaxHp(strength.Hp);
    boss.AddBaseDamage(strength.Damage);
    boss.AddMoveSpeed(strength.MoveSpeed);
    boss.AddMoveOffset(strength.MoveOffset);
    boss.AddUnitType(UnitType::Boss);
    (isPlayer ? boss.isPlayer(true) : boss.isEnemy(true));
    // Must be set before GiveBody, which would otherwise take the position of the health bar.
    boss.AddEffectPosition(config.EffectOffset);
    GiveBody(boss, "Boss", position);
    return boss;
}

void GiveBody(GameEntity& unit, std::string_view templateId, host::Vec2 position)
{
    // The object must exist first: UpdateLayer reaches the collider through the entity's link to
    // it. The template needs a Body and a CircleCollider, while the health bar may be missing.
    host::Object& object = AddPrefab(unit, templateId, position);
    UpdateLayer(unit);
    unit.AddRigidbody(object.get<host::Body>());
    unit.AddUnitRadius(object.get<host::CircleCollider>()->radius());
    if (const host::Object* bar = object.FindChild("HpBar"); bar && !unit.hasEffectPosition())
        unit.AddEffectPosition(bar->position());
}

// Reads the state at the time of the call, so it has to be called again when a unit turns to
// stone.
void UpdateLayer(const GameEntity& unit)
{
    unit.gameObjectLink()->get<host::CircleCollider>()->SetLayer(
        unit.isPetrified() ? layers::GetSpecialLayer(unit.isPlayer())
                           : layers::GetUnitLayer(unit.isPlayer(), unit.unitType()));
}

void UpdateHold(GameEntity& unit)
{
    const GameContext& game = GameOf(unit);
    const bool rests = IsHeld(unit) || game.isBattleWon() || game.isBattleLost();
    // Both flags are written in either direction, so one call after a change of state also frees a
    // unit again. A decoy may walk but doesn't attack, even when nothing holds it.
    unit.isMovementDisabled(rests);
    unit.isAttackDisabled(rests || unit.isDecoy());
}

int32_t FreePlaces(GameContext& game)
{
    // After some months there are hundreds of food a second, enough for more fighters than a machine can move: with
    // 700, a frame takes up to a second. Zombies, minions and possessed units aren't limited: they are few.
    constexpr int32_t kMostFighters = 300;
    // Statues aren't counted: an army of stone would keep all other units away until it falls.
    const size_t fighters =
        game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Player()).NoneOf(GameMatcher::Petrified())).size();
    const size_t twins = game.GetGroup(ecs::AllOf(GameMatcher::Player(), GameMatcher::MultiSpawn())).size();
    // With 290 fighters and 4 about to split, 6 places are left; with 305 the result is 0. The
    // cast to a signed type comes before the subtraction, since an unsigned difference would wrap
    // to a huge number.
    return std::max(kMostFighters - int32_t(fighters + twins), 0);
}

float ReachBeyondLine(const GameEntity& unit)
{
    constexpr float kLineX = 1, kOfShooters = 0.8f;
    // Shooters count with 80% of their radius: at x = -3 with a radius of 10 the result is -3 + 8
    // - 1 = 4. A negative result means that the weapon falls short of the line.
    const float reach = unit.attackRadius() * (unit.unitType() == UnitType::Ranged ? kOfShooters : 1);
    return unit.rigidbody()->position().x + reach - kLineX;
}

bool IsAliveUnit(const GameEntity* entity)
{
    // Null counts as not alive. Hit points aren't looked at: a unit is alive until it is marked
    // dead or destroyed. `Ignore` isn't looked at either, so a zombie that still rises passes.
    return entity && entity->isEnabled() && entity->isUnit() && !entity->isDead() && !entity->isDestroyed();
}

bool IsAliveUnit(const GameEntityRef& entity) { return IsAliveUnit(entity.get()); }

double GetStartingUnitHp(Contexts& contexts)
{
    // Without multipliers the value would be the bare config's. 0 stands for no unit on offer.
    const auto unit = TryGetStartingUnitData(contexts, true);
    return unit ? unit->Hp : 0;
}

double GetStartingUnitDamage(Contexts& contexts)
{
    const auto unit = TryGetStartingUnitData(contexts, true);
    return unit ? unit->Damage : 0;
}

std::optional<UnitData> TryGetStartingUnitData(Contexts& contexts, bool includeMultipliers)
{
    GameContext& game = contexts.game;
    const UnitConfig* config = StartingUnit(game);
    if (!config) return {};
    // Filled by position: damage comes before health, and as both are doubles, a swap would
    // compile unnoticed.
    UnitData unit{config->Damage, config->Hp, config->MoveSpeed, config->AttackDuration};
    if (includeMultipliers) {
        // A damage of 10 with a stat factor of 1.5 and an age factor of 4 becomes 60.
        // AttackDuration stays as configured, with or without multipliers.
        unit.Damage *= UnitStat(game, StatType::UnitDamageMultiplier, 0, true) * DamageFactor(game);
        unit.Hp *= UnitStat(game, StatType::UnitHealthMultiplier, 0, true) * HpFactor(game);
        unit.MoveSpeed *= float(GetTotalSpeed(game, OfUnit(StatType::MovementSpeed, 0, true)));
    }
    return unit;
}
