// A script that plays in a window.

#include "host/clock.h"
#include "host/random.h"
#include "support/running_game.h"

#include <csignal>

namespace {

host::Options inWindow()
{
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    host::Options options = HeadlessGame::Seeded(1);
    options.headless = false;
    options.width = 240;
    options.height = 480;
    return options;
}

/// The state of a battle after some seconds.
std::string BattleOf(const host::Options& options)
{
    HeadlessGame played(options);
    played.Run(1.5f);
    played.Tap("StartMatchButton");
    played.Run(6);
    return host::Format("{0} {1} {2} {3}", host::clock().now().text(), host::random().state(), host::newId(),
                        played.game().food());
}

TEST(ScriptInWindow, PlaysTheSameGameAsWithoutAWindow)
{
    EXPECT_EQ(BattleOf(inWindow()), BattleOf(HeadlessGame::Seeded(1)));
}

TEST(ScriptInWindow, EndsWhenTheWindowIsClosed)
{
    HeadlessGame played(inWindow());
    played.Run(0.1f);
    // The close button arrives in the same way. So does SIGINT, but not in what a shell runs in the background.
    std::raise(SIGTERM);
    EXPECT_THROW(played.Run(1), std::runtime_error);
}

} // namespace
