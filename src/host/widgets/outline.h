// Outlines for pictures that are cut (see Painter::DrawInside).
#pragma once

#include "host/math.h"

#include <vector>

namespace host {

/// A rectangle with rounded corners; counter-clockwise, from the lower left.
std::vector<Vec2> RoundedOutline(const Rect& rect, float radius);

} // namespace host
