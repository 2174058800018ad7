// Documents: a database in the cloud, for what a player takes along to other devices.
#pragma once

#include "host/scene/task.h"

#include <filesystem>

namespace host {

class Accounts;
class Connection;

struct DocumentError : std::runtime_error {
    enum Code { InvalidArgument = 3, PermissionDenied = 7, Unavailable = 14 };
    explicit DocumentError(Code code) : runtime_error("document error " + std::to_string(code)), code(code) {}
    Code code;
};

/// The local one is a folder that several devices may share. Documents are JSON texts, named "SaveGames/<user>".
/// Players reach only their own, and write the savegame only from the device that "ActiveSyncs/<user>" names.
class Documents {
public:
    Documents(std::filesystem::path folder, Accounts& accounts, const Connection& connection)
        : folder_(std::move(folder)),
          accounts_(accounts),
          connection_(connection)
    {}

    // Tasks fail with a DocumentError.
    Task<std::optional<std::string>> Read(std::string path); ///< nothing when there is no such document
    Task<> Write(std::string path, std::string json);        ///< replaces the whole
    /// Deletes all documents of a user whose account is gone.
    void Forget(const std::string& userId);

private:
    Task<> Reach() const;
    void Return() const;
    std::filesystem::path FileOf(const std::string& path);

    std::filesystem::path folder_;
    Accounts& accounts_;
    const Connection& connection_;
};

} // namespace host
