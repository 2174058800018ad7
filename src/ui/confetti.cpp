/*
 * Throws chevrons in from both sides of the rectangle, lets them slow down and flutter to its
 * lower edge, and draws them as one list of triangles. Burst adds pieces, OnFrame moves them and
 * drops those that have left, and Draw only reads them. A second Burst adds to the pieces still in
 * the air. Heights grow upwards.
 */
#include "ui/confetti.h"

#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/random.h"

HOST_BEHAVIOUR(Confetti);

void Confetti::Describe(host::Fields& fields)
{
    Graphic::Describe(fields);
    fields("Colors", colors_)("Count", count_)("Force", force_);
}

void Confetti::Burst()
{
    host::Random& random = host::looksRandom();
    const host::Rect rect = object().rect();
    for (int i = 0; i < count_; ++i) {
        const bool isLeft = i % 2 == 0;
        Piece piece;
        // Even pieces start at the left edge and fly right, odd ones the other way: 70 make 35 a
        // side. In a rectangle 1000 high, they start 550 to 800 above its lower edge.
        piece.place = {isLeft ? rect.x : rect.right(), rect.y + rect.h * random.Range(0.55f, 0.8f)};
        piece.velocity =
            host::Vec2{random.Range(150.f, 900.f) * (isLeft ? 1.f : -1.f), random.Range(500.f, 1500.f)} * force_;
        piece.degrees = random.Range(0.f, 360.f);
        piece.turn = random.Range(-260.f, 260.f);
        piece.size = random.Range(14.f, 26.f);
        piece.color = colors_.empty() ? host::kWhite : colors_[size_t(random.Range(0, int32_t(colors_.size())))];
        pieces_.push_back(piece);
    }
}

void Confetti::OnFrame(float seconds)
{
    constexpr float kGravity = 1100, kFall = 260, kDrag = 1.4f; // paper soon falls no faster
    for (Piece& piece : pieces_) {
        // At 60 frames a second, a piece loses about 2.3% of its sideways speed each frame: 900
        // becomes 879.
        piece.velocity.x -= piece.velocity.x * kDrag * seconds;
        // Only the fall is capped, not the rise. Thrown up at 1500, a piece climbs for about 1.4
        // seconds, and reaches its full falling speed about a quarter of a second later.
        piece.velocity.y = std::max(piece.velocity.y - kGravity * seconds, -kFall);
        piece.place += piece.velocity * seconds;
        piece.degrees += piece.turn * seconds;
    }
    const float floor = object().rect().y;
    // Pieces above or beside the rectangle stay, since they still come down. One of size 20 goes
    // when its middle is more than 20 below the edge.
    std::erase_if(pieces_, [floor](const Piece& piece) { return piece.place.y < floor - piece.size; });
}

void Confetti::Draw(host::Painter& painter)
{
    // A chevron: two arms that meet in its tip, in units of its size
    constexpr host::Vec2 kShape[]{{-1, 0.1f}, {-0.6f, 0.5f}, {0, -0.1f}, {0.6f, 0.5f}, {1, 0.1f}, {0, -0.9f}};
    // Two triangles for each arm; both arms share the notch, corner 2, and the tip, corner 5.
    constexpr uint16_t kTriangles[]{0, 1, 2, 0, 2, 5, 2, 3, 4, 2, 4, 5};
    std::vector<host::Vertex> vertices;
    std::vector<uint16_t> indices;
    for (const Piece& piece : pieces_) {
        const host::Affine place = host::Affine::Make(piece.place, piece.degrees, {piece.size, piece.size});
        // Each piece adds six corners, so its indices are shifted by those before it. With 16 bits
        // they reach 10922 pieces at once.
        const auto first = uint16_t(vertices.size());
        for (const host::Vec2 corner : kShape) vertices.push_back({place(corner), {}, piece.color});
        for (const uint16_t index : kTriangles) indices.push_back(uint16_t(first + index));
    }
    if (!indices.empty()) painter.Triangles(nullptr, vertices, indices);
}
