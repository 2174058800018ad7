// Tabs: those of the interface are features, too. They have no condition of their own: each follows what it leads to.
#pragma once

#include "ecs/bases.h"

struct TabInitializeSystem final : SetupSystem {
    TabInitializeSystem(Contexts& all, const char* tab);
    void Initialize() override;
    const char* const tab_;
};

/// The tab opens with this feature.
struct TabUnlockSystem final : GameReaction {
    TabUnlockSystem(Contexts& all, const char* tab, const char* feature);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities features) override;
    const char *const tab_, *const feature_;
};

/// The tab has a badge while one of these features has.
struct TabNotificationSystem final : GameReaction {
    TabNotificationSystem(Contexts& all, const char* tab, std::vector<std::string> features);
    bool Accepts(const GameEntity& entity) const override;
    void Execute(GameEntities) override;
    const char* const tab_;
    const std::vector<std::string> features_;
};
