// Threads: the way back to the main thread.
#pragma once

#include "ecs/system.h"
#include "host/scene/task.h"

#include <functional>
#include <mutex>
#include <vector>

class Contexts;

/// Runs actions once a frame, early, except while the app is paused. Any thread may fill it. What an action adds runs
/// in the next frame: so it can try again until something is ready.
class Dispatcher {
public:
    void Enqueue(std::function<void()> action);
    /// The task is over after the action ran, and has failed when it threw.
    host::Task<> RunAsync(std::function<void()> action);
    void RunQueuedActions();

private:
    std::mutex mutex_;
    std::vector<std::function<void()>> callbacks_;
};

/// Held by the App context: contexts.app.mainThreadDispatcher()->Enqueue(…)
class ThreadsFeature final : public ecs::Feature {
public:
    explicit ThreadsFeature(Contexts& contexts);
};
