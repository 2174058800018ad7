#include "host/data/files.h"
#include "host/draw/batches.h"
#include "host/draw/renderer.h"
#include "host/draw/sprite.h"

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

/// Notes how far the corners of what is drawn lie from the picture's own part of the texture.
struct CornerWatch final : Painter {
    Rect uv{1, 1, -1, -1};
    void Triangles(SDL_Texture*, std::span<const Vertex> vertices, std::span<const uint16_t>) override
    {
        Vec2 low{2, 2}, high{-2, -2};
        for (const Vertex& vertex : vertices) {
            low = {std::min(low.x, vertex.uv.x), std::min(low.y, vertex.uv.y)};
            high = {std::max(high.x, vertex.uv.x), std::max(high.y, vertex.uv.y)};
        }
        uv = {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    void PushClip(const Rect&) override {}
    void PopClip() override {}
    Rect clip() const override { return {0, 0, 64, 64}; }
};

TEST_F(PainterTest, StretchedPiecesStayInsideTheirPicture)
{
    SetAssetFolder(bakedAssets());
    // The gloss of a panel is empty but for its upper edge.
    for (const char* name : {"ui/parts/gloss-44", "ui/parts/gloss-36", "ui/parts/panel", "ui/parts/tab"}) {
        CornerWatch plain, stretched;
        const Sprite sprite = Sprite::find(name);
        ASSERT_TRUE(sprite) << name;
        plain.Draw(sprite, {0, 0, sprite.size().x, sprite.size().y});
        for (const Vec2 size : {Vec2{400, 300}, {20, 20}, {200, 60}}) {
            stretched.Draw(sprite, {0, 0, size.x, size.y});
            EXPECT_NEAR(stretched.uv.y, plain.uv.y, 1e-5f) << name;
            EXPECT_NEAR(stretched.uv.h, plain.uv.h, 1e-5f) << name;
            EXPECT_LE(stretched.uv.top(), 1) << name;
            EXPECT_GT(stretched.uv.h, 0) << name;
        }
    }
}

TEST_F(PainterTest, ClipsCutWhatTheyDontHide)
{
    Batches painter;
    painter.Begin({64, 64});
    painter.PushClip({10, 10, 20, 20});
    painter.PushClip({0, 0, 15, 64}); // never wider than the one around it
    EXPECT_EQ(painter.clip(), (Rect{10, 10, 5, 20}));
    std::vector<Vertex> triangle{{{0, 0}, {0, 0}, kWhite}, {{64, 0}, {1, 0}, kWhite}, {{0, 64}, {0, 1}, kWhite}};
    CutToRect(triangle, painter.clip());
    for (const Vertex& corner : triangle) {
        EXPECT_GE(corner.position.x, 10);
        EXPECT_LE(corner.position.x, 15);
        EXPECT_FLOAT_EQ(corner.uv.x, corner.position.x / 64); // the picture doesn't move
    }
    EXPECT_EQ(triangle.size(), 4u);
}

TEST(SoftwareRenderer, SurvivesLargeTurnedPictures)
{
    SetAssetFolder(bakedAssets());
    setenv("SDL_RENDER_DRIVER", "software", 1);
    const std::unique_ptr<Renderer> screen = Renderer::Offscreen(1080, 1920);
    unsetenv("SDL_RENDER_DRIVER");
    ASSERT_FALSE(isPremultiplied());
    screen->Frame([](Painter& painter) {
        for (const float degrees : {0.f, 30.f}) {
            painter.transform = Affine::Make({540, 960}, degrees, {1, -1});
            painter.Draw(Sprite::find("world/maps/clay/ground"), {-1500, -1500, 3000, 3000});
        }
    });
}
