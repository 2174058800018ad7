// Savegame format: the form of savegames on the disk and in the cloud.
#pragma once

#include "host/errors.h"

#include <memory>
#include <string>
#include <string_view>

struct Savegame;

/// The document alone, as the cloud keeps it.
std::string SerializeSavegame(const Savegame& savegame);

constexpr size_t kChecksumLength = 44;
std::string CalculateChecksum(std::string_view json, std::string_view savegameId);
/// A file's content: the checksum, and right behind it the document.
std::string SignSavegame(std::string json, std::string_view savegameId);

/// The savegame isn't damaged, but only a later version of the game can read it.
struct NewerSavegameError : host::DataError {
    using DataError::DataError;
};

/// Reads a file of any version, and converts it to the newest. Throws when it was damaged, changed by hand or is from a
/// later game.
std::shared_ptr<Savegame> ReadSavegame(std::string_view file);
