#include "account/cloud/cloud_save_service.h"

#include "account/providers.h"
#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "app/logging.h"
#include "ecs/contexts.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/outside/outside.h"
#include "platform/sign_in.h"
#include "savegame/changes.h"
#include "savegame/files.h"
#include "savegame/format.h"
#include "savegame/records/savegame.h"
#include "savegame/saving.h"
#include "shop/store/iap_service.h"
#include "stats/boost_data.h"
#include "ui/unique_views.h"

#include <ranges>

namespace {

/// The metadata that the cloud keeps beside the savegame.
struct SavegameMetadata {
    std::string DeviceId;
    std::string SavegameId;
    std::string AppVersion;
    int32_t SavegameVersion = 0;
    host::DateTime UpdateTimeUtc;
    int32_t AgeIdx = 0;
    int32_t TimelineIdx = 0;
    double AllUnitDamage = 0;
    double AllUnitHealth = 0;
    ChangeDates LastChanges;  ///< as in the savegame
    bool HasPurchases = true; ///< older versions of the game don't say

    void Describe(host::Fields& f)
    {
        f("DeviceId", DeviceId)("SavegameId", SavegameId)("AppVersion", AppVersion)("SavegameVersion", SavegameVersion);
        f("UpdateTimeUtc", UpdateTimeUtc)("AgeIdx", AgeIdx)("TimelineIdx", TimelineIdx);
        f("AllUnitDamage", AllUnitDamage)("AllUnitHealth", AllUnitHealth)("LastChanges", LastChanges, {});
        f("HasPurchases", HasPurchases, true);
    }
};

struct SavegameDocumentData {
    SavegameMetadata Metadata;
    std::string Data; ///< the savegame as text

    void Describe(host::Fields& f) { f("Metadata", Metadata)("Data", Data); }
};

/// The one device that may write the account's savegame.
struct ActiveSyncData {
    std::string DeviceId;
    std::string SavegameId;

    void Describe(host::Fields& f) { f("DeviceId", DeviceId)("SavegameId", SavegameId); }
};

std::string savegamePath() { return "SaveGames/" + UserId(); }
std::string activeSyncPath() { return "ActiveSyncs/" + UserId(); }

/// Goods that the store restores in every savegame don't count.
bool HasPurchases(const Contexts& contexts)
{
    std::set<int32_t> bought = contexts.app.savegame()->Data.IapSavegame->BoughtIapIds;
    for (const host::Store::Product& product : contexts.service.iapIdService()->products())
        if (product.IsLasting) bought.erase(product.IapId);
    return !bought.empty();
}

SavegameMetadata CreateMetadata(Contexts& contexts)
{
    const Savegame& savegame = *contexts.app.savegame();
    const AgeSavegame& age = savegame.Data.GameSavegame->AgesSavegame.CurrentAge;
    const BoostData boosts = GetBoostData(contexts.game);
    return {.DeviceId = host::device().uniqueId,
            .SavegameId = savegame.Id,
            .AppVersion = host::device().version,
            .SavegameVersion = savegame.Version,
            .UpdateTimeUtc = DateTimeProvider::UtcNow(),
            .AgeIdx = age.AgeId,
            .TimelineIdx = age.TimelineId,
            .AllUnitDamage = boosts.AllUnitDamage,
            .AllUnitHealth = boosts.AllUnitHealth,
            .LastChanges = savegame.Data.LastChanges,
            .HasPurchases = HasPurchases(contexts)};
}

/// A savegame isn't newer only because it was opened or uploaded today.
host::DateTime LastPlayed(const SavegameMetadata& data)
{
    const auto changes = std::views::values(data.LastChanges);
    if (changes.empty()) return data.UpdateTimeUtc;
    return std::min(std::ranges::max(changes), data.UpdateTimeUtc); // the clock may have been set back
}

CloudSaveMetadata BuildMetadata(const SavegameMetadata& data)
{
    return {.AppVersion = Version::Parse(data.AppVersion).value_or(Version{}),
            .SavegameVersion = data.SavegameVersion,
            .AgeIdx = data.AgeIdx,
            .TimelineIdx = data.TimelineIdx,
            .AllUnitDamage = data.AllUnitDamage,
            .AllUnitHealth = data.AllUnitHealth,
            .LastUploadTimeUtc = LastPlayed(data)};
}

/// In every respect.
bool IsAtLeastAsFar(const CloudSaveMetadata& a, const CloudSaveMetadata& b)
{
    return a.AgeIdx >= b.AgeIdx && a.TimelineIdx >= b.TimelineIdx && a.AllUnitDamage >= b.AllUnitDamage &&
           a.AllUnitHealth >= b.AllUnitHealth;
}

/// The savegame that has all changes of the other wins, so any wins over a new one. When each has changes that the
/// other lacks, the player chooses, unless they are different games, one is ahead, and nothing was bought in the other.
/// Local progress that belongs to another account replaces none without a question.
CloudOverrideRequestResult SelectSavegame(Contexts& contexts, const SavegameMetadata& cloud)
{
    using enum CloudOverrideRequestResult;

    const SavegameMetadata local = CreateMetadata(contexts);
    const CloudSaveMetadata here = BuildMetadata(local), there = BuildMetadata(cloud);
    if (cloud.SavegameVersion <= local.SavegameVersion) {
        const LastUploadSavegame& last = contexts.app.savegame()->Data.LastUpload;
        const bool isOthers = !last.UserId.empty() && last.UserId != UserId();
        if (isOthers && IncludesChanges(last.Changes, local.LastChanges)) return UseCloudSave;
        const bool isNoted = !cloud.LastChanges.empty(); // older versions of the game send none
        if (isNoted && IncludesChanges(local.LastChanges, cloud.LastChanges)) return UseLocalSave;
        if (IncludesChanges(cloud.LastChanges, local.LastChanges)) return UseCloudSave;
        const bool isHereAsFar = IsAtLeastAsFar(here, there), isThereAsFar = IsAtLeastAsFar(there, here);
        const bool wouldLoseGoods = (isHereAsFar && cloud.HasPurchases) || (isThereAsFar && local.HasPurchases);
        const bool isOneGame = cloud.SavegameId == local.SavegameId;
        if (isOneGame || isOthers || (isHereAsFar && isThereAsFar) || wouldLoseGoods) return Abort;
    }
    return AutoSelectSavegame(contexts, there);
}

/// Enemies wouldn't wait while the player reads a question, and a restart would lose the battle's coins.
host::Until BattleEnd(const GameContext& game)
{
    return host::WaitUntil([&game] { return !game.isBattleSession(); });
}

/// What the account has in the cloud. Nothing, too, when a first upload has failed half-way.
host::Task<std::optional<SavegameDocumentData>> ReadCloud(const GameContext& game)
{
    host::Documents& documents = host::outside().documents;
    host::Task<std::optional<std::string>> sync, stored;
    do { // what was read before a battle is read again: another device may have continued meanwhile
        auto battleOver = BattleEnd(game);
        co_await battleOver;
        sync = documents.Read(activeSyncPath());
        co_await sync;
        stored = documents.Read(savegamePath());
        co_await stored;
    } while (game.isBattleSession());
    if (!sync.result() || !stored.result()) co_return std::nullopt;
    SavegameDocumentData cloud;
    host::FromJson(*stored.result(), cloud);
    co_return cloud;
}

/// Empty when there is none.
host::Task<SavegameDocumentData> ReadSavegameDocument()
{
    auto read = host::outside().documents.Read(savegamePath());
    co_await read;
    SavegameDocumentData cloud;
    if (read.result()) host::FromJson(*read.result(), cloud);
    co_return cloud;
}

/// The next start uses the progress that the cloud has now: another device may have continued. Returns its id. Fails if
/// it is damaged.
host::Task<std::string> FetchForNextStart()
{
    auto read = ReadSavegameDocument();
    SavegameDocumentData& cloud = co_await read;
    Logger::Log("Adding checksum to save file...");
    std::string file = SignSavegame(std::move(cloud.Data), cloud.Metadata.SavegameId);
    ReadSavegame(file);
    auto written = WriteCloudSavegame(std::move(file));
    co_await written;
    co_return cloud.Metadata.SavegameId;
}

/// Which savegame stays. When the rules don't decide it, the player is asked.
host::Task<CloudOverrideRequestResult> OnOverrideRequiredAsync(Contexts& contexts, SavegameMetadata cloud)
{
    using enum CloudOverrideRequestResult;

    const ModuleLogger logger = GetCloudSaveLogger(contexts.service);
    logger.Warning("Cloud save conflict detected!");
    const CloudOverrideRequestResult result = SelectSavegame(contexts, cloud);
    if (result != Abort) {
        if (result != Cancel)
            logger.Warning("Cloud save conflict auto-resolved to {0}",
                           result == UseLocalSave ? "UseLocalSave" : "UseCloudSave");
        co_return result;
    }
    logger.Warning("Cloud save conflict could not be auto-resolved!");
    const auto choice = std::make_shared<CloudSaveChoice>();
    UiEntity& popup = contexts.ui.CreateEntity();
    popup.AddCloudSaveMetadata(std::make_shared<CloudSaveMetadata>(BuildMetadata(cloud)));
    popup.AddTaskCompletionSource(choice);
    AddPrefab(popup, "CloudSaveConflictPopupUiView");
    popup.isOpen(true);
    auto answer = choice->task();
    co_return co_await answer;
}

/// To be called in a catch block. A cloud that can't be reached, or that the player has just left, is only a warning.
void LogFailure(const ModuleLogger& logger, const char* what)
{
    try {
        throw;
    } catch (const host::DocumentError& error) {
        if (error.code != host::DocumentError::InvalidArgument) return logger.Warning(std::current_exception(), what);
    } catch (...) {
    }
    logger.Error(std::current_exception(), what);
}

} // namespace

CloudOverrideRequestResult AutoSelectSavegame(Contexts& contexts, const CloudSaveMetadata& cloud)
{
    using enum CloudOverrideRequestResult;

    const ModuleLogger logger = GetCloudSaveLogger(contexts.service);
    const CloudSaveMetadata local = BuildMetadata(CreateMetadata(contexts));
    if (local.SavegameVersion < cloud.SavegameVersion) {
        logger.Error("AutoSelectSavegame failed. Savegame version is inconsistent between local and cloud save.");
        return Cancel;
    }
    logger.Info("AutoSelectSavegame");
    if (IsAtLeastAsFar(local, cloud)) return UseLocalSave;
    if (IsAtLeastAsFar(cloud, local)) return UseCloudSave;
    logger.Error("AutoSelectSavegame failed. Progress is inconsistent between local and cloud save.");
    return Abort;
}

bool CloudSaveService::IsCloudSaveEnabled() const
{
    const auto& cloudSave = savegame().Data.CloudSaveSavegame;
    return cloudSave && cloudSave->CloudSaveEnabled;
}

host::DateTime CloudSaveService::LastSyncTimeUtc() const
{
    const auto& cloudSave = savegame().Data.CloudSaveSavegame;
    return cloudSave ? cloudSave->LastSyncTimeUtc : host::DateTime();
}

bool CloudSaveService::IsUpToDate() const
{
    const SavegameData& data = savegame().Data;
    return !IsCloudSaveEnabled() || awaitsRestart() ||
           (data.LastUpload.UserId == UserId() && IncludesChanges(data.LastUpload.Changes, data.LastChanges));
}

CloudSaveMetadata CloudSaveService::CreateSavegameMetadata() const { return BuildMetadata(CreateMetadata(contexts_)); }

void CloudSaveService::DisableCloudSave()
{
    GetCloudSaveLogger(contexts_.service).Info("Disabling cloud save...");
    SetEnabled(false);
    OnEnabledChanged(false);
}

host::Task<> CloudSaveService::Enable(bool mayDecideAgain)
{
    using enum CloudOverrideRequestResult;

    const ModuleLogger logger = GetCloudSaveLogger(contexts_.service);
    logger.Info("Enabling cloud save...");
    if (!HasUser()) throw std::runtime_error("No user logged in");
    if (awaitsRestart()) {
        OpenUniqueViewInFront(contexts_.ui, "RestartPopupUiView");
        co_return;
    }
    try {
        logger.Info("Getting sync snapshot from Firestore...");
        auto read = ReadCloud(contexts_.game);
        const std::optional<SavegameDocumentData>& cloud = co_await read;
        if (!cloud) {
            auto activated = ActivateCloudSaveWithLocalSave(mayDecideAgain);
            co_await activated;
            co_return;
        }
        auto decision = OnOverrideRequiredAsync(contexts_, cloud->Metadata);
        co_await decision;
        switch (decision.result()) {
        case UseLocalSave: {
            // So the other device doesn't ask again whether to give up these changes.
            AddChanges(savegame().Data.LastChanges, cloud->Metadata.LastChanges);
            auto activated = ActivateCloudSaveWithLocalSave(mayDecideAgain);
            co_await activated;
            break;
        }
        case UseCloudSave: {
            auto activated = ActivateCloudSaveWithRemoteSave();
            co_await activated;
            break;
        }
        case Cancel:
            OpenUniqueView(contexts_.ui, "CloudSaveVersionConflictPopupUiView");
            [[fallthrough]];
        case Abort:
            logger.Info("Cloud save activation aborted");
            if (IsCloudSaveEnabled()) DisableCloudSave(); // another device had taken over
            LogOutCurrentUser(contexts_);
            break;
        }
    } catch (...) {
        LogFailure(logger, "Error while enabling cloud save!");
        throw;
    }
}

host::Task<> CloudSaveService::ActivateCloudSaveWithLocalSave(bool mayDecideAgain)
{
    const ModuleLogger logger = GetCloudSaveLogger(contexts_.service);
    logger.Info("Activating cloud save with local save...");
    try {
        auto registered = SetCurrentDeviceAsActive(savegame().Id);
        co_await registered;
        SetEnabled(true);
        OnEnabledChanged(true);
        auto uploaded = Upload(mayDecideAgain);
        co_await uploaded;
    } catch (...) {
        SetEnabled(false);
        OnEnabledChanged(false);
        LogFailure(logger, "Error while activating cloud save!");
        throw;
    }
}

host::Task<> CloudSaveService::ActivateCloudSaveWithRemoteSave()
{
    if (awaitsRestart()) co_return;
    SetAwaitsRestart(true); // before anything else: what the player gets from now on would be lost
    const ModuleLogger logger = GetCloudSaveLogger(contexts_.service);
    bool isWritten = false;
    try {
        // If it is damaged, the local progress stays. This device becomes the active one only when it has the savegame:
        // if it stopped in between, its next run would upload the old progress.
        auto fetched = FetchForNextStart();
        const std::string& savegameId = co_await fetched;
        isWritten = true;
        auto registered = SetCurrentDeviceAsActive(savegameId);
        co_await registered;
        contexts_.service.trackingService()->TrackLocalSaveOverwritten(savegame().Id, savegameId);

        SetEnabled(true);
        savegame().Data.CloudSaveSavegame->LoginProvider = host::preferences().GetText(kAuthProviderKey);
        savegame().Data.CloudSaveSavegame->LastSyncTimeUtc = DateTimeProvider::UtcNow();
    } catch (...) {
        SetAwaitsRestart(false);
        if (isWritten) DropCloudSavegame();
        LogFailure(logger, "Error while activating cloud save with remote save!");
        SetEnabled(false);
        OnEnabledChanged(false);
        throw;
    }
    auto battleOver = BattleEnd(contexts_.game);
    co_await battleOver;
    logger.Info("Showing restart panel...");
    OpenUniqueViewInFront(contexts_.ui, "RestartPopupUiView");
}

host::Task<> CloudSaveService::SetCurrentDeviceAsActive(std::string savegameId)
{
    GetCloudSaveLogger(contexts_.service).Info("Setting current device as active device...");
    const ActiveSyncData data{host::device().uniqueId, std::move(savegameId)};
    return host::outside().documents.Write(activeSyncPath(), host::ToJson(data));
}

host::Task<> CloudSaveService::Upload(bool mayDecideAgain)
{
    // Before that, the savegame may have the goods, but not the note that makes it newer than another device's.
    auto delivered = host::WaitUntil([&game = contexts_.game] { return !IsDeliveringPurchase(game); });
    co_await delivered;
    if (awaitsRestart()) co_return;
    const ModuleLogger logger = GetCloudSaveLogger(contexts_.service);
    const std::shared_ptr<Savegame> uploaded = contexts_.app.savegame();
    std::string user = UserId();
    SavegameDocumentData document{CreateMetadata(contexts_), SerializeSavegame(*uploaded)};
    logger.Info("Uploading savegame to cloud...");
    auto written = host::outside().documents.Write(savegamePath(), host::ToJson(document));
    bool isTakenOver = false;
    try {
        co_await written;
    } catch (const host::DocumentError& error) {
        // Who has left the account meanwhile is refused, too.
        isTakenOver = error.code == host::DocumentError::PermissionDenied && HasUser() && UserId() == user;
        if (!isTakenOver || !mayDecideAgain) throw;
    }
    if (isTakenOver) {
        logger.Warning(
            "Upload failed due to missing permissions. Other device has taken over. Reenabling cloud save...");
        if (deciding_.isOver()) deciding_ = Enable(false);
        auto decided = deciding_;
        co_await decided;
        co_return;
    }
    uploaded->Data.LastUpload = {std::move(user), std::move(document.Metadata.LastChanges)};
    if (auto& cloudSave = uploaded->Data.CloudSaveSavegame) cloudSave->LastSyncTimeUtc = DateTimeProvider::UtcNow();
    logger.Info("Cloud save game upload successful!");
}

host::Task<> CloudSaveService::UploadLast()
{
    if (!IsCloudSaveEnabled() || !HasUser()) co_return;
    if (awaitsRestart()) {
        auto fetched = FetchForNextStart();
        co_await fetched;
        co_return;
    }
    auto uploaded = Upload(false); // first, since there may be time for one message only
    try {
        co_await uploaded;
        co_return;
    } catch (const host::DocumentError& error) {
        if (error.code != host::DocumentError::PermissionDenied) throw;
    }
    // A device that was left open takes the account over once it sees progress from here. It may have none to add.
    auto read = ReadSavegameDocument();
    SavegameDocumentData& cloud = co_await read;
    const ChangeDates& known = cloud.Metadata.LastChanges;
    if (known.empty() || !IncludesChanges(savegame().Data.LastChanges, known)) co_return;
    if (cloud.Metadata.SavegameVersion > savegame().Version) co_return; // of a newer game
    auto registered = SetCurrentDeviceAsActive(savegame().Id);
    co_await registered;
    uploaded = Upload(false);
    co_await uploaded;
}

void CloudSaveService::SetEnabled(bool enabled)
{
    savegame().Data.CloudSaveSavegame.emplace().CloudSaveEnabled = enabled;
}

void CloudSaveService::OnEnabledChanged(bool enabled)
{
    contexts_.app.isSavegameWrite(true);
    for (const auto& changed : changed_) changed(enabled);
}

Savegame& CloudSaveService::savegame() const { return *contexts_.app.savegame(); }

bool CloudSaveService::awaitsRestart() const { return contexts_.game.cloudSaveFeatureEntity()->isPending(); }
void CloudSaveService::SetAwaitsRestart(bool awaits) { contexts_.game.cloudSaveFeatureEntity()->isPending(awaits); }
