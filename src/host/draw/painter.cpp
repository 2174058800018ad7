/*
 * Turns sprites, outlines and plain colours into textured triangles for whatever implements
 * Painter::Triangles. A sprite is first resolved to a region of a texture, chosen for the pixels
 * it will cover, and then drawn whole, as a nine-slice, tiled or cut to an outline. Sprite
 * drawings are measured downwards from their upper left corner while local points go upwards, so
 * vertical places are subtracted from the top of the rectangle.
 */
#include "host/draw/painter.h"

#include "host/draw/atlas.h"
#include "host/draw/batches.h"

#include <array>

namespace host {

namespace {

// The determinant tells how much an area grows, and its root how much a length does, whatever the
// rotation or mirroring. Scales of 2 and 8 along the axes give 4.
float PixelsPerUnit(const Affine& transform)
{
    return std::sqrt(std::abs(transform.a * transform.d - transform.b * transform.c));
}

/// Converts places in a drawing, measured downwards from its upper left corner, to places in a rectangle and in the
/// texture.
class Stretch {
public:
    // The larger of the two scales picks the region, so a picture stretched in one direction only
    // is still sharp enough in it.
    Stretch(const SpriteInfo& sprite, const Rect& rect, const Affine& transform)
        : rect_(rect),
          scale_{rect.w / sprite.size.x, rect.h / sprite.size.y},
          region_(RegionOf(sprite, PixelsPerUnit(transform) * std::max(scale_.x, scale_.y)))
    {}
    const Region& region() const { return region_; }
    Vec2 GetPlace(Vec2 drawn) const { return {rect_.x + drawn.x * scale_.x, rect_.top() - drawn.y * scale_.y}; }
    Vec2 Drawn(Vec2 place) const { return {(place.x - rect_.x) / scale_.x, (rect_.top() - place.y) / scale_.y}; }
    Vec2 Uv(Vec2 drawn) const { return UvAt(region_, drawn); }

    // The region holds only `part` of the drawing. With a part that begins at 10 and is 20 wide,
    // the place 15 lies a quarter of the way into `uv`. Places outside the part give coordinates
    // outside the region, so callers stay within it.
    static Vec2 UvAt(const Region& region, Vec2 drawn)
    {
        const Rect &part = region.part, &uv = region.uv;
        return {uv.x + (drawn.x - part.x) / part.w * uv.w, uv.y + (drawn.y - part.y) / part.h * uv.h};
    }

private:
    Rect rect_;
    // Must stay declared before region_, whose initializer reads it.
    Vec2 scale_;
    Region region_;
};

void DrawWhole(Painter& painter, const SpriteInfo& sprite, const Rect& rect, Color color)
{
    // Only the region's part becomes a quad, so the empty edges of a drawing cost no pixels.
    const Stretch stretch(sprite, rect, painter.transform);
    const auto& [texture, part, uv] = stretch.region();
    painter.DrawQuad(texture, stretch.GetPlace({part.x, part.y}), stretch.GetPlace({part.right(), part.top()}), uv,
                     color, color);
}

/// For each corner of an outline, the vector to the same corner of an outline that lies `distance` further out.
std::vector<Vec2> EdgeOf(std::span<const Vec2> outline, float distance)
{
    const size_t count = outline.size();
    // Twice the signed area: its sign tells which way round the outline runs, and thus which side
    // of an edge is outside.
    float area = 0;
    for (size_t i = 0; i < count; ++i) {
        const Vec2 a = outline[i], b = outline[(i + 1) % count];
        area += a.x * b.y - b.x * a.y;
    }
    const auto outwards = [&](size_t i) {
        const Vec2 along = Normalized(outline[(i + 1) % count] - outline[i % count]);
        return area > 0 ? Vec2{along.y, -along.x} : Vec2{-along.y, along.x};
    };
    std::vector<Vec2> edge(count);
    for (size_t i = 0; i < count; ++i) {
        // Adding count before subtracting keeps the unsigned index from wrapping below zero at the
        // first corner.
        const Vec2 before = outwards(i + count - 1), after = outwards(i);
        // The sum of both normals divided by 1 + their dot product moves each adjoining edge by
        // exactly `distance`. At a right angle the dot product is 0, so normals (1, 0) and (0, 1)
        // give (distance, distance). The lower bound of 0.5 keeps very sharp corners from shooting
        // far out.
        edge[i] = (before + after) * (distance / std::max(0.5f, 1 + Dot(before, after)));
    }
    return edge;
}

/// The four lines of a nine-slice along one axis: their places in the drawing, and in the rectangle from its start.
/// Lines in the empty edges of a drawing move to the end of its visible part.
struct Lines {
    std::array<float, 4> drawn;
    std::array<float, 4> placed;

    Lines(float partBegin, float partEnd, float drawing, float before, float after, float length)
        : drawn{partBegin, before, drawing - after, partEnd}
    {
        // A rectangle too small for both edges squeezes them.
        const float fit = std::min(1.f, length / std::max(1.f, before + after));
        // A drawing of 30 with edges of 10 in a length of 100 has fit 1 and stretches its middle
        // by (100 - 20) / 10 = 8, which places the lines at 0, 10, 90 and 100. In a length of 10,
        // fit is 0.5 and the middle vanishes: 0, 5, 5, 10. The tiny divisor only matters when the
        // edges leave no middle.
        const float stretched = (length - (before + after) * fit) / std::max(drawing - before - after, 1e-6f);
        for (size_t i = 0; i < drawn.size(); ++i) {
            const float at = drawn[i] = std::clamp(drawn[i], partBegin, partEnd);
            placed[i] = at <= before            ? at * fit
                        : at >= drawing - after ? length - (drawing - at) * fit
                                                : before * fit + (at - before) * stretched;
        }
    }
};

void DrawSliced(Painter& painter, const SpriteInfo& sprite, const Rect& rect, Color color)
{
    // The scale of the rectangle is left out, since the corners keep their size however far the
    // middle is stretched.
    const Region region = RegionOf(sprite, PixelsPerUnit(painter.transform));
    const Rect& part = region.part;
    const Insets& slice = sprite.slice;
    const Lines x(part.x, part.right(), sprite.size.x, slice.left, slice.right, rect.w);
    const Lines y(part.y, part.top(), sprite.size.y, slice.top, slice.bottom, rect.h);

    std::array<Vertex, 16> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        const size_t column = i % 4, row = i / 4;
        corners[i] = {{rect.x + x.placed[column], rect.top() - y.placed[row]},
                      Stretch::UvAt(region, {x.drawn[column], y.drawn[row]}),
                      color};
    }
    static const auto indices = [] {
        std::array<uint16_t, 54> list{};
        size_t at = 0;
        // These are the upper left corners of the nine cells in a grid of four by four. 3 and 7
        // are missing because no cell begins in the last column. Cell 0 becomes the triangles 0,
        // 1, 5 and 0, 5, 4.
        for (const int i : {0, 1, 2, 4, 5, 6, 8, 9, 10})
            for (const int step : {0, 1, 5, 0, 5, 4}) list[at++] = uint16_t(i + step);
        return list;
    }();
    painter.Triangles(region.texture, corners, indices);
}

} // namespace

void Painter::Draw(const Sprite& sprite, const Rect& rect, Color color)
{
    if (!sprite) return;
    if (sprite.info()->slice == Insets{})
        DrawWhole(*this, *sprite.info(), rect, color);
    else
        DrawSliced(*this, *sprite.info(), rect, color);
}

void Painter::DrawInside(const Sprite& sprite, const Rect& rect, std::span<const Vec2> outline, Color color)
{
    if (outline.size() < 3) return;
    std::optional<Stretch> stretch;
    if (sprite) stretch.emplace(*sprite.info(), rect, transform);
    std::vector<Vertex> corners, shape;
    std::vector<uint16_t> indices;
    const auto add = [&](std::initializer_list<Vertex> triangle) {
        // Each triangle is cut by itself and may come back with more corners or none. Nothing is
        // shared between triangles, and since indices have 16 bits, one call must stay within
        // 65536 corners.
        shape.assign(triangle);
        if (stretch) {
            const Rect& part = stretch->region().part;
            // The drawing's lower edge, part.top(), is the low one in local points.
            const Vec2 low = stretch->GetPlace({part.x, part.top()}), high = stretch->GetPlace({part.right(), part.y});
            CutToRect(shape, {low.x, low.y, high.x - low.x, high.y - low.y});
            // Only after the cut are all corners known and inside the part, so the texture
            // coordinates are computed here.
            for (Vertex& corner : shape) corner.uv = stretch->Uv(stretch->Drawn(corner.position));
        }
        // A fan from the first corner: four corners give 0, 1, 2 and 0, 2, 3, and fewer than three
        // give nothing.
        for (size_t k = 2; k < shape.size(); ++k)
            for (const size_t corner : {size_t(0), k - 1, k}) indices.push_back(uint16_t(corners.size() + corner));
        corners.insert(corners.end(), shape.begin(), shape.end());
    };

    // The last pixel fades out, else slanting edges would show steps.
    const std::vector<Vec2> edge = EdgeOf(outline, 0.5f / std::max(PixelsPerUnit(transform), 1e-6f));
    const Color faded = color.WithAlpha(0);
    const size_t count = outline.size();
    for (size_t i = 0; i < count; ++i) {
        const size_t next = (i + 1) % count;
        const Vertex in{outline[i] - edge[i], {}, color}, out{outline[i] + edge[i], {}, faded};
        const Vertex nextIn{outline[next] - edge[next], {}, color}, nextOut{outline[next] + edge[next], {}, faded};
        // The first and last edges touch corner 0 and would give empty triangles; an outline of
        // five points needs three here.
        if (i > 0 && next > 0) add({{outline[0] - edge[0], {}, color}, in, nextIn});
        add({in, out, nextOut});
        add({in, nextOut, nextIn});
    }
    Triangles(stretch ? stretch->region().texture : nullptr, corners, indices);
}

void Painter::DrawTiled(const Sprite& sprite, const Rect& rect, Color color)
{
    if (!sprite) return;
    const Vec2 size = sprite.size();
    PushClip(rect);
    // Goes on while a row's upper edge is above the rectangle's lower one. A height of 50 with
    // pictures of 20 takes three rows, and the clip cuts off the last 10.
    for (float y = rect.top() - size.y; y > rect.y - size.y; y -= size.y)
        for (float x = rect.x; x < rect.right(); x += size.x)
            DrawWhole(*this, *sprite.info(), {x, y, size.x, size.y}, color);
    PopClip();
}

void Painter::Fill(const Rect& rect, Color upper, Color lower)
{
    DrawQuad(nullptr, {rect.x, rect.top()}, {rect.right(), rect.y}, {}, upper, lower);
}

void Painter::DrawQuad(const GraphicsMemory* texture, Vec2 from, Vec2 to, const Rect& uv, Color upper, Color lower)
{
    const Vertex corners[] = {{from, {uv.x, uv.y}, upper},
                              {{to.x, from.y}, {uv.right(), uv.y}, upper},
                              {to, {uv.right(), uv.top()}, lower},
                              {{from.x, to.y}, {uv.x, uv.top()}, lower}};
    constexpr uint16_t kTwoTriangles[] = {0, 1, 2, 0, 2, 3};
    Triangles(texture, corners, kTwoTriangles);
}

} // namespace host
