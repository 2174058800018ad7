// Enum names: the names of an enumeration's values.
#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>

namespace host {

struct EnumEntry {
    std::string_view name;
    int64_t value;
};

/// An enumeration with `EnumEntries` beside it (generated for those of the component tables).
template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E e)
{
    {
        EnumEntries(e)
        } -> std::convertible_to<std::span<const EnumEntry>>;
};

template <NamedEnum E>
std::string_view EnumName(E value)
{
    for (const EnumEntry& entry : EnumEntries(value))
        if (entry.value == int64_t(value)) return entry.name;
    return {};
}

} // namespace host
