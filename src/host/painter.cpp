/*
 * Fills a rectangle with one colour, as two triangles.
 */
#include "host/painter.h"

#include "host/draw/batches.h"

namespace host {

namespace {

// Both triangles share the diagonal from 0 to 2, so Fill has to list its corners in order around
// the rectangle.
constexpr uint16_t kTwoTriangles[] = {0, 1, 2, 0, 2, 3};

} // namespace

void Painter::Fill(const Rect& rect, Color color)
{
    const Vertex corners[] = {{{rect.x, rect.top()}, {}, color},
                              {{rect.right(), rect.top()}, {}, color},
                              {{rect.right(), rect.y}, {}, color},
                              {{rect.x, rect.y}, {}, color}};
    Triangles(nullptr, corners, kTwoTriangles);
}

} // namespace host
