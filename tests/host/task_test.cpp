/*
 * Checks coroutine tasks that move on frame by frame. A task runs from its call up to its first
 * wait, and the fixture's frame loop drives the steps after that. Most coroutines here append
 * marks to a string, so that one comparison shows both what ran and in which order.
 */
#include "host/scene/task.h"

#include "host/clock.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "host/scene/tween.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace host;

class Tasking : public testing::Test {
protected:
    // One frame is one second of clock time. Time moves first, then the tasks continue, and
    // destroyed objects go at the end of the frame.
    void Run(int frames)
    {
        for (; frames > 0; --frames) {
            clock.Advance(1);
            tweens.Update(1, 1);
            tasks.Update();
            tasks.DropEnded();
            scene.EndDestroyed();
        }
    }

    Log log;
    Clock clock{DateTime::Utc(2026, 1, 1)};
    Tweens tweens;
    Tasks tasks;
    Scene scene;
};

/// Notes when a coroutine's frame is destroyed.
struct Local {
    std::string& notes;
    ~Local() { notes += ")"; }
};

Task<int> Count(std::string& notes, int frames)
{
    const Local local{notes};
    notes += "(";
    for (int i = 0; i < frames; ++i) {
        co_await NextFrame();
        notes += std::to_string(i);
    }
    co_return frames;
}

Task<> Twice(std::string& notes)
{
    // Both counts start before the first co_await and so run side by side: "((" at the call, "0)0"
    // in the first frame, "1)" and "=3" in the second.
    auto first = Count(notes, 1);
    auto second = Count(notes, 2);
    const int sum = co_await first + co_await second;
    notes += "=" + std::to_string(sum);
}

TEST_F(Tasking, StartsAtOnceAndContinuesWhenItsWaitEnds)
{
    std::string notes;
    const Task<> task = Twice(notes);
    EXPECT_EQ(notes, "((");
    Run(1);
    EXPECT_EQ(notes, "((0)0");
    Run(1);
    EXPECT_EQ(notes, "((0)01)=3");
    EXPECT_TRUE(task.isDone());
}

Task<> WaitAll(std::string& notes, const bool& ready)
{
    co_await Delay(2.5);
    notes += "a";
    auto wait = WaitUntil([&] { return ready; });
    co_await wait;
    notes += "b";
    co_await wait;
    notes += "c";
}

TEST_F(Tasking, WaitsForTimeAndConditions)
{
    clock.SetTimeScale(100);
    std::string notes;
    bool ready = false;
    // The returned task is dropped, and the coroutine goes on regardless. 2.5 seconds aren't over
    // after two frames, even at time scale 100. Awaiting a finished wait again doesn't cost a
    // frame, so "b" and "c" come together.
    WaitAll(notes, ready);
    Run(2);
    EXPECT_EQ(notes, "");
    Run(2);
    EXPECT_EQ(notes, "a");
    ready = true;
    Run(1);
    EXPECT_EQ(notes, "abc");
}

class View final : public Behaviour {
public:
    explicit View(std::string& notes) : notes_(notes) {}
    Task<> Open()
    {
        const Local local{notes_};
        co_await Delay(5);
        notes_ += "opened";
    }

private:
    std::string& notes_;
};

Task<> AwaitView(std::string& notes, View& view)
{
    auto opening = view.Open();
    try {
        co_await opening;
    } catch (const TaskCancelled&) {
        notes += "closed";
    }
}

// Destroying the parent takes the view along and cancels Open before it gets to "opened". The
// frame of Open is destroyed first; then the coroutine awaiting it, which belongs to no object,
// receives TaskCancelled.
TEST_F(Tasking, EndsWithTheObjectOfItsBehaviour)
{
    std::string notes;
    Object& object = Object::Create("parent");
    View& view = Object::Create("view", &object).Add<View>(notes);
    AwaitView(notes, view);
    Run(1);
    object.Destroy();
    Run(10);
    EXPECT_EQ(notes, ")closed");
}

Task<> Fail(int frames)
{
    co_await NextFrame(frames);
    throw std::runtime_error("lost");
}

Task<> Forward(Task<> task) { co_await task; }

TEST_F(Tasking, LogsAFailureThatIsNotHandled)
{
    ExpectError("runtime_error: lost");
    Fail(1);
    Run(2);
    EXPECT_EQ(log.Take().at(0).text, "std::runtime_error: lost");
    {
        // This failure travels through the outer task to result(), which throws it. It must not be
        // logged as well, even once both tasks are gone.
        const Task<> task = Fail(1);
        const Task<> outer = Forward(task);
        Run(2);
        EXPECT_THROW(outer.result(), std::runtime_error);
        EXPECT_TRUE(task.isFailed());
    }
    EXPECT_TRUE(log.Take().empty());
}

TEST_F(Tasking, ThenRunsHoweverTheTaskEnded)
{
    std::string notes;
    const auto note = [&](const auto& task) {
        notes += task.isDone() ? "done " : task.isFailed() ? "failed " : "cancelled ";
    };
    const Completion<std::string> text;
    const Completion<> nothing;
    text.task().Then(note);
    Fail(1).Then(note);
    nothing.task().Then(note);
    const Task<> bad = text.task().Then([](const Task<std::string>& task) { throw std::runtime_error(task.result()); });
    text.Complete("hello");
    text.Complete("again");
    nothing.Cancel();
    // Callbacks wait for the next frame, even on a task that has already ended, as the last Then
    // shows. A Then also counts as handling: the error of Fail isn't logged.
    EXPECT_EQ(notes, "");
    Run(2);
    EXPECT_EQ(notes, "done cancelled failed ");
    EXPECT_THROW(bad.result(), std::runtime_error);
    text.task().Then(note);
    EXPECT_EQ(notes, "done cancelled failed ");
    Run(1);
    EXPECT_EQ(notes, "done cancelled failed done ");
    EXPECT_TRUE(log.Take().empty());
}

TEST_F(Tasking, TakesResultsFromOtherThreads)
{
    std::vector<std::thread> threads;
    std::vector<Task<int>> results;
    for (int i = 0; i < 8; ++i) {
        const Completion<int> completion;
        results.push_back(completion.task());
        // Copies of a completion share one state, so the thread can complete its own copy. The
        // results are read after a frame has run here.
        threads.emplace_back([=] { completion.Complete(i); });
    }
    for (std::thread& thread : threads) thread.join();
    Run(1);
    for (int i = 0; i < 8; ++i) EXPECT_EQ(results[size_t(i)].result(), i);
}

TEST_F(Tasking, CancelsByHandAndAfterATime)
{
    int calls = 0;
    const Cancellation cancellation;
    cancellation.OnCancel([&] { ++calls; });
    cancellation.CancelAfter(2);
    Run(1);
    EXPECT_FALSE(cancellation.isCancelled());
    // The time runs out in this frame and brings the first call; Cancel adds none. A callback
    // added after the cancellation runs at once and is the second.
    Run(1);
    cancellation.Cancel();
    cancellation.OnCancel([&] { ++calls; });
    EXPECT_EQ(calls, 2);
    EXPECT_THROW(cancellation.ThrowIfCancelled(), TaskCancelled);
}

TEST_F(Tasking, UnfinishedTasksAreCancelledAtTheEnd)
{
    std::string notes;
    Task<> kept;
    {
        // Coroutines started in this block belong to the inner Tasks. Its end destroys their
        // frames, hence the two closing marks, while the kept task can still report that it was
        // cancelled.
        Tasks inner;
        kept = Twice(notes);
        Fail(5);
    }
    EXPECT_EQ(notes, "(())");
    EXPECT_TRUE(kept.isCancelled());
}

} // namespace
