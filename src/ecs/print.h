// Component values as JSON, for people who look into a running game.
#pragma once

#include "host/data/enum_names.h"
#include "host/math.h"

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace host {
// Declarations are enough for the references below; print.cpp includes the definitions.
class DateTime;
class TimeSpan;
class ObjectRef;
} // namespace host

namespace ecs {

// Whoever prints a Ref needs its full class, because ref.id() is resolved only when that Print is
// instantiated.
template <class E>
class Ref;

void Print(std::string& out, bool value);
void Print(std::string& out, double value);
void Print(std::string& out, int64_t value);
void Print(std::string& out, const std::string& value);
void Print(std::string& out, host::Vec2 value);
void Print(std::string& out, const host::Rect& value);
void Print(std::string& out, const host::DateTime& value);
void Print(std::string& out, const host::TimeSpan& value);
void Print(std::string& out, const host::ObjectRef& value);
void PrintListeners(std::string& out, const void* value);

// Without this overload an int32_t would match the catch-all template exactly, which beats a
// conversion to int64_t, and 5 would print as "set".
inline void Print(std::string& out, int32_t value) { Print(out, int64_t(value)); }
// Widening shows the exact float: 0.1f prints as 0.10000000149011612.
inline void Print(std::string& out, float value) { Print(out, double(value)); }
inline void Print(std::string& out, host::Vec2i value) { Print(out, host::Vec2{float(value.x), float(value.y)}); }

// The constraint makes this win over the catch-all for enums with names. The name is printed as a
// quoted string.
template <host::NamedEnum E>
void Print(std::string& out, const E& value)
{
    Print(out, std::string(host::EnumName(value)));
}
template <class E>
void Print(std::string& out, const Ref<E>& ref)
{
    // Prints the id alone and doesn't follow the reference to its entity.
    Print(out, ref.id());
}

/// For a value without a text form, only whether it is there.
template <class T>
void Print(std::string& out, const T& value)
{
    // The order matters: a type that has text() and also converts to bool prints its text. Of the
    // rest, those that convert to bool, such as smart pointers, print null when they are false.
    if constexpr (requires { value.text(); })
        Print(out, value.text());
    else if constexpr (requires { bool(value); })
        out += value ? "\"set\"" : "null";
    else
        out += "\"set\"";
}

// More specialized than the catch-all, which would show only whether there is a value. An optional
// that holds false prints false, an empty one null.
template <class T>
void Print(std::string& out, const std::optional<T>& value)
{
    if (value)
        Print(out, *value);
    else
        out += "null";
}

template <class List>
void PrintList(std::string& out, const List& list)
{
    out += '[';
    bool first = true;
    for (const auto& item : list) {
        // exchange returns true for the first item only, so commas stand between items: 1, 2 and 3
        // give [1,2,3], and an empty list gives [].
        if (!std::exchange(first, false)) out += ',';
        Print(out, item);
    }
    out += ']';
}
// A container needs an overload of its own, or the catch-all would take it and print just "set".
template <class T>
void Print(std::string& out, const std::vector<T>& list)
{
    PrintList(out, list);
}
template <class T>
void Print(std::string& out, const std::deque<T>& list)
{
    PrintList(out, list);
}
// Items come in the order of the set, so 3 and 1 print as [1,3].
template <class T>
void Print(std::string& out, const std::set<T>& list)
{
    PrintList(out, list);
}
// An array of two, as JSON has no pairs: 3 and true give [3,true].
template <class A, class B>
void Print(std::string& out, const std::pair<A, B>& pair)
{
    out += '[';
    Print(out, pair.first);
    out += ',';
    Print(out, pair.second);
    out += ']';
}
template <class K, class V>
void Print(std::string& out, const std::map<K, V>& map)
{
    PrintList(out, map);
}

} // namespace ecs
