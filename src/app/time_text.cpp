/*
 * Turns lengths of time into short texts with translated units, either as several whole parts or
 * as one part with a fraction. It also tells when the local day changes, by comparing dates from
 * DateTimeProvider. Nothing is stored between calls.
 */
#include "app/time_text.h"

#include "app/date_time_provider.h"
#include "app/translate.h"

#include <cmath>

using host::TimeSpan;

namespace {

std::string GetUnit(const char* abbreviation) { return Translate("General", abbreviation); }

} // namespace

std::string Format(TimeSpan span, int32_t digits)
{
    if (digits < 1) return "INVALID DIGIT COUNT";
    const std::pair<int, const char*> parts[] = {{span.days(), "DaysAbbr"},
                                                 {span.hours(), "HoursAbbr"},
                                                 {span.minutes(), "MinutesAbbr"},
                                                 {span.seconds(), "SecondsAbbr"}};
    std::string text;
    for (const auto& [count, abbreviation] : parts) {
        // A part that is zero is skipped and uses up no digit: 2 days, 0 hours and 5 minutes with
        // two digits show days and minutes.
        if (count < 1 || digits == 0) continue;
        if (!text.empty()) text += ' ';
        text += std::to_string(count) + GetUnit(abbreviation);
        --digits;
    }
    return text;
}

std::string FormatFractional(TimeSpan span)
{
    const std::pair<double, const char*> parts[] = {
        {span.totalDays(), "DaysAbbr"}, {span.totalHours(), "HoursAbbr"}, {span.totalMinutes(), "MinutesAbbr"}};
    // The largest unit that reaches 1 wins: 36 hours become 1.5 days. Less than a minute falls
    // through to seconds.
    for (const auto& [count, abbreviation] : parts)
        if (count >= 1) return FormatFraction(count) + GetUnit(abbreviation) + " ";
    return FormatFraction(span.totalSeconds()) + GetUnit("SecondsAbbr") + " ";
}

std::string FormatFraction(double number)
{
    // Two digits in all. The C library rounds a half to the even digit, players away from zero.
    number = std::round(number * 100) / 100;
    char text[32];
    // The step to the next double away from zero tips an exact half: 1.25 prints as 1.3, not 1.2.
    std::snprintf(text, sizeof text, "%.2G", std::nextafter(number, number < 0 ? -HUGE_VAL : HUGE_VAL));
    // Zero is caught here because the step above would have made a tiny number of it.
    return number == 0 ? "0" : text;
}

host::DateTime GetStartOfNextDayLocal()
{
    // With the extra seconds, a timer that ends slightly early still ends on the new day.
    return DateTimeProvider::Now().date() + TimeSpan::Days(1) + TimeSpan::Seconds(5);
}

bool IsNextDayLocalTime(std::optional<host::DateTime> time)
{
    // Compares for difference, not for later, so a clock that was set back also makes another day.
    return time.value_or(host::DateTime()).date() != DateTimeProvider::Now().date();
}
