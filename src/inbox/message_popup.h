// Message popup: shows info messages one at a time, the oldest first.
#pragma once

#include "ecs/bases.h"

/// The message waits for its turn. Closing it claims `rewards`, which may be empty.
void ShowMessageWithRewards(Contexts& contexts, std::shared_ptr<InfoMessagePopupData> message,
                            std::vector<GameEntityRef> rewards);

class InfoMessageFeature final : public ecs::Feature {
public:
    explicit InfoMessageFeature(Contexts& contexts);
};

/// Shows the messages that wait in the savegame: those of the inbox, and those in which a new version of the game tells
/// what it has changed. They wait there until they are closed.
struct ShowMigrationSaveGameInfoMessagesSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
