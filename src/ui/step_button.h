// Step button: an arrow to the previous or the next thing. At the end it is invisible, but keeps its place.
#pragma once

#include "host/widgets/graphic.h"
#include "ui/button.h"

class StepButton {
public:
    StepButton(host::Behaviour& owner, std::string_view path) : button_(owner, path), look_(owner, path) {}
    PrismButton* operator->() const { return button_.get(); }
    void SetUsable(bool usable)
    {
        look_->alpha = usable ? 1 : 0;
        button_->SetInteractable(usable);
    }

private:
    host::Child<PrismButton> button_;
    host::Child<host::CanvasGroup> look_;
};
