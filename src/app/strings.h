// Strings: small things done to texts.
#pragma once

#include "host/math.h"

#include <string>
#include <string_view>

/// For ids: the same in every language.
std::string ToLower(std::string_view id);
/// For words in Latin letters, also those with accents.
std::string ToUpper(std::string_view words);

/// Adds the colour, by a tag of the text widget.
std::string Colorize(std::string_view text, host::Color color);
/// Kept on one line.
std::string NoBreaking(std::string_view text);
/// Golden letters, or those with an outline.
enum class FontMaterials { BalooOutline, Golden };
std::string Materialize(std::string_view text, FontMaterials material);
/// Text that opens something when it is touched.
std::string ToLink(std::string_view text, std::string_view destination, host::Color color);
/// At most so many characters.
std::string Truncate(std::string_view text, size_t length);
/// The same for a label of one line: line breaks in another player's text would cover its neighbours.
std::string TruncateToLine(std::string_view text, size_t length);
/// Without white space at its ends.
std::string_view Trim(std::string_view text);
/// As servers and stores count: a character beyond the basic plane is two.
size_t Utf16Length(std::string_view text);
