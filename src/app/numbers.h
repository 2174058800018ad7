// Numbers: amounts grow past what anybody can read, so they are shown with three digits and a suffix, "1.23m". All
// texts are the same on every device, except where a comment says otherwise.
#pragma once

#include "host/data/date_time.h"

#include <string>

// ---- Rounding

int32_t RoundDown(double value);
int32_t RoundUp(double value);
/// Halves are rounded to the even neighbour.
int32_t RoundToInt(double value);
/// At least 1, so that every hit shows.
int32_t RoundDamageNumberToInt(double value);
/// To so many decimals, halves away from zero.
double RoundDigits(double value, int digits);

using Rounding = int32_t (*)(double value);

// ---- Amounts

/// Whole below 1000. "?" for what is no number.
std::string FormatNumber(double number, Rounding round = RoundDown);
/// Rounded up, with decimals below 10 and the decimal point of the player's language: "7.0".
std::string FormatDigits(double number);
/// The suffix follows a whole number: "12k".
std::string FormatCombatEffect(double number, Rounding round);

// ---- Factors

/// Up to 1000 with at most so many decimals.
std::string FormatMultiplier(double value, int digits);
/// About three digits that matter: "1.005", "12.3".
std::string FormatMultiplier3(double value);
/// What a multiplier adds: 1.25 is "25%".
std::string FormatMultiplierPercentage(double value, int digits);
/// 0.25 is "25%".
std::string FormatIncreaseFactorPercentage(double value, int digits);
/// 0.25 is "25.0%", always with so many decimals.
std::string FormatRarityPercentage(double value, int digits);

// ---- Time

/// "01:02:05"
std::string FormatTime(host::TimeSpan span);
std::string FormatTime(double seconds);
