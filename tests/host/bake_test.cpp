// The baker redoes only what has changed, and names a file that it can't use.
#include "host/draw/packer.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

namespace {

// Runs the baker program itself on a small set of sources in a temporary folder. The constructor
// writes the sources to "in"; a test then changes some, calls Bake and looks at what stands in
// "out".
class BakeTest : public testing::Test {
protected:
    BakeTest()
    {
        Write(
            "art/world/rig.json",
            R"({"ages": {"clay": {"player": ["#0000ff", "#000088"], "enemy": ["#ff0000", "#880000"], "enemyWeapon": "#ffcccc"}}})");
        // There is no rule for "other/", which ErrorsNameTheFile relies on.
        Write("art/atlases.json", R"({"rules": [
            {"files": ["ui/"], "sheet": "ui", "scale": 1, "sizes": 2},
            {"files": ["world/"], "scale": 1, "sizes": 1}],
            "pieces": {"ui/box": {"slice": [4, 4, 4, 4]}}})");
        Write("art/ui/box.svg", Drawing("#ffffff"));
        Write("art/world/units/clay-0.svg", R"(<svg width="20" height="20" viewBox="-10 -20 20 20">
<g id="body" data-pivot="0,-5" data-parent="root" data-box="-5,-10,10,10">
<path class="team" fill="#123456" d="M-5 -10H5V0H-5Z"/>
</g>
</svg>)");
        Write("config/numbers.json", "{}");
    }

    // A square that fills the picture with one colour. The colour goes into the text as it is, so
    // a quote in it breaks the XML.
    static std::string Drawing(const std::string& colour)
    {
        return R"(<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16" viewBox="0 0 16 16"><path fill=")" +
               colour + R"(" d="M0 0H16V16H0Z"/></svg>)";
    }
    // Replaces a file that exists. The stream is closed at the end of the statement, so the baker
    // finds the whole text.
    void Write(const std::string& file, const std::string& text)
    {
        fs::create_directories((folder_ / "in" / file).parent_path());
        std::ofstream(folder_ / "in" / file) << text;
    }
    // Gives "" for a file that doesn't exist.
    std::string Read(const std::string& file)
    {
        std::stringstream text;
        text << std::ifstream(folder_ / "out" / file).rdbuf();
        return text.str();
    }
    /// The baker's errors; "" when all went well.
    std::string Bake()
    {
        // The error output is joined to the normal one, so whatever the baker says counts. It is
        // read to its end before pclose waits for the program, which could otherwise block on a
        // full pipe.
        std::stringstream command; // a stream puts paths into quotes
        command << bakerProgram() << ' ' << folder_ / "in" << ' ' << folder_ / "out";
        std::FILE* pipe = popen((command.str() + " 2>&1").c_str(), "r");
        std::string said;
        for (int c; (c = std::fgetc(pipe)) != EOF;) said += char(c);
        // The exit status and the text must agree: success says nothing, and a failure must give a
        // reason.
        EXPECT_EQ(pclose(pipe) == 0, said.empty());
        return said;
    }
    // A sheet whose content changes gets another name, so comparing two of these sets shows what
    // was baked again. The set is sorted, as set_intersection requires.
    std::set<std::string> Sheets()
    {
        std::set<std::string> names;
        for (const auto& file : fs::directory_iterator(folder_ / "out/art"))
            if (file.path().extension() == ".pixels") names.insert(file.path().filename());
        return names;
    }

    // Must stand before folder_, which refers to its path.
    const TempFolder temporary_;
    const fs::path& folder_ = temporary_.path;
};

TEST_F(BakeTest, OnlyChangedDrawingsAreBakedAgain)
{
    ASSERT_EQ(Bake(), "");
    const std::set<std::string> first = Sheets();
    EXPECT_EQ(first.size(), 3u); // the interface; both sides; white and grey copies
    const auto written = fs::last_write_time(folder_ / "out/art/index");
    const std::string index = Read("art/index");
    // The parent "root" becomes -1, and the pivot 0,-5 becomes 0 5, because y grows downwards in
    // SVG.
    EXPECT_NE(index.find("part clay-0 body -1 0 5"), index.npos) << index;

    ASSERT_EQ(Bake(), "");
    // A run without changes mustn't write the index again.
    EXPECT_EQ(fs::last_write_time(folder_ / "out/art/index"), written);

    Write("art/ui/box.svg", Drawing("#00ff00"));
    ASSERT_EQ(Bake(), "");
    std::set<std::string> kept;
    // Only the sheet of the interface gets a new name; the two of the world stay. There are still
    // three sheets in all, so the old one has been removed.
    std::ranges::set_intersection(first, Sheets(), std::inserter(kept, kept.end()));
    EXPECT_EQ(kept.size(), 2u);
    EXPECT_EQ(Sheets().size(), 3u);

    // No source has changed here, so the baker must also notice that one of its results is
    // missing.
    fs::remove(folder_ / "out/art" / *kept.begin());
    ASSERT_EQ(Bake(), "");
    EXPECT_EQ(Sheets().size(), 3u);
}

/// Such programs break lines anywhere, keep gradients apart, write colours into styles or in capitals, and add elements
/// of their own.
TEST_F(BakeTest, DrawingsSavedByADrawingProgramLookTheSame)
{
    // Returns the content of the sheets and not their names, since it's the look that must be the
    // same.
    const auto bake = [&](const std::string& drawing) {
        Write("art/world/units/clay-0.svg", drawing);
        EXPECT_EQ(Bake(), "");
        std::vector<std::string> pixels;
        for (const std::string& sheet : Sheets()) pixels.push_back(Read("art/" + sheet));
        return pixels;
    };
    const auto byHand = bake(R"svg(<svg width="20" height="20" viewBox="-10 -20 20 20">
<g id="weapon" data-pivot="0,-5" data-parent="root" data-box="-5,-10,10,10">
<linearGradient id="light"><stop stop-color="#ffffff"/></linearGradient><path fill="url(#light)" d="M-5 -10H5V0H-5Z"/>
<path class="team" fill="#123456" d="M-5 -10H0V-5H-5Z"/><path fill="#2e2140" d="M0 -5H5V0H0Z"/>
</g>
</svg>)svg");
    // Differs from the drawing above in form only. The group "old" stands in a comment and mustn't
    // become a part, the group without a data-pivot belongs to the weapon around it, and #2E2140
    // is the same colour as #2e2140.
    const auto byProgram = bake(R"svg(<?xml version="1.0"?>
<svg
	width="20" height="20" viewBox="-10 -20 20 20" xmlns:draw="https://draw.example.org">
  <draw:grid />
  <defs><linearGradient id="light"><stop style="stop-color:#ffffff" /></linearGradient></defs>
  <!-- <g id="old"> -->
  <g
	id="weapon" data-pivot="0,-5" data-parent="root" data-box="-5,-10,10,10">
    <g draw:label="blade"><path style="fill:url(#light)" d="M-5 -10H5V0H-5Z" /></g>
    <path class="team" style="fill:#123456" d="M-5 -10H0V-5H-5Z" /><path style="fill:#2E2140" d="M0 -5H5V0H0Z" />
  </g>
</svg>)svg");
    EXPECT_EQ(byHand.size(), 3u);
    // EXPECT_EQ would print the pixels of whole sheets on a failure.
    EXPECT_TRUE(byHand == byProgram);
}

/// Otherwise each battle would hold the sky twice.
TEST_F(BakeTest, BattlesAndMenusHaveSheetsOfTheirOwn)
{
    Write("art/world/maps/clay.svg", R"svg(<svg width="20" height="20" viewBox="0 0 20 20">
<g id="sky"><path d="M0 0H20V20H0Z"/><path class="moves" fill="#ffffff" d="M5 5H9V9H5Z"/></g>
<g id="ground"><path d="M0 15H20V20H0Z"/></g>
</svg>)svg");
    ASSERT_EQ(Bake(), "");
    std::stringstream index(Read("art/index"));
    std::string found;
    // Turns the index into a short text, with a bar for each sheet and the map's pictures behind
    // the bar of their sheet. The 16 characters cut off are "world/maps/clay/", so
    // "world/maps/clay/sky/bare" becomes "sky/bare".
    for (std::string kind, name, rest; index >> kind >> name && std::getline(index, rest);) {
        if (kind == "sheet") found += "| ";
        if (kind == "picture" && name.starts_with("world/maps/")) found += name.substr(16) + ' ';
    }
    // One sheet holds sky/bare with the ground and another holds the whole sky alone, so neither
    // use has to load the other's picture.
    EXPECT_NE(found.find("| sky/bare ground | sky |"), found.npos) << found;
}

TEST_F(BakeTest, OtherFilesAreCopiedAndRemovedWithTheirSource)
{
    ASSERT_EQ(Bake(), "");
    EXPECT_EQ(Read("config/numbers.json"), "{}");
    Write("config/words.json", "[]");
    // The result of the first run is still in "out", so the second run has to remove it.
    fs::remove(folder_ / "in/config/numbers.json");
    ASSERT_EQ(Bake(), "");
    EXPECT_EQ(Read("config/words.json"), "[]");
    EXPECT_FALSE(fs::exists(folder_ / "out/config/numbers.json"));
    // Drawings end up in the sheets and aren't copied as files.
    EXPECT_FALSE(fs::exists(folder_ / "out/art/ui/box.svg"));
}

TEST_F(BakeTest, ErrorsNameTheFile)
{
    // A viewBox needs four numbers and this one has three.
    Write("art/ui/torn.svg", "<svg viewBox=\"0 0 4\" width=\"4\"></svg>");
    EXPECT_NE(Bake().find("ui/torn.svg: expected 4 numbers"), std::string::npos);
    Write("art/ui/torn.svg", Drawing("\"<"));
    EXPECT_NE(Bake().find("ui/torn"), std::string::npos);
    fs::remove(folder_ / "in/art/ui/torn.svg");
    // The second group has no id.
    Write("art/world/bases/clay.svg", R"(<svg viewBox="0 0 4 4" width="4"><g id="back"></g><g></g></svg>)");
    EXPECT_NE(Bake().find("world/bases/clay.svg: expected an id"), std::string::npos) << "else the game lacks a layer";
    fs::remove(folder_ / "in/art/world/bases/clay.svg");
    Write("art/other/box.svg", Drawing("#ffffff"));
    EXPECT_NE(Bake().find("no rule of atlases.json is for other/box"), std::string::npos);
    // The drawing without a rule is still there, and it mustn't keep the baker from naming this
    // file as well.
    Write("text/de/Shop.json", "{,}");
    EXPECT_NE(Bake().find("text/de/Shop.json: "), std::string::npos);
}

TEST(Packer, PlacesNeverOverlap)
{
    constexpr int kSize = 64;
    host::Packer packer(kSize, kSize);
    std::vector<bool> taken(kSize * kSize);
    int placed = 0;
    // The sizes come from a simple generator with a fixed start, so they are the same in each run.
    // It wraps around at 32 bits, which is well defined for unsigned numbers.
    for (uint32_t seed = 1; placed < 200; ++placed) {
        seed = seed * 1664525 + 1013904223;
        // Both lie between 1 and 12, taken from the two upper bytes of the seed.
        const int width = 1 + int(seed >> 24) % 12, height = 1 + int(seed >> 16 & 255) % 12;
        const auto place = packer.Add(width, height);
        // Boxes average about 42 cells, so 200 of them would need some 8400 of the 4096 there are.
        // The loop therefore ends here when the square is full.
        if (!place) break;
        // These must hold before the cells are looked up, or the index could run past the end of
        // taken.
        ASSERT_LE(place->x + width, kSize);
        ASSERT_LE(place->y + height, kSize);
        // Goes through the cells row by row: in a box 5 wide, i = 7 is row 1, column 2.
        for (int i = 0; i < width * height; ++i) {
            const size_t at = size_t((place->y + i / width) * kSize + place->x + i % width);
            ASSERT_FALSE(taken[at]);
            taken[at] = true;
        }
    }
    // The packer may leave gaps, but at least 3072 cells must be in use before it first refuses a
    // box.
    EXPECT_GT(std::ranges::count(taken, true), kSize * kSize * 3 / 4);
}

} // namespace
