// Version: the number of a release.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

/// "1.57.0". Parts that a text lacks are -1, so that 1.57 comes before 1.57.0.
struct Version {
    int32_t Major = 0;
    int32_t Minor = 0;
    int32_t Build = -1;
    int32_t Revision = -1;

    auto operator<=>(const Version&) const = default;

    /// Two to four numbers; anything else is none.
    static std::optional<Version> Parse(std::string_view text);
};
