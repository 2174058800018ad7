// Hit points: damage and death. Damage reaches hit points only through the functions here: all hits of a frame add up
// and are applied together.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

#include <string>

/// `source` caused it: a blow, a shot, an area hit, a burn or a skill. It may end before anybody asks for it.
void HitEntity(GameEntity& target, double damage, GameEntity* source);
/// With the damage that the source carries.
void HitEntity(GameEntity& target, GameEntity& source);

/// At once, never beyond the maximum, and with a green number. False when nothing is missing.
bool HealEntity(GameEntity& target, double amount);

/// Everybody of the other side within a circle.
struct AreaHit {
    host::Vec2 Position{};
    float Radius = 0;
    double Damage = 0;
    bool IsPlayer = false;
    bool CanHitBase = false;
    std::string_view Effect{}; ///< how it looks, as large as the circle
};
/// Returns the entities that it hit.
std::vector<GameEntityRef> DoInstantExplosionDamage(GameContext& game, const AreaHit& hit, GameEntity* source);
void DoInstantExplosionDamage(GameEntity& area);
/// Whether a corner of the stronghold's outline lies inside the circle.
bool IsBaseHit(const GameEntity& base, float hitRadius, host::Vec2 hitPosition);

/// A living entity shows at least 1.
std::string FormatHp(double hp);

/// Applies the hits of the frame, with all that belongs before and after them.
class HpFeature final : public ecs::Feature {
public:
    explicit HpFeature(Contexts& contexts);
};
