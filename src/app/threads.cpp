/*
 * Carries work from any thread to the main loop: actions are put into a list under a lock, and a
 * system takes them out once a frame and runs them. That system owns the dispatcher, hands it to
 * the App context at the start and takes it back at tear-down.
 */
#include "app/threads.h"

#include "ecs/bases.h"
#include "host/errors.h"
#include "host/guard.h"

void Dispatcher::Enqueue(std::function<void()> action)
{
    if (!action) throw host::ArgumentNullError("callback");
    const std::lock_guard lock(mutex_);
    callbacks_.push_back(std::move(action));
}

host::Task<> Dispatcher::RunAsync(std::function<void()> action)
{
    const host::Completion<> completion;
    // The action's exception is caught here and goes to the task, so RunQueuedActions doesn't see
    // it.
    Enqueue([completion, action = std::move(action)] {
        try {
            action();
            completion.Complete();
        } catch (...) {
            completion.Fail(std::current_exception());
        }
    });
    return completion.task();
}

void Dispatcher::RunQueuedActions()
{
    // Swapped out first, so that the lock is free while actions run. An action may then call
    // Enqueue without a deadlock.
    std::vector<std::function<void()>> actions;
    {
        const std::lock_guard lock(mutex_);
        actions.swap(callbacks_);
    }
    // An action that throws must not keep the others from running.
    for (const auto& action : actions) host::Guarded(action);
}

namespace {

struct MainThreadDispatcherSystem final : FrameSystem, ecs::InitializeSystem, ecs::TearDownSystem {
    using FrameSystem::FrameSystem;
    void Initialize() override { app.SetMainThreadDispatcher(dispatcher_); }
    void Execute() override
    {
        // Actions that arrive during a pause stay in the list until the first frame after it.
        if (!app.isAppPaused()) dispatcher_->RunQueuedActions();
    }
    void TearDown() override { app.RemoveMainThreadDispatcher(); }

    std::shared_ptr<Dispatcher> dispatcher_ = std::make_shared<Dispatcher>();
};

} // namespace

ThreadsFeature::ThreadsFeature(Contexts& contexts) { Add<MainThreadDispatcherSystem>(contexts); }
