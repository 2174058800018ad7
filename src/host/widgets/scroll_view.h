// Scroll view: a window onto something larger, moved by the finger or the wheel.
#pragma once

#include "host/scene/behaviour.h"
#include "host/scene/tween.h"

namespace host {

/// Shows only what lies inside its rectangle.
class Clip final : public Behaviour {
public:
    Clip() : Behaviour(Kind::Clip) {}
};

/// Cuts everything to its rectangle and moves its child "Content". The content keeps its momentum, can be pulled a
/// little beyond its ends and comes back. Content that fits stays at the upper left corner.
class ScrollView final : public Behaviour, public IDrag, public IWheel, public IFrame {
public:
    ScrollView() : Behaviour(Kind::Clip) {}
    void Describe(Fields& fields) override;

    bool horizontal = false;
    bool vertical = true;

    Object& content() const { return *content_; }
    /// From (0, 0), the left and lower end, to (1, 1), the right and upper one. Content that fits stands at (0, 1).
    Vec2 normalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    /// Moves by itself, until a finger or the wheel takes over.
    void Roll(Vec2 from, Vec2 to, float seconds);
    bool isDragged() const { return dragging_; }
    /// Ends what the finger and the wheel have begun.
    void Stop();

    bool OnTouch() override;
    bool WantsDrag(Vec2 direction) const override;
    void OnDragBegin(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;
    void OnDragEnd(const Pointer& pointer) override;
    void OnWheel(Vec2 steps) override;
    void OnFrame(float seconds) override;
    void OnDisable() override { Stop(); }

private:
    Vec2 range() const;
    Vec2 scrolled() const;
    void ScrollTo(Vec2 scrolled);

    Child<Object> content_{*this, "Content"};
    bool dragging_ = false;
    bool isReleased_ = false; // since the last frame
    Vec2 grip_;               // the finger, less what was scrolled when the drag began
    Vec2 velocity_;           // units in a second
    Vec2 last_;               // scrolled in the last frame
    Vec2 wheel_;              // what the wheel still has to move
    Tween rolling_;
};

} // namespace host
