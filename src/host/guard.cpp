#include "host/guard.h"

#include "host/log.h"
#include "host/outside/outside.h"

namespace host {

void LogFailure(std::exception_ptr failure)
{
    log().Exception(failure);
    if (Outside::exists()) outside().crashReporter.Report(Log::fullText(failure));
}

} // namespace host
