/*
 * Checks the curve and polygon helpers against shapes whose answers can be worked out by hand. The
 * Bezier tests cover points, tangents, lengths, roots and extrema; the others run intersections,
 * nearest points, hulls, corner shifts and rounding, many of them on one shared square.
 */
#include "app/geometry.h"

#include <gtest/gtest.h>

using host::Vec2;

namespace {

TEST(Bezier, GetPointClampsItsParameter)
{
    EXPECT_EQ(Bezier::GetPoint(Vec2{1, 2}, Vec2{5, 9}, Vec2{3, 4}, -0.5f), (Vec2{1, 2}));
    EXPECT_EQ(Bezier::GetPoint(Vec2{1, 2}, Vec2{5, 9}, Vec2{6, 6}, Vec2{3, 4}, 1.5f), (Vec2{3, 4}));
    EXPECT_FLOAT_EQ(Bezier::GetPoint(0.f, 1.f, 0.f, 0.5f), 0.5f);
    // With three points the tangent goes on changing beyond 1, while with four points, in the next
    // line, the parameter is clamped.
    EXPECT_NE(Bezier::GetTangent(0.f, 1.f, 3.f, 1.5f), Bezier::GetTangent(0.f, 1.f, 3.f, 1.f));
    EXPECT_EQ(Bezier::GetTangent(0.f, 1.f, 3.f, 9.f, 1.5f), Bezier::GetTangent(0.f, 1.f, 3.f, 9.f, 1.f));
}

TEST(Bezier, LengthIsThatOfTheCurve)
{
    // The speed along this arch is 3(1 - 2t + 2t²), which integrates from 0 to 1 to exactly 2.
    const Vec2 arch[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    EXPECT_NEAR(GetCubicBezierLength(arch), 2, 0.001f);
    const Vec2 line[] = {{0, 0}, {1, 0}, {2, 0}, {3, 0}};
    EXPECT_NEAR(GetCubicBezierLength(line), 3, 1e-5f);
    EXPECT_ANY_THROW(GetCubicBezierLength(std::span(line).first(3)));
}

TEST(Bezier, RootsAreWhereItCrossesZero)
{
    struct Case {
        float p[4];
        size_t roots;
    };
    // The cases cover each degree the solver can meet: a constant, a line (-1 + 3t, root at 1/3),
    // a parabola whose cubic term cancels, and cubics with three real roots and with one.
    for (const Case& c :
         {Case{{5, 5, 5, 5}, 0}, {{-1, 0, 1, 2}, 1}, {{-1, 1, 1, -1}, 2}, {{-1, 3, -3, 1}, 3}, {{-1, 0, 0, 1}, 1}}) {
        const std::vector<float> roots = GetCubicRoots(c.p[0], c.p[1], c.p[2], c.p[3]);
        ASSERT_EQ(roots.size(), c.roots);
        for (const float t : roots) {
            const float u = 1 - t;
            const float value =
                u * u * u * c.p[0] + 3 * u * u * t * c.p[1] + 3 * u * t * t * c.p[2] + t * t * t * c.p[3];
            EXPECT_NEAR(value, 0, 1e-4f);
        }
    }
    const std::vector<float> tops = FindExtrema({0, 0}, {1, 2}, {2, 1}, {3, 0});
    ASSERT_EQ(tops.size(), 1u);
    EXPECT_NEAR(Bezier::GetTangent(0.f, 2.f, 1.f, 0.f, tops[0]), 0, 1e-4f);
}

const Polyline kSquare = {{0, 0}, {4, 0}, {4, 4}, {0, 4}};

TEST(Geometry, SegmentsAndPolygonsIntersect)
{
    EXPECT_EQ(SegmentIntersection({0, 0}, {2, 2}, {2, 2}, {4, 0}), std::optional(Vec2{2, 2}));
    EXPECT_FALSE(SegmentIntersection({0, 0}, {1, 0}, {0, 1}, {1, 1}));
    EXPECT_FALSE(SegmentIntersection({0, 0}, {1, 0}, {0.5f, 0}, {2, 0})) << "segments on one line have no single point";
    // The first pair is a point and a direction, not two points: the line is y = 1, which meets x
    // = -3 at (-3, 1).
    EXPECT_EQ(LineSegmentIntersection({0, 1}, {1, 0}, {-3, 0}, {-3, 2}), std::optional(Vec2{-3, 1}));
    EXPECT_EQ(PolygonIntersections(kSquare, {-1, 1}, {1, 0}).size(), 2u);
    EXPECT_EQ(PolygonIntersections(kSquare, {0, 0}, {1, 1}).size(), 4u) << "corners count twice";
    EXPECT_EQ(ClosestPolygonIntersection(kSquare, {9, 1}, {-9, 1}), std::optional(Vec2{4, 1}));
    EXPECT_FALSE(ClosestPolygonIntersection(kSquare, {1, 1}, {2, 2}));
}

TEST(Geometry, FindsTheNearestPlaceOnALine)
{
    EXPECT_EQ(FindClosesPointToPolyLine({-1, 2}, kSquare, true), (Vec2{0, 2}));
    // (0, 0) and (0, 4) are equally far from (-1, 2), so the first one found has to win.
    EXPECT_EQ(FindClosesPointToPolyLine({-1, 2}, kSquare, false), (Vec2{0, 0}))
        << "an open line doesn't return to its start";
    EXPECT_EQ(GetClosestIndexOnPolyline({0, 0}, kSquare), 0);
    // The index is that of the segment's starting corner, so 3 means the closing edge from (0, 4)
    // back to (0, 0).
    EXPECT_EQ(GetClosestIndexOnPolyline({-1, 2}, kSquare), 3);
    const std::vector<Polyline> lines = {{{0, 9}, {4, 9}}, kSquare};
    EXPECT_EQ(FindClosesPointToPolyLines({5, 2}, lines), (Vec2{4, 2}));
    const PolylinePlace place = GetClosestIndexOnPolylines({5, 2}, lines);
    EXPECT_EQ(place.line, 1);
    EXPECT_EQ(place.index, 1);
}

TEST(Geometry, TheHullKeepsOnlyOuterCorners)
{
    // A single point gives no hull and two come back sorted by x. Duplicates and points on an edge
    // are dropped, and the rest run from the lowest left corner towards positive x first.
    const std::pair<Polyline, Polyline> cases[] = {
        {{}, {}},
        {{{1, 1}}, {}},
        {{{2, 0}, {1, 5}}, {{1, 5}, {2, 0}}},
        {{{1, 1}, {0, 0}, {2, 2}}, {{0, 0}, {2, 2}}},
        {{{4, 4}, {2, 2}, {0, 4}, {2, 0}, {4, 0}, {0, 0}, {0, 0}}, {{0, 0}, {4, 0}, {4, 4}, {0, 4}}}};
    for (const auto& [points, hull] : cases) EXPECT_EQ(ComputeConvexHull(points), hull);
}

TEST(Geometry, CornersMoveDiagonallyStraightLinesNotAtAll)
{
    const Vec2 moved = GetCornerDisplacement(0, kSquare, 1);
    EXPECT_FLOAT_EQ(moved.x, moved.y);
    EXPECT_GT(std::abs(moved.x), 0.5f);
    EXPECT_EQ(GetCornerDisplacement(1, Polyline{{0, 0}, {1, 0}, {2, 0}}, 1), Vec2{});
}

TEST(Geometry, HalvesRoundToTheEvenNeighbour)
{
    EXPECT_EQ(Round({0.5f, 1.5f}), host::Vec2(0, 2));
    EXPECT_EQ(RoundToInt({3.5f, -2.5f}), host::Vec2i(4, -2));
    EXPECT_EQ(Floor({1.9f, -0.1f}), host::Vec2i(1, -1));
    EXPECT_EQ(Ceil({1.1f, -0.9f}), host::Vec2i(2, 0));
}

TEST(Geometry, OnlyGetBoundsIncludesTheOrigin)
{
    EXPECT_EQ(GetRect(std::vector<host::Vec2i>{{2, 3}}), host::Rect(2, 3, 0, 0));
    EXPECT_EQ(GetRect(std::vector<host::Vec2i>{{2, 3}, {5, -1}}), host::Rect(2, -1, 3, 4));
    // The bounds grow from (0, 0), so a single point at (2, 3) already spans 2 by 3, where GetRect
    // gives an empty rectangle at the point.
    EXPECT_EQ(GetBounds(std::vector<host::Vec2>{{2, 3}}), host::Rect(0, 0, 2, 3));
}

} // namespace
