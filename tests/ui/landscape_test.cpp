/*
 * Draws a landscape into an offscreen texture and checks the alpha of one pixel column, row by
 * row.
 */
#include "host/data/files.h"
#include "host/draw/painter.h"
#include "host/draw/renderer.h"
#include "host/scene/scene.h"
#include "ui/landscape.h"

#include <gtest/gtest.h>

namespace {

TEST(Landscape, WithoutRoundCornersDoesNotLieOnWhatItTouches)
{
    host::SetAssetFolder(bakedAssets());
    const std::unique_ptr<host::Renderer> screen = host::Renderer::Offscreen(64, 64);
    host::Scene scene;
    Landscape& landscape = host::Object::Create("landscape").Add<Landscape>();
    landscape.SetMap("world/maps/powder");
    landscape.object().SetSize({40, 20});
    host::RenderTexture texture(64, 64);
    texture.Paint([&](host::Painter& painter) {
        // The height of 20 around 32.3 gives edges at 22.3 and 42.3. They must snap to 22 and 42,
        // with no half-covered row to darken a neighbour.
        painter.transform = {1, 0, 0, -1, 32, 32.3f}; // its edges lie between two pixels
        landscape.Draw(painter);
    });
    const std::vector<uint32_t> pixels = texture.pixels();
    for (int y = 0; y < 64; ++y) EXPECT_EQ(pixels[size_t(y) * 64 + 32] >> 24, y >= 22 && y < 42 ? 255u : 0u) << y;
}

} // namespace
