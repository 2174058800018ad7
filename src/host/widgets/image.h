// Image: the widget for every picture of the interface.
//
//     "Image": {"Sprite": "ui/parts/button", "Color": "#3F7BFF"}
//     "Image": {"Sprite": "ui/parts/pattern-chevron", "Fit": "Tile"}
//     "Image": {"Color": "#222850", "Corner": 20}
//
// Edges, gloss and shadow belong to the picture; see "pieces" in assets/art/atlases.json.
#pragma once

#include "host/data/enum_names.h"
#include "host/draw/sprite.h"
#include "host/widgets/graphic.h"

namespace host {

class Image final : public Graphic, public IContent {
public:
    enum class Fit : uint8_t {
        Stretch, ///< over the whole rectangle; the edges of a piece keep their size
        Whole,   ///< as large as it can be without losing its shape, in the middle
        Cover,   ///< so large that nothing stays free, cut at the edges
        Tile     ///< in its own size, again and again
    };
    enum class FillFrom : uint8_t { Left, Right, Bottom, Top, Clockwise, CounterClockwise };

    Sprite sprite; ///< none: a plain colour
    Fit fit = Fit::Stretch;
    float corner = 0;  ///< radius of the corners that are cut off
    bool grey = false; ///< icons only: can't be used now

    /// How much of it shows, from 0 to 1. A piece gets shorter and keeps its ends, others are cut.
    float fillAmount = 1;
    FillFrom fillFrom = FillFrom::Left;

    Vec2 PreferredSize(float width) override;
    void Draw(Painter& painter) override;
    void Describe(Fields& fields) override;

private:
    Rect place() const;
    bool isPiece() const;
    void DrawPiece(Painter& painter, const Rect& rect) const;
};
std::span<const EnumEntry> EnumEntries(Image::Fit);
std::span<const EnumEntry> EnumEntries(Image::FillFrom);

} // namespace host
