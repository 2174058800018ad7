/*
 * Draws one sprite in its own size, mirrored when it faces left, cut off at the ground, and once
 * more as added light by its glow.
 */
#include "host/world/figure.h"

#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/world/quads.h"

namespace host {

HOST_BEHAVIOUR(Figure);

void Figure::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Sprite", sprite)("FacesLeft", facesLeft)("Glow", glow);
}

void Figure::Draw(Painter& painter)
{
    const Affine place{facesLeft ? -1.f : 1.f, 0, 0, 1, 0, 0};
    if (ground) painter.PushClip(AboveGround(object(), *ground));
    {
        // The block ends the quads before the clip goes.
        Quads quads(painter);
        quads.Add(sprite, place, color);
        quads.Add(sprite, place, color.WithAlpha(color.a * glow), Blend::Add);
    }
    if (ground) painter.PopClip();
}

} // namespace host
