// Batches: the painter of every picture. It collects triangles, and draws them in as few calls as it can.
#pragma once

#include "host/draw/painter.h"
#include "host/draw/raster.h"

#include <array>
#include <vector>

struct SDL_Renderer;

namespace host {

/// Joins what it is given with an earlier batch of the same texture when nothing drawn since lies in between: the faces
/// of ten buttons and then their ten texts are two draw calls, not twenty.
class Batches final : public Painter {
public:
    /// Forgets everything and begins a picture of this size in pixels.
    void Begin(Vec2i size);
    /// Draws what was collected: with the graphics card into its present target, or without one into a picture. Returns
    /// the number of draw calls.
    int Submit(SDL_Renderer* card);
    int Submit(const Bitmap& picture);

    void Triangles(const GraphicsMemory* texture, std::span<const Vertex> vertices,
                   std::span<const uint16_t> indices) override;
    void PushClip(const Rect& rect) override;
    void PopClip() override;
    Rect clip() const override { return clips_.back(); }

private:
    using Columns = unsigned __int128;
    static constexpr int kCells = 128; // the picture is watched in so many rows and columns
    struct Area {
        int firstRow, lastRow;
        Columns columns;
    };
    struct Batch {
        const GraphicsMemory* texture;
        std::array<Columns, kCells> covered;
        std::vector<Corner> corners;
        std::vector<uint32_t> indices;
    };

    template <class Send>
    int SubmitEach(Send send);
    Area AreaOf(const Rect& pixels) const;
    Batch& BatchFor(const GraphicsMemory* texture, const Area& area);
    /// Returns the index of the first one.
    uint32_t AddCorners(Batch& batch, std::span<const Vertex> shape) const;
    uint32_t Pack(Color color) const;
    bool HidesAll() const;

    Vec2i size_;
    std::vector<Rect> clips_;
    std::vector<Batch> batches_; // the first count_ are in use, the others keep their memory
    size_t count_ = 0;
    std::vector<Vertex> placed_; // what is added now, in pixels
    std::vector<Vertex> shape_;  // what is cut now
};

/// Cuts off the part of a convex shape that lies outside a rectangle.
void CutToRect(std::vector<Vertex>& shape, const Rect& rect);

} // namespace host
