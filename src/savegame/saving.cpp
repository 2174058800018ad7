#include "savegame/saving.h"

#include "app/barriers.h"
#include "app/logging.h"
#include "app/threads.h"
#include "currency/rewards/rewards.h"
#include "ecs/contexts.h"
#include "host/data/files.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "savegame/new_game.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"

namespace {

constexpr double kSecondsBetweenWrites = 10;

class SavegameLoadSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    SavegameLoadSystem(Contexts& contexts, std::shared_ptr<SavegameFiles> files)
        : contexts_(contexts),
          files_(std::move(files))
    {}

private:
    void Initialize() override
    {
        std::shared_ptr<Savegame> savegame = files_->LoadSavegame();
        if (!savegame) {
            Logger::Log("---NEW SAVEGAME CREATION---");
            savegame = CreateSavegame();
            contexts_.app.isFreshUser(true);
        }
        contexts_.game.SetInstallSavegame(savegame->Data.InstallSavegame);
        contexts_.game.SetIapSavegame(savegame->Data.IapSavegame);
        contexts_.game.SetGameSavegame(savegame->Data.GameSavegame);
        contexts_.app.SetSavegame(std::move(savegame));
        contexts_.app.isSavegameWrite(true);
    }

    Contexts& contexts_;
    std::shared_ptr<SavegameFiles> files_;
};

class AppTriggeredSavegameWriteSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit AppTriggeredSavegameWriteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AppPaused())),
          app_(contexts.app)
    {}

private:
    bool Filter(const AppEntity& entity) const override { return entity.isAppPaused(); }
    void Execute(std::span<AppEntity* const>) override { app_.isSavegameWrite(true); }
    AppContext& app_;
};

class ScheduledSavegameWriteSystem final : public ecs::ReactiveSystem<AppEntity>, public ecs::InitializeSystem {
public:
    explicit ScheduledSavegameWriteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Removed(AppMatcher::Timer())),
          app_(contexts.app)
    {}

private:
    void Initialize() override
    {
        app_.savegameEntity()->AddTimer(kSecondsBetweenWrites);
        app_.savegameEntity()->isEndless(true);
    }
    bool Filter(const AppEntity& entity) const override { return !entity.hasTimer() && entity.hasSavegame(); }
    void Execute(std::span<AppEntity* const>) override { app_.isSavegameWrite(true); }
    AppContext& app_;
};

class TriggerSaveOnPurchaseSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit TriggerSaveOnPurchaseSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::IapPurchaseSuccess())),
          app_(contexts.app)
    {}

private:
    bool Filter(const AppEntity& entity) const override { return entity.hasIapPurchaseSuccess(); }
    void Execute(std::span<AppEntity* const>) override
    {
        app_.isSavegameWrite(true);
        app_.isCloudSavegameWrite(true);
    }
    AppContext& app_;
};

/// The disk may take its time, except for what the player paid and where the run may end.
class SavegameWriteSystem final : public ecs::ReactiveSystem<AppEntity>, public ecs::TearDownSystem {
public:
    SavegameWriteSystem(Contexts& contexts, std::shared_ptr<SavegameFiles> files)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::SavegameWrite()),
                         ecs::Added(AppMatcher::IapPurchaseSuccess())),
          contexts_(contexts),
          files_(std::move(files))
    {}

private:
    void Execute(std::span<AppEntity* const> causes) override
    {
        const auto failed = [this, dispatcher = contexts_.app.mainThreadDispatcher()](const auto& error) {
            dispatcher->Enqueue([this, error] {
                LogError(error);
                if (error.isDiskFull) OpenUniqueView(contexts_.ui, "SavegameDiskFullPopup");
            });
        };
        files_->WriteSavegame(*contexts_.app.savegame(), failed);
        const bool isPurchase = std::ranges::any_of(causes, [](auto* cause) { return cause->hasIapPurchaseSuccess(); });
        if (isPurchase || contexts_.app.isAppPaused()) host::fileWriter().Wait();
    }
    void TearDown() override
    {
        files_->WriteSavegame(*contexts_.app.savegame(), LogError);
        host::fileWriter().Wait();
    }
    static void LogError(const SavegameFiles::WriteError& error)
    {
        Logger::Log(error.message);
        Logger::LogError("[SAVEGAME SAVE ERROR]\n" + error.cause);
    }

    Contexts& contexts_;
    std::shared_ptr<SavegameFiles> files_;
};

} // namespace

SavegameFeature::SavegameFeature(Contexts& contexts)
{
    const auto files = std::make_shared<SavegameFiles>();
    Add<SavegameLoadSystem>(contexts, files);
    Add<AppTriggeredSavegameWriteSystem>(contexts);
    Add<ScheduledSavegameWriteSystem>(contexts);
    contexts.app.finalBarrier()->Add<TriggerSaveOnPurchaseSystem>(contexts);
    contexts.app.finalBarrier()->Add<SavegameWriteSystem>(contexts, files);
}

void ShowMigrationSaveGameInfoMessagesSystem::Initialize()
{
    if (!contexts_.game.hasGameSavegame()) return;
    for (const auto& message : contexts_.game.gameSavegame()->MigrationsSaveGame.InfoMessagePopupData) {
        UiEntity& popup = contexts_.ui.CreateEntity();
        if (std::vector<GameEntityRef> rewards = CreateRewards(contexts_, message->Rewards); !rewards.empty()) {
            GameEntity& owner = contexts_.game.CreateEntity();
            owner.AddRewards(std::move(rewards));
            popup.AddGameEntityRef(owner);
        }
        popup.AddInfoMessage(message);
    }
}

host::Task<> ClearSavegame(Contexts& contexts)
{
    const std::shared_ptr<Savegame> savegame = CreateSavegame();
    // Should the write below fail, the next write of this run makes the new game the newest file all the same.
    savegame->SerializationCounter = contexts.app.savegame()->SerializationCounter;
    contexts.app.ReplaceSavegame(savegame);
    contexts.app.isSavegameWrite(true);
    return WriteCloudSavegame(SignSavegame(SerializeSavegame(*savegame), savegame->Id));
}

host::Task<> ResetSavegame(Contexts& contexts)
{
    auto cleared = ClearSavegame(contexts);
    co_await cleared;
    OpenUniqueViewInFront(contexts.ui, "LoggedOutAccountPopupUiView");
}
