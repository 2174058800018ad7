// Sprites: pictures, baked into atlases from assets/art when building.
#pragma once

#include "host/math.h"

#include <string>
#include <string_view>

namespace host {

struct SpriteInfo; // see draw/atlas.h

/// A picture by the name of its file below assets/art, without ending: "ui/parts/icon-coin". Cheap to copy.
class Sprite {
public:
    Sprite() = default;
    explicit Sprite(const SpriteInfo* info) : info_(info) {}

    /// Empty when there is no such picture.
    static Sprite Find(std::string_view name);

    explicit operator bool() const { return info_ != nullptr; }
    bool operator==(const Sprite&) const = default;
    const SpriteInfo* info() const { return info_; }
    const std::string& name() const;
    Vec2 size() const; ///< in units of the drawing, whatever the resolution it was baked at

private:
    const SpriteInfo* info_ = nullptr;
};

class Fields;
void DescribeValue(Fields& fields, Sprite& sprite); // its name

} // namespace host
