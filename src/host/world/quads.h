// Quads: many small turned pictures at the price of one.
#pragma once

#include "host/draw/atlas.h"
#include "host/draw/painter.h"

namespace host {

class Object;

/// Passes pictures on together for as long as they lie in the same texture and blend alike. Only one may live at a
/// time: all keep their corners in the same memory.
class Quads {
public:
    /// Places are given in hundredths of the painter's units: the units of the drawings.
    explicit Quads(Painter& painter);
    ~Quads();
    Quads(const Quads&) = delete;

    /// `place` takes the points of the drawing, y upwards from its origin, to where they are drawn.
    void Add(const Sprite& sprite, const Affine& place, Color color, Blend blend = Blend::Normal);

private:
    void Flush();

    Painter& painter_;
    const Affine outer_; // the painter's own
    float pixelsPerUnit_;
    const GraphicsMemory* texture_ = nullptr;
    Blend blend_ = Blend::Normal;
};

/// Where a part of a picture lies from the picture's origin, y upwards.
Rect SeenPart(const SpriteInfo& sprite, const Rect& part);

/// The space above a height in the world, in the object's local points: to clip what sinks into the ground.
Rect AboveGround(const Object& object, float height);

} // namespace host
