/*
 * Draws small scenes and checks the result by the number of draw calls, the texture area used or
 * the finished pixels. The fixture's tests start with a fresh off-screen renderer, while the tests
 * without it make their own renderer or hand raw pixels to DrawTriangles. Where sprites are
 * needed, the asset folder has to be set before they are looked up. That folder and the SDL
 * environment variables belong to the whole process, so a test that changes them affects those
 * that run after it.
 */
#include "host/data/files.h"
#include "host/draw/batches.h"
#include "host/draw/renderer.h"
#include "host/draw/sprite.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "host/widgets/image.h"
#include "host/widgets/outline.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace host;

namespace {

struct PainterTest : testing::Test {
    std::unique_ptr<Renderer> screen = Renderer::Offscreen(64, 64);
};

} // namespace

TEST_F(PainterTest, JoinsBatchesThatDoNotOverlap)
{
    // Two different textures, so the triangles of one can't share a draw call with those of the
    // other.
    Texture faces(8, 8), letters(8, 8);
    const Vertex corners[] = {{{0, 0}, {}, kWhite}, {{4, 0}, {}, kWhite}, {{4, 4}, {}, kWhite}};
    const uint16_t triangle[] = {0, 1, 2};
    const auto draw = [&](float step) {
        screen->Frame([&](Painter& painter) {
            for (int button = 0; button < 5; ++button) {
                // With a step of 10 the shapes, 4 wide, start at 0, 10, 20, 30 and 40 and leave
                // gaps of 6, so reordering them changes nothing on screen. With a step of 0 they
                // lie on top of each other.
                painter.transform = Affine::Make({float(button) * step, 0}, 0, {1, 1});
                painter.Triangles(&faces, corners, triangle);
                painter.Triangles(&letters, corners, triangle);
                // A plain colour has no texture of its own and joins the batch of the letters.
                // That is why five overlapping buttons cost 5 * 2 = 10 calls and not 15.
                painter.Fill({0, 0, 4, 4}, kWhite);
            }
        });
        return screen->drawCalls();
    };
    EXPECT_EQ(draw(10), 2); // all faces, then all letters with the plain colours on them
    EXPECT_EQ(draw(0), 10); // they overlap: the order must stay
}

TEST_F(PainterTest, DrawsNothingBehindAPlainPage)
{
    Texture face(8, 8), letters(8, 8);
    const auto drawCalls = [&](const Rect& page, Color color) {
        screen->Frame([&](Painter& painter) {
            for (const Texture* picture : {&face, &letters})
                painter.DrawQuad(picture, {0, 0}, {8, 8}, {0, 0, 1, 1}, kWhite, kWhite);
            painter.Fill(page, color);
        });
        return screen->drawCalls();
    };
    // The page spans x from -5 to 75 and y from 0 to 64, which is the whole 64 by 64 screen. Both
    // pictures below it can be dropped, and only the page is drawn.
    EXPECT_EQ(drawCalls({-5, 0, 80, 64}, kWhite), 1);
    // Here both pictures must be drawn. The page still adds no third call, because it joins the
    // batch before it.
    EXPECT_EQ(drawCalls({-5, 0, 80, 64}, kWhite.WithAlpha(0.9f)), 2) << "a veil";
    // A height of 63 leaves one row of the screen uncovered, so the pictures have to stay.
    EXPECT_EQ(drawCalls({-5, 0, 80, 63}, kWhite), 2) << "a little is still seen";
}

/// Records which part of the texture was drawn last.
struct CornerWatch final : Painter {
    // The negative size stands until something is drawn. A sprite that produced no triangles would
    // therefore fail the check for a height above 0.
    Rect uv{1, 1, -1, -1};
    void Triangles(const GraphicsMemory*, std::span<const Vertex> vertices, std::span<const uint16_t>) override
    {
        // The start values lie outside the range of 0 to 1 for texture coordinates, so the first
        // vertex replaces them. The indices are ignored: a vertex counts even if no triangle uses
        // it.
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
    // The gloss of a panel is empty except for its upper edge.
    for (const char* name : {"ui/parts/gloss-44", "ui/parts/gloss-36", "ui/parts/panel", "ui/parts/tab"}) {
        CornerWatch plain, stretched;
        const Sprite sprite = Sprite::Find(name);
        // Stops the test here, since the next line needs the size of a sprite that was found.
        ASSERT_TRUE(sprite) << name;
        // Drawn at its own size, the sprite gives the texture area that the stretched versions are
        // compared with.
        plain.Draw(sprite, {0, 0, sprite.size().x, sprite.size().y});
        // One size is large, one small and one wide. In all three, the vertical part of the
        // texture in use must stay the same as at the natural size.
        for (const Vec2 size : {Vec2{400, 300}, {20, 20}, {200, 60}}) {
            stretched.Draw(sprite, {0, 0, size.x, size.y});
            EXPECT_NEAR(stretched.uv.y, plain.uv.y, 1e-5f) << name;
            EXPECT_NEAR(stretched.uv.h, plain.uv.h, 1e-5f) << name;
            EXPECT_LE(stretched.uv.top(), 1) << name;
            EXPECT_GT(stretched.uv.h, 0) << name;
        }
    }
}

TEST_F(PainterTest, ClipsCutTrianglesWithoutMovingThePicture)
{
    Batches painter;
    painter.Begin({64, 64});
    painter.PushClip({10, 10, 20, 20});
    // The clips are intersected: x from 10 to 30 with 0 to 15 gives 10 to 15, and y from 10 to 30
    // lies within 0 to 64. The result is {10, 10, 5, 20}.
    painter.PushClip({0, 0, 15, 64}); // never wider than the outer clip
    EXPECT_EQ(painter.clip(), (Rect{10, 10, 5, 20}));
    // Texture coordinates are the position divided by 64. Cutting has to interpolate them, so that
    // the same relation holds for the new corners.
    std::vector<Vertex> triangle{{{0, 0}, {0, 0}, kWhite}, {{64, 0}, {1, 0}, kWhite}, {{0, 64}, {0, 1}, kWhite}};
    CutToRect(triangle, painter.clip());
    for (const Vertex& corner : triangle) {
        EXPECT_GE(corner.position.x, 10);
        EXPECT_LE(corner.position.x, 15);
        EXPECT_FLOAT_EQ(corner.uv.x, corner.position.x / 64); // the picture doesn't move
    }
    // The long side runs along x + y = 64, and the farthest corner of the clip has 15 + 30 = 45.
    // The clip lies wholly inside the triangle, so what remains is its four corners.
    EXPECT_EQ(triangle.size(), 4u);
}

TEST_F(PainterTest, ATransparentDiscPaintsEachOfItsPixelsOnce)
{
    // Whole and fractional positions are mixed, so that edges also fall inside pixels. The lowest
    // shape ends at 2.5 + 58 + 10 = 70.5, within the texture's height of 72.
    for (const Rect& place : {Rect{4, 4, 48, 48}, {3.7f, 8.3f, 56, 40}, {10, 2.5f, 30, 58}})
        for (const float flat : {1.f, 0.167f}) {
            RenderTexture texture(64, 72);
            texture.Paint([&](Painter& painter) {
                // Multiplies the transform that Paint set up instead of replacing it, then
                // squeezes the shape vertically and moves it down by 10.
                painter.transform = painter.transform * Affine{1, 0, 0, flat, 0, 10};
                // The radius of 100 is larger than any of the shapes allows. The area computed
                // below expects it to be limited to half the shorter side.
                painter.DrawInside({}, place, RoundedOutline(place, 100), kWhite.WithAlpha(0.2f));
            });
            float painted = 0;
            for (const uint32_t pixel : texture.pixels()) {
                // An alpha of 0.2 is 51 of 255, and 52 leaves room for rounding. A pixel painted
                // twice would reach about 51 + 0.8 * 51 = 92.
                ASSERT_LE(pixel >> 24, 52u) << place.x << ", flat " << flat;
                // Dividing by 51 turns alpha into coverage, so the sum is the painted area in
                // pixels.
                painted += float(pixel >> 24) / 51;
            }
            // The four rounded corners together lack a square of side 2r minus a circle. For 48 by
            // 48, r is 24 and about 494 of 2304 are missing, which leaves the area of the disc,
            // 1810.
            const float radius = std::min(place.w, place.h) / 2, missing = (4 - kPi) * radius * radius;
            // Squeezing shrinks the area by the same factor, hence the division by `flat`.
            EXPECT_NEAR(painted / (place.w * place.h - missing) / flat, 1, 0.02f) << place.x << ", flat " << flat;
        }
}

TEST_F(PainterTest, PartlyFilledImagesStayInTheirRectangle)
{
    SetAssetFolder(bakedAssets());
    Scene scene;
    Image& image = Object::Create("coin").Add<Image>();
    image.object().SetPivot({0, 0});
    image.object().SetSize({20, 40});
    image.sprite = Sprite::Find("ui/parts/icon-coin");
    image.fillAmount = 0.6f;
    // Goes through every pairing of fit and fill direction, since both decide which part of the
    // rectangle is drawn.
    for (const EnumEntry& fit : EnumEntries(Image::Fit()))
        for (const EnumEntry& from : EnumEntries(Image::FillFrom())) {
            image.fit = Image::Fit(fit.value);
            image.fillFrom = Image::FillFrom(from.value);
            RenderTexture texture(64, 64);
            texture.Paint([&](Painter& painter) {
                // Moves the image, whose pivot is its corner, to x from 22 to 42 and y from 12 to
                // 52.
                painter.transform = {1, 0, 0, 1, 22, 12};
                image.Draw(painter);
            });
            const std::vector<uint32_t> pixels = texture.pixels();
            for (int i = 0; i < 64 * 64; ++i) {
                // The allowed area is one pixel larger on each side: x from 21 to 43 and y from 11
                // to 53. Pixels outside it must have an alpha of 0, which is the top byte.
                if (Rect{21, 11, 22, 42}.Contains({float(i % 64), float(i / 64)})) continue;
                ASSERT_EQ(pixels[size_t(i)] >> 24, 0u) << fit.name << ", " << from.name;
            }
        }
}

TEST_F(PainterTest, APartOfAPlainImageTouchesWhatIsAboveIt)
{
    Scene scene;
    Image& line = Object::Create("line").Add<Image>();
    line.object().SetPivot({0, 0});
    line.object().SetSize({20, 40});
    line.fillFrom = Image::FillFrom::Top;
    line.fillAmount = 0.6f;
    RenderTexture texture(64, 64);
    texture.Paint([&](Painter& painter) {
        // Turns y upside down: the top at 40 lands on 52.3 - 40 = 12.3. The filled 0.6 of the
        // height, 24 units, reaches down to 36.3.
        painter.transform = {1, 0, 0, -1, 22, 52.3f}; // its upper edge lies between two pixels
        line.Draw(painter);
    });
    // Row 12 has its centre at 12.5, just inside the edge at 12.3, so it must be fully opaque and
    // not faded to the 70 % that is covered.
    EXPECT_EQ(texture.pixels()[12 * 64 + 32] >> 24, 255u);
}

/// A sample of everything that a painter can do.
void DrawSamples(Painter& painter)
{
    painter.Fill({0, 0, 270, 480}, Color::Hex(0x4060A0));
    painter.transform = Affine::Make({135, 240}, 30, {1, -1}); // large and turned
    painter.Draw(Sprite::Find("world/maps/clay/ground"), {-1500, -1500, 3000, 3000});
    // From here on y points up from the lower edge of the 480 high picture.
    painter.transform = {1, 0, 0, -1, 0, 480};
    painter.Draw(Sprite::Find("ui/parts/panel"), {20.3f, 300, 230, 150}, {1, 0.5f, 0.3f, 0.8f});
    // The tiles cover more than this clip on all four sides, so they are cut at its edges. The
    // clip is popped before the outline, which must not be cut.
    painter.PushClip({40, 100, 150, 120});
    painter.DrawTiled(Sprite::Find("ui/parts/icon-coin"), {20, 80, 200, 200});
    painter.PopClip();
    const Vec2 outline[] = {{30, 30}, {240, 50}, {200, 200}, {60, 180}};
    painter.DrawInside({}, {}, outline, {1, 1, 1, 0.5f});
    // Set last, so that only the gem is added to the colours below it.
    painter.blend = Blend::Add;
    painter.Draw(Sprite::Find("ui/parts/icon-gem"), {100, 200, 150, 150});
}

std::vector<uint32_t> picture()
{
    // No renderer is passed in. The caller keeps one alive at a time, so that its two pictures
    // come from different ones.
    RenderTexture texture(270, 480);
    texture.Paint(DrawSamples);
    return texture.pixels();
}

int DifferenceOf(uint32_t a, uint32_t b)
{
    // The largest difference of the four bytes counts, not their sum: 0xFF102030 and 0xFF122530
    // differ by 5. The bytes become int first, because an unsigned subtraction would wrap around.
    int most = 0;
    for (int shift = 0; shift < 32; shift += 8)
        most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return most;
}

TEST(WithoutAGraphicsCard, PicturesAreTheSame)
{
    SetAssetFolder(bakedAssets());
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    std::unique_ptr<Renderer> screen = Renderer::Window("", 270, 480);
    if (!screen->card()) GTEST_SKIP() << "there is no graphics driver to compare with";
    const std::vector<uint32_t> withCard = picture();
    // The first renderer is destroyed before the second is made. A plain assignment would create
    // the new one while the old still exists.
    screen = nullptr;
    screen = Renderer::Offscreen(270, 480);
    const std::vector<uint32_t> without = picture();
    int different = 0;
    // Counts pixels that differ by more than 3 of 255 in some channel. Fewer than 50 of the 129600
    // may do so.
    for (size_t i = 0; i < withCard.size(); ++i) different += DifferenceOf(withCard[i], without[i]) > 3;
    EXPECT_LT(different, 50) << "along edges a pixel may fall to the other side";
}

TEST(WithoutAGraphicsCard, NeighbouringTrianglesPaintEachPixelOnce)
{
    constexpr int kSide = 32;
    // The fan is four triangles that share the middle, corner 4. The colour is so faint that a
    // second coat changes the value, while a gap leaves 0, so both lower the count below.
    constexpr uint32_t kFaint = 0x01010101, kFan[] = {0, 1, 4, 1, 2, 4, 2, 3, 4, 3, 0, 4};
    // One row and one pixel more than the picture needs.
    std::vector<uint32_t> pixels(kSide * (kSide + 1) + 1);
    // The middle lies on a pixel's corner, on its centre, close to an edge and on the left side.
    // In that last case, {0, 12}, one of the four triangles has no area.
    for (const Vec2 middle : {Vec2{16, 16}, {7.5f, 20.5f}, {1.3f, 30.7f}, {0, 12}, {15.999f, 0.501f}}) {
        std::ranges::fill(pixels, 0);
        const Corner corners[] = {{{0, 0}, kFaint, {}},
                                  {{kSide, 0}, kFaint, {}},
                                  {{kSide, kSide}, kFaint, {}},
                                  {{0, kSide}, kFaint, {}},
                                  {middle, kFaint, {}}};
        DrawTriangles({pixels.data(), {kSide, kSide}}, {}, corners, kFan);
        EXPECT_EQ(std::count(pixels.begin(), pixels.end(), kFaint), kSide * kSide) << middle.x << ", " << middle.y;
    }
}

TEST(WithoutAGraphicsCard, CornersAtNanOrInfinityAreHarmless)
{
    constexpr int kSide = 8;
    constexpr uint32_t kTriangle[] = {0, 1, 2};
    std::vector<uint32_t> pixels(kSide * (kSide + 1) + 1);
    const float none = std::numeric_limits<float>::quiet_NaN(), endless = std::numeric_limits<float>::infinity();
    for (const float odd : {none, endless, -endless})
        for (const Vec2 place : {Vec2{odd, 4}, {4, odd}, {odd, odd}})
            for (size_t i = 0; i < 3; ++i) {
                // Made anew each time, as one corner is then overwritten. Over the loops each of
                // the three corners gets each odd place.
                Corner corners[] = {{{0, 0}, ~0u, {}}, {{8, 0}, ~0u, {1, 0}}, {{0, 8}, ~0u, {0, 1}}};
                corners[i].position = place;
                DrawTriangles({pixels.data(), {kSide, kSide}}, {}, corners, kTriangle);
            }
    // The first 64 pixels may hold anything; the 9 behind them must still be 0. They aren't
    // cleared between rounds, so a stray write from any round shows here.
    EXPECT_EQ(std::count(pixels.begin() + kSide * kSide, pixels.end(), 0u), kSide + 1)
        << "nothing is written beyond the picture";
}

TEST(WithoutAGraphicsCard, AWindowShowsThePictureBetweenBars)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    // Has to be set before the window is made, and is removed afterwards so that later tests
    // choose their driver freely.
    setenv("SDL_RENDER_DRIVER", "software", 1);
    const std::unique_ptr<Renderer> screen = Renderer::Window("", 300, 200);
    unsetenv("SDL_RENDER_DRIVER");
    ASSERT_FALSE(screen->card());
    // A width of half the height gives 100 by 200 in a window of 300 by 200. The other 200 columns
    // form two bars of 100, so the picture takes columns 100 to 199.
    screen->LimitShape(0.5f, 0.5f);
    screen->Frame([](Painter& painter) { painter.Fill({0, 0, 100, 200}, Color::Hex(0x4060A0)); });
    const SDL_Surface& shown = *SDL_GetWindowSurface(screen->window());
    // Looks at the first row only and ignores the top byte, which holds no colour.
    const auto pixel = [&](int x) { return static_cast<const uint32_t*>(shown.pixels)[x] & 0xFFFFFF; };
    EXPECT_EQ(pixel(99), 0u);
    EXPECT_EQ(pixel(100), 0x4060A0u);
    EXPECT_EQ(pixel(199), 0x4060A0u);
    EXPECT_EQ(pixel(200), 0u);
}

TEST_F(PainterTest, ReadsADamagedPictureOnce)
{
    SetAssetFolder(bakedAssets());
    const Sprite picture = Sprite::Find("ui/parts/panel");
    const TempFolder empty;
    // The sprite was found in the full folder but is first drawn with an empty one, so its picture
    // can't be read.
    SetAssetFolder(empty.path);
    ExpectError("is missing or damaged");
    // Empties the log, so that only messages from the frames below are counted.
    log().Take();
    // Three frames ask for the same picture, but the failure must be remembered and reported once.
    for (int frame = 0; frame < 3; ++frame)
        screen->Frame([&](Painter& painter) { painter.Draw(picture, {0, 0, 64, 64}); });
    EXPECT_EQ(log().Take().size(), 1);
    // Later tests would otherwise look for their assets in the empty folder.
    SetAssetFolder(bakedAssets());
}
