// Device feature: what the game wants of the device.
#pragma once

#include "ecs/system.h"

class Contexts;

class DeviceFeature final : public ecs::Feature {
public:
    explicit DeviceFeature(Contexts& contexts);
};

/// The player's settings reach the disk before the system may end the app.
class PlayerPrefsFeature final : public ecs::Feature {
public:
    explicit PlayerPrefsFeature(Contexts& contexts);
};

/// Opens the game's page in the store.
void Rate();
void CloseApplication();
