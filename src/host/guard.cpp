#include "host/guard.h"

#include <cstdio>

namespace host {

void LogFailure(std::exception_ptr failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    } catch (...) {
        std::fprintf(stderr, "unknown failure\n");
    }
}

} // namespace host
