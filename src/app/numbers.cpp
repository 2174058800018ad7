/*
 * Rounds numbers and turns them into short texts for amounts, factors, percentages and times.
 * Amounts pass through FormatShort, which writes a whole number below 1000 and otherwise scales by
 * powers of 1000 and adds a suffix. Factors go either through General, which writes no trailing
 * zeros, or through Grouped, which places point and commas in a whole count of decimal parts.
 * Nothing is stored between calls, and only FormatDigits depends on the selected language.
 */
#include "app/numbers.h"

#include "host/language/texts.h"
#include "host/log.h"
#include "host/math.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

int32_t RoundDown(double value) { return host::ToInteger<int32_t>(std::floor(value)); }
int32_t RoundUp(double value) { return host::ToInteger<int32_t>(std::ceil(value)); }
int32_t RoundToInt(double value) { return host::ToInteger<int32_t>(std::nearbyint(value)); }
// Zero and negative values give 1 as well; 1.5 is the first to give 2.
int32_t RoundDamageNumberToInt(double value) { return value < 1.5 ? 1 : RoundToInt(value); }

double RoundDigits(double value, int digits)
{
    const double scale = std::pow(10, digits);
    return std::round(value * scale) / scale;
}

namespace {

/// The suffix for 1000 to the power of `index` + 1: thousands, millions and so on; then "A" to "Z" and "AA" to "DZ".
std::string GetSuffix(int index)
{
    constexpr int kLetters = 26;
    constexpr char kFirst[] = {'k', 'm', 'b', 't'};
    // The index must not be negative. Callers pass group - 1 for numbers from 1000 up, where the
    // group is at least 1.
    if (index < 4) return {kFirst[index]};
    index -= 4;
    std::string text;
    // Index 30 is 26 by now: 26 / 26 - 1 gives "A" and 26 % 26 gives another, so "AA" follows "Z".
    if (index >= kLetters) text += char('A' + index / kLetters - 1);
    return text += char('A' + index % kLetters);
}

/// The power of ten of the first digit: 3 for thousands. 0 for everything below 10.
int ExponentOf(double number) { return number >= 10 ? int(std::log10(number)) : 0; }

/// As short as 15 digits allow.
std::string General(double value)
{
    char text[32];
    // Adding 0.0 turns a negative zero into a plain one, which would otherwise print as "-0".
    std::snprintf(text, sizeof text, "%.15g", value + 0.0);
    return text;
}

/// A number that was counted in parts of 10 to the power of `digits`, with commas between the thousands.
std::string Grouped(int64_t parts, int digits)
{
    std::string text = std::to_string(std::abs(parts));
    // Keeps a digit before the point: 5 parts with two digits become "005", then "0.05".
    if (int(text.size()) <= digits) text.insert(0, size_t(digits) + 1 - text.size(), '0');
    const size_t whole = text.size() - size_t(digits);
    if (digits > 0) text.insert(whole, 1, '.');
    // Works from the right, so that the places still to come don't shift: "1234,567", then
    // "1,234,567".
    for (size_t comma = whole; comma > 3;) text.insert(comma -= 3, 1, ',');
    return parts < 0 ? "-" + text : text;
}

/// Drops the last digit, halves away from zero.
int64_t RoundLastDigit(int64_t parts) { return (parts + (parts < 0 ? -5 : 5)) / 10; }

/// The order of these steps decides the last digit: 1150 is "1.14k".
std::string FormatWithSuffix(double number, Rounding round, bool wholeNumbers)
{
    const int exponent = ExponentOf(number);
    int group = exponent / 3;
    // Leaves three digits in front of the rounding: 1234567 has exponent 6, so 1.234567 * 100 is
    // rounded down to 123 and gives "1.23m".
    const double keep = std::pow(10, 2 - exponent % 3);
    double mantissa = round(number / std::pow(10, 3 * group) * keep) / keep;
    // Rounding up can reach the next group: 999999 becomes 1000 thousands, then "1m".
    if (mantissa >= 1000) {
        mantissa = wholeNumbers ? mantissa / 1000 : mantissa * 0.001;
        ++group;
    }
    return General(wholeNumbers ? round(mantissa) : mantissa) + GetSuffix(group - 1);
}

std::string FormatShort(double number, Rounding round, bool wholeNumbers)
{
    if (!std::isfinite(number)) return "?";
    // Negative numbers end here whatever their size, as their exponent counts as 0: -5000 gets no
    // suffix.
    if (ExponentOf(number) < 3) return std::to_string(round(number));
    return FormatWithSuffix(number, round, wholeNumbers);
}

std::string TwoDigits(int64_t number)
{
    char text[24];
    std::snprintf(text, sizeof text, "%s%02lld", number < 0 ? "-" : "", static_cast<long long>(std::abs(number)));
    return text;
}

} // namespace

std::string FormatNumber(double number, Rounding round) { return FormatShort(number, round, false); }
std::string FormatCombatEffect(double number, Rounding round) { return FormatShort(number, round, true); }

std::string FormatDigits(double number)
{
    if (!std::isfinite(number) || number >= 10) return FormatNumber(number, RoundUp);
    // Rounds to thousandths first, then drops that digit: 1.235 is 1235 parts, then 124, "1.24".
    const int64_t hundredths = RoundLastDigit(host::ToInteger<int64_t>(std::round(number * 1000)));
    char text[32];
    // The sign is written apart, since -5 / 100 is 0 and would lose it.
    std::snprintf(text, sizeof text, "%s%lld.%02lld", hundredths < 0 ? "-" : "",
                  static_cast<long long>(std::abs(hundredths) / 100),
                  static_cast<long long>(std::abs(hundredths) % 100));
    std::string result = text;
    // From 1 up one closing zero goes, "7.00" to "7.0"; below 1 both decimals stay, "0.50".
    if (number >= 1 && result.back() == '0') result.pop_back();
    result.replace(result.find('.'), 1, host::texts().selected().DecimalPoint);
    return result;
}

std::string FormatMultiplier(double value, int digits)
{
    return value > 1000 ? FormatNumber(value) : General(RoundDigits(value, digits));
}

std::string FormatMultiplier3(double value)
{
    // Infinity must not reach the division below, which would never bring it under 1000.
    if (!std::isfinite(value)) return FormatNumber(value);
    if (value >= 1000) {
        const int group = ExponentOf(value) / 3;
        // One group is taken out and the rest formatted anew: 12340 is 12.34 thousands, "12.3k".
        return FormatMultiplier3(value / std::pow(10, 3 * group)) + GetSuffix(group - 1);
    }
    const int digits = value < 1.01 ? 3 : value < 10 ? 2 : value < 100 ? 1 : 0;
    std::string text = Grouped(RoundLastDigit(host::ToInteger<int64_t>(value * std::pow(10, digits + 1))), digits);
    // Without decimals the zeros belong to the number: "100" would shrink to "1".
    if (digits > 0) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.') text.pop_back();
    }
    return text;
}

std::string FormatMultiplierPercentage(double value, int digits)
{
    return FormatMultiplier((value - 1) * 100, digits) + "%";
}

std::string FormatIncreaseFactorPercentage(double value, int digits)
{
    return FormatMultiplier(value * 100, digits) + "%";
}

std::string FormatRarityPercentage(double value, int digits)
{
    // Rounds its 15 digits, since the number 0.145 is really a little less than that.
    const double parts = std::strtod(General(value * std::pow(10, digits + 2)).c_str(), nullptr);
    return Grouped(host::ToInteger<int64_t>(std::round(parts)), digits) + "%";
}

std::string FormatTime(host::TimeSpan span)
{
    // Hours are counted from the whole span and don't wrap into days: 25 hours are "25:00:00".
    return TwoDigits(span.ticks() / (3600 * host::TimeSpan::kTicksPerSecond)) + ":" + TwoDigits(span.minutes()) + ":" +
           TwoDigits(span.seconds());
}

std::string FormatTime(double seconds)
{
    constexpr double kLongest = 9.2e11; // what a span of time can hold
    // NaN fails this comparison too and ends as "Invalid Time".
    if (std::abs(seconds) < kLongest) return FormatTime(host::TimeSpan::Milliseconds(std::round(seconds * 1000)));
    host::log().Error("No length of time: " + General(seconds) + " seconds");
    return "Invalid Time";
}
