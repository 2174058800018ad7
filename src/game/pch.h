// Compiled once for every file of the game.
#include "ecs/bases.h"
#include "host/data/record.h"
#include "host/scene/behaviour.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>
