/*
 * Boosts stats in a running game and follows the toast that tells of the increase: when it
 * appears, which number it shows and when it goes. The first test plays a script and reads the
 * printed answers, the others look at the toast's objects directly.
 */
#include "host/widgets/text.h"
#include "support/pilot_script.h"
#include "support/running_game.h"

namespace {

/// What the toasts say, one after the other, with "-" where there is none.
std::string Play(const std::string& script)
{
    std::string texts;
    for (const std::string& line : PlayScript(script)) {
        // The 8 skips the characters of the key, up to and including the quote that opens the
        // value. A line with a text is never checked for visibility.
        const size_t text = line.find("\"text\":\"");
        if (text != line.npos)
            texts += line.substr(text + 8, line.find('"', text + 8) - text - 8) + " ";
        else if (line.find("\"visible\":false") != line.npos)
            texts += "- ";
    }
    return texts;
}

TEST(StatToasts, AddUpIncreasesThatComeQuickly)
{
    // Boosts multiply, so damage goes from 1 to 1.1, 2.2 and 4.4. The first step and the gold show
    // no toast; then come 1.1 and, added up, 1.1 + 2.2 = 3.3. That toast is still there after 2.8
    // seconds and gone after 3.8.
    EXPECT_EQ(Play(R"(
        run 0.3
        boost UnitDamageMultiplier 1.1
        run 0.1
        see ToastsParent/IncreaseText
        run 2
        boost GoldGainedMultiplier 2
        run 0.1
        see ToastsParent/IncreaseText
        boost UnitDamageMultiplier 2
        run 0.3
        see ToastsParent/IncreaseText
        boost UnitDamageMultiplier 2
        run 0.3
        see ToastsParent/IncreaseText
        run 2.5
        see ToastsParent/IncreaseText
        run 1
        see ToastsParent/IncreaseText
    )"),
              "- - 1.1 3.3 3.3 - ");
}

using StatToast = RunningGame;

TEST_F(StatToast, TakesThePlaceOfTheLastOneAtOnce)
{
    Run(0.6f);
    Do("boost UnitDamageMultiplier 2");
    Run(1);
    Do("boost UnitDamageMultiplier 2");
    Run(0.1f);
    // The increases of 1 and 2 are summed, and the text is fully opaque without fading in again.
    EXPECT_EQ(TextOf("ToastsParent/IncreaseText"), "3");
    EXPECT_EQ(Object("ToastsParent/IncreaseText").get<host::Text>()->color.a, 1);
}

TEST_F(StatToast, EndsWhenABattleBegins)
{
    Run(0.6f);
    Do("boost UnitDamageMultiplier 2");
    Run(0.5f);
    EXPECT_TRUE(IsVisible("ToastsParent/IncreaseText"));
    StartBattle();
    EXPECT_FALSE(IsVisible("ToastsParent/IncreaseText"));
}

TEST_F(StatToast, NoneTellsOfALoss)
{
    Run(0.6f);
    Do("boost UnitDamageMultiplier 0.5");
    Run(0.1f);
    EXPECT_FALSE(IsVisible("ToastsParent/IncreaseText"));
}

} // namespace
