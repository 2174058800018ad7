/*
 * Shortens amounts to three digits by splitting them into a group of thousands, which picks the
 * suffix, and a rest below 1000. Amounts are cut, not rounded, so a player never sees more than
 * there is.
 */
#include "currency/numbers.h"

#include <cmath>
#include <cstdio>

namespace {

/// Thousands, millions and so on; then "A" to "Z" and "AA" to "DZ".
std::string suffix(int index)
{
    constexpr int kLetters = 26;
    constexpr char kFirst[] = {'k', 'm', 'b', 't'};
    if (index < 4) return {kFirst[index]};
    index -= 4;
    std::string text;
    // Index 4 is "A", 29 is "Z" and 30 is "AA".
    if (index >= kLetters) text += char('A' + index / kLetters - 1);
    return text += char('A' + index % kLetters);
}

/// As short as 15 digits allow.
std::string general(double value)
{
    char text[32];
    // Adding 0.0 turns a negative zero into "0" instead of "-0".
    std::snprintf(text, sizeof text, "%.15g", value + 0.0);
    return text;
}

double roundDigits(double value, int digits)
{
    const double scale = std::pow(10, digits);
    return std::round(value * scale) / scale;
}

} // namespace

std::string FormatNumber(double number)
{
    if (!std::isfinite(number)) return "?";
    // Zero and negative numbers have no usable logarithm, so they stay unshortened.
    const int exponent = number > 0 ? int(std::log10(number)) : 0;
    if (exponent < 3) return general(std::floor(number));
    const int group = exponent / 3;
    // For 12345 the exponent is 4 and `keep` is 10: 12.345 becomes 123 / 10, "12.3k".
    const double keep = std::pow(10, 2 - exponent % 3);
    return general(std::floor(number / std::pow(10, 3 * group) * keep) / keep) + suffix(group - 1);
}

std::string FormatMultiplier(double value, int digits)
{
    return value > 1000 ? FormatNumber(value) : general(roundDigits(value, digits));
}

std::string FormatMultiplierPercentage(double value, int digits)
{
    return FormatMultiplier((value - 1) * 100, digits) + "%";
}
