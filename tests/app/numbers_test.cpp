/*
 * Pins down the text that players see for amounts, damage, multipliers, percentages and times.
 * Each table pairs a value with its exact output, and the rows sit where rounding, a change of
 * unit or an invalid number could alter the result. The last two tests need the app fixture.
 */
#include "app/numbers.h"

#include "support/app_test.h"

#include <limits>

namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

struct Case {
    double value;
    const char* text;
};

TEST(Numbers, AnInfiniteFactorIsAQuestionMark) { EXPECT_EQ(FormatMultiplier3(HUGE_VAL), "?"); }

TEST(Numbers, AreShortened)
{
    // Rounding goes down by default, so 999.9 stays 999 and -3.5 becomes -4. After k and m,
    // letters step by a thousand from A at 1e15, through Z at 1e90, to AA at 1e93. The largest
    // double is 179.7 units of 1e306, the 71st step after AA, which is CT.
    for (const auto& [value, text] :
         std::initializer_list<Case>{{0, "0"},
                                     {-3.5, "-4"},
                                     {999.9, "999"},
                                     {1000, "1k"},
                                     {1150, "1.14k"}, // the last digit of a floating-point quotient
                                     {1234, "1.23k"},
                                     {12345, "12.3k"},
                                     {123456, "123k"},
                                     {999999, "999k"},
                                     {1234567, "1.23m"},
                                     {1e15, "1A"},
                                     {2.5e16, "25A"},
                                     {1e93, "1AA"},
                                     {std::numeric_limits<double>::max(), "179CT"},
                                     {std::numeric_limits<double>::infinity(), "?"},
                                     {kNaN, "?"}})
        EXPECT_EQ(FormatNumber(value), text) << value;
    // Rounding up can carry into the next unit: 999.999k becomes 1m. A value below 1000 keeps its
    // plain form even when it rounds to 1000.
    for (const auto& [value, text] :
         std::initializer_list<Case>{{999999, "1m"}, {1234, "1.24k"}, {999.9, "1000"}, {12.2, "13"}})
        EXPECT_EQ(FormatNumber(value, RoundUp), text) << value;
}

TEST(Numbers, DamageNumbersAreWholeNumbers)
{
    // A small hit still shows as 1, and halves go to the even neighbour, so 1.5 and 2.5 both give
    // 2.
    for (const auto& [value, text] : std::initializer_list<Case>{
             {0.2, "1"}, {1.5, "2"}, {2.5, "2"}, {999, "999"}, {12345, "12k"}, {123456, "123k"}, {999999, "1m"}})
        EXPECT_EQ(FormatCombatEffect(value, RoundDamageNumberToInt), text) << value;
}

TEST(Numbers, MultipliersAreShortened)
{
    // Larger factors keep three digits, but small ones keep three decimals, as in 1.005. 999.96 is
    // still below the k range, so it rounds to 1,000 with a separator.
    for (const auto& [value, text] : std::initializer_list<Case>{{0.5, "0.5"},
                                                                 {1.005, "1.005"},
                                                                 {1.5, "1.5"},
                                                                 {2, "2"},
                                                                 {12.345, "12.3"},
                                                                 {123.45, "123"},
                                                                 {999.96, "1,000"},
                                                                 {1234.5, "1.23k"}})
        EXPECT_EQ(FormatMultiplier3(value), text) << value;
}

TEST(Numbers, MultipliersAndChancesBecomePercentages)
{
    // A multiplier shows its distance from 1: 1.25 is 25%, 0.5 is -50%, and 11.5 is 1050%, which
    // is shortened in turn. The increase factor and rarity below are taken as they are.
    EXPECT_EQ(FormatMultiplierPercentage(1.25, 0), "25%");
    EXPECT_EQ(FormatMultiplierPercentage(0.5, 0), "-50%");
    EXPECT_EQ(FormatMultiplierPercentage(11.5, 0), "1.05k%");
    EXPECT_EQ(FormatIncreaseFactorPercentage(0.125, 1), "12.5%");
    EXPECT_EQ(FormatRarityPercentage(0.125, 1), "12.5%");
    EXPECT_EQ(FormatRarityPercentage(0.145, 0), "15%");
    EXPECT_EQ(FormatRarityPercentage(0.5, 2), "50.00%");
}

class NumbersOnADevice : public AppTest {};

TEST_F(NumbersOnADevice, HaveDecimalsWhenTheyAreSmall)
{
    // Values below 1 keep two decimals and those below 10 at least one, while 12.2 is rounded up
    // to a whole number.
    for (const auto& [value, text] :
         std::initializer_list<Case>{{0.5, "0.50"}, {2.5, "2.5"}, {2.555, "2.56"}, {7, "7.0"}, {12.2, "13"}})
        EXPECT_EQ(FormatDigits(value), text) << value;
}

TEST_F(NumbersOnADevice, SecondsAreFormattedAsTime)
{
    ExpectError("No length of time");
    // 59.9996 has to carry into the minutes rather than show 60 seconds, and hours go on past 24
    // because there is no field for days. NaN gives a fixed text and reports an error.
    for (const auto& [value, text] : std::initializer_list<Case>{
             {3725, "01:02:05"}, {59.9996, "00:01:00"}, {360000, "100:00:00"}, {kNaN, "Invalid Time"}})
        EXPECT_EQ(FormatTime(value), text) << value;
}

} // namespace
