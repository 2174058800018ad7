// Separator: a line across a list, with a word in its middle.
#pragma once

#include "ecs/contexts.h"
#include "ecs/subscriptions.h"
#include "host/scene/behaviour.h"
#include "host/widgets/text.h"

class LabeledSeparator final : public host::Behaviour {
public:
    void SetText(std::string_view text) { label_->SetText(text); }
    /// Shows the prefix and the time that this entity has left.
    void AddEntityTimer(GameEntity& timer, std::string prefix);

private:
    void OnDisable() override { subscriptions_.End(); }

    host::Child<host::Text> label_{*this, "Label"};
    Subscriptions subscriptions_;
};
