/*
 * Wraps the device's notification centre as a service of the app and keeps it empty while the
 * player is in the game. The first system creates the service; the second registers the translated
 * channels through it and cancels what is still scheduled, so they must run in that order. A
 * reaction to the end of a pause cancels again. The button view either asks for permission or,
 * once it was denied, opens the device's settings.
 */
#include "platform/push_notifications.h"

#include "app/barriers.h"
#include "app/logging.h"
#include "app/translate.h"
#include "ecs/bases.h"
#include "host/outside/outside.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

// Each id has two uses: it names the channel when scheduling, and it begins the translation keys,
// as in GameNotificationChannelName. Changing one needs new texts as well.
constexpr char kGameChannel[] = "Game";
constexpr char kLeaderboardsChannel[] = "Leaderboards";

class PushNotificationService final : public IPushNotificationService {
public:
    void Initialize(std::span<const host::Notifications::Channel> channels) override
    {
        for (const auto& channel : channels) center_.AddChannel(channel);
    }
    void ScheduleNotification(host::Notification notification, std::string channelId) override
    {
        center_.Schedule(std::move(notification), std::move(channelId));
    }
    void StopAllNotifications() override { center_.CancelAll(); }
    bool AreNotificationsEnabled() const override { return center_.areEnabled(); }
    bool AreNotificationsDenied() const override
    {
        return center_.permission == host::Notifications::Permission::Denied;
    }
    host::Task<> RequestAuthorization() override
    {
        auto asked = center_.AskPermission();
        co_await asked;
        // Read from the centre after the wait, since the permission is kept there and not taken
        // from the task.
        Logger::Log(host::Format("Android permission result: {0}", int(center_.permission)));
    }

private:
    // A reference to the shared centre, so the service keeps no permission or schedule of its own.
    host::Notifications& center_ = host::outside().notifications;
};

struct InitializePushNotificationFrameworkSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        contexts.service.SetPushNotificationService(std::make_shared<PushNotificationService>());
    }
};

struct InitializePushNotificationSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        std::vector<host::Notifications::Channel> channels;
        for (const std::string id : {kGameChannel, kLeaderboardsChannel})
            channels.push_back({id, Translate("General", id + "NotificationChannelName"),
                                Translate("General", id + "NotificationChannelDescription")});
        contexts.service.pushNotificationService()->Initialize(channels);
        // The player is back in the game, so what an earlier run scheduled has no purpose any
        // more.
        contexts.service.pushNotificationService()->StopAllNotifications();
    }
};

// Reacts when the flag AppPaused is removed, that is on the return and not on leaving, when
// features schedule theirs.
struct ResetPushNotesSystem final : AppReaction {
    explicit ResetPushNotesSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::AppPaused())) {}
    void Execute(AppEntities) override { contexts.service.pushNotificationService()->StopAllNotifications(); }
};

class EnableNotificationsButtonView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            IPushNotificationService& service = *contexts().service.pushNotificationService();
            // After a denial the settings are the way left, so no new request is made. In the
            // other cases the permission is asked for.
            if (service.AreNotificationsDenied())
                host::outside().notifications.OpenSettings();
            else
                service.RequestAuthorization();
            // Closes at once, without waiting for the player's answer to the request.
            entity().isOpen(false);
        });
    }
    host::Child<PrismButton> button_{*this, "Button"};
};

HOST_BEHAVIOUR(EnableNotificationsButtonView);

} // namespace

void ScheduleGameNotification(Contexts& contexts, std::string title, const host::DateTime& fireTime, std::string text)
{
    contexts.service.pushNotificationService()->ScheduleNotification(
        {{}, std::move(title), std::move(text), "icon_0", "icon_1", {}, fireTime}, kGameChannel);
}

PushNotificationsFeature::PushNotificationsFeature(Contexts& contexts)
{
    Add<InitializePushNotificationFrameworkSystem>(contexts);
    Add<InitializePushNotificationSystem>(contexts);
    // The reset is added to the barrier before the game and not to this feature, so it runs at the
    // barrier's place in the order.
    contexts.app.beforeGameBarrier()->Add<ResetPushNotesSystem>(contexts);
}
