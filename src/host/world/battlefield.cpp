/*
 * Draws the landscape as four layers that go along with the camera by different parts of its way,
 * with scenery objects riding on two of them. SetMap finds the sprites and, once the object runs,
 * adds the scenery; before that OnWake does it. Draw compares the view with that of its last call:
 * a changed view is painted directly by DrawLayers, an unchanged one comes from a texture that
 * DrawLayers fills once and later frames reuse.
 */
#include "host/world/battlefield.h"

#include "host/data/record.h"
#include "host/draw/atlas.h"
#include "host/draw/painter.h"
#include "host/draw/renderer.h"
#include "host/world/scenery.h"

#include <SDL.h>

namespace host {
namespace {

struct Layer {
    const char* name;
    float follows; // the part of the camera's way that the layer goes along: 1 when it is very far away
};
// The order is that of layers_ and of painting, from back to front. The sky has to stay first and
// the ground last, since DrawLayers stretches these two.
constexpr Layer kLayers[] = {{"/sky", 0.9f}, {"/far", 0.7f}, {"/near", 0.3f}, {"/ground", 0}};
constexpr size_t kSceneryLayer = 1, kNearSceneryLayer = 2;

constexpr Vec2 kRoadCenter{1200, 1000}; // in the drawings

} // namespace

HOST_BEHAVIOUR(Battlefield);

Battlefield::Battlefield() { catchesTouches = false; }
Battlefield::~Battlefield() = default;

void Battlefield::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    std::string map = map_;
    fields("Map", map);
    if (map != map_) SetMap(map);
}

void Battlefield::SetMap(std::string_view name)
{
    map_ = name;
    for (size_t i = 0; i < layers_.size(); ++i) layers_[i] = FindBareSprite(map_ + kLayers[i].name);
    // The picture shows the old map, and Draw couldn't tell this from size and view.
    atRest_ = nullptr;
    if (isRunning()) ShowScenery();
}

void Battlefield::ShowScenery()
{
    if (scenery_) scenery_->Destroy();
    scenery_ = AddScenery(map_, object());
}

void Battlefield::Draw(Painter& painter)
{
    const Rect pixels = painter.clip();
    const Affine toLocal = painter.transform.inverse();
    const Vec2 low = toLocal({pixels.x, pixels.top()}), high = toLocal({pixels.right(), pixels.y});
    const Rect view{low.x, low.y, high.x - low.x, high.y - low.y};
    if (scenery_) {
        // With the camera 10 units to the right, the scenery moves 7. Near is its child and adds
        // 10 * (0.3 - 0.7) = -4, which leaves it at 3, in step with the near layer.
        const Vec2 way = view.center() - kViewCenter;
        const float follows = kLayers[kSceneryLayer].follows;
        scenery_->SetPosition(way * follows);
        if (Object* near = scenery_->FindChild("Near"))
            near->SetPosition(way * (kLayers[kNearSceneryLayer].follows - follows));
    }
    const bool isMoving = view != std::exchange(view_, view);
    if (isMoving || !renderer()) return DrawLayers(painter, view);

    const Vec2i size{int(pixels.w), int(pixels.h)};
    if (!atRest_ || atRest_->isLost() || atRest_->size() != size || viewAtRest_ != view) {
        viewAtRest_ = view;
        atRest_ = std::make_unique<RenderTexture>(size.x, size.y);
        if (SDL_Texture* onCard = atRest_->sdl()) SDL_SetTextureScaleMode(onCard, SDL_ScaleModeNearest);
        atRest_->Paint([&](Painter& copy) {
            copy.transform = Affine{1, 0, 0, 1, -pixels.x, -pixels.y} * painter.transform;
            DrawLayers(copy, view);
        });
    }
    atRest_->DrawTo(painter, view, color);
}

void Battlefield::DrawLayers(Painter& painter, const Rect& view) const
{
    for (size_t i = 0; i < layers_.size(); ++i) {
        if (!layers_[i]) continue;
        const float scale = GetLength({painter.transform.a, painter.transform.b}) / kMapUnitsPerWorld;
        const Region region = RegionOf(*layers_[i].info(), scale);
        const Vec2 shift = (view.center() - kViewCenter) * kLayers[i].follows;
        const auto place = [&](float x, float y) {
            // The road's centre lands on the shift itself. The point (1254, 946) lies one unit to
            // the right of it and one above, since drawings count y downwards.
            return shift + Vec2{x - kRoadCenter.x, kRoadCenter.y - y} / kMapUnitsPerWorld;
        };
        const Vec2 corner = place(region.part.x, region.part.y), end = place(region.part.right(), region.part.top());
        // A high screen sees more than the drawing: the colours at its edges continue.
        const float top = i == 0 ? std::max(corner.y, view.top()) : corner.y;
        const float bottom = i + 1 == layers_.size() ? std::min(end.y, view.y) : end.y;

        const Rect& uv = region.uv;
        // Four rows make up to three strips. The outer two have the same v at both ends, which
        // stretches the colours of the edge, and they are left out when their height is zero.
        const float rows[][2] = {{top, uv.y}, {corner.y, uv.y}, {end.y, uv.top()}, {bottom, uv.top()}};
        std::vector<Vertex> vertices;
        std::vector<uint16_t> indices;
        for (const auto& [y, v] : rows) {
            const auto first = uint16_t(vertices.size());
            vertices.push_back({{corner.x, y}, {uv.x, v}, color});
            vertices.push_back({{end.x, y}, {uv.right(), v}, color});
            if (first == 0 || y == vertices[first - 2u].position.y) continue;
            for (const int index : {-2, -1, 1, -2, 1, 0}) indices.push_back(uint16_t(first + index));
        }
        painter.Triangles(region.texture, vertices, indices);
    }
}

} // namespace host
