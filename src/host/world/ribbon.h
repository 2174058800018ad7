// Ribbons: threads, beams and the tails of flying things.
#pragma once

#include "host/widgets/graphic.h"

#include <vector>

namespace host {

/// Widths are in world units. Width and colour change evenly from the start to the end.
struct Stroke {
    float startWidth = 0.1f;
    float endWidth = 0.1f;
    Color startColor = kWhite;
    Color endColor = kWhite;

    void Describe(Fields& fields);
};

/// Through points of the world, wherever its object is.
class Ribbon final : public Graphic {
public:
    Ribbon() { catchesTouches = false; }
    void Describe(Fields& fields) override;
    void Draw(Painter& painter) override;

    std::vector<Vec2> points;
    Stroke stroke;
};

/// Where its object was in the last moments.
class Trail final : public Graphic, public IClipStep {
public:
    Trail() { catchesTouches = false; }
    void Describe(Fields& fields) override;
    void Draw(Painter& painter) override;
    void OnClipStep(float seconds) override;

    float seconds = 0.3f; ///< until it has faded
    bool emits = true;
    Stroke stroke{0.2f, 0, kWhite, kWhite.WithAlpha(0)};

private:
    struct Place {
        Vec2 position;
        float age;
    };
    std::vector<Place> places_; // the latest one last
};

} // namespace host
