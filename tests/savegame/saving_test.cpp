/*
 * Runs the saving part of the app without a screen and checks when savegames are written, under
 * which names, and which one the next start loads. An App stands for one run of the game: its
 * constructor loads or begins a savegame, Frame moves the clock on, and Quit shuts down. Several
 * of them in turn share the test's folder. The counter in the savegame tells how often it was
 * saved, and comparing it with the one on the disk shows whether a write has already arrived
 * there.
 */
#include "savegame/saving.h"

#include "app/barriers.h"
#include "app/threads.h"
#include "app/timers.h"
#include "ecs/contexts.h"
#include "ecs/systems.h"
#include "savegame/files.h"
#include "savegame/records/savegame.h"
#include "support/app_test.h"

namespace {

/// A run of the app with nothing but its savegame.
class App {
public:
    // The barrier must be set before the systems are added, because it is itself added as the last
    // of them. Initialize comes at the end, and the savegame is there once it returns.
    App()
    {
        contexts.AddEntityIdEventHandlers();
        contexts.app.SetFinalBarrier(std::make_shared<Barrier>());
        systems_.Add<ThreadsFeature>(contexts);
        systems_.Add<SavegameFeature>(contexts);
        systems_.Add<TimerFeature>(contexts);
        systems_.Add<AppCleanupSystems>(contexts);
        systems_.Add(contexts.app.finalBarrier());
        systems_.Initialize();
    }

    // A frame lasts 0.1 seconds of the test's clock. Finished tasks are taken up before the
    // systems run, so these already see the results.
    void Frame()
    {
        host::clock().Advance(0.1f);
        host::Tasks::current().Update();
        systems_.Execute();
        systems_.Cleanup();
    }
    void Quit() { systems_.TearDown(); }

    VanguardsSavegame& game() { return *contexts.game.gameSavegame(); }
    int counter() { return contexts.app.savegame()->SerializationCounter; }

    // Declared before the systems, which refer to it, and therefore destroyed after them.
    Contexts contexts;

private:
    ecs::Feature systems_;
};

class SavingTest : public AppTest {
protected:
    /// The counter of the newest savegame on the disk.
    static int counterOnDisk()
    {
        const auto files = GetMostRecentWrittenFiles();
        return files.empty() ? 0 : files.front().Counter;
    }
};

TEST_F(SavingTest, StartsANewGameAndLoadsItAgain)
{
    {
        App first;
        EXPECT_TRUE(first.contexts.app.isFreshUser());
        EXPECT_EQ(first.game().CurrencySavegame.GemsAmount, 1000);
        first.Frame();
        // An ordinary write goes on in the background, so the disk may be looked at only after
        // this.
        host::fileWriter().Wait();
        EXPECT_EQ(counterOnDisk(), 1);
        EXPECT_TRUE(std::filesystem::exists(folder / "savegame1.json"));
        // No frame follows, so it is Quit that has to save this, and it has to wait for the disk
        // as well: the counter is checked right after it.
        first.game().CurrencySavegame.GemsAmount = 1234;
        first.Quit();
        EXPECT_EQ(counterOnDisk(), 2);
    }
    App second;
    EXPECT_FALSE(second.contexts.app.isFreshUser());
    EXPECT_EQ(second.game().CurrencySavegame.GemsAmount, 1234);
    EXPECT_EQ(second.counter(), 2);
}

TEST_F(SavingTest, WritesEveryTenSecondsAndOnceInAFrame)
{
    App run;
    // This makes 31.1 seconds: one write in the first frame and one after each ten seconds, four
    // in all. The frames beyond 30 seconds leave room for rounding.
    for (int i = 0; i < 311; ++i) run.Frame();
    EXPECT_EQ(run.counter(), 4);
    // Both requests fall into one frame and must give a single write. The second frame shows that
    // none is left over.
    for (int i = 0; i < 2; ++i) run.contexts.app.isSavegameWrite(true);
    run.Frame();
    run.Frame();
    EXPECT_EQ(run.counter(), 5);
}

TEST_F(SavingTest, WaitsForTheDiskOnAPauseOrAPurchase)
{
    App run;
    run.Frame();
    run.contexts.app.isAppPaused(true);
    // There is no Wait before the check on purpose: when the app is paused, the frame itself may
    // return only after the file is written.
    run.Frame();
    EXPECT_EQ(counterOnDisk(), 2);
    run.contexts.app.isAppPaused(false);
    run.contexts.app.CreateEntity().AddIapPurchaseSuccess({});
    run.Frame();
    EXPECT_EQ(counterOnDisk(), 3);
}

TEST_F(SavingTest, ClearingBeginsANewGameAtTheNextStart)
{
    std::string id;
    {
        App run;
        run.Frame();
        run.game().CurrencySavegame.GemsAmount = 5;
        // Clearing leaves the running game as it is, with its 5 gems, and puts a new one with the
        // same Id into cloudsave.json. The frame after Wait lets the task notice that it is done.
        auto cleared = ClearSavegame(run.contexts);
        EXPECT_EQ(run.game().CurrencySavegame.GemsAmount, 5);
        host::fileWriter().Wait();
        run.Frame();
        EXPECT_TRUE(cleared.isDone());
        id = run.contexts.app.savegame()->Id;
        run.Quit();
    }
    // Even after Quit the cleared game must count as the newest file, or the old one would return
    // at the next start.
    EXPECT_EQ(GetMostRecentWrittenFiles().front().Path.filename(), "cloudsave.json");
    App next;
    EXPECT_EQ(next.contexts.app.savegame()->Id, id);
    EXPECT_EQ(next.game().CurrencySavegame.GemsAmount, 1000);
    next.Frame();
    host::fileWriter().Wait();
    EXPECT_FALSE(std::filesystem::exists(folder / "cloudsave.json"));
}

TEST_F(SavingTest, AFailedClearingIsReportedAndStillWorks)
{
    ExpectError("Can't replace");
    std::string id;
    {
        App run;
        for (int i = 0; i < 5; ++i) {
            run.contexts.app.isSavegameWrite(true);
            run.Frame();
        }
        // A folder with something in it can't be replaced by a file, so the clearing fails at its
        // last step.
        std::filesystem::create_directories(folder / "cloudsave.json" / "in the way");
        auto cleared = ClearSavegame(run.contexts);
        host::fileWriter().Wait();
        run.Frame();
        EXPECT_TRUE(cleared.isFailed());
        id = run.contexts.app.savegame()->Id;
    }
    host::fileWriter().Wait();
    std::filesystem::remove_all(folder / "cloudsave.json");
    EXPECT_EQ(App().contexts.app.savegame()->Id, id);
}

} // namespace
