#include "host/draw/batches.h"
#include "host/draw/renderer.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

struct PainterTest : testing::Test {
    std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64);
};

} // namespace

TEST_F(PainterTest, JoinsBatchesThatDoNotOverlap)
{
    Texture faces(8, 8), letters(8, 8);
    const Vertex corners[] = {{{0, 0}, {}, kWhite}, {{4, 0}, {}, kWhite}, {{4, 4}, {}, kWhite}};
    const uint16_t triangle[] = {0, 1, 2};
    const auto draw = [&](float step) {
        screen->Frame([&](Painter& painter) {
            for (int button = 0; button < 5; ++button) {
                painter.transform = Affine::Make({float(button) * step, 0}, 0, {1, 1});
                painter.Triangles(faces.sdl(), corners, triangle);
                painter.Triangles(letters.sdl(), corners, triangle);
                painter.Fill({0, 0, 4, 4}, kWhite);
            }
        });
        return screen->drawCalls();
    };
    EXPECT_EQ(draw(10), 2); // all faces, then all letters with the plain colours on them
    EXPECT_EQ(draw(0), 10); // one upon the other: the order must hold
}
