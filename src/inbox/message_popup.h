// Message popup: shows info messages one at a time, the oldest first. Closing it claims the `Rewards` of the entity
// that the message's `GameEntityRef` names.
#pragma once

#include "ecs/bases.h"

class InfoMessageFeature final : public ecs::Feature {
public:
    explicit InfoMessageFeature(Contexts& contexts);
};

/// What changed with a new version of the game, and what the player gets for it, is told by popups that wait in the
/// savegame until he closes them.
struct ShowMigrationSaveGameInfoMessagesSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
