// Typeface: one font file with its measures, and the glyphs of a text with their distances and pictures.
#pragma once

#include "host/math.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <vector>

namespace host {

/// Lengths are parts of the font size, y upwards.
struct ShapedGlyph {
    uint32_t glyph;
    uint32_t byte; ///< where its character begins in the text
    float advance;
    Vec2 offset;
};

/// All in pixels.
struct GlyphLook {
    float size = 0;
    float outline = 0;
    float shift = 0; ///< to the right, less than a pixel
};

/// How much of each pixel a glyph covers, from 0 to 255, row by row from the top.
struct GlyphPicture {
    int width = 0;
    int height = 0;
    int left = 0; ///< from the origin on the base line
    int top = 0;  ///< likewise, upwards
    std::vector<uint8_t> coverage;
};

class Typeface {
public:
    /// Throws with the file's name when it is missing or damaged.
    explicit Typeface(const std::filesystem::path& file);
    ~Typeface();

    float ascent() const { return ascent_; }
    float descent() const { return descent_; } ///< positive
    float capHeight() const { return capHeight_; }

    /// Appends the glyphs of a text without line breaks. Characters that the font lacks become its empty box.
    void Shape(std::string_view text, std::vector<ShapedGlyph>& glyphs) const;

    /// The glyph itself, or with an `outline` the silhouette that lies under it: the glyph made thicker by so many
    /// pixels on all sides, with a short shadow below.
    void Draw(uint32_t glyph, const GlyphLook& look, GlyphPicture& picture) const;

private:
    struct Library;
    std::unique_ptr<Library> library_;
    float ascent_ = 0;
    float descent_ = 0;
    float capHeight_ = 0;
};

} // namespace host
