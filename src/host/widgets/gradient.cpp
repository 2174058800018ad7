/*
 * Fills the object's rectangle by giving the painter the inherited colour and a second one for the
 * bottom.
 */
#include "host/widgets/gradient.h"

#include "host/data/record.h"
#include "host/draw/painter.h"

namespace host {

HOST_BEHAVIOUR(Gradient);

void Gradient::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Bottom", bottom);
}

void Gradient::Draw(Painter& painter) { painter.Fill(object().rect(), color, bottom); }

} // namespace host
