// Temp folder: an empty folder that is deleted with its owner. To be declared before an engine that writes into it
// until its end.
#pragma once

#include "host/data/crypto.h"

#include <filesystem>

struct TempFolder {
    TempFolder() = default;
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;

    const std::filesystem::path path = std::filesystem::temp_directory_path() / ("vanguards-" + host::newGuid());
};
