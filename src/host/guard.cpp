#include "host/guard.h"

#include "host/log.h"
#include "host/outside/outside.h"

namespace host {

void LogFailure(std::exception_ptr failure)
try {
    std::rethrow_exception(failure);
} catch (const std::exception& error) {
    log().Exception(error);
    if (Outside::exists()) outside().crashReporter.Report(error);
} catch (...) {
    log().Exception(failure);
}

} // namespace host
