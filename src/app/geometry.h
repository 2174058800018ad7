// Geometry: points, curves, and lines that meet. Most of these functions have no caller yet.
#pragma once

#include "host/math.h"

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

/// Halves are rounded to the even neighbour.
inline host::Vec2 Round(host::Vec2 v) { return {std::nearbyint(v.x), std::nearbyint(v.y)}; }
host::Vec2i RoundToInt(host::Vec2 v);
host::Vec2i Floor(host::Vec2 v);
host::Vec2i Ceil(host::Vec2 v);
inline host::Vec2 Abs(host::Vec2 v) { return {std::abs(v.x), std::abs(v.y)}; }

/// From the lowest coordinates to the highest: a single point has no size.
host::Rect GetRect(std::span<const host::Vec2i> points);
/// Around the points and the origin.
host::Rect GetBounds(std::span<const host::Vec2> points);

/// Curves of two or three control points between start and end, for numbers and points.
namespace Bezier {

template <class T>
T GetPoint(T p0, T p1, T p2, float t)
{
    t = std::clamp(t, 0.f, 1.f);
    const float u = 1 - t;
    return p0 * (u * u) + p1 * (2 * u * t) + p2 * (t * t);
}
template <class T>
T GetPoint(T p0, T p1, T p2, T p3, float t)
{
    t = std::clamp(t, 0.f, 1.f);
    const float u = 1 - t;
    return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}
/// `t` may lie outside 0 to 1.
template <class T>
T GetTangent(T p0, T p1, T p2, float t)
{
    return (p1 - p0) * (2 * (1 - t)) + (p2 - p1) * (2 * t);
}
template <class T>
T GetTangent(T p0, T p1, T p2, T p3, float t)
{
    t = std::clamp(t, 0.f, 1.f);
    const float u = 1 - t;
    return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
}

} // namespace Bezier

/// Where a curve with these values crosses zero; also outside 0 to 1.
std::vector<float> GetCubicRoots(float p0, float p1, float p2, float p3);
/// Where a coordinate of the curve turns, those of x first.
std::vector<float> FindExtrema(host::Vec2 p0, host::Vec2 p1, host::Vec2 p2, host::Vec2 p3);
/// The length of a curve with four points.
float GetCubicBezierLength(std::span<const host::Vec2> points);

float Cross2D(host::Vec2 a, host::Vec2 b);
/// Both ends belong to a segment. Parallel segments have no intersection.
std::optional<host::Vec2> SegmentIntersection(host::Vec2 p0, host::Vec2 p1, host::Vec2 r0, host::Vec2 r1);
/// The whole line through `p`.
std::optional<host::Vec2> LineSegmentIntersection(host::Vec2 p, host::Vec2 direction, host::Vec2 r0, host::Vec2 r1);
/// A corner counts for both its edges.
std::vector<host::Vec2> PolygonIntersections(std::span<const host::Vec2> polygon, host::Vec2 p, host::Vec2 direction);
/// The one nearest to `p0`.
std::optional<host::Vec2> ClosestPolygonIntersection(std::span<const host::Vec2> polygon, host::Vec2 p0, host::Vec2 p1);

/// Counter-clockwise from the leftmost point, without those that lie on an edge. Fewer than two points have none.
std::vector<host::Vec2> ComputeConvexHull(std::vector<host::Vec2> points);

using Polyline = std::vector<host::Vec2>;

/// The corner where the nearest edge of a closed line begins.
int GetClosestIndexOnPolyline(host::Vec2 point, std::span<const host::Vec2> polyline);
struct PolylinePlace {
    int line;
    int index;
};
/// The same for several open lines.
PolylinePlace GetClosestIndexOnPolylines(host::Vec2 point, std::span<const Polyline> polylines);
host::Vec2 FindClosesPointToPolyLine(host::Vec2 point, std::span<const host::Vec2> polyline, bool isClosed);
host::Vec2 FindClosesPointToPolyLines(host::Vec2 point, std::span<const Polyline> polylines);

/// How far a corner of a closed line moves for a bevel of this size. Zero on a straight line.
host::Vec2 GetCornerDisplacement(int index, std::span<const host::Vec2> polygon, float bevelSize);
