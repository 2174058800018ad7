// Outbox: where letters end up on a machine that sends no mail.
#pragma once

#include <filesystem>
#include <string_view>

namespace host {

class Outbox {
public:
    explicit Outbox(std::filesystem::path folder) : folder_(std::move(folder)) {}

    const std::filesystem::path& folder() const { return folder_; }
    /// As a file that only the player may read, named by the time and `topic`. Throws std::system_error.
    void Post(std::string_view topic, std::string_view recipient, std::string_view text) const;

private:
    std::filesystem::path folder_;
};

} // namespace host
