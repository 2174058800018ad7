// Toggle: the face of a switch.
#pragma once

#include "host/scene/tween.h"
#include "host/widgets/graphic.h"

#include <vector>

/// A knob that slides on a coloured track.
class ColoredToggle final : public host::Behaviour {
public:
    void SetState(bool active, bool animated);

private:
    void OnWake() override { rest_ = knob_->anchoredPosition(); }
    void Describe(host::Fields& fields) override;

    host::Child<host::Object> knob_{*this, "Knob"};
    host::Child<host::Graphic> track_{*this, "Track"};
    float travel_ = 0;
    std::vector<host::Color> colors_; // on, off
    host::Vec2 rest_;
    host::Tween move_;
};
