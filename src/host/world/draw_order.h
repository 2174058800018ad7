// Who covers whom on the battlefield.
#pragma once

#include <algorithm>

namespace host::draw_order {

// From back to front. Each has room for 10,000 steps.
inline constexpr int kField = -40000;
inline constexpr int kGround = -30000; ///< what lies flat: splats, puddles, cracks
inline constexpr int kBehind = -20000; ///< the backs of the strongholds
inline constexpr int kStanding = 0;    ///< everybody on the road
inline constexpr int kBefore = 20000;  ///< the fronts of the strongholds
inline constexpr int kAbove = 30000;   ///< effects, bars, numbers

/// Who stands nearer covers who stands farther.
inline int standing(float y) { return kStanding - int(std::clamp(y, -90.f, 90.f) * 100); }

} // namespace host::draw_order
