// Push notifications: how the game calls back a player who has left it. Features schedule theirs when the app pauses;
// all are cancelled when it comes back.
#pragma once

#include "ecs/system.h"
#include "host/outside/notices.h"

class Contexts;

/// contexts.service.pushNotificationService()
class IPushNotificationService {
public:
    virtual ~IPushNotificationService() = default;

    virtual void Initialize(std::span<const host::Notifications::Channel> channels) = 0;
    virtual void ScheduleNotification(host::Notification notification, std::string channelId) = 0;
    virtual void StopAllNotifications() = 0;
    virtual bool AreNotificationsEnabled() const = 0;
    /// Only the device's settings can allow them again.
    virtual bool AreNotificationsDenied() const = 0;
    virtual host::Task<> RequestAuthorization() = 0;
};

/// With the game's icons, on the channel "Game".
void ScheduleGameNotification(Contexts& contexts, std::string title, const host::DateTime& fireTime,
                              std::string text = {});

class PushNotificationsFeature final : public ecs::Feature {
public:
    explicit PushNotificationsFeature(Contexts& contexts);
};
