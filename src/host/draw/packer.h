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
        size_t best = filled_.size();
        int bestY = height_ - height + 1, bestWaste = 0;
        for (size_t i = 0; i < filled_.size(); ++i) {
            int y = 0, covered = 0, waste = 0;
            for (size_t k = i; k < filled_.size() && covered < width; ++k) {
                if (filled_[k].y > y) {
                    waste += (filled_[k].y - y) * covered;
                    y = filled_[k].y;
                } else {
                    waste += (y - filled_[k].y) * std::min(filled_[k].width, width - covered);
                }
                covered += filled_[k].width;
            }
            if (covered < width || y > bestY || (y == bestY && waste >= bestWaste)) continue;
            best = i;
            bestY = y;
            bestWaste = waste;
        }
        if (best == filled_.size()) return std::nullopt;

        const Place place{filled_[best].x, bestY};
        filled_.insert(filled_.begin() + std::ptrdiff_t(best), {place.x, width, bestY + height});
        for (size_t next = best + 1; width > 0 && next < filled_.size();) {
            Stretch& covered = filled_[next];
            const int cut = std::min(width, covered.width);
            covered.x += cut;
            covered.width -= cut;
            width -= cut;
            if (covered.width == 0) filled_.erase(filled_.begin() + std::ptrdiff_t(next));
        }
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
    int height_;
    std::vector<Stretch> filled_;
};

} // namespace host
