/*
 * Writes a prefix and an entity's remaining time on the label whenever its listener is called,
 * until the separator is disabled.
 */
#include "ui/separator.h"

#include "app/time_text.h"

HOST_BEHAVIOUR(LabeledSeparator);

void LabeledSeparator::AddEntityTimer(GameEntity& timer, std::string prefix)
{
    subscriptions_.Listen<IRemainingSecondsListener>(timer, [this, &timer, prefix = std::move(prefix)] {
        label_->SetText(prefix + Format(host::TimeSpan::Seconds(double(timer.remainingSeconds())), 2));
    });
}
