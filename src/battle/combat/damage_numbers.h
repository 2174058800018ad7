// Damage numbers, and words, that jump off units and strongholds.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

#include <string_view>

/// Where they appear: above the head.
host::Vec2 GetEffectPosition(const GameEntity& entity);

// `isPlayer` is the side of the entity that shows the text. Without CombatEffectFeature nothing is shown.
/// Players who don't want numbers read only of critical hits.
void CreateDamageNumber(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer, bool isCrit,
                        bool isInstaKill);
void CreateHealNumber(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer);
void CreateBlock(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer);

class CombatEffectFeature final : public ecs::Feature {
public:
    explicit CombatEffectFeature(Contexts& contexts);
};
