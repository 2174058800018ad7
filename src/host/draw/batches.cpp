/*
 * Gathers triangles into batches that share a texture, so that a picture takes few drawing calls.
 * Begin sets the size and the outermost clip. Triangles then moves the corners by the transform,
 * drops or cuts what the current clip hides, and adds the rest to a batch that BatchFor chooses
 * without changing what lies over what. Either Submit sends the batches in order, to SDL or to a
 * bitmap, and leaves none for the next picture.
 */
#include "host/draw/batches.h"

#include "host/draw/renderer.h"

#include <SDL.h>

namespace host {

namespace {

// The point where the texture is white, if it has one. Plain colours that use this point can share
// a batch with the texture's pictures.
std::optional<Vec2> WhiteOf(const GraphicsMemory* texture) { return texture ? texture->white() : std::nullopt; }

/// The corners of the rectangle around some points.
struct Bounds {
    Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};

    void Add(Vec2 point)
    {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    Rect rect() const { return {low.x, low.y, high.x - low.x, high.y - low.y}; }
};

bool IsInside(const Rect& inner, const Rect& outer)
{
    return inner.x >= outer.x && inner.y >= outer.y && inner.right() <= outer.right() && inner.top() <= outer.top();
}

Vertex Between(const Vertex& a, const Vertex& b, float t)
{
    return {Lerp(a.position, b.position, t), Lerp(a.uv, b.uv, t), Lerp(a.color, b.color, t)};
}

/// Cuts a convex shape along a vertical or horizontal line, and keeps one side.
void CutAt(std::vector<Vertex>& shape, float Vec2::*axis, float line, float side)
{
    static std::vector<Vertex> kept;
    kept.clear();
    for (size_t i = 0; i < shape.size(); ++i) {
        const Vertex &from = shape[i], &to = shape[(i + 1) % shape.size()];
        // Distances from the line, positive on the side that is kept: above it for a `side` of 1,
        // below it for −1. Where the signs differ, the edge crosses the line: with a = 3 and b =
        // −1, the new corner lies 3/4 of the way along.
        const float a = (from.position.*axis - line) * side, b = (to.position.*axis - line) * side;
        if (a >= 0) kept.push_back(from);
        if ((a < 0) != (b < 0)) kept.push_back(Between(from, to, a / (a - b)));
    }
    shape.swap(kept);
}

} // namespace

void CutToRect(std::vector<Vertex>& shape, const Rect& rect)
{
    CutAt(shape, &Vec2::x, rect.x, 1);
    CutAt(shape, &Vec2::x, rect.right(), -1);
    CutAt(shape, &Vec2::y, rect.y, 1);
    CutAt(shape, &Vec2::y, rect.top(), -1);
}

void Batches::Begin(Vec2i size)
{
    size_ = size;
    count_ = 0;
    clips_.assign(1, {0, 0, float(size.x), float(size.y)});
}

Batches::Area Batches::AreaOf(const Rect& pixels) const
{
    const auto cell = [](float at, int size) { return std::clamp(int(at * kCells / float(size)), 0, kCells - 1); };
    const int left = cell(pixels.x, size_.x), right = cell(pixels.right(), size_.x);
    // From left 2 to right 4, the mask has the bits 2, 3 and 4. This needs a Columns of exactly
    // kCells bits.
    return {cell(pixels.y, size_.y), cell(pixels.top(), size_.y),
            (~Columns(0) << left) & (~Columns(0) >> (kCells - 1 - right))};
}

Batches::Batch& Batches::BatchFor(const GraphicsMemory* texture, const Area& area)
{
    const std::optional<Vec2> white = WhiteOf(texture);
    const auto takes = [&](const Batch& batch) {
        return batch.texture == texture || (!texture && WhiteOf(batch.texture)) || (!batch.texture && white);
    };
    const auto covers = [&](const Batch& batch) {
        for (int row = area.firstRow; row <= area.lastRow; ++row)
            if (batch.covered[size_t(row)] & area.columns) return true;
        return false;
    };
    // The earliest batch that nothing drawn since covers: so the triangles that follow can join early batches, too.
    Batch* found = nullptr;
    for (size_t i = count_; i-- > 0;) {
        // Asked before covers(), because a batch that covers the area can still take the
        // triangles: they are added after its own. In an earlier batch they would be drawn beneath
        // it.
        if (takes(batches_[i])) found = &batches_[i];
        if (covers(batches_[i])) break;
    }
    if (found && !found->texture && texture) { // plain colours so far: this texture has them as well
        found->texture = texture;
        // There is a white point here: a batch without a texture takes a textured shape on no
        // other condition.
        for (Corner& corner : found->corners) corner.uv = *white;
    }
    if (!found) {
        // Begin and Submit just reset count_, so old batches and the memory of their vectors are
        // used again.
        if (count_ == batches_.size()) batches_.emplace_back();
        found = &batches_[count_++];
        found->texture = texture;
        found->covered.fill(0);
        found->corners.clear();
        found->indices.clear();
    }
    for (int row = area.firstRow; row <= area.lastRow; ++row) found->covered[size_t(row)] |= area.columns;
    return *found;
}

uint32_t Batches::Pack(Color color) const
{
    const float a = std::clamp(color.a * alpha, 0.f, 1.f);
    const auto byte = [](float value) { return uint32_t(std::clamp(value, 0.f, 255.f) + 0.5f); };
    const uint32_t opacity = blend == Blend::Add ? 0 : byte(255 * a);
    // Normally blended, (1, 0.5, 0) at half opacity becomes the bytes 128, 64, 0 and 128, with red
    // lowest. Submit passes them on as an SDL_Color, whose order this is on little-endian
    // machines.
    return byte(255 * a * color.r) | byte(255 * a * color.g) << 8 | byte(255 * a * color.b) << 16 | opacity << 24;
}

uint32_t Batches::AddCorners(Batch& batch, std::span<const Vertex> shape) const
{
    const auto first = uint32_t(batch.corners.size());
    for (const Vertex& vertex : shape) batch.corners.push_back({vertex.position, Pack(vertex.color), vertex.uv});
    return first;
}

/// Whether what is added now is a plain page that covers the whole picture.
bool Batches::HidesAll() const
{
    const Rect& whole = clips_.front();
    return placed_.size() == 4 && blend == Blend::Normal && IsInside(whole, clips_.back()) &&
           std::ranges::all_of(placed_, [&](const Vertex& corner) {
               const Vec2 at = corner.position;
               return Pack(corner.color) >> 24 == 255 && (at.x <= 0 || at.x >= whole.w) &&
                      (at.y <= 0 || at.y >= whole.h);
           });
}

void Batches::Triangles(const GraphicsMemory* texture, std::span<const Vertex> vertices,
                        std::span<const uint16_t> indices)
{
    if (vertices.empty() || alpha <= 0) return;
    Bounds bounds;
    placed_.assign(vertices.begin(), vertices.end());
    for (Vertex& vertex : placed_) bounds.Add(vertex.position = transform(vertex.position));
    const Rect rect = bounds.rect(), &clip = clips_.back();
    if (!rect.Overlaps(clip)) return;
    // The page hides all that was drawn so far, so those batches are dropped. A texture rules this
    // out, as its pixels may be transparent.
    if (!texture && HidesAll()) count_ = 0;

    Batch& batch = BatchFor(texture, AreaOf(rect));
    if (const std::optional<Vec2> white = texture ? std::nullopt : WhiteOf(batch.texture))
        for (Vertex& vertex : placed_) vertex.uv = *white;
    // The outermost clip is the picture itself, so nothing is cut while it is the only one.
    if (clips_.size() == 1 || IsInside(rect, clip)) {
        const uint32_t first = AddCorners(batch, placed_);
        for (const uint16_t index : indices) batch.indices.push_back(first + index);
        return;
    }
    for (std::span<const uint16_t> rest = indices; rest.size() >= 3;) {
        // Two triangles that share a side, as in every rectangle, are cut as one shape.
        const bool isPair = rest.size() >= 6 && rest[3] == rest[0] && rest[4] == rest[2];
        // The indices 0, 1, 2, 0, 2, 3 give one shape with the corners 0, 1, 2, 3. It must be
        // convex for CutToRect.
        shape_.assign({placed_[rest[0]], placed_[rest[1]], placed_[rest[2]]});
        if (isPair) shape_.push_back(placed_[rest[5]]);
        rest = rest.subspan(isPair ? 6 : 3);
        CutToRect(shape_, clip);
        const uint32_t first = AddCorners(batch, shape_);
        // A fan around the first corner: five corners give three triangles, and fewer than three
        // corners give none.
        for (uint32_t k = 2; k < shape_.size(); ++k)
            batch.indices.insert(batch.indices.end(), {first, first + k - 1, first + k});
    }
}

// A turned rectangle clips by the upright box around it. Where that misses the outer clip, the
// size becomes 0 instead of negative.
void Batches::PushClip(const Rect& rect)
{
    const Rect& outer = clips_.back();
    Bounds bounds;
    for (const Vec2 corner :
         {Vec2{rect.x, rect.y}, {rect.right(), rect.y}, {rect.x, rect.top()}, {rect.right(), rect.top()}})
        bounds.Add(transform(corner));
    const Vec2 low{std::max(bounds.low.x, outer.x), std::max(bounds.low.y, outer.y)};
    const Vec2 high{std::min(bounds.high.x, outer.right()), std::min(bounds.high.y, outer.top())};
    clips_.push_back({low.x, low.y, std::max(0.f, high.x - low.x), std::max(0.f, high.y - low.y)});
}

// Each call needs its PushClip: the first entry is the whole picture, which Triangles and HidesAll
// rely on.
void Batches::PopClip() { clips_.pop_back(); }

template <class Send>
int Batches::SubmitEach(Send send)
{
    int calls = 0;
    for (const Batch& batch : std::span(batches_).first(std::exchange(count_, 0))) {
        // Cutting can leave a batch without triangles, and perhaps without the first corner that
        // Submit reads.
        if (batch.indices.empty()) continue;
        send(batch);
        ++calls;
    }
    return calls;
}

int Batches::Submit(SDL_Renderer* card)
{
    // Colours are already multiplied with their alpha. That of added light is 0.
    static const SDL_BlendMode mode =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    return SubmitEach([&](const Batch& batch) {
        SDL_Texture* const texture = batch.texture ? batch.texture->sdl() : nullptr;
        // SDL takes the blend mode from the texture if there is one, and otherwise from the
        // renderer.
        if (texture)
            SDL_SetTextureBlendMode(texture, mode);
        else
            SDL_SetRenderDrawBlendMode(card, mode);
        const Corner& first = batch.corners.front();
        SDL_RenderGeometryRaw(card, texture, &first.position.x, sizeof(Corner),
                              reinterpret_cast<const SDL_Color*>(&first.color), sizeof(Corner), &first.uv.x,
                              sizeof(Corner), int(batch.corners.size()), batch.indices.data(),
                              int(batch.indices.size()), sizeof(uint32_t));
    });
}

// Clips need no handling here, since shapes were cut to them when they were added.
int Batches::Submit(const Bitmap& picture)
{
    return SubmitEach([&](const Batch& batch) {
        DrawTriangles(picture, batch.texture ? batch.texture->bitmap() : Bitmap{}, batch.corners, batch.indices);
    });
}

} // namespace host
