#include "ui/landscape.h"

#include "host/data/record.h"
#include "host/draw/painter.h"

namespace {

std::vector<host::Vec2> roundedOutline(const host::Rect& window, float corner)
{
    constexpr int kSteps = 6;
    const host::Vec2 half{window.w / 2 - corner, window.h / 2 - corner};
    const host::Vec2 centres[] = {half, {-half.x, half.y}, {-half.x, -half.y}, {half.x, -half.y}};
    std::vector<host::Vec2> outline;
    for (int quarter = 0; quarter < 4; ++quarter)
        for (int step = 0; step <= (corner > 0 ? kSteps : 0); ++step) {
            const float angle = host::kPi / 2 * (float(quarter) + float(step) / kSteps);
            outline.push_back(window.center() + centres[quarter] +
                              host::Vec2{std::cos(angle), std::sin(angle)} * corner);
        }
    return outline;
}

} // namespace

HOST_BEHAVIOUR(Landscape);

void Landscape::Describe(host::Fields& fields)
{
    Graphic::Describe(fields);
    fields("Map", map_)("Middle", middle_)("Scale", scale_)("Corner", corner_);
    SetMap(map_);
}

void Landscape::SetMap(const std::string& map)
{
    constexpr const char* kLayers[] = {"/sky", "/far", "/near", "/ground"};
    map_ = map;
    for (size_t i = 0; i < layers_.size(); ++i) layers_[i] = host::Sprite::find(map + kLayers[i]);
}

void Landscape::Draw(host::Painter& painter)
{
    const host::Rect window = object().rect();
    const std::vector<host::Vec2> outline = roundedOutline(window, corner_);
    const float left = window.center().x - middle_.x * scale_, top = window.center().y + middle_.y * scale_;
    for (const host::Sprite& layer : layers_) {
        if (!layer) continue;
        const host::Vec2 size = layer.size() * scale_;
        painter.DrawInside(layer, {left, top - size.y, size.x, size.y}, outline, color);
    }
}
