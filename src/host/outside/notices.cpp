/*
 * Keeps scheduled notifications until TakeDue hands them out, and gives the device its messaging
 * token.
 */
#include "host/outside/notices.h"

#include "host/data/crypto.h"
#include "host/device.h"

namespace host {

Task<> Notifications::AskPermission()
{
    co_await NextFrame();
    if (permission == Permission::NotAsked) permission = Permission::Allowed;
}

std::optional<Notification> Notifications::TakeDue(const DateTime& utcNow)
{
    // Finds the first in the order of scheduling, not the earliest. While notifications are off,
    // it stays in the list.
    const auto due = std::ranges::find_if(
        scheduled, [&](const Scheduled& entry) { return entry.notification.fireTime.toUtc() <= utcNow; });
    if (due == scheduled.end() || !areEnabled()) return {};
    Notification notification = std::move(due->notification);
    scheduled.erase(due);
    return notification;
}

Task<> Messaging::Start(std::function<void(std::string token)> onToken)
{
    co_await NextFrame();
    // Made from the device's id, so the token is the same at each start.
    onToken("local-" + ToHex(Sha256("messaging " + device().uniqueId)).substr(0, 32));
}

} // namespace host
