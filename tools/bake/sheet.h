// Sheet: pictures side by side, drawn at several resolutions.
#pragma once

#include "drawing.h"

#include <array>
#include <filesystem>

struct SheetOptions {
    int sizes = 1;       ///< copies, each half as fine as the one before
    bool bleeds = false; ///< pictures continue beyond their frame: what touches it is repeated outside
};

/// How a piece of the interface is put together.
struct Piece {
    std::array<double, 4> slice{}; ///< edges that keep their size when it is stretched: left, top, right, bottom
    std::string gloss;             ///< the picture that is drawn over it, never tinted
    double shadow = 0;             ///< how far below the piece its shadow lies

    std::string line() const;
};
using Pieces = std::map<std::string, Piece>;

/// Writes the pixels and returns the lines of the index. The file holds the copies of one resolution after the other;
/// all sheets are packed together, so that one that differs from the first only by its colours takes little room.
std::string BakeSheets(const std::vector<std::vector<Picture>>& sheets, const SheetOptions& options,
                       const Pieces& pieces, const std::filesystem::path& file);

/// Writes the file completely or not at all.
void WriteFile(const std::filesystem::path& file, std::string_view content);
