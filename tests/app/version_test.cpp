/*
 * Parses version text into numbers that compare by value, so 1.9.12 precedes 1.57.0, and rejects
 * malformed text.
 */
#include "app/version.h"

#include <gtest/gtest.h>

namespace {

TEST(Version, ReadsTwoToFourNumbers)
{
    EXPECT_EQ(Version::Parse("1.57.0"), (Version{1, 57, 0}));
    // A missing third number is stored as -1, which keeps 1.2 distinct from 1.2.0.
    EXPECT_EQ(Version::Parse("1.2"), (Version{1, 2, -1}));
    EXPECT_LT(*Version::Parse("1.9.12"), *Version::Parse("1.57.0"));
    for (const char* text : {"", "1", "1.", "1.x", "1.-2", "1.2.3.4.5", "v1.2", "1.2 "})
        EXPECT_FALSE(Version::Parse(text)) << text;
}

} // namespace
