// The playground shows every piece of the interface kit.
#include "host/data/files.h"
#include "host/engine.h"
#include "host/scene/template.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

// Collects the text of the playground page and of the kit's own templates, then looks for each kit
// name in it. A piece used only inside another piece counts as shown. The quotes around the name
// keep it from matching a longer name that merely starts the same.
TEST(Kit, EveryPieceLoadsAndIsShown)
{
    const TempFolder folder;
    const std::filesystem::path data = folder.path;
    host::Engine engine({.headless = true, .assets = bakedAssets(), .data = data, .seed = 1, .language = "en"});
    host::Instantiate(*host::FindTemplate("playground/kit"), nullptr);

    std::string shown = host::ReadFile(host::AssetPath("templates/playground/kit.json")).value();
    const std::vector<std::string> all = host::Templates::current().all();
    for (const std::string& piece : all) // some are parts of others
        if (piece.starts_with("kit/")) shown += host::ReadFile(host::AssetPath("templates/" + piece + ".json")).value();
    for (const std::string& piece : all) {
        if (!piece.starts_with("kit/")) continue;
        EXPECT_NE(shown.find('"' + piece + '"'), shown.npos) << piece;
    }
}

} // namespace
