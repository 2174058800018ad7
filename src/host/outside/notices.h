// Notices: how the device calls its player while the game is away.
#pragma once

#include "host/data/date_time.h"
#include "host/math.h"
#include "host/scene/task.h"

#include <functional>

namespace host {

struct Notification {
    std::string group;
    std::string title;
    std::string text;
    std::string smallIcon;
    std::string largeIcon;
    std::optional<Color> color;
    DateTime fireTime;
};

/// The local ones show in the title of the minimised window.
class Notifications {
public:
    enum class Permission { NotAsked = 0, Allowed = 1, Denied = 2, DeniedForever = 3 };
    struct Channel {
        std::string id;
        std::string name;
        std::string description;
    };
    struct Scheduled {
        Notification notification;
        std::string channel;
    };

    void AddChannel(Channel channel) { channels.push_back(std::move(channel)); }
    void Schedule(Notification notification, std::string channel)
    {
        scheduled.push_back({std::move(notification), std::move(channel)});
    }
    void CancelAll() { scheduled.clear(); }

    bool areEnabled() const { return permission != Permission::Denied; }
    Task<> AskPermission();
    /// A desktop has no such page: asking for it counts as permission.
    void OpenSettings() { permission = Permission::Allowed; }

    /// Removes and returns a notification that is due.
    std::optional<Notification> TakeDue(const DateTime& utcNow);

    std::vector<Channel> channels;
    std::vector<Scheduled> scheduled;
    Permission permission = Permission::NotAsked;
};

/// Push messages from a server. The local one hands out the token that names this device, and never receives any.
struct Messaging {
    struct Message {
        std::string notification;
        std::string id;
        std::string from;
        std::string to;
    };
    Task<> Start(std::function<void(std::string token)> onToken);

    std::function<void(const Message&)> onMessage;
};

} // namespace host
