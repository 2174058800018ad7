// Painter: draws pictures, plain colours and triangles. Batches is the one that brings them to the screen.
#pragma once

#include "host/draw/sprite.h"
#include "host/math.h"

#include <cstdint>
#include <span>

namespace host {

class GraphicsMemory;

struct Vertex {
    Vec2 position;
    Vec2 uv; ///< 0 to 1 over the texture
    Color color;
};

enum class Blend : uint8_t { Normal, Add };

/// Drawing happens in local points (y upwards): `transform` takes them to pixels of the screen (y downwards). Alpha
/// given here multiplies that of the vertices.
class Painter {
public:
    virtual ~Painter() = default;

    Affine transform;
    float alpha = 1;
    Blend blend = Blend::Normal;

    /// The whole picture in a rectangle; the corners of a sliced one keep their size.
    void Draw(const Sprite& sprite, const Rect& rect, Color color = kWhite);
    /// The picture stretched over `rect`, or the plain colour, but only what lies inside an outline. Straight lines
    /// from its first corner to all others must lie inside it.
    void DrawInside(const Sprite& sprite, const Rect& rect, std::span<const Vec2> outline, Color color = kWhite);
    /// The picture repeated in its own size, from the upper left corner.
    void DrawTiled(const Sprite& sprite, const Rect& rect, Color color = kWhite);
    void Fill(const Rect& rect, Color color) { Fill(rect, color, color); }
    void Fill(const Rect& rect, Color upper, Color lower); ///< from one colour at the upper edge to another
    /// A part of a texture in the rectangle between its upper left and its lower right corner.
    void DrawQuad(const GraphicsMemory* texture, Vec2 from, Vec2 to, const Rect& uv, Color upper, Color lower);

    /// Without a texture: plain colours.
    virtual void Triangles(const GraphicsMemory* texture, std::span<const Vertex> vertices,
                           std::span<const uint16_t> indices) = 0;

    /// Nothing outside the upright rectangle around `rect` is drawn until the matching PopClip. Costs no batch.
    virtual void PushClip(const Rect& rect) = 0;
    virtual void PopClip() = 0;
    virtual Rect clip() const = 0; ///< in pixels of the screen: x, y are its upper left corner
};

} // namespace host
