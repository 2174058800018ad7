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
    if (ground) painter.PushClip(aboveGround(object(), *ground));
    Quads(painter).Add(sprite, place, color);
    if (glow > 0) {
        painter.blend = Blend::Add;
        Quads(painter).Add(sprite, place, color.withAlpha(color.a * glow));
        painter.blend = Blend::Normal;
    }
    if (ground) painter.PopClip();
}

} // namespace host
