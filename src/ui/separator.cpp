#include "ui/separator.h"

#include "app/time_text.h"

HOST_BEHAVIOUR(LabeledSeparator);

void LabeledSeparator::AddEntityTimer(GameEntity& timer, std::string prefix)
{
    timerPrefix_ = std::move(prefix);
    subscriptions_.Add<IRemainingSecondsListener>(timer, *this);
}

void LabeledSeparator::OnRemainingSeconds(GameEntity&, int64_t seconds)
{
    label_->SetText(timerPrefix_ + Format(host::TimeSpan::Seconds(double(seconds)), 2));
}
