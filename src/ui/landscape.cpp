/*
 * Shows a part of a map through a rectangle: four layers, drawn from far to near, scaled, and
 * placed so that the chosen point of the map lies in the middle. SetMap finds the pictures by the
 * map's name, and Draw places and cuts them.
 */
#include "ui/landscape.h"

#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/widgets/outline.h"

HOST_BEHAVIOUR(Landscape);

void Landscape::Describe(host::Fields& fields)
{
    Graphic::Describe(fields);
    fields("Map", map_)("Middle", middle_)("Scale", scale_)("Corner", corner_);
    // The layers follow from the name, so they are looked up again once the fields have been
    // handled.
    SetMap(map_);
}

void Landscape::SetMap(const std::string& map)
{
    constexpr const char* kLayers[] = {"/sky", "/far", "/near", "/ground"};
    map_ = map;
    for (size_t i = 0; i < layers_.size(); ++i) layers_[i] = host::Sprite::Find(map + kLayers[i]);
}

void Landscape::Draw(host::Painter& painter)
{
    const host::Rect window = object().rect();
    const std::vector<host::Vec2> outline = host::RoundedOutline(window, corner_);
    // The map's point is measured downwards from its upper left corner, but heights here grow
    // upwards, hence the different signs. With the window's centre at (200, 150), middle (1200,
    // 800) and scale 0.6, the map's left edge is at -520 and its top at 630.
    const float left = window.center().x - middle_.x * scale_, top = window.center().y + middle_.y * scale_;
    const bool isRound = corner_ > 0; // an outline has soft edges, which would lie on what a straight one touches
    if (!isRound) painter.PushClip(window);
    for (const host::Sprite& layer : layers_) {
        if (!layer) continue;
        const host::Vec2 size = layer.size() * scale_;
        // All layers share the upper left corner, whatever their sizes; a rectangle starts at its
        // lower edge, so the height is taken off the top.
        const host::Rect place{left, top - size.y, size.x, size.y};
        if (isRound)
            painter.DrawInside(layer, place, outline, color);
        else
            painter.Draw(layer, place, color);
    }
    if (!isRound) painter.PopClip();
}
