// Temp folder: an empty folder that goes with its owner. Stands before an engine that writes there to its end.
#pragma once

#include "host/data/crypto.h"

#include <filesystem>

struct TempFolder {
    TempFolder() = default;
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;

    const std::filesystem::path path = std::filesystem::temp_directory_path() / ("vanguards-" + host::newGuid());
};
