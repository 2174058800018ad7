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

void Gradient::Draw(Painter& painter)
{
    const Rect rect = object().rect();
    const Vertex corners[]{{{rect.x, rect.top()}, {}, color},
                           {{rect.right(), rect.top()}, {}, color},
                           {{rect.right(), rect.y}, {}, bottom},
                           {{rect.x, rect.y}, {}, bottom}};
    constexpr uint16_t kTwoTriangles[]{0, 1, 2, 0, 2, 3};
    painter.Triangles(nullptr, corners, kTwoTriangles);
}

} // namespace host
