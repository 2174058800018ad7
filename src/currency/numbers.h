// Amounts grow past what anybody can read: they are shown with three digits and a suffix, "1.23m".
#pragma once

#include <string>

/// Rounded down; whole below 1000. "?" for what is no number.
std::string FormatNumber(double number);
/// Up to 1000 with at most so many decimals.
std::string FormatMultiplier(double value, int digits);
/// What a multiplier adds: 1.25 is "25%".
std::string FormatMultiplierPercentage(double value, int digits);
