/*
 * Queues actions on the main thread dispatcher and lets frames run them in order. A queue is
 * shared by all tests of the fixture's kind but built anew for each, so what ran is recorded per
 * test.
 */
#include "app/threads.h"

#include "support/app_test.h"

namespace {

class DispatcherTest : public AppTest {
protected:
    DispatcherTest()
    {
        systems.Add<ThreadsFeature>(contexts);
        systems.Initialize();
    }
    Dispatcher& dispatcher() { return *contexts.app.mainThreadDispatcher(); }
    std::vector<int> ran;
};

TEST_F(DispatcherTest, RunsActionsOnceAFrame)
{
    dispatcher().Enqueue([&] {
        ran.push_back(1);
        // An action queued by a running action waits for the next frame, so actions that requeue
        // themselves can't hold up a frame forever.
        dispatcher().Enqueue([&] { ran.push_back(3); });
    });
    dispatcher().Enqueue([&] { ran.push_back(2); });
    Run(0);
    EXPECT_EQ(ran, (std::vector<int>{1, 2}));
    Run(0);
    EXPECT_EQ(ran, (std::vector<int>{1, 2, 3}));
}

TEST_F(DispatcherTest, AFailedActionDoesntStopTheNext)
{
    ExpectError("lost connection");
    dispatcher().Enqueue([] { throw std::runtime_error("lost connection"); });
    dispatcher().Enqueue([&] { ran.push_back(2); });
    // A failure in RunAsync belongs to its task, whereas a failure in a plain queued action is
    // logged.
    const host::Task<> failing = dispatcher().RunAsync([] { throw std::runtime_error("mine"); });
    Run(0.1f);
    EXPECT_EQ(ran, std::vector<int>{2});
    EXPECT_EQ(Logged("lost connection").size(), 1u);
    EXPECT_TRUE(failing.isFailed());
    EXPECT_TRUE(failing.error());
}

TEST_F(DispatcherTest, WaitsWhileTheAppIsPaused)
{
    contexts.app.isAppPaused(true);
    dispatcher().Enqueue([&] { ran.push_back(1); });
    // Actions are held back during a pause, not dropped.
    Run(0);
    EXPECT_TRUE(ran.empty());
    contexts.app.isAppPaused(false);
    Run(0);
    EXPECT_EQ(ran, std::vector<int>{1});
}

} // namespace
