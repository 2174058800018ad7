// Confetti: coloured chevrons that rain over a victory.
#pragma once

#include "host/draw/sprite.h"
#include "host/widgets/graphic.h"

#include <vector>

class Confetti final : public host::Graphic, public host::IFrame {
public:
    Confetti() { catchesTouches = false; }
    /// Thrown from both sides; they flutter down until the last one has left the rectangle.
    void Burst();
    void OnFrame(float seconds) override;
    void Draw(host::Painter& painter) override;
    void Describe(host::Fields& fields) override;

private:
    struct Piece {
        host::Vec2 place;
        host::Vec2 velocity;
        float degrees;
        float turn; ///< degrees a second
        float size;
        host::Color color;
    };
    std::vector<Piece> pieces_;
    std::vector<host::Color> colors_;
    int count_ = 70;
    float force_ = 1; // less for a small rectangle
};
