/*
 * Builds the outline of a rounded rectangle as one ring of points: four quarter arcs, whose ends
 * the straight sides join.
 */
#include "host/widgets/outline.h"

#include <algorithm>
#include <cmath>

namespace host {

std::vector<Vec2> RoundedOutline(const Rect& rect, float radius)
{
    // A rectangle of 100 by 40 with radius 50 gets 20: its short sides become half circles.
    radius = std::min({radius, rect.w / 2, rect.h / 2});
    const int steps = std::max(8, int(std::sqrt(radius) * 1.5f)); // in each corner
    if (radius <= 0)
        return {{rect.x, rect.y}, {rect.right(), rect.y}, {rect.right(), rect.top()}, {rect.x, rect.top()}};
    const float left = rect.x + radius, right = rect.right() - radius;
    const float low = rect.y + radius, high = rect.top() - radius;
    const Vec2 middles[] = {{left, low}, {right, low}, {right, high}, {left, high}};
    std::vector<Vec2> outline;
    for (int corner = 0; corner < 4; ++corner)
        for (int step = 0; step <= steps; ++step) {
            // Corner 0 turns from 180 to 270 degrees, from the left side to the lower one;
            // `middles` must keep this order.
            const float angle = kPi / 2 * (float(corner) + float(step) / float(steps)) + kPi;
            outline.push_back(middles[corner] + Vec2{std::cos(angle), std::sin(angle)} * radius);
        }
    // Corners that touch each other share a point: two there would fold the shape over itself.
    const auto isSame = [](Vec2 a, Vec2 b) { return GetLength(b - a) < 0.01f; };
    outline.erase(std::ranges::unique(outline, isSame).begin(), outline.end());
    // The step above compares only neighbours in the list, not its last point with its first.
    if (isSame(outline.back(), outline.front())) outline.pop_back();
    return outline;
}

} // namespace host
