// Combat effects: what stays on units or spreads from them: ice, fire, poison and explosions. CombatEffectFeature, in
// the singular, shows the damage numbers.
#pragma once

#include "config/effects.h"
#include "ecs/system.h"

/// Starts the effect. `cause` is the unit or the shot behind it.
GameEntity& CreateCombatEffect(GameContext& game, const IEffect& effect, GameEntityRef cause,
                               std::optional<std::vector<GameEntityRef>> targets = {});

class CombatEffectsFeature final : public ecs::Feature {
public:
    explicit CombatEffectsFeature(Contexts& contexts);
};
