// Lists: elements at an index that may lie outside, or at random.
#pragma once

#include "host/data/enum_names.h"
#include "host/errors.h"
#include "host/random.h"

#include <algorithm>
#include <cstdint>
#include <vector>

/// After the last element comes the first one again.
template <class List>
decltype(auto) GetAtIndexWrapped(List& list, int32_t index)
{
    if (std::empty(list)) throw host::InvalidOperationError("there is nothing to choose from");
    return list[size_t(index) % std::size(list)];
}

/// The nearest element that exists.
template <class List>
decltype(auto) GetAtIndexClamped(List& list, int32_t index)
{
    if (std::empty(list)) throw host::InvalidOperationError("there is nothing to choose from");
    return list[size_t(std::clamp(index, 0, int32_t(std::size(list)) - 1))];
}

template <class List>
decltype(auto) GetRandomElement(List& list)
{
    if (std::empty(list)) throw host::InvalidOperationError("there is nothing to choose from");
    return list[size_t(host::random().Range(0, int32_t(std::size(list))))];
}

/// All values of an enumeration, negative ones last.
template <host::NamedEnum E>
std::vector<E> enumValues()
{
    std::vector<E> values;
    for (const host::EnumEntry& entry : EnumEntries(E{})) values.push_back(E(entry.value));
    std::ranges::sort(values, {}, [](E value) { return uint64_t(int64_t(value)); });
    return values;
}

/// `amount` values further, but never beyond the first or the last one.
template <host::NamedEnum E>
E StepEnum(E value, int32_t amount)
{
    const std::vector<E> values = enumValues<E>();
    const auto found = std::ranges::find(values, value);
    const int32_t position = found == values.end() ? -1 : int32_t(found - values.begin());
    return GetAtIndexClamped(values, position + amount);
}
