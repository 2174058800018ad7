// Landscape: a window onto the map of an age, behind puppets in the interface.
//
//     "Landscape": {"Map": "world/maps/powder", "Middle": [1200, 800], "Scale": 0.6, "Corner": 30}
#pragma once

#include "host/draw/sprite.h"
#include "host/widgets/graphic.h"

#include <array>

class Landscape final : public host::Graphic {
public:
    Landscape() { catchesTouches = false; }
    void SetMap(const std::string& map);
    void Draw(host::Painter& painter) override;
    void Describe(host::Fields& fields) override;

private:
    std::string map_;
    std::array<host::Sprite, 4> layers_; // from far to near
    host::Vec2 middle_{1200, 900};       // what lies in the middle of the window, from the map's upper left corner
    float scale_ = 1;
    float corner_ = 0;
};
