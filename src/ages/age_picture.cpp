/*
 * Draws an age's landscape with its stronghold in front, cut to the shape of a window. Show looks
 * up the sprites for an age and builds the scenery as a child object; Draw lays everything out
 * from the window's present size and then moves the scenery to match the stronghold. Sprites that
 * aren't found are left out, so the picture can be drawn before the first Show.
 */
#include "ages/age_picture.h"

#include "config/age_config.h"
#include "host/data/enum_names.h"
#include "host/draw/painter.h"
#include "host/world/rig.h"
#include "host/world/scenery.h"

namespace {

// Both drawings, in widths of the window
constexpr float kLandscapeScale = 1 / 640.f;
// Drawing units to window widths: a drawing 885 wide fills the window exactly, and one half as
// wide fills half of it.
constexpr float kStrongholdScale = 1 / 885.f;
constexpr host::Vec2 kRoad{1200, 1080}; ///< what of the landscape lies on the middle of the lower edge
constexpr float kRoom = 0.14f;          ///< above the stronghold, in heights of the window
constexpr float kGable = 0.15f;

} // namespace

HOST_BEHAVIOUR(AgePicture);

std::span<const host::EnumEntry> EnumEntries(AgePicture::Window)
{
    static constexpr host::EnumEntry kNames[] = {{"Round", 0}, {"Gable", 1}};
    return kNames;
}

void AgePicture::Describe(host::Fields& fields)
{
    Graphic::Describe(fields);
    fields("Window", window_);
}

void AgePicture::Show(const AgeConfig& age)
{
    constexpr const char* kLayers[] = {"/sky", "/far", "/near", "/ground"};
    // A layer may be missing; Draw skips the empty ones.
    for (size_t i = 0; i < landscape_.size(); ++i) landscape_[i] = host::Sprite::Find(age.MapPrefab + kLayers[i]);

    const std::string picture = age.BasePrefab + "-intact";
    const host::Sprite back = host::Sprite::Find(picture + "/player/back");
    stronghold_ = {host::FindBareSprite(picture + "/player/back"), host::Sprite::Find(picture + "/player/front")};
    // The higher of the two tops counts, measured downwards: with the back at 40 and the front at
    // 25, the roof is at 25.
    if (back && stronghold_[1])
        roof_ = std::min(back.info()->copies.front().part.y, stronghold_[1].info()->copies.front().part.y);

    if (scenery_) scenery_->Destroy();
    // These are plain pointers into the old scenery, so they must go with it, also when the new
    // age has none.
    pieces_.clear();
    scenery_ = host::AddScenery(picture, object());
    if (!scenery_) return;
    scenery_->SetSiblingIndex(0);
    // Keeps each piece's own colour, because PlaceScenery overwrites it. Tinting the tinted colour
    // would darken the pieces further with every draw.
    for (host::Scenery* piece : scenery_->findAll<host::Scenery>()) pieces_.emplace_back(piece, piece->color);
}

/// `corner` is the upper left one of the stronghold's drawing.
void AgePicture::PlaceScenery(host::Vec2 corner, float scale)
{
    if (!scenery_) return;
    const host::Vec2 origin = stronghold_[0].info()->origin;
    // The origin is counted downwards from the drawing's top, while positions here grow upwards,
    // hence the minus.
    scenery_->SetPosition(corner + host::Vec2{origin.x, -origin.y} * scale);
    scenery_->SetScale(scale * host::kUnitsPerWorld);
    for (const auto& [piece, own] : pieces_) piece->color = own * color;
}

std::vector<host::Vec2> AgePicture::outline() const
{
    const host::Rect window = object().rect();
    if (window_ == Window::Gable) {
        // In a window 200 high the walls end 30 below the top, and the gable rises from there to
        // the middle of the upper edge.
        const float eaves = window.top() - window.h * kGable;
        return {{window.x, window.y},
                {window.right(), window.y},
                {window.right(), eaves},
                {window.center().x, window.top()},
                {window.x, eaves}};
    }
    // The circle takes its radius from the width alone, so a round window should be square. Eighty
    // corners make steps of 4.5 degrees.
    constexpr int kCorners = 80;
    std::vector<host::Vec2> circle;
    for (int i = 0; i < kCorners; ++i) {
        const float angle = 2 * host::kPi * float(i) / kCorners;
        circle.push_back(window.center() + host::Vec2{std::cos(angle), std::sin(angle)} * (window.w / 2));
    }
    return circle;
}

void AgePicture::Draw(host::Painter& painter)
{
    const host::Rect window = object().rect();
    const std::vector<host::Vec2> shape = outline();
    const auto draw = [&](const host::Sprite& picture, float left, float top, float scale) {
        // `top` is the upper edge and the rectangle starts at its lower one, so the height is
        // taken off.
        const host::Vec2 size = picture.size() * scale;
        painter.DrawInside(picture, {left, top - size.y, size.x, size.y}, shape, color);
    };

    // In a window 320 wide the scale is 0.5. The drawing starts 600 left of the middle and 540
    // above the lower edge, which puts the point kRoad on that edge's middle.
    const float landscape = window.w * kLandscapeScale;
    for (const host::Sprite& layer : landscape_)
        if (layer) draw(layer, window.center().x - kRoad.x * landscape, window.y + kRoad.y * landscape, landscape);

    if (!stronghold_[0] || !stronghold_[1]) return;
    const float scale = window.w * kStrongholdScale;
    // An example for the height: in a window from 0 to 200, with a drawing 250 high and its roof
    // 10 below the top, the limit is 200 - 28 + 10 = 182. The roof is then at 172, and 68 of the
    // foot are cut off.
    const host::Vec2 size = stronghold_[0].size() * scale;
    // On the lower edge; where that is too near, its roof keeps some room and the edge cuts its foot.
    const float top = std::min(window.y + size.y, window.top() - window.h * kRoom + roof_ * scale);
    for (const host::Sprite& part : stronghold_) draw(part, window.center().x - size.x / 2, top, scale);
    // Placed on each draw, so the scenery follows changes in the window's size and in the colour.
    PlaceScenery({window.center().x - size.x / 2, top}, scale);
}
