// Math: small plain values for places, sizes and colours.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace host {

struct Vec2 {
    float x = 0;
    float y = 0;

    friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    friend constexpr Vec2 operator*(Vec2 a, float s) { return {a.x * s, a.y * s}; }
    friend constexpr Vec2 operator*(float s, Vec2 a) { return a * s; }
    friend constexpr Vec2 operator/(Vec2 a, float s) { return {a.x / s, a.y / s}; }
    friend constexpr Vec2 operator/(Vec2 a, Vec2 b) { return {a.x / b.x, a.y / b.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2& operator+=(Vec2 b) { return *this = *this + b; }
    constexpr Vec2& operator-=(Vec2 b) { return *this = *this - b; }
    constexpr Vec2& operator*=(float s) { return *this = *this * s; }
    constexpr bool operator==(const Vec2&) const = default;
};

constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float GetLength(Vec2 a) { return std::sqrt(Dot(a, a)); }
inline float Distance(Vec2 a, Vec2 b) { return GetLength(a - b); }
/// The zero vector stays as it is.
inline Vec2 Normalized(Vec2 a)
{
    const float l = GetLength(a);
    return l > 0 ? a / l : a;
}

struct Vec2i {
    int32_t x = 0;
    int32_t y = 0;
    constexpr bool operator==(const Vec2i&) const = default;
};

/// Origin at the lower left, y upwards, like every place in the scene.
struct Rect {
    float x = 0;
    float y = 0;
    float w = 0;
    float h = 0;

    constexpr float right() const { return x + w; }
    constexpr float top() const { return y + h; }
    constexpr Vec2 center() const { return {x + w / 2, y + h / 2}; }
    constexpr Vec2 size() const { return {w, h}; }
    constexpr bool Contains(Vec2 p) const { return p.x >= x && p.x < right() && p.y >= y && p.y < top(); }
    constexpr bool Overlaps(const Rect& o) const
    {
        return x < o.right() && o.x < right() && y < o.top() && o.y < top();
    }
    constexpr bool operator==(const Rect&) const = default;
};

/// Each channel from 0 to 1, not premultiplied.
struct Color {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    /// 0xRRGGBB
    static constexpr Color Hex(uint32_t rgb, float alpha = 1)
    {
        return {((rgb >> 16) & 255) / 255.f, ((rgb >> 8) & 255) / 255.f, (rgb & 255) / 255.f, alpha};
    }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    friend constexpr Color operator*(Color p, Color q) { return {p.r * q.r, p.g * q.g, p.b * q.b, p.a * q.a}; }
    constexpr bool operator==(const Color&) const = default;
};

inline constexpr Color kWhite{1, 1, 1, 1};
inline constexpr float kPi = 3.14159265358979f;

constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
constexpr Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
constexpr Color Lerp(Color a, Color b, float t)
{
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

/// Cut toward zero. What doesn't fit becomes the nearest number that does; NaN becomes 0.
template <std::integral T>
constexpr T ToInteger(double value)
{
    using Limits = std::numeric_limits<T>;
    if (value != value) return 0;
    if (value <= double(Limits::min())) return Limits::min();
    if (value >= double(Limits::max())) return Limits::max();
    return T(value);
}

/// A turn, then a stretch, then a shift: where the points of an object land in its parent or on the screen.
struct Affine {
    float a = 1, b = 0, c = 0, d = 1; // x' = a·x + c·y + tx, y' = b·x + d·y + ty
    float tx = 0, ty = 0;
    constexpr bool operator==(const Affine&) const = default;

    static Affine Make(Vec2 position, float degrees, Vec2 scale)
    {
        if (degrees == 0) return {scale.x, 0, 0, scale.y, position.x, position.y};
        const float s = std::sin(degrees * kPi / 180), k = std::cos(degrees * kPi / 180);
        return {k * scale.x, s * scale.x, -s * scale.y, k * scale.y, position.x, position.y};
    }
    constexpr Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    friend constexpr Affine operator*(const Affine& o, const Affine& i)
    {
        const Vec2 t = o({i.tx, i.ty});
        return {o.a * i.a + o.c * i.b, o.b * i.a + o.d * i.b, o.a * i.c + o.c * i.d, o.b * i.c + o.d * i.d, t.x, t.y};
    }
    /// A flattened shape has no way back: its points all map to the origin.
    constexpr Affine inverse() const
    {
        const float det = a * d - b * c;
        if (det == 0) return {0, 0, 0, 0, 0, 0};
        return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
    }
};

} // namespace host
