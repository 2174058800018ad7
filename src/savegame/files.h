// Savegames on this device: ten files, written in turn, and one that goes before all others at the next start.
#pragma once

#include "host/scene/task.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Savegame;

struct SavegameFileInfo {
    std::filesystem::path Path;
    int32_t Counter = 0;      ///< how often the savegame in it had been written
    bool IsCloudSave = false; ///< the one that goes first
};

/// All that may be tried, newest first.
std::vector<SavegameFileInfo> GetMostRecentWrittenFiles();

/// Where files go that didn't load.
std::filesystem::path setAsideFolder();

class SavegameFiles {
public:
    /// The newest one that is sound, or nullptr. What is wrong with the others goes to the log. Throws at one that may
    /// not be read or that a later version wrote.
    std::shared_ptr<Savegame> LoadSavegame();
    bool hasSetAside() const { return hasSetAside_; }

    struct WriteError {
        std::string message;
        std::string cause;
        bool isDiskFull;
    };
    /// Counts the write and leaves the rest to the file writer, on whose thread `failed` is called.
    void WriteSavegame(Savegame& savegame, std::function<void(const WriteError&)> failed);

private:
    bool hasSetAside_ = false;
    int32_t fileCounter_ = 0; // of the file written last
    // The checksum of the cloud savegame that this run began with. It stays until its content lies in the files; only
    // the file writer's thread changes this.
    std::shared_ptr<std::string> loadedCloudSave_ = std::make_shared<std::string>();
};

/// Begins the next start with this savegame. The task fails when it can't be written.
host::Task<> WriteCloudSavegame(std::string signedSavegame);
/// The next start goes on with this device's progress after all.
void DropCloudSavegame();
