/*
 * Keeps a label in step with the time left on an event's timer. Follow binds the label to the
 * timer and shows a first value; from then on each change of the remaining seconds leads to Show,
 * which builds the text and its colour anew. The label is kept as a pointer and must outlive the
 * subscription.
 */
#include "events/views/countdown.h"

#include "app/strings.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "backend/date_timers.h"
#include "calendar/events.h"
#include "ui/default_colors.h"

namespace {

/// "Ends in 2d 9h", "Season 3 ends in 2d 9h"
std::string GetEventTimeText(const GameEntity& event, const std::string& time)
{
    const bool runs = !event.isUpcomingEvent();
    if (!EventNames::IsSlayerEvent(event.eventName()))
        return Translate("Events", runs ? "EventEndsIn" : "EventStartsIn", time);
    // The count holds the finished seasons, so a count of 2 reads as season 3.
    if (event.hasCount()) return Translate("Events", "SeasonXEndsIn", event.count() + 1, time);
    return Translate("Events", runs ? "SeasonEndsIn" : "SeasonStartsIn", time);
}

host::Color GetTimeColor(CountdownText text, bool isActive)
{
    return text == CountdownText::TimeOnly && !isActive ? DefaultColors::LightGrey : DefaultColors::Green;
}

/// "2d 9h"
std::string GetEventTimeString(int64_t seconds, host::Color color)
{
    // At least one second is shown, so a timer that has run out never reads as zero or less.
    return Colorize(Format(host::TimeSpan::Seconds(double(std::max<int64_t>(seconds, 1))), 2), color);
}

} // namespace

void EventCountdown::Follow(const GameEntity* event, host::Text& label, CountdownText text)
{
    // Follow may be called again for another event. The old subscription ends first, or the former
    // timer would go on writing to the label. Without a timer the label keeps its text.
    subscriptions_.End();
    label_ = &label;
    text_ = text;
    GameEntity* timer = event ? GetEventTimer(*event) : nullptr;
    if (!timer) return;
    subscriptions_.Listen<IRemainingSecondsListener>(*timer,
                                                     [this, timer] { Show(*timer, timer->remainingSeconds()); });
    // Only a fallback for a timer that has no remaining seconds yet: they are worked out from its
    // end date, or taken as 0 without one.
    const int64_t left = timer->hasEndDate() ? int64_t(TimeLeft(*timer).totalSeconds()) : 0;
    Show(*timer, timer->remainingSecondsOr(left));
}

void EventCountdown::Show(const GameEntity& timer, int64_t seconds)
{
    const GameEntity* event = timer.eventRef().get();
    if (!event) return;
    const std::string time =
        GetEventTimeString(seconds, customColor.value_or(GetTimeColor(text_, !event->isUpcomingEvent())));
    label_->SetText(text_ == CountdownText::TimeOnly ? time : GetEventTimeText(*event, time));
}
