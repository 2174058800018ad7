// Text layout: lays a text into a box: lines, their alignment, and a smaller size where it doesn't fit.
#pragma once

#include "host/text/markup.h"
#include "host/text/typeface.h"

#include <span>

namespace host {

struct TextBox {
    Vec2 size;          ///< zero sets no limit
    float align = 0.5f; ///< of the lines as a whole, from top to bottom
    bool wraps = false; ///< at full size; otherwise only when the text is still too long after shrinking
    bool cuts = false;  ///< ends a text that is still too long then with "…"
    bool operator==(const TextBox&) const = default;
};

class TextLayout {
public:
    /// A character's glyph, or an icon. Lengths are units, from the upper left corner of the box, y downwards.
    struct Item {
        uint32_t glyph = 0;
        uint32_t byte = 0; ///< where its character begins in the plain text
        uint32_t span = 0; ///< its index in the markup
        float advance = 0;
        Vec2 place; ///< on the base line
    };

    void SetText(std::string_view text, const TextStyle& style, bool hasTags = true);
    /// The size of the text when it may be no wider than `width`; 0: no limit.
    Vec2 Measure(float width, bool wraps) const;
    void Fit(const TextBox& box);

    const std::string& plain() const { return markup_.plain; }
    const TextSpan& Span(const Item& item) const { return markup_.spans[item.span]; }
    std::span<const Item> items() const { return items_; } ///< all that is seen
    float scale() const { return scale_; }                 ///< the factor by which Fit has shrunk all sizes
    /// The address of the link at this place, or nothing.
    std::string_view LinkAt(Vec2 point) const;
    /// The place on the base line before the character that begins at this byte.
    Vec2 CursorAt(size_t byte) const;

private:
    enum class Kind : uint8_t { Glyph, Icon, Space, LineBreak };
    struct Shaped {
        Item item;
        Kind kind = Kind::Glyph;
        bool mayBreak = false; ///< the line may end after it
    };
    struct Line {
        uint32_t begin = 0;
        uint32_t end = 0;
        float width = 0;
        float baseline = 0;
        float bottom = 0;
        bool cut = false;
    };

    void ShapeSpan(uint32_t index);
    /// The line that begins here: where it ends, and how wide it is.
    Line FindLine(uint32_t begin, float width, bool wraps) const;
    /// Puts a line below others, which end at `top`.
    void StackLine(Line& line, float top) const;
    /// Fills each line as far as it goes. Returns the size of all lines.
    Vec2 FillLines(float width, bool wraps, std::vector<Line>& lines) const;
    /// Likewise, but the last line doesn't get too short.
    Vec2 BreakLines(float width, bool wraps, std::vector<Line>& lines) const;
    void Cut(Vec2 room);
    void Place(const TextBox& box);

    Markup markup_;
    float size_ = 0;       // of the style that the text was given
    bool isTyped_ = false; // by a player: its upper lines stay while the last one grows
    std::vector<Shaped> shaped_;
    std::vector<Line> lines_;
    std::vector<Item> items_;
    std::vector<ShapedGlyph> glyphs_; // those of the last call of Shape
    ShapedGlyph ellipsis_{};          // of the line that was cut
    float scale_ = 1;
};

} // namespace host
