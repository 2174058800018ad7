// Compiled once for every file of the host.
#include "host/data/record.h"
#include "host/math.h"
#include "host/scene/behaviour.h"

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>
