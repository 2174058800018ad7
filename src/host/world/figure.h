// Figure: pictures that stand in the world in their own size: projectiles, signs, everything that isn't a puppet.
#pragma once

#include "host/draw/atlas.h"
#include "host/widgets/graphic.h"

#include <optional>

namespace host {

class Figure final : public Graphic {
public:
    Figure() { catchesTouches = false; }
    void Describe(Fields& fields) override;
    void Draw(Painter& painter) override;

    Sprite sprite;
    bool facesLeft = false;
    float glow = 0;              ///< adds its own colours once more as light, from 0 to 1
    std::optional<float> ground; ///< the height in the world below which nothing of it is seen
};

} // namespace host
