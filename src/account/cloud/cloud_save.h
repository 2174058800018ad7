// Cloud save: the cloud's copy of the savegame is kept up to date while the game runs.
#pragma once

#include "ecs/system.h"

class Contexts;

/// The feature's entity (`CloudSaveFeature`) is `Active` while cloud save is on, has a badge when the player could turn
/// it on, and is `Pending` when the cloud's progress takes over at the next start.
class CloudSaveFeature final : public ecs::Feature {
public:
    explicit CloudSaveFeature(Contexts& contexts);
};
