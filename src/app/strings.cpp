/*
 * Helpers that take UTF-8 text and give a changed copy, a shorter view of it or a count. None
 * keeps any state, so calls need no order. Where characters matter, the code looks at the bytes:
 * those of the form 10xxxxxx continue a character, the others begin one. Tags are only put around
 * the text, which goes in unchanged.
 */
#include "app/strings.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

// Changes ASCII letters only and asks no locale. The bytes of longer characters are 0x80 or more
// and pass through.
std::string ToLower(std::string_view id)
{
    std::string lower(id);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

std::string ToUpper(std::string_view words)
{
    // two bytes each
    constexpr std::string_view kSmall = "àáâãäåæçèéêëìíîïðñòóôõöøùúûüýþăąćčďęěğłńňőœřśşšťůűźżžșț";
    // Must list the same letters in the same order as kSmall, since an offset found there is used
    // here.
    constexpr std::string_view kCapital = "ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖØÙÚÛÜÝÞĂĄĆČĎĘĚĞŁŃŇŐŒŘŚŞŠŤŮŰŹŻŽȘȚ";
    static_assert(kSmall.size() == kCapital.size());
    std::string upper(words);
    for (size_t i = 0; i < words.size(); ++i) {
        if (words[i] >= 'a' && words[i] <= 'z') upper[i] = char(words[i] - 'a' + 'A');
        // A match counts only at an even offset, where a letter begins; an odd one would join the
        // halves of two neighbours. Letters missing from the table stay as they are.
        const size_t accented = kSmall.find(words.substr(i, 2));
        if (accented != kSmall.npos && accented % 2 == 0) upper.replace(i, 2, kCapital.substr(accented, 2));
    }
    return upper;
}

std::string Colorize(std::string_view text, host::Color color)
{
    // The clamp keeps each channel at two digits, so that six digits and the final zero fill hex
    // exactly. 0.5 becomes 127.5, rounded to 128, written 80.
    const auto channel = [](float c) { return int(std::lround(std::clamp(c, 0.f, 1.f) * 255)); };
    char hex[7];
    std::snprintf(hex, sizeof hex, "%02X%02X%02X", channel(color.r), channel(color.g), channel(color.b));
    return "<color=#" + std::string(hex) + ">" + std::string(text) + "</color>";
}

std::string NoBreaking(std::string_view text) { return "<nobr>" + std::string(text) + "</nobr>"; }

std::string Materialize(std::string_view text, FontMaterials material)
{
    const char* name =
        material == FontMaterials::Golden ? "Baloo-Regular SDF GoldName" : "Baloo-Regular SDF Material Outline";
    return "<material=\"" + std::string(name) + "\">" + std::string(text) + "</material>";
}

std::string ToLink(std::string_view text, std::string_view destination, host::Color color)
{
    // Links are written with a closing quote only. The text widget reads them with and without quotes.
    return "<link=" + std::string(destination) + "\">" + Colorize(text, color) + "</link>";
}

std::string Truncate(std::string_view text, size_t length)
{
    // Stops at the first byte of the character after the last one allowed, so none is cut in half.
    // "aéb" with length 2 keeps three bytes, "aé".
    size_t end = 0;
    for (; end < text.size(); ++end)
        if ((text[end] & 0xC0) != 0x80 && length-- == 0) break;
    return std::string(text.substr(0, end));
}

std::string TruncateToLine(std::string_view text, size_t length)
{
    std::string line = Truncate(text, length);
    std::ranges::replace(line, '\n', ' ');
    return line;
}

std::string_view Trim(std::string_view text)
{
    // Blanks may be mixed, so passes repeat until one removes nothing. The result points into the
    // caller's text and must not outlive it.
    constexpr std::string_view kBlanks[] = {" ", "\t", "\r", "\n", "\u00A0", "\u2003", "\u3000"};
    size_t before;
    do {
        before = text.size();
        for (const std::string_view blank : kBlanks) {
            if (text.starts_with(blank)) text.remove_prefix(blank.size());
            if (text.ends_with(blank)) text.remove_suffix(blank.size());
        }
    } while (text.size() < before);
    return text;
}

size_t Utf16Length(std::string_view text)
{
    size_t length = 0;
    // A first byte from 0xF0 on begins a four-byte character, which takes two UTF-16 units: "a😀"
    // gives 3. Read as signed char, no byte would reach 0xF0.
    for (const uint8_t byte : text) length += ((byte & 0xC0) != 0x80) + (byte >= 0xF0);
    return length;
}
