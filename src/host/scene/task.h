// Task: work that waits, written from top to bottom:
//
//     Task<> Greet()                       // a member of a behaviour: ends silently with its object
//     {
//         co_await Delay(0.1f);
//         auto answer = backend_.Ask("…"); // a task is awaited by its name: g++ 12 destroys temporaries of a co_await
//         label_->SetText(co_await answer); //   expression twice
//     }
//
// A task runs at once until it first waits, and continues at that place in a later frame, always on the main thread.
// Its parameters should be values: the caller may be gone by then. What nobody awaits still runs; its failure goes to
// the log.
#pragma once

#include "host/scene/object_ref.h"
#include "host/service.h"

#include <coroutine>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

namespace host {

class Behaviour;

/// Thrown where a task awaits another one that was cancelled. A task that doesn't catch it counts as cancelled, too.
struct TaskCancelled : std::runtime_error {
    TaskCancelled() : runtime_error("cancelled") {}
};

class TaskState;

/// What the scheduler knows of a task: where to continue it.
struct Routine {
    std::coroutine_handle<> handle; ///< empty once it ended
    std::shared_ptr<TaskState> state;
    ObjectRef owner;
    bool owned = false;

    bool isOrphan() const;
    void Drop();
};

/// How a task ended, or that it runs.
class TaskState {
public:
    enum class Status : uint8_t { Running, Done, Failed, Cancelled };

    ~TaskState(); ///< logs a failure that nobody has looked at

    Status status() const { return status_; }
    const std::exception_ptr& error()
    {
        seen_ = true;
        return error_;
    }
    void Finish(Status status, std::exception_ptr error = {}); ///< only the first call counts
    void Await(std::shared_ptr<Routine> routine);
    void ThrowIfFailed();

private:
    Status status_ = Status::Running;
    bool seen_ = false;
    std::exception_ptr error_;
    std::vector<std::shared_ptr<Routine>> awaiting_;
};

template <class T>
struct TaskResult : TaskState {
    std::optional<T> value;
    T& get()
    {
        ThrowIfFailed();
        return *value;
    }
};
template <>
struct TaskResult<void> : TaskState {
    void get() { ThrowIfFailed(); }
};

struct ResultWait {
    TaskState* state;

    bool await_ready() const { return state->status() != TaskState::Status::Running; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> handle) const
    {
        state->Await(handle.promise().routine);
    }
};

/// Copies are the same task.
template <class T = void>
class Task {
public:
    struct promise_type;
    using Result = TaskResult<T>;

    Task() = default;
    explicit Task(std::shared_ptr<Result> state) : state_(std::move(state)) {}

    explicit operator bool() const { return state_ != nullptr; }
    /// True also for a task that was never begun.
    bool isOver() const { return !state_ || state_->status() != TaskState::Status::Running; }
    bool isDone() const { return state_->status() == TaskState::Status::Done; }
    bool isFailed() const { return state_->status() == TaskState::Status::Failed; }
    bool isCancelled() const { return state_->status() == TaskState::Status::Cancelled; }
    const std::exception_ptr& error() const { return state_->error(); } ///< empty unless it failed
    /// The result of a task that is over. Throws if the task failed.
    std::add_lvalue_reference_t<T> result() const
    {
        if (!isOver()) throw InvalidOperationError("the task still runs");
        return state_->get();
    }

    /// Calls `next` with this task when it is over, however it ended. The new task ends after that call.
    template <class Next>
    Task<> Then(Next next) const
    {
        return Continue(*this, std::move(next));
    }

    auto operator co_await() &
    {
        struct Wait : ResultWait {
            std::add_lvalue_reference_t<T> await_resume() const { return static_cast<Result*>(this->state)->get(); }
        };
        return Wait{{state_.get()}};
    }
    void operator co_await() && = delete; // give it a name first

private:
    template <class Next>
    static Task<> Continue(Task task, Next next);

    std::shared_ptr<Result> state_;
};

ObjectRef OwnerOf(const Behaviour& behaviour);
ObjectRef OwnerOf(const Object& object);

/// Continues the tasks that wait, once in a frame.
class Tasks : public Service<Tasks> {
public:
    Tasks();
    /// Ends all tasks where they are.
    ~Tasks();

    void Update();
    /// Ends the tasks whose objects are about to go.
    void DropEnded();

    /// Calls from other threads, made on the main thread in the next frame. Outlives this service.
    class Mailbox {
    public:
        void Post(std::function<void()> call);

    private:
        friend class Tasks;
        std::mutex mutex_;
        std::vector<std::function<void()>> calls_;
    };
    const std::shared_ptr<Mailbox>& mailbox() const { return mailbox_; }

    void Add(std::shared_ptr<Routine> routine) { routines_.push_back(std::move(routine)); }
    /// Goes on in this turn, or the next one.
    void Resume(std::shared_ptr<Routine> routine) { ready_.push_back(std::move(routine)); }
    /// As soon as frame, time and condition are all reached.
    void ResumeWhen(std::shared_ptr<Routine> routine, int64_t frame, double unscaledTime,
                    const std::function<bool()>* condition = nullptr)
    {
        waiting_.push_back({std::move(routine), frame, unscaledTime, condition});
    }

private:
    struct Waiting {
        std::shared_ptr<Routine> routine;
        int64_t frame;
        double unscaledTime;
        const std::function<bool()>* condition; // kept by the routine
    };

    std::vector<std::shared_ptr<Routine>> routines_;
    std::vector<Waiting> waiting_;
    std::vector<std::shared_ptr<Routine>> ready_;
    std::shared_ptr<Mailbox> mailbox_;
};

struct TimeWait {
    int64_t frame;
    double unscaledTime;

    bool await_ready() const { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> handle) const
    {
        Tasks::current().ResumeWhen(handle.promise().routine, frame, unscaledTime);
    }
    void await_resume() const {}
};
TimeWait NextFrame(int count = 1);
/// In real seconds, whatever the time scale.
TimeWait Delay(double seconds);

struct ConditionWait {
    const std::function<bool()>& condition;

    bool await_ready() const { return condition(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> handle) const
    {
        Tasks::current().ResumeWhen(handle.promise().routine, 0, 0, &condition);
    }
    void await_resume() const {}
};

class Until {
public:
    explicit Until(std::function<bool()> condition) : condition_(std::move(condition)) {}

    auto operator co_await() & { return ConditionWait{condition_}; }
    void operator co_await() && = delete;

private:
    std::function<bool()> condition_;
};
/// auto wait = WaitUntil([this] { return isReady_; });
/// co_await wait;
inline Until WaitUntil(std::function<bool()> condition) { return Until(std::move(condition)); }

/// Completes a task from outside a coroutine. Any thread may do that.
template <class T = void>
class Completion {
public:
    Completion() : state_(std::make_shared<TaskResult<T>>()), mailbox_(Tasks::current().mailbox()) {}

    Task<T> task() const { return Task<T>(state_); }

    template <class... Value>
    void Complete(Value... value) const
    {
        if constexpr (!std::is_void_v<T>) {
            static_assert(sizeof...(Value) == 1);
            auto kept = std::make_shared<T>(std::move(value)...);
            mailbox_->Post([state = state_, kept] {
                if (state->status() != TaskState::Status::Running) return;
                state->value = std::move(*kept);
                state->Finish(TaskState::Status::Done);
            });
        } else {
            mailbox_->Post([state = state_] { state->Finish(TaskState::Status::Done); });
        }
    }
    void Fail(std::exception_ptr error) const
    {
        mailbox_->Post([state = state_, error] { state->Finish(TaskState::Status::Failed, error); });
    }
    void Cancel() const
    {
        mailbox_->Post([state = state_] { state->Finish(TaskState::Status::Cancelled); });
    }

private:
    std::shared_ptr<TaskResult<T>> state_;
    std::shared_ptr<Tasks::Mailbox> mailbox_;
};

/// Asks work to stop. Copies are the same request.
class Cancellation {
public:
    Cancellation() : state_(std::make_shared<State>()) {}

    void Cancel() const;
    void CancelAfter(float seconds) const; ///< not scaled
    bool isCancelled() const { return state_->cancelled; }
    void ThrowIfCancelled() const
    {
        if (isCancelled()) throw TaskCancelled();
    }
    /// Calls `call` at once if it was cancelled before.
    void OnCancel(std::function<void()> call) const;

private:
    struct State {
        bool cancelled = false;
        std::vector<std::function<void()>> calls;
    };
    std::shared_ptr<State> state_;
};

// How the compiler makes a coroutine into a task

struct PromiseBase {
    std::shared_ptr<Routine> routine = std::make_shared<Routine>();

    PromiseBase() = default;
    /// The first argument of a member function is *this.
    template <class First>
    explicit PromiseBase(First& first)
    {
        static_assert(
            !std::is_const_v<First> || std::is_empty_v<First> || !requires { &First::operator(); },
            "the captures of a lambda die before it goes on: make them parameters");
        if constexpr (requires { OwnerOf(first); }) {
            routine->owner = OwnerOf(first);
            routine->owned = true;
        }
    }

    std::suspend_never initial_suspend() const { return {}; }
    std::suspend_never final_suspend() const noexcept { return {}; }
    void unhandled_exception();

protected:
    void Begin(std::coroutine_handle<> handle, std::shared_ptr<TaskState> state);
    void End() { Finish(TaskState::Status::Done); }
    void Finish(TaskState::Status status, std::exception_ptr error = {});
};

template <class T>
struct Task<T>::promise_type : PromiseBase {
    std::shared_ptr<Result> result = std::make_shared<Result>();

    promise_type() = default;
    template <class First, class... Rest>
    explicit promise_type(First& first, Rest&...) : PromiseBase(first)
    {}

    Task get_return_object()
    {
        Begin(std::coroutine_handle<promise_type>::from_promise(*this), result);
        return Task(result);
    }
    template <class Value>
    void return_value(Value&& value)
    {
        result->value.emplace(std::forward<Value>(value));
        End();
    }
};

template <>
struct Task<void>::promise_type : PromiseBase {
    promise_type() = default;
    template <class First, class... Rest>
    explicit promise_type(First& first, Rest&...) : PromiseBase(first)
    {}

    Task get_return_object()
    {
        auto result = std::make_shared<Result>();
        Begin(std::coroutine_handle<promise_type>::from_promise(*this), result);
        return Task(std::move(result));
    }
    void return_void() { End(); }
};

template <class T>
template <class Next>
Task<> Task<T>::Continue(Task task, Next next)
{
    struct Over : ResultWait {
        bool await_ready() const { return false; } // `next` is never called from within Then
        void await_resume() const { state->error(); }
    };
    co_await Over{{task.state_.get()}};
    next(task);
}

} // namespace host
