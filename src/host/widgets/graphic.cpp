/*
 * Names the fields under which the base graphic and the canvas group show their members to
 * records.
 */
#include "host/widgets/graphic.h"

#include "host/data/record.h"

namespace host {

HOST_BEHAVIOUR(CanvasGroup);

void Graphic::Describe(Fields& fields) { fields("Color", color)("CatchesTouches", catchesTouches); }

void CanvasGroup::Describe(Fields& fields)
{
    fields("Alpha", alpha)("Interactable", interactable)("BlocksTouches", blocksTouches);
}

} // namespace host
