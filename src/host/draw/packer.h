// Packer: finds room for small rectangles in a large one.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

namespace host {

/// Fills from the top down and remembers only how deep each stretch of the width is filled.
class Packer {
public:
    struct Place {
        int x, y;
    };

    Packer(int width, int height) : height_(height), filled_{{0, width, 0}} {}

    /// Empty when it doesn't fit any more.
    std::optional<Place> Add(int width, int height)
    {
        size_t at = 0;
        std::optional<Fit> best;
        for (size_t i = 0; i < filled_.size(); ++i) {
            const std::optional<Fit> fit = FitOn(i, width);
            if (!fit || fit->y + height > height_ || (best && *fit >= *best)) continue;
            at = i;
            best = fit;
        }
        if (!best) return std::nullopt;

        const Place place{filled_[at].x, best->y};
        auto from = filled_.begin() + std::ptrdiff_t(at);
        for (int rest = width; rest > 0;) { // what lies above is covered now
            const int covered = std::min(rest, from->width);
            from->x += covered;
            from->width -= covered;
            rest -= covered;
            if (from->width == 0) from = filled_.erase(from);
        }
        filled_.insert(from, {place.x, width, place.y + height});
        return place;
    }

    int usedHeight() const
    {
        return std::max_element(filled_.begin(), filled_.end(), [](auto& a, auto& b) { return a.y < b.y; })->y;
    }

private:
    struct Stretch {
        int x, width, y;
    };
    /// How deep something lies, and how much room it leaves empty above it. The least is the best.
    struct Fit {
        int y, waste;
        auto operator<=>(const Fit&) const = default;
    };

    /// For something that begins with this stretch. Empty when it is too wide.
    std::optional<Fit> FitOn(size_t first, int width) const
    {
        int y = 0, taken = 0, rest = width;
        for (size_t i = first; i < filled_.size() && rest > 0; ++i) {
            const int above = std::min(rest, filled_[i].width);
            y = std::max(y, filled_[i].y);
            taken += filled_[i].y * above;
            rest -= above;
        }
        return rest > 0 ? std::nullopt : std::optional(Fit{y, y * width - taken});
    }

    int height_;
    std::vector<Stretch> filled_;
};

} // namespace host
