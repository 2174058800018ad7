// The field of a battle: the landscape, and a stronghold at each end of the road.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

inline constexpr float kStrongholdX = 10; ///< the enemy's; the player's stands as far on the other side

/// The stronghold that still stands, or nullptr. What the home screen shows doesn't count.
GameEntity* TryGetBase(GameContext& game, bool isPlayer);

/// `picture`: "world/bases/clay". A preview stands behind the home screen, without a bar for its hit points.
GameEntity& CreateBase(GameContext& game, std::string_view picture, double hp, host::Vec2 position, bool isPlayer,
                       bool isPreview);
GameEntity& CreatePlayerBase(GameContext& game, bool isPreview);

class MapFeature final : public ecs::Feature {
public:
    explicit MapFeature(Contexts& contexts);
};
