// Gradient: one colour at the upper edge that turns into another at the lower one.
//
//     "Gradient": {"Color": "#0D103300", "Bottom": "#0D1033D9"}
#pragma once

#include "host/widgets/graphic.h"

namespace host {

class Gradient final : public Graphic {
public:
    Gradient() { catchesTouches = false; }
    void Draw(Painter& painter) override;
    void Describe(Fields& fields) override;

    Color bottom;
};

} // namespace host
