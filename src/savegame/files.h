// Savegames on this device: ten files, written in turn, and one that the next start reads before all others.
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
    bool IsCloudSave = false; ///< the one that is read first
};

/// All files that LoadSavegame may try, newest first.
std::vector<SavegameFileInfo> GetMostRecentWrittenFiles();

/// The folder for files that didn't load.
std::filesystem::path setAsideFolder();

class SavegameFiles {
public:
    /// The newest savegame that isn't damaged, or nullptr. Logs what is wrong with the others. Throws at a file that
    /// can't be read, or that a later version wrote.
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
    // The checksum of the cloud savegame that this run began with. The file stays until its content is in the others;
    // only the file writer's thread changes this.
    std::shared_ptr<std::string> loadedCloudSave_ = std::make_shared<std::string>();
};

/// The next start uses this savegame. The task fails when it can't be written.
host::Task<> WriteCloudSavegame(std::string signedSavegame);
/// The next start uses this device's progress after all.
void DropCloudSavegame();
