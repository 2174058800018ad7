// Player: the name that others see, and whether the player is online.
#pragma once

#include "ecs/system.h"

#include <optional>
#include <string>

class Contexts;

struct NameFilterConfig;
const NameFilterConfig& nameFilter();

/// At most nine 16-bit units, in whole characters.
std::string CutPlayerName(std::string_view typed);
/// With tidy blanks; nothing when no name is left, or when others shouldn't read it.
std::optional<std::string> AcceptedPlayerName(std::string_view typed);

/// `PlayerName` mirrors the savegame. `PlayerOnline` follows the outcome of each request for server time.
class PlayerFeature final : public ecs::Feature {
public:
    explicit PlayerFeature(Contexts& contexts);
};
