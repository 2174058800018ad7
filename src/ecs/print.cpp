/*
 * Appends values to out as JSON and never clears what is there, so compound values are put
 * together from calls for their parts. Types with a text form of their own go through the string
 * overload, which adds the quotes.
 */
#include "ecs/print.h"

#include "host/data/date_time.h"
#include "host/scene/object.h"

#include <charconv>
#include <cmath>

namespace ecs {

void Print(std::string& out, bool value) { out += value ? "true" : "false"; }

void Print(std::string& out, int64_t value) { out += std::to_string(value); }

void Print(std::string& out, double value)
{
    if (!std::isfinite(value)) {
        // JSON has no number for these, so they become strings.
        out += std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
        return;
    }
    char text[32];
    // to_chars writes the shortest text that reads back as the same double, 24 characters at most,
    // and no closing zero; hence the end pointer.
    out.append(text, std::to_chars(text, text + sizeof text, value).ptr);
}

void Print(std::string& out, const std::string& value)
{
    out += '"';
    for (char c : value) {
        if (c == '"' || c == '\\') out += '\\';
        // Control characters such as a line break become spaces. Without the cast, a signed char
        // would make the bytes of non-ASCII UTF-8 negative, and they would be lost too.
        if (uint8_t(c) < 0x20)
            out += ' ';
        else
            out += c;
    }
    out += '"';
}

void Print(std::string& out, host::Vec2 value)
{
    out += '[';
    Print(out, value.x);
    out += ',';
    Print(out, value.y);
    out += ']';
}

void Print(std::string& out, const host::Rect& value)
{
    out += '[';
    Print(out, host::Vec2{value.x, value.y});
    out += ',';
    Print(out, value.size());
    out += ']';
}

void Print(std::string& out, const host::DateTime& value) { Print(out, value.text()); }
void Print(std::string& out, const host::TimeSpan& value) { Print(out, value.text()); }

void Print(std::string& out, const host::ObjectRef& value)
{
    if (value)
        Print(out, value->name());
    else
        out += "null";
}

void PrintListeners(std::string& out, const void* value)
{
    // The pointers mean nothing to a reader, so only their number is printed. The value must be a
    // std::vector<void*>.
    Print(out, int64_t(static_cast<const std::vector<void*>*>(value)->size()));
}

} // namespace ecs
