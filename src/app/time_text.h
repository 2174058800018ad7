// Time text: lengths of time as the player reads them, and the start of the next day.
#pragma once

#include "host/data/date_time.h"

/// "2d 5h": at most so many parts, from the largest that isn't zero. Empty for less than a second.
std::string Format(host::TimeSpan span, int32_t digits);
/// One part with a fraction: "1.5h ".
std::string FormatFractional(host::TimeSpan span);
/// With at most two digits: "1.5". Larger numbers get an exponent: 150 is "1.5E+02".
std::string FormatFraction(double number);

/// Five seconds after midnight.
host::DateTime GetStartOfNextDayLocal();
/// Whether it is another day now than at that local time. "Never" is another day.
bool IsNextDayLocalTime(std::optional<host::DateTime> time);
