/*
 * Draws a line of knots in the world as one untextured mesh with soft edges. Ribbon measures t by
 * the distance along its points, while Trail collects its object's positions in OnClipStep and
 * measures t by their age. Both pass their knots to DrawRibbon, which does the rest.
 */
#include "host/world/ribbon.h"

#include "host/data/record.h"
#include "host/draw/painter.h"

namespace host {
namespace {

struct Knot {
    Vec2 place; // in the world
    float t;    // from the start of the stroke, 0, to its end, 1
};

/// Its edges fade within a pixel, so that it looks smooth at any angle.
void DrawRibbon(Painter& painter, const Object& object, std::span<const Knot> knots, const Stroke& stroke, Color tint)
{
    if (knots.size() < 2) return;
    const Affine local = painter.transform;
    // Cancels the object's own transform, since the knots are already in world coordinates. The
    // old transform is put back at the end.
    painter.transform = local * object.toWorld().inverse();
    const float pixel = 1 / GetLength({painter.transform.a, painter.transform.b});

    std::vector<Vertex> vertices;
    std::vector<uint16_t> indices;
    for (size_t i = 0; i < knots.size(); ++i) {
        const auto [place, t] = knots[i];
        // An end knot stands in for its missing neighbour, so it follows its only segment; the
        // others take the direction between both neighbours.
        const Vec2 before = knots[i > 0 ? i - 1 : 0].place, after = knots[std::min(i + 1, knots.size() - 1)].place;
        const Vec2 along = Normalized(after - before), across{-along.y, along.x};
        const float half = Lerp(stroke.startWidth, stroke.endWidth, t) / 2;
        const float inner = std::max(half - pixel / 2, 0.f), outer = half + pixel / 2;
        // What is thinner than a pixel is paler than its colour.
        const Color color = Lerp(stroke.startColor, stroke.endColor, t) * tint;
        // A ribbon half a pixel wide has half = pixel / 4, so its core gets half its alpha.
        const Color core = color.WithAlpha(color.a * std::min(1.f, 2 * half / pixel)), edge = color.WithAlpha(0);
        const auto first = uint16_t(vertices.size());
        vertices.push_back({place + across * outer, {}, edge});
        vertices.push_back({place + across * inner, {}, core});
        vertices.push_back({place - across * inner, {}, core});
        vertices.push_back({place - across * outer, {}, edge});
        // Four vertices per knot, so first - 4 is the same edge at the knot before: at i = 1,
        // strip 0 joins 0, 1, 4 and 1, 5, 4.
        for (int strip = 0; strip < 3 && i > 0; ++strip)
            for (const int corner : {-4, -3, 0, -3, 1, 0}) indices.push_back(uint16_t(first + strip + corner));
    }
    painter.Triangles(nullptr, vertices, indices);
    painter.transform = local;
}

} // namespace

HOST_BEHAVIOUR(Ribbon);
HOST_BEHAVIOUR(Trail);

void Stroke::Describe(Fields& fields)
{
    fields("StartWidth", startWidth)("EndWidth", endWidth)("StartColor", startColor)("EndColor", endColor);
}

void Ribbon::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Points", points)("Stroke", stroke);
}

void Ribbon::Draw(Painter& painter)
{
    float length = 0;
    for (size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1], points[i]);
    std::vector<Knot> knots;
    float way = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        if (i > 0) way += Distance(points[i - 1], points[i]);
        // When all points coincide the length is 0, and t stays 0 instead of dividing by it.
        knots.push_back({points[i], length > 0 ? way / length : 0});
    }
    DrawRibbon(painter, object(), knots, stroke, color);
}

void Trail::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Seconds", seconds)("Emits", emits)("Stroke", stroke);
}

void Trail::OnClipStep(float passed)
{
    // Ageing comes before adding, so that the new place starts at age 0.
    for (Place& place : places_) place.age += passed;
    std::erase_if(places_, [this](const Place& place) { return place.age >= seconds; });
    if (emits) places_.push_back({object().worldPosition(), 0});
}

void Trail::Draw(Painter& painter)
{
    std::vector<Knot> knots;
    if (emits) knots.push_back({object().worldPosition(), 0});
    // From the latest to the oldest, so that t rises: with 0.3 seconds, an age of 0.15 gives 0.5.
    for (size_t i = places_.size(); i-- > 0;) knots.push_back({places_[i].position, places_[i].age / seconds});
    DrawRibbon(painter, object(), knots, stroke, color);
}

} // namespace host
