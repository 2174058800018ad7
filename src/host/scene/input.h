// Input: one finger on the interface, and the keyboard.
#pragma once

#include "host/scene/behaviour.h"
#include "host/scene/taps.h"
#include "host/service.h"

namespace host {

/// Finds what the finger touches and tells it. A touch goes to the topmost picture under it, from there up to the first
/// object that reacts. Buttons smaller than a fingertip also answer around their picture, where nothing else does.
class Input : public Service<Input> {
public:
    // In pixels, from the upper left corner of the screen
    void PointerDown(Vec2 pixel, bool primary = true);
    void PointerMove(Vec2 pixel);
    void PointerUp(Vec2 pixel);
    void PointerLost(); ///< its end can't be seen: it clicks nothing, and a drag ends
    void Wheel(Vec2 pixel, Vec2 steps);

    void KeyDown(const Key& key);
    void Text(std::string_view text);
    bool isTyping() const; ///< whether the selected object takes text

    Object* selected() const { return selected_.get(); }
    /// The object is told when something else is touched or selected.
    void Select(Object* object);

    /// What would react to a finger here, or nullptr.
    Object* ButtonAt(Vec2 pixel) const;
    /// Whether a finger can reach it: false when it is completely covered.
    bool IsInReach(const Object& object) const;
    /// The same, but also true while its group ignores touches.
    bool IsInSight(const Object& object) const;

    /// When the last series of taps began, with one thumb or two; a single tap is one, too. In the clock's unscaled
    /// time.
    double tappingSince() const { return taps_.seriesStart(); }
    /// Whether the last tap hit the same button as the one before, soon enough for a double click.
    bool isDoubleClick() const { return isDoubleClick_; }

private:
    bool IsOnPressed(Vec2 pixel) const;
    void EndPress();

    ObjectRef touched_; // the picture under the finger when it was put down
    ObjectRef pressed_; // what reacts
    ObjectRef dragged_;
    ObjectRef selected_;
    Pointer pointer_;
    Vec2 start_;
    Taps taps_;
    bool isDoubleClick_ = false;
    bool down_ = false;
    bool inside_ = false; // the finger is still on what it pressed
};

inline Input& input() { return Input::current(); }

} // namespace host
