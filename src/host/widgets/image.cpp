/*
 * Draws a sprite or a plain colour into the rectangle of its object, in part if the fill amount is
 * below 1. Draw sends tiled pictures to the painter at once and pieces to DrawPiece, which keeps
 * their ends whole. For the rest, place() finds where the whole picture lies, and an outline from
 * SectorOutline or FilledPart cuts away what shouldn't show. The plain calls to the painter are
 * kept for cases where nothing has to be cut.
 */
#include "host/widgets/image.h"

#include "host/data/record.h"
#include "host/draw/atlas.h"
#include "host/draw/painter.h"
#include "host/draw/renderer.h"
#include "host/widgets/outline.h"

#include <cmath>

namespace host {
namespace {

constexpr Color kShadow = Color::Hex(0x14173A, 0.35f);

/// A sector that begins at twelve o'clock. `turn` is 1 clockwise and −1 the other way.
std::vector<Vec2> SectorOutline(const Rect& rect, float part, float turn)
{
    std::vector<Vec2> outline{rect.center()};
    // The angles below are in radians, so a part of 0.5 ends at six o'clock.
    const float end = 2 * kPi * part;
    const auto add = [&](float angle) {
        const float x = std::sin(angle) * turn, y = std::cos(angle);
        // The way from the centre to the nearer of the side and the upper or lower edge. In a
        // rectangle of 200 by 100, straight up gives 50, because the tiny lower bound makes the
        // other quotient huge instead of dividing by zero.
        const float reach =
            std::min(rect.w / 2 / std::max(std::abs(x), 1e-6f), rect.h / 2 / std::max(std::abs(y), 1e-6f));
        outline.push_back(rect.center() + Vec2{x, y} * reach);
    };
    // The angle from twelve o'clock to the first corner, 45° in a square. There, a part of 0.5
    // takes in the corners at 45° and 135°, but not those at 225° and 315°.
    const float corner = std::atan2(rect.w, rect.h);
    add(0);
    for (const float angle : {corner, kPi - corner, kPi + corner, 2 * kPi - corner})
        if (angle < end) add(angle);
    add(end);
    return outline;
}

Rect FilledPart(const Rect& rect, float part, Image::FillFrom from)
{
    using enum Image::FillFrom;
    const float w = rect.w * part, h = rect.h * part;
    switch (from) {
    case Left:
        return {rect.x, rect.y, w, rect.h};
    case Right:
        return {rect.right() - w, rect.y, w, rect.h};
    case Bottom:
        return {rect.x, rect.y, rect.w, h};
    case Top:
        return {rect.x, rect.top() - h, rect.w, h};
    // The round directions are cut by a sector instead, or not at all in a piece.
    default:
        return rect;
    }
}

} // namespace

HOST_BEHAVIOUR(Image);

Vec2 Image::PreferredSize(float /*width*/) { return sprite.size(); }

/// Where the whole picture would be, without fill and corners.
Rect Image::place() const
{
    const Rect rect = object().rect();
    const Vec2 size = sprite.size();
    if (!sprite || fit == Fit::Stretch || fit == Fit::Tile || size.x <= 0 || size.y <= 0) return rect;
    const float across = rect.w / size.x, up = rect.h / size.y;
    // A picture of 100 by 50 in a rectangle of 200 by 200 has the scales 2 and 4. Whole takes 2
    // and becomes 200 by 100; Cover takes 4 and becomes 400 by 200, with 100 too much on either
    // side.
    const float scale = fit == Fit::Whole ? std::min(across, up) : std::max(across, up);
    const Vec2 fitted = size * scale, corner = rect.center() - fitted / 2;
    return {corner.x, corner.y, fitted.x, fitted.y};
}

void Image::Draw(Painter& painter)
{
    const float amount = std::clamp(fillAmount, 0.f, 1.f);
    if (amount <= 0 || color.a <= 0) return;
    const Rect rect = object().rect(), picture = place();
    if (fit == Fit::Tile) return painter.DrawTiled(sprite, rect, color);
    if (isPiece()) return DrawPiece(painter, rect);

    // A sprite without a grey version is shown as it is.
    const Sprite shown = grey && sprite && sprite.info()->grey ? Sprite(sprite.info()->grey) : sprite;
    // With Whole, the fill is measured on the picture and not on the empty space around it.
    const Rect seen = fit == Fit::Whole ? picture : rect;
    // The comparison relies on the two round directions being the last in FillFrom.
    const bool isRound = fillFrom >= FillFrom::Clockwise && amount < 1;
    if (isRound) {
        const float turn = fillFrom == FillFrom::Clockwise ? 1.f : -1.f;
        painter.DrawInside(shown, picture, SectorOutline(seen, amount, turn), color);
    } else if (!shown && corner <= 0) {
        painter.Fill(FilledPart(rect, amount, fillFrom), color);
    } else if (amount < 1 || corner > 0 || fit == Fit::Cover) {
        painter.DrawInside(shown, picture, RoundedOutline(FilledPart(seen, amount, fillFrom), corner), color);
    } else {
        painter.Draw(shown, picture, color);
    }
}

/// Whether the picture is made to be stretched, or consists of several.
bool Image::isPiece() const
{
    if (!sprite) return false;
    const SpriteInfo& info = *sprite.info();
    return info.slice != Insets{} || info.gloss || info.shadow > 0;
}

void Image::DrawPiece(Painter& painter, const Rect& whole) const
{
    const SpriteInfo& piece = *sprite.info();
    // Only the upper bound is needed here, as Draw has already returned for amounts of 0 or less.
    const Rect part = FilledPart(whole, std::min(fillAmount, 1.f), fillFrom);
    // It can't be shorter than its two ends, so a part of them is cut off.
    Rect rect = part;
    // With ends of 20 each, a tenth of a width of 100 gives a part of 10 but a rect of 40, of
    // which the clip shows 10.
    rect.w = std::max(part.w, std::min(whole.w, piece.slice.left + piece.slice.right));
    rect.h = std::max(part.h, std::min(whole.h, piece.slice.top + piece.slice.bottom));
    // The longer rect must keep the edge that the fill starts from. For Left and Bottom that is
    // its origin, which hasn't moved.
    if (fillFrom == FillFrom::Right) rect.x = part.right() - rect.w;
    if (fillFrom == FillFrom::Top) rect.y = part.top() - rect.h;
    const bool isCut = rect != part;
    if (isCut) painter.PushClip(part);
    // Drawn first, to lie underneath: the same picture, moved down. At a colour alpha of 0.5 its
    // own alpha is 0.175.
    if (piece.shadow > 0)
        painter.Draw(sprite, {rect.x, rect.y - piece.shadow, rect.w, rect.h}, kShadow.WithAlpha(kShadow.a * color.a));
    painter.Draw(sprite, rect, color);
    // White keeps the colour of the image from tinting the gloss; only the alpha is shared.
    if (piece.gloss) painter.Draw(Sprite(piece.gloss), rect, kWhite.WithAlpha(color.a));
    if (isCut) painter.PopClip();
}

void Image::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Sprite", sprite)("Fit", fit)("Corner", corner)("Grey", grey)("FillAmount", fillAmount)("FillFrom",
                                                                                                   fillFrom);
}

std::span<const EnumEntry> EnumEntries(Image::Fit)
{
    // Each number has to equal the place of its name in Fit.
    static constexpr EnumEntry kNames[] = {{"Stretch", 0}, {"Whole", 1}, {"Cover", 2}, {"Tile", 3}};
    return kNames;
}

std::span<const EnumEntry> EnumEntries(Image::FillFrom)
{
    static constexpr EnumEntry kNames[] = {{"Left", 0}, {"Right", 1},     {"Bottom", 2},
                                           {"Top", 3},  {"Clockwise", 4}, {"CounterClockwise", 5}};
    return kNames;
}

} // namespace host
