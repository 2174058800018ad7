// Taps: which of them follow from the one before. Who taps without a pause hasn't looked at the screen in between, and
// can't mean what has appeared there since.
#pragma once

#include "host/math.h"
#include "host/scene/object_ref.h"

#include <optional>
#include <string>

namespace host {

class Taps {
public:
    /// The next one begins, at this pixel.
    void Add(Vec2 pixel);
    /// It presses this button.
    void Press(const Object& button);
    /// It has only stopped a movement: the next one is the first.
    void Restart();

    Vec2 place() const { return place_; } ///< the pixel of the last one
    /// When the last series of taps began, with one thumb or two; a single tap is one, too.
    double seriesStart() const { return seriesStart_; }
    /// Whether the last one came so soon after a press at its place that it may be the second half of a double click.
    bool isQuick() const { return isQuick_; }
    /// Whether a quick tap is meant for this button: it was pressed before, or is the next row of the same list, or the
    /// next button that fills the screen.
    bool IsMeantFor(const Object* button) const;

private:
    struct Pressed {
        std::string path;
        ObjectRef parent;
        double time;
    };

    // Times are the clock's unscaled ones.
    Vec2 place_;
    double time_ = 0;
    double stayingSince_ = 0; // when the taps at the present place began
    double seriesStart_ = 0;
    std::optional<Pressed> pressed_; // the last button that was pressed at the present place
    bool isQuick_ = false;
};

} // namespace host
