// Cloud save service: a signed-in player's savegame has a copy in the cloud, which all devices with the account share.
#pragma once

#include "app/version.h"
#include "host/data/date_time.h"
#include "host/scene/task.h"

#include <functional>
#include <string>
#include <vector>

class Contexts;
struct Savegame;

/// How far a savegame has come, to compare two of them.
struct CloudSaveMetadata {
    Version AppVersion;
    int32_t SavegameVersion = 0;
    int32_t AgeIdx = 0;
    int32_t TimelineIdx = 0;
    double AllUnitDamage = 0;
    double AllUnitHealth = 0;
    host::DateTime LastUploadTimeUtc;
};

enum class CloudOverrideRequestResult : int32_t {
    UseLocalSave,
    UseCloudSave,
    Abort,  ///< the player must choose, or didn't
    Cancel, ///< the cloud has the savegame of a newer game
};

/// The player's answer to a popup. Only the first one counts.
struct CloudSaveChoice : host::Completion<CloudOverrideRequestResult> {};

/// Which savegame is ahead in every respect; the local one when they are equal.
CloudOverrideRequestResult AutoSelectSavegame(Contexts& contexts, const CloudSaveMetadata& cloud);

class CloudSaveService {
public:
    explicit CloudSaveService(Contexts& contexts) : contexts_(contexts) {}

    bool IsCloudSaveEnabled() const;
    host::DateTime LastSyncTimeUtc() const; ///< the earliest date when never
    bool IsUpToDate() const;                ///< nothing that the player has earned waits for an upload
    /// `changed` is called with the new state.
    void OnCloudSaveStateChanged(std::function<void(bool isEnabled)> changed)
    {
        changed_.push_back(std::move(changed));
    }

    void DisableCloudSave();
    /// Turns cloud save on for the signed-in account. The progress that has all changes of the other stays; when each
    /// has changes of its own, the player chooses. Local progress that another account has, too, makes room for that of
    /// this one. The cloud's progress replaces the local one at the next start. Fails when the cloud can't be reached.
    /// All calls meanwhile wait for the same attempt.
    host::Task<> EnableCloudSaveAsync()
    {
        if (enabling_.isOver()) enabling_ = Enable(true);
        return enabling_;
    }
    host::Task<> UploadSavegameAsync() { return Upload(true); }
    /// To be called when this run or the use of this account may end, so that the player can continue elsewhere. A
    /// choice between two savegames waits for the next start. Fails when the cloud can't be reached.
    host::Task<> UploadLast();

    /// The metadata of the running game.
    CloudSaveMetadata CreateSavegameMetadata() const;

private:
    // Another device may have taken over: then an upload decides again, but only once. Other uploads meanwhile wait for
    // the same decision.
    host::Task<> Enable(bool mayDecideAgain);
    host::Task<> Upload(bool mayDecideAgain);
    host::Task<> ActivateCloudSaveWithLocalSave(bool mayDecideAgain);
    host::Task<> ActivateCloudSaveWithRemoteSave();
    host::Task<> SetCurrentDeviceAsActive(std::string savegameId);
    void SetEnabled(bool enabled);
    void OnEnabledChanged(bool enabled);
    Savegame& savegame() const;
    /// The cloud's progress was chosen, and takes over then: the local one must not reach the cloud any more.
    bool awaitsRestart() const;
    void SetAwaitsRestart(bool awaits);

    Contexts& contexts_;
    std::vector<std::function<void(bool)>> changed_;
    host::Task<> enabling_, deciding_;
};
