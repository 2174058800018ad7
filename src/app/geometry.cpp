/*
 * Free functions for points, lines, polygons and cubic curves, without shared state. Searches for
 * a nearest point collect candidates in one small record, and intersections compare cross products
 * and test whether the hit lies at a part from 0 to 1 of a segment. Several tests rely on
 * floating-point division by zero giving infinity or NaN, which fails the range check, so compiler
 * options that assume finite numbers would break them.
 */
#include "app/geometry.h"

#include "host/errors.h"

#include <cmath>
#include <limits>
#include <numbers>

using host::Vec2;

namespace {

// Larger than the distance of ordinary points, so the first candidate wins.
constexpr float kFar = std::numeric_limits<float>::max();

bool IsZero(float value) { return std::abs(value) < 1e-8f; }
float SquaredLength(Vec2 v) { return v.x * v.x + v.y * v.y; }

/// The nearest point so far, and where on its line it lies.
struct Nearest {
    Vec2 point;
    float distance = kFar;
    int index = -1;

    void Try(Vec2 to, Vec2 candidate, int candidateIndex)
    {
        // Distances stay squared, which saves the root and keeps their order. On a tie the earlier
        // candidate remains.
        if (const float d = SquaredLength(to - candidate); d < distance) *this = {candidate, d, candidateIndex};
    }
};

/// Looks at each edge and at its first corner. The last corner of an open line begins no edge.
Nearest NearestOn(Vec2 point, std::span<const Vec2> line, bool isClosed)
{
    Nearest nearest;
    const int corners = int(line.size());
    // Three corners have two edges when open and three when closed.
    for (int i = 0; i < (isClosed ? corners : corners - 1); ++i) {
        const Vec2 a = line[size_t(i)], edge = line[size_t(i + 1) % line.size()] - a;
        // Projects the point onto the edge: from (0, 0) to (4, 0), the point (1, 3) gives 4 / 16 =
        // 0.25, hence (1, 0).
        const float part = host::Dot(point - a, edge) / SquaredLength(edge);
        // Two equal corners give 0 / 0, which fails this test; the corner itself is still tried
        // below.
        if (part >= 0 && part <= 1) nearest.Try(point, a + edge * part, i);
        nearest.Try(point, a, i);
    }
    // Needs at least one corner. On a closed line this corner was already tried, and a tie changes
    // nothing.
    nearest.Try(point, line.back(), nearest.index);
    return nearest;
}

host::Vec2i ToIntegers(Vec2 v) { return {host::ToInteger<int32_t>(v.x), host::ToInteger<int32_t>(v.y)}; }

host::Rect Enclosing(Vec2 first, const auto& points)
{
    // Both corners start at the first point, so the box contains it whatever follows.
    Vec2 low = first, high = first;
    for (const auto& point : points) {
        low = {std::min(low.x, float(point.x)), std::min(low.y, float(point.y))};
        high = {std::max(high.x, float(point.x)), std::max(high.y, float(point.y))};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

host::Vec2i RoundToInt(Vec2 v) { return ToIntegers(Round(v)); }
// Rounding down before the conversion matters below zero: -0.5 becomes -1, not 0.
host::Vec2i Floor(Vec2 v) { return ToIntegers({std::floor(v.x), std::floor(v.y)}); }
host::Vec2i Ceil(Vec2 v) { return ToIntegers({std::ceil(v.x), std::ceil(v.y)}); }

host::Rect GetRect(std::span<const host::Vec2i> points)
{
    return points.empty() ? host::Rect{} : Enclosing({float(points[0].x), float(points[0].y)}, points);
}

// The box grows from the origin and therefore covers it too: (2, 3) and (4, 5) give one from (0,
// 0), 4 wide and 5 high.
host::Rect GetBounds(std::span<const Vec2> points) { return Enclosing({}, points); }

// Finds where a cubic Bezier curve with these four values is zero, by writing it as d t³ + a t² +
// b t + c. Roots outside 0 to 1 are returned as well, so the caller must filter them. The values
// -1, 0, 1, 2 leave only b = 3 and c = -1, which gives 1/3.
std::vector<float> GetCubicRoots(float p0, float p1, float p2, float p3)
{
    float a = 3 * p0 - 6 * p1 + 3 * p2, b = 3 * p1 - 3 * p0, c = p0;
    const float d = -p0 + 3 * p1 - 3 * p2 + p3;
    // Without a cubic term the division by d below is impossible, so the quadratic or linear
    // equation is solved instead.
    if (IsZero(d)) {
        if (IsZero(a)) return IsZero(b) ? std::vector<float>{} : std::vector<float>{-c / b};
        const float s = std::sqrt(b * b - 4 * a * c);
        return {(s - b) / (2 * a), (-b - s) / (2 * a)};
    }
    a /= d;
    b /= d;
    c /= d;
    // Substituting t = u - a / 3 removes the square and leaves u³ + p u + q = 0; each result below
    // subtracts a / 3 again.
    const float p = (3 * b - a * a) / 3, q = (2 * a * a * a - 9 * a * b + 27 * c) / 27;
    const float discriminant = p * p * p / 27 + q * q / 4;
    // Three real roots. Here p must be negative, so the root below is real and r isn't zero.
    if (discriminant < 0) {
        const float r = std::sqrt(-p * p * p / 27);
        // Rounding can push the quotient just past 1, where acos would give NaN.
        const float angle = std::acos(std::clamp(-q / (2 * r), -1.f, 1.f)), k = 2 * std::cbrt(r);
        const auto root = [&](float turn) { return k * std::cos((angle + turn) / 3) - a / 3; };
        constexpr float kTurn = 2 * std::numbers::pi_v<float>;
        return {root(0), root(kTurn), root(2 * kTurn)};
    }
    // Two roots coincide: p = -3 and q = 2 give u = -1, hence -2 and the double root 1, before the
    // shift.
    if (discriminant == 0) {
        const float u = -std::cbrt(q / 2);
        return {2 * u - a / 3, -u - a / 3};
    }
    const float s = std::sqrt(discriminant);
    // One real root. Unlike pow, cbrt accepts negative numbers.
    return {std::cbrt(s - q / 2) - std::cbrt(s + q / 2) - a / 3};
}

// Solves for a zero derivative on each axis separately. The values for x come before those for y,
// unsorted and possibly repeated, and the curve's ends are left out. The x values 0, 1, -1, 0 give
// 18, -18 and 3, hence about 0.79 and 0.21.
std::vector<float> FindExtrema(Vec2 p0, Vec2 p1, Vec2 p2, Vec2 p3)
{
    std::vector<float> extrema;
    for (const auto axis : {&Vec2::x, &Vec2::y}) {
        const float a = 3 * (p3.*axis - 3 * p2.*axis + 3 * p1.*axis - p0.*axis);
        const float b = 6 * (p2.*axis - 2 * p1.*axis + p0.*axis);
        const float c = 3 * (p1.*axis - p0.*axis);
        const float discriminant = b * b - 4 * a * c;
        if (discriminant < 0) continue;
        for (const float root : {std::sqrt(discriminant), -std::sqrt(discriminant)})
            if (const float t = (root - b) / (2 * a); t > 0 && t < 1) extrema.push_back(t);
    }
    return extrema;
}

// Approximates the integral of the tangent's length from five samples. The nodes lie between -1
// and 1, so they are moved to 0 to 1, and the sum is halved because that range is half as long.
float GetCubicBezierLength(std::span<const Vec2> points)
{
    // Nodes and weights of Gauss and Legendre.
    constexpr std::pair<float, float> kCoefficients[] = {{0, 0.5688889f},
                                                         {-0.5384693f, 0.47862867f},
                                                         {0.5384693f, 0.47862867f},
                                                         {-0.90617985f, 0.23692688f},
                                                         {0.90617985f, 0.23692688f}};
    if (points.size() != 4) throw host::ArgumentError("Number of spline points needs to be 4.");
    float sum = 0;
    for (const auto& [node, weight] : kCoefficients)
        sum += weight * GetLength(Bezier::GetTangent(points[0], points[1], points[2], points[3], (node + 1) / 2));
    return sum / 2;
}

// Positive when b points to the left of a, with y upwards: (1, 0) and (0, 1) give 1.
float Cross2D(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Returns the corners counterclockwise, with y upwards. The points must be sorted by x and then y,
// because each chain walks from one end to the other and drops corners that don't turn left.
std::vector<Vec2> ComputeConvexHull(std::vector<Vec2> points)
{
    std::ranges::sort(points, {}, [](Vec2 p) { return std::pair(p.x, p.y); });
    std::vector<Vec2> hull;
    for (int chain = 0; chain < 2 && !points.empty(); ++chain) { // below the points, and back above them
        // The second chain must not remove corners of the first.
        const size_t start = hull.size();
        for (const Vec2 p : points) {
            // Zero counts as no turn, so points in the middle of a straight side are dropped.
            while (hull.size() >= start + 2 && Cross2D(hull.back() - hull[hull.size() - 2], p - hull.back()) <= 0)
                hull.pop_back();
            hull.push_back(p);
        }
        hull.pop_back(); // the other chain begins there
        std::ranges::reverse(points);
    }
    return hull;
}

std::optional<Vec2> SegmentIntersection(Vec2 p0, Vec2 p1, Vec2 r0, Vec2 r1)
{
    const Vec2 d = p1 - p0, e = r1 - r0;
    // The parts along both segments: (0, 0) to (4, 0) and (1, -1) to (1, 1) give 0.25 and 0.5.
    // Parallel segments divide by zero and yield no hit, even when they overlap.
    const float s = Cross2D(r0 - p0, e) / Cross2D(d, e), u = Cross2D(r0 - p0, d) / Cross2D(d, e);
    if (s >= 0 && s <= 1 && u >= 0 && u <= 1) return p0 + d * s;
    return {};
}

std::optional<Vec2> LineSegmentIntersection(Vec2 p, Vec2 direction, Vec2 r0, Vec2 r1)
{
    // Only the part along the segment is tested, as the line has no ends; the length of the
    // direction doesn't matter.
    const float t = Cross2D(r0 - p, direction) / Cross2D(direction, r1 - r0);
    if (t >= 0 && t <= 1) return r0 + (r1 - r0) * t;
    return {};
}

std::vector<Vec2> PolygonIntersections(std::span<const Vec2> polygon, Vec2 p, Vec2 direction)
{
    std::vector<Vec2> found;
    // Hits come in the order of the edges, not along the line. A line through a corner can report
    // it twice, once for each edge that meets there.
    for (size_t i = 0; i < polygon.size(); ++i)
        if (const auto hit = LineSegmentIntersection(p, direction, polygon[i], polygon[(i + 1) % polygon.size()]))
            found.push_back(*hit);
    return found;
}

std::optional<Vec2> ClosestPolygonIntersection(std::span<const Vec2> polygon, Vec2 p0, Vec2 p1)
{
    Nearest nearest;
    for (size_t i = 0; i < polygon.size(); ++i)
        if (const auto hit = SegmentIntersection(p0, p1, polygon[i], polygon[(i + 1) % polygon.size()]))
            nearest.Try(p0, *hit, int(i));
    // The index only serves to tell a hit from none.
    if (nearest.index < 0) return {};
    return nearest.point;
}

int GetClosestIndexOnPolyline(Vec2 point, std::span<const Vec2> polyline)
{
    // Closed, so the edge from the last corner to the first can be the answer, under the last
    // index.
    return NearestOn(point, polyline, true).index;
}

PolylinePlace GetClosestIndexOnPolylines(Vec2 point, std::span<const Polyline> polylines)
{
    // An edge of -1 means that no edge was found, as with an empty list.
    PolylinePlace place{0, -1};
    float distance = kFar;
    for (size_t i = 0; i < polylines.size(); ++i) {
        const Nearest nearest = NearestOn(point, polylines[i], false);
        // Of equally near lines the first one stays.
        if (nearest.distance >= distance) continue;
        distance = nearest.distance;
        place = {int(i), nearest.index};
    }
    return place;
}

Vec2 FindClosesPointToPolyLine(Vec2 point, std::span<const Vec2> polyline, bool isClosed)
{
    return NearestOn(point, polyline, isClosed).point;
}

Vec2 FindClosesPointToPolyLines(Vec2 point, std::span<const Polyline> polylines)
{
    Nearest nearest;
    // The index isn't used here, so 0 is passed for each line.
    for (const Polyline& polyline : polylines) nearest.Try(point, NearestOn(point, polyline, false).point, 0);
    return nearest.point;
}

Vec2 GetCornerDisplacement(int index, std::span<const Vec2> polygon, float bevelSize)
{
    const auto unit = [](Vec2 v) { return GetLength(v) > 1e-5f ? v / GetLength(v) : Vec2{}; };
    const size_t n = polygon.size(), i = size_t(index);
    // Both directions point from a neighbour to the corner. Adding n before subtracting 1 keeps
    // the unsigned index from wrapping: with four corners, 0 leads to 3.
    const Vec2 a = unit(polygon[i] - polygon[(i + n - 1) % n]), b = unit(polygon[i] - polygon[(i + 1) % n]);
    const Vec2 middle = unit(a + b);
    // On a straight side the two directions cancel out, so there is no corner to move.
    if (middle == Vec2{}) return {};
    // The middle direction points away from both neighbours, which is outwards only at a convex
    // corner. The sign turns it at the others, so a counterclockwise polygon, with y upwards,
    // moves outwards everywhere for a positive size.
    const float side = Cross2D(a, b) < 0 ? 1.f : -1.f;
    return middle * (side * bevelSize / std::sin(host::Dot(a, middle)));
}
