// Ornaments: what skills show on and around units. No rule depends on them.
#pragma once

#include "ecs/contexts.h"
#include "host/scene/tween.h"
#include "host/world/particles.h"

#include <functional>
#include <optional>

namespace host {
class Puppet;
}

host::Puppet& PuppetOf(const GameEntity& unit);
/// A point above the feet, in the world: 0 at the feet, 1 at the top of the head.
host::Vec2 PlaceOn(const GameEntity& unit, float height);
inline constexpr float kChestHeight = 0.45f;

/// Plays an effect that goes along with the unit; `height` as for PlaceOn.
host::Particles& PlayOn(const GameEntity& unit, std::string_view recipe, float height = 0);
/// The same at its feet, drawn behind it.
host::Particles& PlayBehind(const GameEntity& unit, std::string_view recipe);
/// Dust behind a unit that runs or is thrown.
void Skid(const GameEntity& unit, float seconds);
/// A white tail behind something, for as long as `place` names a point of the world.
void DrawStreak(float width, std::function<std::optional<host::Vec2>()> place);
/// The mark of a unit that was made stronger.
void PaintWeaponRed(const GameEntity& unit);

/// Grows to the size that it has now, which is that of its template.
host::Tween GrowFromNothing(host::Object& object, float seconds);

/// A little random, so that a sound that is repeated often doesn't become dull.
float randomPitch();
