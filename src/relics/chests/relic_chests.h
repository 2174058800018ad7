// Chests full of relics; each story event has its own.
#pragma once

#include "ecs/enums.h"

#include <string_view>

RelicChestType GetRelicChestTypeForEvent(std::string_view eventName);
