// Guard: what a callback throws ends that callback only.
#pragma once

#include <exception>

namespace host {

/// Writes the exception to the engine's log and to the crash reports.
void LogFailure(std::exception_ptr failure);

template <class Callback>
void Guarded(Callback&& callback)
{
    try {
        callback();
    } catch (...) {
        LogFailure(std::current_exception());
    }
}

} // namespace host
