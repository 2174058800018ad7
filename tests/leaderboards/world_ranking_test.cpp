/*
 * Checks when a running game has a global leaderboard and how the player's name is stored and
 * shown there. It is one long sequence in which each part builds on the state before: progress is
 * missing first, then the network, and the ranking appears once both are there.
 */
#include "host/data/files.h"
#include "platform/sign_in.h"
#include "support/running_game.h"

namespace {

using WorldRanking = RunningGame;

TEST_F(WorldRanking, NeedsAccountNetworkAndProgress)
{
    Do("signin");
    Run(1);
    EXPECT_FALSE(game().hasGlobalLeaderboard()) << "the ranking is still locked";
    Do("offline");
    Run(0.1f);
    Do("timeline 3");
    Run(6);
    EXPECT_FALSE(game().hasGlobalLeaderboard());
    Do("online");
    ASSERT_TRUE(RunUntil(5.5f, [&] { return game().hasGlobalLeaderboard(); }));

    game().ReplacePlayerName("Pebbles");
    Do("timeline 9");
    Run(5.5f);
    // The file is only complete once the writer has finished.
    host::fileWriter().Wait();
    EXPECT_NE(host::ReadFile(dataFolder() / "cloud/boards.json").value_or("").find(R"("Pebbles","Scores":[9,0])"),
              std::string::npos);

    game().ReplacePlayerName("<color=#F8B10A><b>Pip");
    Step();
    Do("open GlobalLeaderboardUiView");
    Run(0.5f);
    game().globalLeaderboardEntity()->isRefresh(true);
    Run(0.2f);
    EXPECT_EQ(TextOf("GlobalLeaderboardOwnEntry/PlayerName"), "<b>Pip") << "only the colour tag is markup";

    // The player logs out one step after this request, while its answer is still to come.
    game().globalLeaderboardEntity()->isRefresh(true);
    Step();
    LogOutCurrentUser(contexts());
    Run(1);
    EXPECT_FALSE(game().hasGlobalLeaderboard()) << "the answer was for a player who has logged out";
}

} // namespace
