// Markup: the tags inside a text, such as <color=#FFC144>, <size=80%> and <sprite name=coin>.
#pragma once

#include "host/text/styles.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace host {

/// Units, or a part of something: of the box's width, or of the font size.
struct Length {
    float units = 0;
    float part = 0;
    float Of(float whole) const { return units + part * whole; }
    bool operator==(const Length&) const = default;
};

/// How a stretch of text looks and how its lines are laid.
struct TextStyle {
    float size = 36;
    TypefaceId typeface = TypefaceId::Text;
    bool outlined = false;
    bool keepTogether = false;
    float rise = 0;               ///< above the base line
    std::optional<Color> color{}; ///< otherwise the one of the whole text
    float align = 0;              ///< 0 left, 0.5 centred, 1 right
    Length width{0, 1};           ///< where lines wrap
    Length lineHeight{0, 1};
    int link = -1;
    bool operator==(const TextStyle&) const = default;
};

struct TextSpan {
    uint32_t begin = 0; ///< bytes in the plain text
    uint32_t end = 0;
    TextStyle style;
    std::optional<Length> start; ///< a place in the line to go to first
    std::string sprite;          ///< an icon instead of its one character
};

/// A text without its tags, and what they said.
struct Markup {
    std::string plain;
    std::vector<TextSpan> spans;
    std::vector<std::string> links;

    void Parse(std::string_view text, const TextStyle& style, bool hasTags = true);
};

} // namespace host
