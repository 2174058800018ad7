// Strings: small things done to texts.
#pragma once

#include "host/math.h"

#include <string>
#include <string_view>

/// Of ids, which are no words: the same in every language.
std::string ToLower(std::string_view id);
/// Of words in Latin letters, those with accents too.
std::string ToUpper(std::string_view words);

/// In this colour, by the tags of the text widget.
std::string Colorize(std::string_view text, host::Color color);
/// Kept on one line.
std::string NoBreaking(std::string_view text);
/// Golden letters, or those with an outline.
enum class FontMaterials { BalooOutline, Golden };
std::string Materialize(std::string_view text, FontMaterials material);
/// A part that opens something when it is touched.
std::string ToLink(std::string_view text, std::string_view destination, host::Color color);
/// At most so many characters.
std::string Truncate(std::string_view text, size_t length);
/// The same for a label of one line: a stranger's line breaks would write over its neighbours.
std::string TruncateToLine(std::string_view text, size_t length);
/// Without white space at its ends.
std::string_view Trim(std::string_view text);
/// As servers and stores count: a character beyond the basic plane is two.
size_t Utf16Length(std::string_view text);
