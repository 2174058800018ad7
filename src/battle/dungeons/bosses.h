// Bosses: one enemy, but a lot of it. It guards items for the player's companions.
#pragma once

#include "ecs/system.h"

class Contexts;

/// How much stronger than its own values a boss is. The first level is 1.
namespace BossesBalancing {
double GetBossHpMulti(const Contexts& contexts, int32_t level);
double GetBossDmgMulti(const Contexts& contexts, int32_t level);
} // namespace BossesBalancing

class BossesFeature final : public ecs::Feature {
public:
    explicit BossesFeature(Contexts& contexts);
};
