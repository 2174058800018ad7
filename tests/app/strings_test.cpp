/*
 * Upper-cases sentences from several languages, since ASCII rules alone would miss ü, ł or ș.
 */
#include "app/strings.h"

#include <gtest/gtest.h>

namespace {

TEST(Strings, CapitalsHaveTheAccentsOfAllLanguages)
{
    EXPECT_EQ(ToUpper("Kein Glück, bon cœur!"), "KEIN GLÜCK, BON CŒUR!");
    EXPECT_EQ(ToUpper("Úspěch, udało się, reușită"), "ÚSPĚCH, UDAŁO SIĘ, REUȘITĂ");
}

} // namespace
