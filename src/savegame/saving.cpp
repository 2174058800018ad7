/*
 * Loads the savegame at the start, shares its records with the running game and writes it back
 * when something sets `SavegameWrite`. The triggers for pause, timer and purchase only set that
 * flag; one system does the writing, after changes were noted in the same frame. Loading and
 * writing use the same `SavegameFiles`. While a purchase is being delivered, nothing is written.
 * Failures are reported back through the main thread's dispatcher, where they are counted and
 * shown to the player.
 */
#include "savegame/saving.h"

#include "app/barriers.h"
#include "app/logging.h"
#include "app/threads.h"
#include "ecs/bases.h"
#include "host/data/files.h"
#include "host/device.h"
#include "host/widgets/text.h"
#include "savegame/changes.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "savegame/mending.h"
#include "savegame/new_game.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

constexpr double kSecondsBetweenWrites = 10;
// With these numbers the notice comes at the 2nd failure in a row, then at the 32nd and the 62nd.
constexpr int32_t kFailuresUntilNotice = 2, kFailuresBetweenNotices = 30;

/// A path has no spaces at which a label could wrap: this one wraps between folders.
std::string InShortLines(std::string_view path)
{
    constexpr size_t kLongestLine = 32;
    std::string lines;
    while (path.size() > kLongestLine) {
        // Takes the last slash among the first 32 characters, or else the first one after them.
        // `npos` is the largest value, so `min` prefers a slash that exists. With slashes at 9, 30
        // and 40 it picks 30; with only one at 45, the line gets 46 characters.
        const size_t slash = std::min(path.rfind('/', kLongestLine - 1), path.find('/', kLongestLine));
        // Without any slash the rest can't be split and stays one long line.
        if (slash == path.npos) break;
        (lines += path.substr(0, slash + 1)) += '\n';
        // The slash stays at the end of its line. At least one character goes each time, so the
        // loop ends.
        path.remove_prefix(slash + 1);
    }
    return lines += path;
}

/// A message that shows, below its text, the folder in its entity's `Text`.
class FolderNoticeView final : public UiPrismView {
    void Setup() override { folder_->SetPlainText(InShortLines(entity().text())); }
    host::Child<host::Text> folder_{*this, "Folder"};
};

HOST_BEHAVIOUR(FolderNoticeView);

void OpenFolderNotice(UiContext& ui, std::string_view templateId, const std::filesystem::path& folder)
{
    OpenUniqueView(ui, templateId, [&](UiEntity& notice) { notice.AddText(folder.string()); });
}

/// When there are files but none loads, the first screen shows a message.
struct SavegameLoadSystem final : UiReaction, ecs::InitializeSystem {
    SavegameLoadSystem(Contexts& all, std::shared_ptr<SavegameFiles> files)
        : UiReaction(all, Gained(UiMatcher::MainScreenType())),
          files_(std::move(files))
    {}
    void Initialize() override
    {
        std::shared_ptr<Savegame> savegame = files_->LoadSavegame();
        if (savegame) {
            MendSavegame(*savegame);
            // Without a date, this copy couldn't be compared with another one to find the later.
            if (savegame->Data.LastChanges.empty()) NoteChange(*savegame); // an older version has noted none
        } else {
            Logger::Log("---NEW SAVEGAME CREATION---");
            savegame = CreateSavegame();
            app.isFreshUser(true);
            // Only remembered here: the message needs the main screen, and `Execute` opens it when
            // that appears.
            mustTell_ = files_->hasSetAside();
        }
        // The contexts share these records with the savegame instead of owning copies. This must
        // come before the move below, which leaves `savegame` empty.
        game.SetInstallSavegame(savegame->Data.InstallSavegame);
        game.SetIapSavegame(savegame->Data.IapSavegame);
        game.SetGameSavegame(savegame->Data.GameSavegame);
        app.SetSavegame(std::move(savegame));
        // Brings a new or mended savegame to the disk without waiting for the timer.
        app.isSavegameWrite(true);
    }
    void Execute(UiEntities) override
    {
        // The exchange clears the flag, so a later return to the main screen doesn't show the
        // message again.
        if (std::exchange(mustTell_, false)) OpenFolderNotice(ui, "SavegameUnreadablePopup", setAsideFolder());
    }

    std::shared_ptr<SavegameFiles> files_;
    bool mustTell_ = false;
};

struct AppTriggeredSavegameWriteSystem final : AppReaction {
    explicit AppTriggeredSavegameWriteSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPaused())) {}
    void Execute(AppEntities) override { app.isSavegameWrite(true); }
};

struct ScheduledSavegameWriteSystem final : AppReaction, ecs::InitializeSystem {
    explicit ScheduledSavegameWriteSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::Timer())) {}
    void Initialize() override
    {
        // The timer sits on the savegame's entity, so the savegame must have been loaded before.
        app.savegameEntity()->AddTimer(kSecondsBetweenWrites);
        app.savegameEntity()->isEndless(true);
    }
    // Other entities have timers too; only the savegame's own may cause a write.
    bool Accepts(const AppEntity& entity) const override { return entity.hasSavegame(); }
    void Execute(AppEntities) override { app.isSavegameWrite(true); }
};

struct TriggerSaveOnPurchaseSystem final : AppReaction {
    explicit TriggerSaveOnPurchaseSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::IapPurchaseSuccess())) {}
    void Execute(AppEntities) override
    {
        app.isSavegameWrite(true);
        app.isCloudSavegameWrite(true);
    }
};

/// Notes the time when the player buys, earns or gets something, before that is written. Settings and views don't
/// count, and neither do goods that the store restores in every savegame; a paid delivery notes itself.
struct ChangeNoteSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        // Leaves `standing_` as it was before the delivery, so the next comparison is with that
        // state.
        if (IsDeliveringPurchase(game)) return;
        const VanguardsSavegame& progress = *game.gameSavegame();
        const AgeSavegame& age = progress.AgesSavegame.CurrentAge;
        const Standing now{progress.CurrencySavegame, age.CoinsAmount, age.AgeId, age.TimelineId};
        // In the first frame there is no earlier standing, `value_or` yields the current one and
        // nothing counts as moved. Later, coins going from 100 to 90 count just as a rise does.
        const bool hasMoved = std::exchange(standing_, now).value_or(now) != now;
        Savegame& savegame = *app.savegame();
        // After `ClearSavegame` the app holds the new game while the player still changes the old
        // records. Noting those changes would date the new game by progress it doesn't have.
        const bool isNext = savegame.Data.GameSavegame.get() != &progress; // a new game, for the next start
        if ((hasMoved || !gains_.isEmpty()) && !isNext) NoteChange(savegame);
    }
    ecs::Group<GameEntity>& gains_ =
        game.GetGroup(ecs::AnyOf(GameMatcher::Claim(), GameMatcher::Collect(), GameMatcher::UpgradeAll()));
    using Standing = std::tuple<CurrencySavegame, double, int32_t, int32_t>;
    // A copy, not a reference: the records change in place, so a reference would equal the current
    // state every time.
    std::optional<Standing> standing_;
};

/// The write may take its time, except after a purchase and where the run may end.
struct SavegameWriteSystem final : AppReaction, ecs::TearDownSystem {
    SavegameWriteSystem(Contexts& all, std::shared_ptr<SavegameFiles> files)
        : AppReaction(all, Added(AppMatcher::SavegameWrite()), Added(AppMatcher::IapPurchaseSuccess())),
          files_(std::move(files))
    {}
    void Execute(AppEntities causes) override
    {
        if (IsDeliveringPurchase(game)) return; // the end of the delivery asks for a write
        // Shared, because the callback may run after this method has returned.
        const auto hasFailed = std::make_shared<bool>(false);
        const auto failed = [this, hasFailed, write = ++writes_,
                             dispatcher = app.mainThreadDispatcher()](const auto& error) {
            *hasFailed = true;
            // Counting and opening views belong to the main thread, so the callback only queues
            // them.
            dispatcher->Enqueue([this, write, error] { OnFailed(write, error); });
        };
        files_->WriteSavegame(*app.savegame(), failed);
        const bool isPurchase = std::ranges::any_of(causes, [](auto* cause) { return cause->hasIapPurchaseSuccess(); });
        IapSavegame& purchases = *app.savegame()->Data.IapSavegame;
        // The usual write goes on in the background. Unconfirmed purchases also force the wait,
        // since they must be known to be on the disk.
        if (!isPurchase && !app.isAppPaused() && purchases.GrantedPurchases.empty()) return;
        host::fileWriter().Wait();
        // The flag is final only after the wait. After a failure the old set stays, so no purchase
        // is taken for stored when it may not be.
        if (!*hasFailed) purchases.purchasesOnDisk = purchases.GrantedPurchases;
    }
    void TearDown() override
    {
        // Failures are only logged here, as no screen will follow. The wait comes even when the
        // write is skipped, because an earlier one may still be under way.
        if (!IsDeliveringPurchase(game)) files_->WriteSavegame(*app.savegame(), LogError);
        host::fileWriter().Wait();
    }
    void OnFailed(int32_t write, const SavegameFiles::WriteError& error)
    {
        LogError(error);
        // Failures are in a row when their write numbers are adjacent: after writes 5 and 6 the
        // count is 2, but if 7 succeeds and 8 fails, it is 1 again.
        failuresInARow_ = std::exchange(lastFailedWrite_, write) == write - 1 ? failuresInARow_ + 1 : 1;
        if (error.isDiskFull)
            OpenUniqueView(ui, "SavegameDiskFullPopup");
        else if (failuresInARow_ % kFailuresBetweenNotices == kFailuresUntilNotice)
            OpenFolderNotice(ui, "SavegameUnwritablePopup", host::device().dataFolder);
    }
    static void LogError(const SavegameFiles::WriteError& error)
    {
        Logger::Log(error.message);
        Logger::LogError("[SAVEGAME SAVE ERROR]\n" + error.cause);
    }

    std::shared_ptr<SavegameFiles> files_;
    int32_t writes_ = 0, lastFailedWrite_ = 0, failuresInARow_ = 0;
};

} // namespace

bool IsDeliveringPurchase(GameContext& game)
{
    // Pending alone isn't enough, as other entities can be pending as well; an `IapId` makes it a
    // purchase.
    return !game.GetGroup(ecs::AllOf(GameMatcher::IapId(), GameMatcher::Pending())).isEmpty();
}

SavegameFeature::SavegameFeature(Contexts& contexts)
{
    const auto files = std::make_shared<SavegameFiles>();
    Add<SavegameLoadSystem>(contexts, files);
    Add<AppTriggeredSavegameWriteSystem>(contexts);
    Add<ScheduledSavegameWriteSystem>(contexts);
    // The order in the barrier matters: the purchase sets its flags and the change gets its date
    // before the write system takes the savegame.
    contexts.app.finalBarrier()->Add<TriggerSaveOnPurchaseSystem>(contexts);
    contexts.app.finalBarrier()->Add<ChangeNoteSystem>(contexts);
    contexts.app.finalBarrier()->Add<SavegameWriteSystem>(contexts, files);
}

// The first test compares pointers, not contents: `ClearSavegame` gives the app a new purchase
// record while the game context keeps the old one.
bool IsProgressAbandoned(Contexts& contexts)
{
    // Cloud save is `Pending` while the cloud's progress waits for the restart. Before that, the player may be asked.
    return contexts.game.iapSavegame() != contexts.app.savegame()->Data.IapSavegame ||
           contexts.game.cloudSaveFeatureEntity()->isPending() ||
           !contexts.ui.GetGroup(UiMatcher::CloudSaveMetadata()).isEmpty();
}

host::Task<> ClearSavegame(Contexts& contexts)
{
    const std::shared_ptr<Savegame> savegame = CreateSavegame();
    // If the write below fails, the next write of this run still makes the new game the newest file.
    savegame->SerializationCounter = contexts.app.savegame()->SerializationCounter;
    // Only the app's savegame is replaced. The game context keeps the old records, so this run
    // goes on with them, but their changes no longer reach the disk.
    contexts.app.ReplaceSavegame(savegame);
    contexts.app.isSavegameWrite(true);
    Logger::Log("Adding checksum to save file...");
    // The caller must await the task to learn whether the cloud write failed; the local write is
    // separate and happens through the flag above.
    return WriteCloudSavegame(SignSavegame(SerializeSavegame(*savegame), savegame->Id));
}
