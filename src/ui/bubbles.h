// Bubbles that belong to a place in a screen, and come and go with a bounce.
#pragma once

#include "host/widgets/text.h"
#include "ui/button.h"
#include "ui/motion.h"

/// A hint that is inactive in its template until it is shown. A touch anywhere else hides it.
class HintBubbleUIView final : public host::Behaviour, public host::IDeselect {
public:
    void Toggle();
    void ShowHint();
    void HideHint();
    host::Text& text() const { return *object().find<host::Text>(); }

private:
    void OnDeselect() override { HideHint(); }

    host::Child<host::CanvasGroup> group_{*this, "."};
    Motion bounce_;
    bool ignoresTouches_ = false; // the touch that shows or hides it must not undo that
};

/// Shows its child "Bubble" while something has scrolled out of its list's window.
class RectTransformBubble final : public host::Behaviour, public host::IFrame {
public:
    void Track(const host::Object& tracked, const host::Object& container);
    PrismButton& button() const { return *bubble_->find<PrismButton>(); }
    void Describe(host::Fields& fields) override;

private:
    void OnStart() override { bubble_->SetScale(0); }
    void OnFrame(float) override;

    host::Child<host::Object> bubble_{*this, "Bubble"};
    host::ObjectRef tracked_, container_;
    bool onlyAbove_ = false, onlyBelow_ = false, onlyLeft_ = false, onlyRight_ = false;
    bool isVisible_ = true; // whether the tracked object is in sight, not the bubble
    Motion bounce_;
};
