// Raster: draws without a graphics card, for a headless game or on a machine that has none.
#pragma once

#include "host/math.h"

#include <cstdint>
#include <span>

namespace host {

/// A picture in main memory. Its pixels are 0xAARRGGBB, their colours already multiplied with their alpha. The memory
/// has room for one more row and pixel: blending reads the neighbours of the last pixels, too.
struct Bitmap {
    uint32_t* pixels = nullptr;
    Vec2i size;
};

/// The corner of a triangle, laid out as SDL wants it.
struct Corner {
    Vec2 position;  ///< in pixels, from the upper left
    uint32_t color; ///< red in the lowest byte, alpha in the highest, multiplied like those of a Bitmap
    Vec2 uv;        ///< 0 to 1 over the texture
};

/// Every three `indices` are a triangle. The result is that of OpenGL, except for the last bit of a colour. An empty
/// texture stands for plain colours.
void DrawTriangles(Bitmap target, Bitmap texture, std::span<const Corner> corners, std::span<const uint32_t> indices);

} // namespace host
