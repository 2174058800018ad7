// Text styles: the kinds of text that the interface has, from assets/config/TextStyles.json.
#pragma once

#include "host/data/record.h"

#include <optional>
#include <string_view>

namespace host {

enum class TypefaceId : uint8_t {
    Display, ///< titles, names, buttons and numbers
    Text     ///< sentences
};
std::span<const EnumEntry> EnumEntries(TypefaceId);

struct TextRole {
    TypefaceId Typeface = TypefaceId::Display;
    float Size = 0;
    float Outline = 0; ///< in units, on each side
    float LineHeight = 1;
    bool Wraps = false; ///< sentences wrap at once; names and numbers shrink first
    void Describe(Fields& f)
    {
        f("Typeface", Typeface)("Size", Size)("Outline", Outline, 0)("LineHeight", LineHeight, 1)("Wraps", Wraps,
                                                                                                  false);
    }
};

/// What <material="…"> does.
struct TextMaterial {
    bool Outline = false;
    std::optional<host::Color> Color;
    void Describe(Fields& f) { f("Outline", Outline)("Color", Color, {}); }
};

inline constexpr TypefaceId kBoldTypeface = TypefaceId::Display;
inline constexpr float kLargestText = 400;

/// nullptr when there is no such role.
const TextRole* FindTextRole(std::string_view name);
/// A plain one when there is none with this name.
TextMaterial GetTextMaterial(std::string_view name);
/// Sizes between two roles take an outline between theirs.
float OutlineWidth(float size);

} // namespace host
