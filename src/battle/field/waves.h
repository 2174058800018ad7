// Waves: the groups in which the enemy's units come.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct WavesConfig;

// The waves of a battle are the entity with the feature "Waves". Its `Timer` runs until the next one, whose index is
// `Count`; when there is no timer, all have come. These are for all kinds of battles.

/// Waits for the first one.
void BeginWaves(GameContext& game, const WavesConfig& waves, host::Vec2 spawnPoint);
/// Waits for the one after the present one, if there is any.
void AwaitNextWave(GameEntity& entity, const WavesConfig& waves);
/// The fighters of a wave start on a ring, the first one at its top.
host::Vec2 PlaceInWave(host::Vec2 spawnPoint, int32_t index, int32_t quantity, float radius = 0.1f);
/// Whether all waves have come.
bool HaveAllWavesCome(const GameContext& game);

class WaveFeature final : public ecs::Feature {
public:
    explicit WaveFeature(Contexts& contexts);
};

/// Tells the player of each wave.
class WaveIndicatorFeature final : public ecs::Feature {
public:
    explicit WaveIndicatorFeature(Contexts& contexts);
};
