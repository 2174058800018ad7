/*
 * Logs a caught failure first, then reports it where a crash reporter exists.
 */
#include "host/guard.h"

#include "host/log.h"
#include "host/outside/telemetry.h"

namespace host {

void LogFailure(std::exception_ptr failure)
{
    log().Exception(failure);
    if (CrashReporter::exists()) CrashReporter::current().Report(Log::FullText(failure));
}

} // namespace host
