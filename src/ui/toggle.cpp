/*
 * Shows a toggle's state by its knob's place and its track's color.
 */
#include "ui/toggle.h"

#include "host/data/record.h"

HOST_BEHAVIOUR(ColoredToggle);

void ColoredToggle::SetState(bool active, bool animated)
{
    const host::Vec2 target = rest_ + host::Vec2{active ? travel_ : 0, 0};
    // The first color stands for on, the second for off.
    const host::Color color = colors_.at(active ? 0 : 1);
    // Also before an immediate change, or a running slide would move the knob away again.
    move_.Kill();
    if (animated) {
        move_ = host::Sequence(object())
                    .Append(host::SlideTo(*knob_, target, 0.1f))
                    .Join(host::ColorTo(*track_, color, 0.1f));
        return;
    }
    knob_->SetAnchoredPosition(target);
    track_->color = color;
}

void ColoredToggle::Describe(host::Fields& fields) { fields("Travel", travel_)("Colors", colors_); }
