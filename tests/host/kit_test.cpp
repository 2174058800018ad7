// The playground shows every piece of the interface kit.
#include "host/files.h"
#include "host/log.h"
#include "host/scene.h"
#include "host/screen.h"
#include "host/template.h"
#include "host/text/fonts.h"
#include "host/texts.h"

#include <gtest/gtest.h>

namespace host {
namespace {

TEST(Kit, EveryPieceLoadsAndIsShown)
{
    SetAssetFolder(TEST_ASSETS);
    Log log;
    Texts texts("en");
    Fonts fonts;
    Scene scene;
    Templates templates(assetPath("templates"));
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();

    std::string pages;
    for (const char* page : {"playground/kit_1", "playground/kit_2"}) {
        // Instantiating a page proves that it loads; its raw JSON is gathered too, for the search
        // by name below.
        Instantiate(*findTemplate(page), &canvas);
        pages += readFile(assetPath("templates/" + std::string(page) + ".json")).value();
    }
    for (const std::string& piece : templates.all()) {
        if (!piece.starts_with("kit/")) continue;
        // The quotes make the match exact, so a name that merely begins with this one does not
        // count. Neither does a piece used just inside another piece, since the search covers the
        // text of the two pages.
        EXPECT_NE(pages.find('"' + piece + '"'), pages.npos) << piece;
    }
}

} // namespace
} // namespace host
