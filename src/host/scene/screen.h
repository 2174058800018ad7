// Screen: how the world and the interface come onto the screen. Pixels count from its upper left corner, y downwards.
#pragma once

#include "host/scene/behaviour.h"

namespace host {

class Painter;

/// Sees the world: everything in the scene that lies below no canvas. The first one that runs fills the screen. Scaling
/// its object down zooms in.
class Camera final : public Behaviour {
public:
    Camera() : Behaviour(Kind::Camera) {}
    void Describe(Fields& fields) override;

    float halfHeight = 10; ///< world units from the middle of the picture to its upper edge

    float aspect() const; ///< the screen's width divided by its height
    /// From the world to the pixels of a picture of this size.
    Affine ToPicture(Vec2 size) const;
    Vec2 ToScreen(Vec2 worldPoint) const;
    Vec2 ToWorld(Vec2 pixel) const;
};

/// Fits the interface below it to the screen. Its units are those of the reference resolution, from the lower left
/// corner. Its whole width always shows; a slimmer screen has more room above and below, a wider one at the sides.
class Canvas final : public Behaviour {
public:
    Canvas() : Behaviour(Kind::Canvas) {}
    void Describe(Fields& fields) override;

    void SetReferenceResolution(Vec2 resolution);
    /// On screens wider than the reference, 0: the width sets the scale, 1: the height. Keeps values beyond that, too.
    float match() const { return match_; }
    void SetMatch(float match);

    float scale() const; ///< pixels for a unit
    Vec2 ToScreen(Vec2 point) const;
    Vec2 ToCanvas(Vec2 pixel) const;

    void OnWake() override { Fit(); }
    /// Fits the interface to the present size of the screen.
    void Fit();

private:
    Vec2 reference_{1080, 1920};
    float match_ = 0.5f;
};

/// The canvas that shows the object; nullptr in the world.
const Canvas* CanvasOf(const Object& object);

/// An object with everything below it, for a picture of its own. `toPicture` goes from the scene to its pixels.
void DrawTree(const Object& object, Painter& painter, const Affine& toPicture);

} // namespace host
