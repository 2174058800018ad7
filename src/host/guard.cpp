#include "host/guard.h"

#include "host/log.h"

namespace host {

void LogFailure(std::exception_ptr failure) { log().Exception(failure); }

} // namespace host
