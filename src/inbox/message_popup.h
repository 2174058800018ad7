// Message popup: shows info messages one at a time, the oldest first. Closing it claims the `Rewards` of the entity
// that the message's `GameEntityRef` names.
#pragma once

#include "ecs/bases.h"

class InfoMessageFeature final : public ecs::Feature {
public:
    explicit InfoMessageFeature(Contexts& contexts);
};

/// Popups tell the player what a new version of the game has changed, and what it gives in return. They wait in the
/// savegame until they are closed.
struct ShowMigrationSaveGameInfoMessagesSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
