// Pictures side by side, drawn at several resolutions.
#pragma once

#include "drawing.h"

#include <array>
#include <filesystem>

struct SheetOptions {
    double scale = 1;    ///< pixels for each unit of the game
    int sizes = 1;       ///< copies, each half as fine as the one before
    bool bleeds = false; ///< pictures go on beyond their frame: what touches it is repeated outside
};

/// Edges of the pictures that keep their size when stretched: left, top, right, bottom.
using Slices = std::map<std::string, std::array<double, 4>>;

/// Writes the pixels and returns the lines of the index. One sheet after the other holds the copies of one resolution.
std::string BakeSheet(const std::vector<Picture>& pictures, const SheetOptions& options, const Slices& slices,
                      const std::filesystem::path& file);

/// As a whole or not at all.
void WriteFile(const std::filesystem::path& file, std::string_view content);
