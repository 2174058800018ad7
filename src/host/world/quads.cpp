/*
 * Collects textured rectangles in drawing units and hands them to the painter in batches of one
 * texture and blend. While a Quads lives, the painter's transform is scaled to those units; its
 * destructor draws what is left and puts the transform back.
 */
#include "host/world/quads.h"

#include "host/scene/object.h"
#include "host/world/rig.h"

#include <utility>
#include <vector>

namespace host {
namespace {

// Kept between pictures, so that drawing asks for no memory.
std::vector<Vertex> vertices;
std::vector<uint16_t> indices;

} // namespace

Quads::Quads(Painter& painter) : painter_(painter), outer_(painter.transform)
{
    painter.transform = outer_ * Affine{1 / kUnitsPerWorld, 0, 0, 1 / kUnitsPerWorld, 0, 0};
    pixelsPerUnit_ = GetLength({painter.transform.a, painter.transform.b});
}

Quads::~Quads()
{
    Flush();
    painter_.transform = outer_;
}

void Quads::Add(const Sprite& sprite, const Affine& place, Color color, Blend blend)
{
    if (!sprite || color.a <= 0) return;
    const Region region = RegionOf(*sprite.info(), pixelsPerUnit_);
    if (!region.texture) return;
    // Comes before texture_ and blend_ change, since Flush draws with them. The size check keeps
    // 16-bit indices in range: at most 60004 corners gather.
    if (region.texture != texture_ || blend != blend_ || vertices.size() > 60000) Flush();
    texture_ = region.texture;
    blend_ = blend;

    const Rect box = SeenPart(*sprite.info(), region.part), &uv = region.uv;
    const auto first = uint16_t(vertices.size());
    vertices.push_back({place({box.x, box.top()}), {uv.x, uv.y}, color});
    vertices.push_back({place({box.right(), box.top()}), {uv.right(), uv.y}, color});
    vertices.push_back({place({box.right(), box.y}), {uv.right(), uv.top()}, color});
    vertices.push_back({place({box.x, box.y}), {uv.x, uv.top()}, color});
    for (const int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(first + corner));
}

void Quads::Flush()
{
    const Blend outer = std::exchange(painter_.blend, blend_);
    if (!vertices.empty()) painter_.Triangles(texture_, vertices, indices);
    painter_.blend = outer;
    vertices.clear();
    indices.clear();
}

Rect SeenPart(const SpriteInfo& sprite, const Rect& part)
{
    // Flips the picture's downward y around the origin: with origin.y 100, a part from 20 to 60
    // gets y 40 and top 80.
    return {part.x - sprite.origin.x, sprite.origin.y - part.top(), part.w, part.h};
}

Rect AboveGround(const Object& object, float height)
{
    constexpr float kFar = 50;
    return {-kFar, object.ToLocal({object.worldPosition().x, height}).y, 2 * kFar, kFar};
}

} // namespace host
