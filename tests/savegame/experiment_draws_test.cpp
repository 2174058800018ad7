/*
 * Holds the way from a device's guid to its experiment variants to fixed numbers: the guid is
 * hashed to a seed, the seed gives a list of draws, and a draw below the audience gives a variant.
 * Other results would put the same device into other variants.
 */
#include "savegame/experiment_draws.h"

#include "host/errors.h"

#include <gtest/gtest.h>

namespace {

std::vector<int32_t> Variants(std::string_view guid)
{
    std::vector<int32_t> list;
    for (const auto& [experiment, variant] : GetPossibleAssignments(GetStableHashCode(guid))) list.push_back(variant);
    return list;
}

TEST(ExperimentDraws, EveryDeviceDrawsTheSame)
{
    const char* const nobody = "00000000-0000-0000-0000-000000000000";
    EXPECT_EQ(GetStableHashCode(nobody), 1531428369);
    const std::vector<double> draws = CreateDraws(1531428369);
    EXPECT_NEAR(draws[85], 0.7944, 0.0001);
    EXPECT_NEAR(draws[91], 0.1883, 0.0001);
    EXPECT_NEAR(draws[96], 0.5169, 0.0001);
    EXPECT_EQ(Variants(nobody), (std::vector<int32_t>{1, 0, 1, 0, 1}));

    EXPECT_EQ(GetStableHashCode("00112233-4455-6677-8899-aabbccddeeff"), -262864495);
    EXPECT_EQ(Variants("00112233-4455-6677-8899-AABBCCDDEEFF"), (std::vector<int32_t>{1, 0, 0, 0, 0}));
    EXPECT_THROW(GetStableHashCode("00112233-4455-6677-8899"), host::ArgumentError);
}

TEST(ExperimentDraws, DrawsAreExactAndIgnoreTheSeedsSign)
{
    const std::vector<double> draws = CreateDraws(0);
    EXPECT_EQ(draws[0], 0.7262432699679598);
    EXPECT_EQ(draws[1], 0.8173253595909687);
    EXPECT_EQ(draws[2], 0.7680226893946634);
    EXPECT_EQ(CreateDraws(2'000'000'000), CreateDraws(-2'000'000'000));
    // INT32_MIN has no positive counterpart in 32 bits, so it shares the draws of INT32_MAX.
    EXPECT_EQ(CreateDraws(INT32_MIN), CreateDraws(INT32_MAX));
}

TEST(ExperimentDraws, ADrawBelowTheAudienceGivesAVariant)
{
    EXPECT_EQ(TryGetVariant(0.5, 1, 2), 1);
    EXPECT_EQ(TryGetVariant(0.4999999, 1, 2), 0);
    // 0.16 is 0.8 of the audience 0.2, and 0.8 of 4 variants is 3.2, hence variant 3.
    EXPECT_EQ(TryGetVariant(0.16, 0.2, 4), 3);
    EXPECT_EQ(TryGetVariant(0.2, 0.2, 4), std::nullopt);
}

} // namespace
