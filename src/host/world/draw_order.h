// Draw order: who covers whom on the battlefield.
#pragma once

#include <algorithm>

namespace host::draw_order {

// From back to front. Between two of them is room for more. An object of order 0 is drawn with its parent.
inline constexpr int kField = -40000;
inline constexpr int kGround = -30000;   ///< what lies flat: splats, puddles, cracks
inline constexpr int kBehind = -20000;   ///< the backs of the strongholds
inline constexpr int kBackdrop = -10000; ///< large effects, which must not hide the fight
inline constexpr int kLying = -5000;     ///< the fallen, who must not hide it either
inline constexpr int kBefore = 20000;    ///< the fronts of the strongholds
inline constexpr int kAbove = 30000;     ///< effects and numbers

/// On the road, in thousandths of a world unit: a nearer fighter covers one that is farther away.
inline int StandingAt(float y) { return 10000 - int(std::clamp(y, -9.f, 9.f) * 1000); }

} // namespace host::draw_order
