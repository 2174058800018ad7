// Stat details: what the next level of an item changes.
#pragma once

#include "host/widgets/graphic.h"
#include "host/widgets/text.h"

/// One stat: what it is and what it will be.
class StatDetailsUiView final : public host::Behaviour {
public:
    /// `usePercentage`: "+8%", otherwise "x1.08". A next value that isn't higher doesn't show.
    void SetStat(double previous, double next, std::string_view effect, bool usePercentage, bool showCurrentOnly);
    void ShowLocked() { group_->alpha = 0.5f; }

private:
    host::Child<host::Text> stat_{*this, "StatLabel"};
    host::Child<host::Text> previous_{*this, "PrevStatLabel"};
    host::Child<host::Text> next_{*this, "NewStatLabel"};
    host::Child<host::Object> arrow_{*this, "Arrow"};
    host::Child<host::CanvasGroup> group_{*this, "."};
};
