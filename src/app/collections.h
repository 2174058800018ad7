// Lists that go on where they end, and picks from them.
#pragma once

#include "host/errors.h"
#include "host/random.h"

#include <algorithm>
#include <cstdint>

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
