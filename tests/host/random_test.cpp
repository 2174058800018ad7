/*
 * Pins down the random numbers: a fixed result for a seed, ranges that leave out their upper end,
 * and scripted draws in place of generated ones.
 */
#include "host/random.h"

#include <array>
#include <gtest/gtest.h>

namespace {

using host::Random;

TEST(Random, GivesKnownNumbersAndRestoresItsState)
{
    Random random(42);
    EXPECT_EQ(random.Range(0, 1'000'000), 761'558);
    const uint64_t here = random.state();
    const float next = random.Uniform01();
    random.Seed(7);
    random.Restore(here);
    EXPECT_EQ(random.Uniform01(), next);
}

TEST(Random, StaysInItsRangeAndReachesAllOfIt)
{
    Random random(1);
    std::array<int, 5> counts{};
    float low = 1, high = 0;
    for (int i = 0; i < 100'000; ++i) {
        ++counts.at(size_t(random.Range(-2, 3) + 2));
        const float draw = random.Uniform01();
        low = std::min(low, draw);
        high = std::max(high, draw);
        EXPECT_LE(host::GetLength(random.InUnitCircle()), 1.0001f);
    }
    // Five values share 100,000 draws, 20,000 each; 600 is more than four standard deviations of
    // about 126.
    for (const int count : counts) EXPECT_NEAR(count, 20'000, 600);
    EXPECT_LT(low, 0.0001f);
    EXPECT_GT(high, 0.9999f);
    EXPECT_LT(high, 1);
    EXPECT_EQ(random.Range(3, 3), 3);
    EXPECT_EQ(random.Range(3, 1), 3);
    const int wide = random.Range(INT32_MIN, INT32_MAX);
    EXPECT_LT(wide, INT32_MAX);
}

TEST(Random, FollowsAScript)
{
    Random random(1);
    random.Script({0.5f, 0.999f, 1, 0, 0, 0});
    EXPECT_EQ(random.Uniform01(), 0.5f);
    EXPECT_EQ(random.Range(0, 10), 9);
    // Even a draw of 1 has to stay below the upper end, so it gives 9 as 0.999 does.
    EXPECT_EQ(random.Range(0, 10), 9);
    // The three zeros left give 4231, 3241 and 2341 in turn.
    std::array list{1, 2, 3, 4};
    random.Shuffle(list); // always swaps with the first
    EXPECT_EQ(list, (std::array{2, 3, 4, 1}));
}

} // namespace
