/*
 * Draws a unit into its rectangle, as still parts or through a puppet. `Show` looks up the parts
 * and measures them, and `Draw` derives scale and place from that size. `ComeToLife` takes unit
 * and side from the last `Show`, so that has to come first.
 */
#include "ages/unit_picture.h"

#include "config/unit_config.h"
#include "host/draw/painter.h"
#include "host/world/puppet.h"
#include "host/world/quads.h"
#include "host/world/rig.h"

namespace {

constexpr float kUsualSize = 2; // world units that fill the rectangle; larger units shrink into it

// Starts from an inverted box, so that the first part seen sets both corners. The player's look is
// measured whichever side is shown.
host::Rect BoundsOf(std::span<const host::PuppetPart> parts)
{
    host::Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const host::PuppetPart& part : parts) {
        const host::Sprite& picture = part.Look(host::Side::Player);
        if (!picture) continue;
        const host::Rect box = host::SeenPart(*picture.info(), picture.info()->copies.front().part);
        low = {std::min(low.x, box.x), std::min(low.y, box.y)};
        high = {std::max(high.x, box.right()), std::max(high.y, box.top())};
    }
    return {low.x / host::kUnitsPerWorld, low.y / host::kUnitsPerWorld, (high.x - low.x) / host::kUnitsPerWorld,
            (high.y - low.y) / host::kUnitsPerWorld};
}

} // namespace

HOST_BEHAVIOUR(UnitPicture);

void UnitPicture::Show(const UnitConfig& unit, bool isPlayer)
{
    unit_ = host::NameInRig(unit.UnitPrefab);
    parts_ = host::FindPuppet(unit_);
    side_ = isPlayer ? host::Side::Player : host::Side::Enemy;
    bounds_ = BoundsOf(parts_);
    // A puppet that already exists changes with the picture, so `Show` may be called again after
    // `ComeToLife`.
    if (puppet_) puppet_->SetUnit(unit_, side_);
}

host::Puppet& UnitPicture::ComeToLife()
{
    // Later calls get the same puppet, not a second child.
    if (puppet_) return *puppet_;
    host::Object& stand = host::Object::Create("Puppet", &object());
    puppet_ = &stand.Add<host::Puppet>();
    puppet_->SetUnit(unit_, side_);
    puppet_->look.shadow = false;
    return *puppet_;
}

void UnitPicture::Draw(host::Painter& painter)
{
    const host::Rect place = object().rect();
    // In a rectangle of 100 by 100, a unit 1 wide and 4 high gets min(50, 25) = 25. One of 1 by 1
    // gets 50 and fills only half.
    const float scale = std::min(place.w / std::max(bounds_.w, kUsualSize), place.h / std::max(bounds_.h, kUsualSize));
    // Half way between the middle of its body and that of everything that is seen of it
    const host::Vec2 middle{bounds_.center().x / 2, bounds_.center().y};
    const host::Vec2 feet = place.center() - middle * scale;
    // The puppet only has to be placed; returning here keeps the still parts from being drawn as
    // well.
    if (puppet_) {
        puppet_->object().SetPosition(feet);
        puppet_->object().SetScale(scale);
        return;
    }
    painter.transform = painter.transform * host::Affine::Make(feet, 0, {scale, scale});
    host::Quads quads(painter);
    for (const host::PuppetPart& part : parts_) quads.Add(grey ? part.grey : part.Look(side_), {}, color);
}
