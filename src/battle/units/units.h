// Units: the fighters of both sides, how they come onto the field, and which of them the player may choose. A zombie
// that still rises and a champion that still takes shape have `Ignore`: no fighter aims at them, and they aim at none.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct BossConfig;
struct UnitConfig;

inline constexpr float kLaneSpread = 1.5f;   ///< how far from the middle of the road the lines of units lie
inline constexpr int32_t kEnemyFoodCost = 3; ///< in stories and dungeons

/// What a unit has beside its kind. Factors of the stat tree are in it already.
struct UnitStrength {
    double Hp = 1;
    double Damage = 0;
    float MoveSpeed = 1;
    float MoveOffset = 0; ///< the height of its own line on the road
    float Mass = 1;
    int32_t FoodCost = 0; ///< what was paid for it, or what an enemy's fall can be worth. 0: neither
    float AttackSpeedMulti = 1;
    float AttackRangeMulti = 1;
};

/// Makes one of the player's units or of the enemy's wave, with the strength that age, timeline and stats give it.
GameEntity& SpawnMainBattleUnit(Contexts& contexts, host::Vec2 position, int32_t unitIdx, bool isPlayer);
/// Makes any other unit that counts as spawned.
GameEntity& SpawnUnit(Contexts& contexts, host::Vec2 position, const UnitConfig& config, const UnitStrength& strength,
                      bool isPlayer);
/// Makes a unit of an entity that lives as long as the battle's session.
void AddUnitComponents(GameEntity& entity, host::Vec2 position, const UnitConfig& config, const UnitStrength& strength,
                       bool isPlayer);
/// With the hit points and the state of the other unit: frozen, champion and so on.
GameEntity& SpawnClone(Contexts& contexts, const GameEntity& unit, host::Vec2 position, float moveOffset,
                       int32_t foodCost, bool isPlayer);
/// Uses only health, damage, speed and line count of the strength.
GameEntity& SpawnBoss(Contexts& contexts, host::Vec2 position, const BossConfig& config, const UnitStrength& strength,
                      bool isPlayer);

/// Makes the object of a unit. All other components must be there: its views read them.
void GiveBody(GameEntity& unit, std::string_view templateId, host::Vec2 position);
/// Sets what its body touches, by its side and its kind; a statue lets its friends pass.
void UpdateLayer(const GameEntity& unit);

/// How many more fighters the player may bring. A unit that is about to split keeps a place for its twin.
int32_t FreePlaces(GameContext& game);

/// In ice or of stone.
inline bool IsHeld(const GameEntity& unit) { return unit.isFrozen() || unit.isPetrified(); }
/// Keeps it from walking and fighting while it is held or the fight is over, and no longer.
void UpdateHold(GameEntity& unit);

/// How far the unit's weapon reaches beyond the line that the player's units hold in a dungeon.
float ReachBeyondLine(const GameEntity& unit);

/// On the field and able to fight on.
bool IsAliveUnit(const GameEntity* entity);
bool IsAliveUnit(const GameEntityRef& entity);

struct UnitData {
    double Damage = 0;
    double Hp = 0;
    float MoveSpeed = 0;
    float AttackDuration = 0;
};

// The first unit that can be bought in this battle: skills are as strong as it is. Nothing outside a battle's session.
double GetStartingUnitHp(Contexts& contexts);
double GetStartingUnitDamage(Contexts& contexts);
std::optional<UnitData> TryGetStartingUnitData(Contexts& contexts, bool includeMultipliers);

// Kept by the index of the unit in its age: contexts.game.GetEntityWithUnitProxy(0) is a unit of the player's age
// (`Locked` until it is bought), GetEntityWithUnitSpawnProxy(0) the same unit as food can buy it in this battle.

class UnitFeature final : public ecs::Feature {
public:
    explicit UnitFeature(Contexts& contexts);
};
