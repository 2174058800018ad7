/*
 * Reads a version from left to right, one number per turn, and gives nothing as soon as the text
 * breaks the form.
 */
#include "app/version.h"

#include <charconv>

std::optional<Version> Version::Parse(std::string_view text)
{
    Version version;
    int32_t* const parts[] = {&version.Major, &version.Minor, &version.Build, &version.Revision};
    const char* at = text.data();
    const char* const end = at + text.size();
    for (size_t i = 0; i < std::size(parts); ++i) {
        int32_t part = -1;
        const auto [stop, error] = std::from_chars(at, end, part);
        // from_chars accepts a minus sign, so negative parts are refused here.
        if (error != std::errc() || part < 0) return {};
        *parts[i] = part;
        // A single number isn't enough. "1.57" ends here at the second part, with Build and
        // Revision still -1.
        if (stop == end) return i > 0 ? std::optional(version) : std::nullopt;
        if (*stop != '.') return {};
        at = stop + 1;
    }
    // Reached when a dot follows the fourth number.
    return {};
}
