#include "host/draw/raster.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

namespace host {

namespace {

/// The channels of two neighbouring pixels, each blue, green, red and alpha, so that one operation changes all. A
/// single pixel uses the first four.
using Channels [[gnu::vector_size(16)]] = uint16_t;
using Signed [[gnu::vector_size(16)]] = int16_t;
using Bytes [[gnu::vector_size(8)]] = uint8_t;
using Floats [[gnu::vector_size(16)]] = float;
constexpr int kAlpha = 3;

Channels ChannelsOf(uint64_t pixels) { return __builtin_convertvector(std::bit_cast<Bytes>(pixels), Channels); }
uint32_t PixelOf(Channels channels)
{
    return uint32_t(std::bit_cast<uint64_t>(__builtin_convertvector(channels, Bytes)));
}

/// Divided by 255 and rounded: products of two bytes become bytes again.
Channels Scaled(Channels products)
{
    products += 128;
    return (products + (products >> 8)) >> 8;
}

/// The colour `part`/256 of the way from one to the other. Overflows on the way cancel out.
Channels Mixed(Channels from, Channels to, uint16_t part) { return ((from << 8) + (to - from) * part + 128) >> 8; }

/// Added light can exceed white: it is cut to 255.
Channels Lit(Channels pixel, Channels light)
{
    const auto sum = Signed(light + Scaled(pixel * uint16_t(255 - light[kAlpha])));
    return Channels(sum > 255 ? 255 : sum);
}

/// Over a triangle as thin as a line, values become infinite or NaN; NaN becomes `low`.
float Within(float low, float value, float high) { return std::max(low, std::min(value, high)); }

/// A place in a texture, in 1/65536 of a pixel.
struct Spot {
    int64_t x, y;

    explicit Spot(Vec2 pixels) : x(Fixed(pixels.x)), y(Fixed(pixels.y)) {}
    static int64_t Fixed(float pixels) { return int64_t(Within(-1e12f, pixels * 65536, 1e12f)); }
    Spot& operator+=(const Spot& step)
    {
        x += step.x;
        y += step.y;
        return *this;
    }

    /// Blended from the four pixels around it.
    Channels ColorIn(Bitmap texture) const
    {
        const int right = int(std::clamp(x, int64_t(0), int64_t(texture.size.x - 1) << 16));
        const int down = int(std::clamp(y, int64_t(0), int64_t(texture.size.y - 1) << 16));
        const uint32_t* const upper = texture.pixels + (down >> 16) * texture.size.x + (right >> 16);
        const auto pair = [](const uint32_t* at) {
            uint64_t both;
            std::memcpy(&both, at, sizeof both);
            return ChannelsOf(both);
        };
        const Channels row = Mixed(pair(upper), pair(upper + texture.size.x), uint16_t(down >> 8 & 255));
        return Mixed(row, __builtin_shufflevector(row, row, 4, 5, 6, 7, 4, 5, 6, 7), uint16_t(right >> 8 & 255));
    }
};

using Triangle = std::array<Corner, 3>;

/// A value that changes evenly over a triangle.
template <class Value>
struct Slope {
    Value start, right, down; // the value in the first corner, and its change per pixel

    Slope(const Triangle& triangle, const std::array<Value, 3>& values) : start(values[0])
    {
        const Vec2 b = triangle[1].position - triangle[0].position, c = triangle[2].position - triangle[0].position;
        const float area = b.x * c.y - b.y * c.x;
        right = ((values[1] - start) * c.y - (values[2] - start) * b.y) / area;
        down = ((values[2] - start) * b.x - (values[1] - start) * c.x) / area;
    }
    Value At(Vec2 way) const { return start + right * way.x + down * way.y; }
};

Floats ColorOf(const Corner& corner)
{
    const uint32_t c = corner.color;
    return Floats{float(c >> 16 & 255), float(c >> 8 & 255), float(c & 255), float(c >> 24)};
}

Channels Rounded(Floats color)
{
    const auto byte = [&](int i) { return uint16_t(Within(0, color[i], 255) + 0.5f); };
    return Channels{byte(0), byte(1), byte(2), byte(3)};
}

/// The first pixel whose middle lies beyond an edge.
int Beyond(float edge, int size) { return int(std::ceil(Within(0, edge, float(size)) - 0.5f)); }

/// Where a line across the picture meets the triangle.
std::array<float, 2> Crossed(const Triangle& triangle, float y)
{
    std::array<float, 2> at{1e9f, -1e9f};
    for (size_t i = 0; i < 3; ++i) {
        // Always from the upper end, so that neighbouring triangles compute exactly the same edge.
        Vec2 a = triangle[i].position, b = triangle[(i + 1) % 3].position;
        if (a.y > b.y) std::swap(a, b);
        if (y < a.y || y >= b.y) continue;
        const float x = a.x + (y - a.y) * ((b.x - a.x) / (b.y - a.y));
        at = {std::min(at[0], x), std::max(at[1], x)};
    }
    return at;
}

void DrawTriangle(Bitmap target, Bitmap texture, const Triangle& triangle)
{
    const auto& [a, b, c] = triangle;
    const Vec2 size{float(texture.size.x), float(texture.size.y)};
    const Slope<Vec2> places(triangle, {a.uv * size, b.uv * size, c.uv * size});
    const Slope<Floats> colors(triangle, {ColorOf(a), ColorOf(b), ColorOf(c)});
    const bool isEven = a.color == b.color && b.color == c.color;
    const Spot step(places.right);

    const auto [top, bottom] = std::minmax({a.position.y, b.position.y, c.position.y});
    for (int y = Beyond(top, target.size.y); y < Beyond(bottom, target.size.y); ++y) {
        const auto [left, right] = Crossed(triangle, float(y) + 0.5f);
        const int from = Beyond(left, target.size.x), to = Beyond(right, target.size.x);
        const Vec2 way = Vec2{float(from) + 0.5f, float(y) + 0.5f} - a.position;
        // Moves from the middle of a pixel to that of the first of the four that are blended, and rounds to 1/256.
        constexpr float kBack = 0.5f - 0.5f / 256;
        Spot spot(places.At(way) - Vec2{kBack, kBack});
        Floats shade = colors.At(way);
        Channels color = Rounded(shade);
        uint32_t* pixel = target.pixels + y * target.size.x + from;
        for (int x = from; x < to; ++x, ++pixel, spot += step) {
            if (!isEven) color = Rounded(std::exchange(shade, shade + colors.right));
            *pixel = PixelOf(Lit(ChannelsOf(*pixel), texture.pixels ? Scaled(spot.ColorIn(texture) * color) : color));
        }
    }
}

} // namespace

void DrawTriangles(Bitmap target, Bitmap texture, std::span<const Corner> corners, std::span<const uint32_t> indices)
{
    // Graphics cards round to this grid, too. Without it, an edge through the middle of pixels could miss them by a
    // rounding error.
    const auto corner = [&](uint32_t index) {
        Corner found = corners[index];
        found.position = {std::round(found.position.x * 256) / 256, std::round(found.position.y * 256) / 256};
        return found;
    };
    for (size_t i = 0; i + 2 < indices.size(); i += 3)
        DrawTriangle(target, texture, {corner(indices[i]), corner(indices[i + 1]), corner(indices[i + 2])});
}

} // namespace host
