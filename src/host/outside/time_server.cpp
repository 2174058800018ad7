/*
 * Answers a frame later with the device's UTC time less `behindDevice`, or fails.
 */
#include "host/outside/time_server.h"

#include "host/clock.h"

namespace host {

Task<std::string> TimeServer::Ask()
{
    co_await nextFrame();
    if (!isReachable) throw std::runtime_error("The time server can't be reached");
    co_return (clock().utcNow() - behindDevice).text();
}

} // namespace host
