/*
 * Runs coroutines as tasks, each a Routine whose handle is empty once it has ended, with a
 * TaskState for its result. Update runs posted calls, then checks the waiting routines, then
 * resumes those that are ready. Finish on a state hands the routines that await it back to Tasks.
 * Routines of destroyed objects are never resumed by Update; DropEnded cancels them.
 */
#include "host/scene/task.h"

#include "host/clock.h"
#include "host/guard.h"
#include "host/scene/tween.h"

namespace host {

ObjectRef OwnerOf(const Behaviour& behaviour) { return behaviour.object(); }
ObjectRef OwnerOf(const Object& object) { return object; }

// owned tells a task without an owner from one whose owner is gone: the reference is empty in both
// cases.
bool Routine::isOrphan() const { return owned && (!owner || owner->isDestroyed()); }

void Routine::Drop()
{
    if (!handle) return;
    // The handle is emptied first, so a destructor in the coroutine that leads back here finds
    // nothing left to destroy.
    std::exchange(handle, {}).destroy();
    state->Finish(TaskState::Status::Cancelled);
}

TaskState::~TaskState()
{
    if (status_ == Status::Failed && !seen_) LogFailure(error_);
}

void TaskState::Finish(Status status, std::exception_ptr error)
{
    // The first result stands; later ones are ignored.
    if (status_ != Status::Running) return;
    status_ = status;
    error_ = std::move(error);
    for (std::shared_ptr<Routine>& routine : awaiting_) Tasks::current().Resume(std::move(routine));
    awaiting_.clear();
}

void TaskState::Await(std::shared_ptr<Routine> routine)
{
    // A finished state wakes nobody again, so a late routine is passed on directly.
    if (status_ == Status::Running)
        awaiting_.push_back(std::move(routine));
    else
        Tasks::current().Resume(std::move(routine));
}

void TaskState::ThrowIfFailed()
{
    if (status_ == Status::Cancelled) throw TaskCancelled();
    if (status_ == Status::Failed) std::rethrow_exception(error());
}

void PromiseBase::Begin(std::coroutine_handle<> handle, std::shared_ptr<TaskState> state)
{
    routine->handle = handle;
    routine->state = std::move(state);
    Tasks::current().Add(routine);
}

void PromiseBase::Finish(TaskState::Status status, std::exception_ptr error)
{
    // Marks the routine as ended before others hear of it, so Drop won't destroy its frame.
    routine->handle = {};
    routine->state->Finish(status, std::move(error));
}

void PromiseBase::unhandled_exception()
{
    try {
        // Thrown again only to tell the types apart: TaskCancelled, which ThrowIfFailed throws for
        // a cancelled task, counts as a cancellation, not a failure.
        throw;
    } catch (const TaskCancelled&) {
        Finish(TaskState::Status::Cancelled);
    } catch (...) {
        Finish(TaskState::Status::Failed, std::current_exception());
    }
}

Tasks::Tasks() : mailbox_(std::make_shared<Mailbox>()) {}

Tasks::~Tasks()
{
    for (size_t i = 0; i < routines_.size(); ++i) routines_[i]->Drop();
}

void Tasks::Mailbox::Post(std::function<void()> call)
{
    const std::lock_guard lock(mutex_);
    calls_.push_back(std::move(call));
}

void Tasks::Update()
{
    std::vector<std::function<void()>> calls;
    {
        const std::lock_guard lock(mailbox_->mutex_);
        // Swapped out so the calls run without the lock: one that posts again doesn't block
        // itself, and its call waits for the next Update.
        calls.swap(mailbox_->calls_);
    }
    for (const auto& call : calls) Guarded(call);

    std::erase_if(waiting_, [this](Waiting& wait) {
        if (!wait.routine->handle) return true;
        if (wait.routine->isOrphan()) return false; // ends with its object
        // Both limits must be reached. NextFrame and Delay leave the one they don't use at 0,
        // which holds back nothing.
        if (clock().frame() < wait.frame || clock().unscaledTime() < wait.unscaledTime) return false;
        try {
            if (wait.condition && !(*wait.condition)()) return false;
        } catch (...) {
            LogFailure(std::current_exception());
            wait.routine->Drop();
            return true;
        }
        Resume(std::move(wait.routine));
        return true;
    });

    // A task that ends here may let others continue, still in this frame.
    for (size_t i = 0; i < ready_.size(); ++i) {
        // The local copy keeps the routine alive while it runs, even if ready_ grows and moves.
        const std::shared_ptr<Routine> routine = std::move(ready_[i]);
        if (routine->handle && !routine->isOrphan()) routine->handle.resume();
    }
    ready_.clear();
    std::erase_if(routines_, [](const std::shared_ptr<Routine>& routine) { return !routine->handle; });
}

void Tasks::DropEnded()
{
    // Goes by index, since ending one routine may start others.
    for (size_t i = 0; i < routines_.size(); ++i)
        if (routines_[i]->isOrphan()) routines_[i]->Drop();
}

TimeWait NextFrame(int count) { return {clock().frame() + count, 0}; }
TimeWait Delay(double seconds) { return {0, clock().unscaledTime() + seconds}; }

void Cancellation::Cancel() const
{
    // The flag is set before the calls run, so cancelling again from one of them does nothing, and
    // OnCancel then runs its call at once.
    if (std::exchange(state_->cancelled, true)) return;
    for (const auto& call : std::exchange(state_->calls, {})) Guarded(call);
}

void Cancellation::CancelAfter(float seconds) const
{
    DelayedCall(seconds, [cancellation = *this] { cancellation.Cancel(); }).IgnoreTimeScale();
}

void Cancellation::OnCancel(std::function<void()> call) const
{
    if (isCancelled())
        Guarded(call);
    else
        state_->calls.push_back(std::move(call));
}

} // namespace host
