/*
 * Fills the numbered places of a pattern in one pass, copying plain text and appending each value,
 * without regard to the system's locale.
 */
#include "host/language/format.h"

#include <charconv>

namespace host {

void FormatValue::AppendTo(std::string& out, char decimalPoint) const
{
    if (const auto* text = std::get_if<std::string_view>(&value_)) {
        out += *text;
        return;
    }
    char digits[400]; // room for the largest double
    char* end = digits;
    // Floats are not widened: 0.1f gives "0.1", but as a double it would give 0.10000000149011612.
    if (const auto* whole = std::get_if<int64_t>(&value_))
        end = std::to_chars(digits, std::end(digits), *whole).ptr;
    else if (const auto* fraction = std::get_if<float>(&value_))
        end = std::to_chars(digits, std::end(digits), *fraction, std::chars_format::fixed).ptr;
    else
        end = std::to_chars(digits, std::end(digits), std::get<double>(value_), std::chars_format::fixed).ptr;
    // Texts have returned above, so their own dots stay.
    std::replace(digits, end, '.', decimalPoint);
    out.append(digits, end);
}

std::string FormatValues(std::string_view pattern, std::initializer_list<FormatValue> values, char decimalPoint)
{
    std::string out;
    out.reserve(pattern.size() + 16);
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if (c != '{' && c != '}') {
            out += c;
            continue;
        }
        // Appends one brace and steps onto the second, which the loop then passes.
        if (i + 1 < pattern.size() && pattern[i + 1] == c) {
            out += pattern[i++];
            continue;
        }
        size_t index = 0;
        const char* const begin = pattern.data() + i + 1;
        const char* const end = pattern.data() + pattern.size();
        const auto [last, error] = std::from_chars(begin, end, index);
        // A lone brace, a missing number or an index without a value gives back the whole pattern,
        // dropping what was already filled in.
        if (c == '}' || error != std::errc() || last == end || *last != '}' || index >= values.size())
            return std::string(pattern);
        values.begin()[index].AppendTo(out, decimalPoint);
        // Now at the closing brace: in "{0}/{1}" i goes from 0 to 2, and the loop continues at the
        // slash.
        i = size_t(last - pattern.data());
    }
    return out;
}

} // namespace host
