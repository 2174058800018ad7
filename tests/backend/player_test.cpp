/*
 * Checks that AcceptedPlayerName tidies spaces and rejects blank, rude or address-like names, and
 * that CutPlayerName never splits a character.
 */
#include "backend/player.h"

#include "support/running_game.h"

namespace {

using Player = RunningGame;

TEST_F(Player, NamesAreTidiedCutAndFiltered)
{
    const std::pair<const char*, const char*> cases[] = {
        {" Pip   Pop ", "Pip Pop"}, {"Cassandra", "Cassandra"}, {"Mr.Dean", "Mr.Dean"}, {"Jörg_77", "Jörg_77"},
        {"   ", nullptr},           {"\u00A0", nullptr},        {"Sh1t", nullptr},      {"f u c k", nullptr},
        {"big ass", nullptr},       {"win.com", nullptr},       {"a?#?#", nullptr},
    };
    for (const auto& [typed, name] : cases)
        EXPECT_EQ(AcceptedPlayerName(typed), name ? std::optional<std::string>(name) : std::nullopt) << typed;
    EXPECT_EQ(CutPlayerName("0123456789"), "012345678");
    // The limit is nine units and the emoji counts as two: 8 + 2 is too long, while 7 + 2 in the
    // next case just fits.
    EXPECT_EQ(CutPlayerName("01234567\U0001F986"), "01234567");
    EXPECT_EQ(CutPlayerName("0123456\U0001F986x"), "0123456\U0001F986");
}

} // namespace
