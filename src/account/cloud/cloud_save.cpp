/*
 * Starts cloud save, uploads the savegame while the game runs and shows the state on the feature's
 * entity. Setup creates that entity and registers the service, whose callbacks then switch the
 * active and badge flags whenever cloud save goes on or off. Write flags in the app context drive
 * the uploads, which run one at a time.
 */
#include "account/cloud/cloud_save.h"

#include "account/cloud/cloud_save_service.h"
#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "ecs/bases.h"
#include "host/outside/outside.h"
#include "savegame/saving.h"

namespace {

const host::TimeSpan kBetweenUploads = host::TimeSpan::Seconds(60);

struct CloudSaveFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { game.isCloudSaveFeature(true); }
};

struct CloudSaveServiceInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const auto service = std::make_shared<CloudSaveService>(contexts);
        contexts.service.SetCloudSaveService(service);
        const auto show = [&game = game](bool isEnabled) { game.cloudSaveFeatureEntity()->isActive(isEnabled); };
        // The callback reports changes only, so the state loaded with the savegame is applied once
        // by hand.
        show(service->IsCloudSaveEnabled());
        service->OnCloudSaveStateChanged(show);
    }
};

/// Sends the savegame about once a minute, and at once on request.
struct CloudSaveUploadSystem final : AppReaction {
    explicit CloudSaveUploadSystem(Contexts& all)
        : AppReaction(all, Added(AnyOf(AppMatcher::SavegameWrite(), AppMatcher::CloudSavegameWrite())))
    {}
    bool Accepts(const AppEntity&) const override
    {
        return app.isCloudProviderInit() && contexts.service.hasCloudSaveService();
    }
    void Execute(AppEntities) override
    {
        const std::shared_ptr<CloudSaveService> service = contexts.service.cloudSaveService();
        // A request turned down here or below keeps its flag, so the next accepted write uploads
        // without waiting for the interval.
        if (!service->IsCloudSaveEnabled() || *isUploading_ || !IsDue(service->LastSyncTimeUtc())) return;
        if (IsDeliveringPurchase(game)) return;
        // Cleared before the upload starts, so a request made while it runs survives for the next
        // one.
        app.isCloudSavegameWrite(false);
        *isUploading_ = true;
        // The callback shares the flag instead of holding the system, and resets it after a
        // failure too, or no further upload would start.
        service->UploadSavegameAsync().Then(
            [logger = GetCloudSaveLogger(contexts.service), isUploading = isUploading_](const host::Task<>& upload) {
                if (upload.isFailed())
                    logger.Warning(upload.error(), "Failed to update cloud save");
                else
                    logger.Info("Successfully updated cloud save");
                *isUploading = false;
            });
    }
    bool IsDue(const host::DateTime& last) const
    {
        if (app.isCloudSavegameWrite()) return true;
        const host::DateTime now = DateTimeProvider::UtcNow();
        // With a last sync at 12:00:00, 12:01:00 is still too early and 12:01:01 is due. A clock
        // set back to 11:50 is due at once.
        return now - last > kBetweenUploads || last - now > kBetweenUploads; // the clock may have been set back
    }

    std::shared_ptr<bool> isUploading_ = std::make_shared<bool>(false);
};

/// A player with an account but no copy in the cloud gets a badge.
struct CloudSaveNotificationUpdateSystem final : AppReaction, ecs::InitializeSystem {
    explicit CloudSaveNotificationUpdateSystem(Contexts& all)
        : AppReaction(all, Gained(AppMatcher::CloudProviderInit()))
    {}
    void Initialize() override
    {
        contexts.service.cloudSaveService()->OnCloudSaveStateChanged(
            [&game = game](bool isEnabled) { Update(game, isEnabled); });
        // The provider may have been ready before this system could react.
        if (app.isCloudProviderInit()) Execute({});
    }
    void Execute(AppEntities) override { Update(game, contexts.service.cloudSaveService()->IsCloudSaveEnabled()); }
    static void Update(GameContext& game, bool isEnabled)
    {
        const auto& user = host::outside().accounts.currentUser();
        const bool hasAddress = user && !user->Email.value_or("").empty();
        game.cloudSaveFeatureEntity()->isNotification(hasAddress && !isEnabled);
    }
};

} // namespace

CloudSaveFeature::CloudSaveFeature(Contexts& contexts)
{
    // The order matters: the service setup needs the entity, and the badge system needs the
    // registered service.
    Add<CloudSaveFeatureInitializeSystem>(contexts);
    Add<CloudSaveServiceInitializeSystem>(contexts);
    contexts.app.finalBarrier()->Add<CloudSaveUploadSystem>(contexts);
    Add<CloudSaveNotificationUpdateSystem>(contexts);
}
