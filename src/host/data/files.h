// Files that survive whatever happens while they are written.
#pragma once

#include "host/service.h"

#include <condition_variable>
#include <deque>
#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

namespace host {

/// A file of the game's own, by its name below assets/.
std::filesystem::path AssetPath(std::string_view file);
/// Until it is set, assets lie beside the program.
void SetAssetFolder(std::filesystem::path folder);

/// Nothing when there is no such file. Throws std::system_error when it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

/// Replaces the file as a whole: a crash leaves the old content or the new one. On return the disk has it. Throws
/// std::system_error.
void WriteFile(const std::filesystem::path& file, std::string_view content);

/// Whether the disk, or the player's share of it, is full.
bool IsDiskFull(const std::exception& error);

/// Locks a folder against other runs of the program while this object lives. Throws when another run has locked it.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    int handle_;
};

/// Writes files one after the other on a thread of its own.
class FileWriter : public Service<FileWriter> {
public:
    /// Called on the writer's thread: with nullptr when the file is on the disk.
    using Done = std::function<void(std::exception_ptr error)>;

    FileWriter();
    /// Writes everything that was asked for first.
    ~FileWriter();

    void Write(std::filesystem::path file, std::string content, Done done = {});
    /// Returns when all files that were asked for are written.
    void Wait();

private:
    struct Order {
        std::filesystem::path file;
        std::string content;
        Done done;
    };
    void Run();

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Order> orders_; // the first one stays until it is written
    bool ending_ = false;
    std::thread thread_;
};

inline FileWriter& fileWriter() { return FileWriter::current(); }

} // namespace host
