/*
 * Ties the savegame to its copy in the cloud. The first system makes the feature's entity, the
 * second creates the service and mirrors its state on that entity, the third uploads from the
 * app's final barrier, and the last sets the badge. Their order matters: the service's callback
 * looks the entity up, and the badge system expects the service to be there.
 */
#include "savegame/cloud/cloud_save.h"

#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "ecs/contexts.h"
#include "host/outside/outside.h"
#include "savegame/cloud/cloud_save_service.h"

namespace {

const host::TimeSpan kBetweenUploads = host::TimeSpan::Seconds(60);

class CloudSaveFeatureInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit CloudSaveFeatureInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override { game_.isCloudSaveFeature(true); }
    GameContext& game_;
};

class CloudSaveServiceInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit CloudSaveServiceInitializeSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override
    {
        const auto service = std::make_shared<CloudSaveService>(contexts_);
        contexts_.service.SetCloudSaveService(service);
        const auto show = [&game = contexts_.game](bool isEnabled) {
            game.cloudSaveFeatureEntity()->isActive(isEnabled);
        };
        // The callback tells of changes, so the state at the start is shown by hand.
        show(service->IsCloudSaveEnabled());
        service->OnCloudSaveStateChanged(show);
    }

    Contexts& contexts_;
};

/// Sends the savegame about once a minute, and at once when somebody asks for it.
class CloudSaveUploadSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit CloudSaveUploadSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app,
                         ecs::Added(ecs::AnyOf(AppMatcher::SavegameWrite(), AppMatcher::CloudSavegameWrite()))),
          contexts_(contexts)
    {}

private:
    bool Filter(const AppEntity&) const override
    {
        return contexts_.app.isFirebaseInit() && contexts_.service.hasCloudSaveService();
    }
    void Execute(std::span<AppEntity* const>) override
    {
        const std::shared_ptr<CloudSaveService> service = contexts_.service.cloudSaveService();
        // Leaving here keeps a request's flag. One that arrives during an upload is thus still due
        // when the next write of the savegame starts this system.
        if (!service->IsCloudSaveEnabled() || *isUploading_ || !isDue(service->LastSyncTimeUtc())) return;
        // Cleared before the upload starts, so that a request made while it runs isn't wiped out
        // by its end.
        contexts_.app.isCloudSavegameWrite(false);
        *isUploading_ = true;
        // The callback holds the shared flag and a logger but not the system, which may be gone
        // when the upload ends. A failure has to reset the flag as well, or no upload would ever
        // start again.
        service->UploadSavegameAsync().Then(
            [logger = GetCloudSaveLogger(contexts_.service), isUploading = isUploading_](const host::Task<>& upload) {
                if (upload.isFailed())
                    logger.Warning(upload.error(), "Failed to update cloud save");
                else
                    logger.Info("Successfully updated cloud save");
                *isUploading = false;
            });
    }
    bool isDue(const host::DateTime& last) const
    {
        if (contexts_.app.isCloudSavegameWrite()) return true;
        const host::DateTime now = DateTimeProvider::UtcNow();
        // With the last upload at 12:00:00, 12:00:45 is too early and 12:01:01 is due. If the
        // clock now says 11:50, the second comparison makes it due; the first alone would wait
        // until after 12:01.
        return now - last > kBetweenUploads || last - now > kBetweenUploads; // the clock may have been set back
    }

    Contexts& contexts_;
    std::shared_ptr<bool> isUploading_ = std::make_shared<bool>(false);
};

/// Who has an account but no copy in the cloud gets a badge.
class CloudSaveNotificationUpdateSystem final : public ecs::ReactiveSystem<AppEntity>, public ecs::InitializeSystem {
public:
    explicit CloudSaveNotificationUpdateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::FirebaseInit())),
          contexts_(contexts)
    {}

private:
    void Initialize() override
    {
        contexts_.service.cloudSaveService()->OnCloudSaveStateChanged(
            [&game = contexts_.game](bool isEnabled) { Update(game, isEnabled); });
        // Firebase may have been ready before this system began to listen, and then no event would
        // follow.
        if (contexts_.app.isFirebaseInit()) Execute({});
    }
    bool Filter(const AppEntity& entity) const override { return entity.isFirebaseInit(); }
    void Execute(std::span<AppEntity* const>) override
    {
        Update(contexts_.game, contexts_.service.cloudSaveService()->IsCloudSaveEnabled());
    }
    static void Update(GameContext& game, bool isEnabled)
    {
        const auto& user = host::outside().accounts.currentUser();
        // Neither a missing user nor one with an empty address gets the badge.
        const bool hasAddress = user && !user->Email.value_or("").empty();
        game.cloudSaveFeatureEntity()->isNotification(hasAddress && !isEnabled);
    }

    Contexts& contexts_;
};

} // namespace

CloudSaveFeature::CloudSaveFeature(Contexts& contexts)
{
    Add<CloudSaveFeatureInitializeSystem>(contexts);
    Add<CloudSaveServiceInitializeSystem>(contexts);
    contexts.app.finalBarrier()->Add<CloudSaveUploadSystem>(contexts);
    Add<CloudSaveNotificationUpdateSystem>(contexts);
}
