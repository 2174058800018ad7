/*
 * Checks the way from marked-up text to placed glyphs. Markup is parsed into plain text and styled
 * spans, a layout breaks and scales these to fit a size, and the tests read back the placed items.
 * Items refer to the plain text by byte, which is how the helper here rebuilds lines and how
 * cursor positions and links are looked up. In a layout y grows downwards. The last test feeds
 * damaged font files to the typeface.
 */
#include "host/text/layout.h"

#include "host/data/files.h"
#include "host/log.h"
#include "host/text/fonts.h"

#include <gtest/gtest.h>

namespace host {
namespace {

const TextStyle kBody{.size = 30, .lineHeight = {0, 1.2f}};

TEST(Markup, SeparatesTextAndTags)
{
    struct Case {
        std::string_view text, plain;
        size_t spans;
    };
    // Tags with a value that can't be read, like color=none, stay visible as text, whereas a
    // closing tag without its opening one vanishes. A sprite becomes the single character U+FFFC
    // with a span of its own, so with " 5" behind it there are two spans; one without a name
    // leaves nothing.
    for (const Case& c : std::initializer_list<Case>{
             {"Battle 3", "Battle 3", 1},
             {"<color=#FFC144>x2</color> coins", "x2 coins", 2},
             {"<nobr>12d 4h</nobr>", "12d 4h", 1},
             {"1 < 2 and 3 > 2", "1 < 2 and 3 > 2", 1},
             {"I <3 you", "I <3 you", 1},
             {"<color=none>odd", "<color=none>odd", 1},
             {"<pos=left>odd", "<pos=left>odd", 1},
             {"a<br>b", "a\nb", 1},
             {"</size>loose", "loose", 1},
             {"<sprite name=coin> 5", "\uFFFC 5", 2},
             {"<sprite name=> 5", " 5", 1},
             {"<sprite=\"RelicStatIcons\" name=damage>", "\uFFFC", 1},
             {"", "", 0},
         }) {
        Markup markup;
        markup.Parse(c.text, kBody);
        EXPECT_EQ(markup.plain, c.plain) << c.text;
        EXPECT_EQ(markup.spans.size(), c.spans) << c.text;
    }
}

TEST(Markup, SetsTheStyleOfWhatFollows)
{
    const auto last = [](std::string_view text) {
        Markup markup;
        markup.Parse(text, kBody);
        return markup.spans.back();
    };
    // Percentages and signed numbers are relative to the base size of 30: 120% gives 36 and -10
    // gives 20, while a bare 38 is taken as it is.
    EXPECT_EQ(last("<size=120%>a").style.size, 36);
    EXPECT_EQ(last("<size=-10>a").style.size, 20);
    EXPECT_EQ(last("<size=38>a").style.size, 38);
    EXPECT_EQ(last("<size=38>a</size>b").style.size, 30);
    EXPECT_EQ(last("<size=1e9>a").style.size, kLargestText);
    // Closing a tag returns to the style around it, here red, and not to the base style.
    EXPECT_EQ(last("<color=#FF0000><color=yellow>a</color>b").style.color, Color::Hex(0xFF0000));
    EXPECT_EQ(last("<color=#C7C7C7>a<size=50%>b").style.color, Color::Hex(0xC7C7C7));
    EXPECT_EQ(last("<voffset=-0.5em>a").style.rise, -15);
    EXPECT_EQ(last("a<pos=75%>b").start, (Length{0, 0.75f}));
    EXPECT_EQ(last("<width=73%>a").style.width, (Length{0, 0.73f}));
    EXPECT_EQ(last("<align=\"right\">a").style.align, 1);
    EXPECT_EQ(last("<line-height=90%>a").style.lineHeight.part, 1.2f * 0.9f);
    EXPECT_TRUE(last("<material=\"Baloo-Regular SDF GoldName\">a").style.color.has_value());
    EXPECT_TRUE(last("<material=\"Baloo-Regular SDF Material Outline\">a").style.outlined);
}

struct TextLayoutTest : testing::Test {
    Log log;
    Fonts fonts;
};

/// The lines of a text, separated by bars.
std::string LinesOf(const TextLayout& layout)
{
    // A new line is recognised by a change of y. Each item contributes the bytes up to the next
    // item, so characters without an item of their own, such as a line break, appear behind the
    // item before them.
    std::string lines;
    float y = layout.items().empty() ? 0 : layout.items().front().place.y;
    for (size_t i = 0; i < layout.items().size(); ++i) {
        const TextLayout::Item& item = layout.items()[i];
        if (item.place.y != y) lines += '|';
        y = item.place.y;
        const size_t end = i + 1 < layout.items().size() ? layout.items()[i + 1].byte : layout.plain().size();
        lines += layout.plain().substr(item.byte, end - item.byte);
    }
    return lines;
}

TEST_F(TextLayoutTest, WrapsAtSpacesAndHyphensOrCutsLongWords)
{
    struct Case {
        std::string_view text;
        float width;
        std::string_view lines;
    };
    // Width 0 means no limit. At 300 "last" would still fit on the first line, but it moves down
    // so that "word" doesn't stand alone. The long address has no space to break at and is cut
    // within the word.
    for (const Case& c : std::initializer_list<Case>{
             {"Hold the button to keep upgrading.", 200, "Hold the |button to keep |upgrading."},
             {"Hold the button to keep upgrading.", 0, "Hold the button to keep upgrading."},
             {"Hold <nobr>the button to</nobr> keep", 200, "Hold |the button to |keep"},
             {"It always has the last word", 300, "It always has the |last word"},
             {"a well-meant e-mail", 150, "a well-|meant e-|mail"},
             {"one\ntwo\n\nthree\n", 400, "one\n|two\n\n|three\n"},
             {"at https://example.com/plans/of_the_season_and_of_the_next", 500,
              "at https://example.com/plans/of_the|_season_and_of_the_next"},
         }) {
        TextLayout layout;
        layout.SetText(c.text, kBody);
        layout.Fit({.size = {c.width, 0}, .wraps = true});
        EXPECT_EQ(LinesOf(layout), c.lines);
        EXPECT_EQ(layout.scale(), 1) << c.text;
    }
}

TEST_F(TextLayoutTest, AWordThatThePlayerTypesMovesNoOther)
{
    TextLayout layout;
    // With false as the last argument the lines are simply filled: "last" stays above, although
    // the same text and width in the test before moves it down.
    layout.SetText("It always has the last word", kBody, false);
    layout.Fit({.size = {300, 0}, .wraps = true});
    EXPECT_EQ(LinesOf(layout), "It always has the last |word");
}

TEST_F(TextLayoutTest, ShowsControlCharactersAsSpaces)
{
    const auto glyphsOf = [](std::string_view text) {
        TextLayout layout;
        layout.SetText(text, kBody, false);
        layout.Fit({});
        std::vector<uint32_t> glyphs;
        for (const TextLayout::Item& item : layout.items()) glyphs.push_back(item.glyph);
        return glyphs;
    };
    // The line feed survives while the carriage return and the tab each become a space. Below,
    // three control characters give three spaces, one for each character and not for each byte of
    // its UTF-8 form.
    EXPECT_EQ(glyphsOf("one\r\n\ttwo"), glyphsOf("one \n two"));
    EXPECT_EQ(glyphsOf("one\x7F\u0085\u2028two"), glyphsOf("one   two"));
}

TEST_F(TextLayoutTest, ShrinksThenWrapsThenCuts)
{
    TextLayout layout;
    const TextStyle style{.size = 40, .typeface = TypefaceId::Display, .align = 0.5f};
    layout.SetText("Difficulty and more", style);
    const float width = layout.Measure(0, false).x;

    layout.Fit({.size = {width, 60}});
    EXPECT_EQ(layout.scale(), 1);
    layout.Fit({.size = {width * 0.8f, 60}});
    EXPECT_EQ(layout.scale(), 0.8f);
    EXPECT_EQ(LinesOf(layout), "Difficulty and more");
    // Half the width would need a scale of 0.5, but shrinking stops at 0.7 and the text wraps
    // instead. With cuts set, further down, it stays on one line and loses its end.
    layout.Fit({.size = {width * 0.5f, 60}});
    EXPECT_EQ(layout.scale(), 0.7f);
    EXPECT_EQ(LinesOf(layout), "Difficulty |and more");
    layout.Fit({.size = {width * 0.1f, 60}}); // not even one word: no letter may stand outside
    EXPECT_LE(layout.items().back().place.x + layout.items().back().advance, width * 0.1f + 0.1f);

    layout.Fit({.size = {width * 0.5f, 60}, .cuts = true});
    EXPECT_EQ(layout.scale(), 0.7f);
    EXPECT_EQ(LinesOf(layout).find('|'), std::string::npos);
    EXPECT_LE(layout.items().back().place.x + layout.items().back().advance, width * 0.5f);
}

TEST_F(TextLayoutTest, FitsIntoTheSizeThatItMeasured)
{
    TextLayout layout;
    for (const float size : {28.f, 31.f, 44.f, 56.f, 76.f}) {
        layout.SetText("Timeline two complete", {.size = size, .typeface = TypefaceId::Display});
        for (int width = int(size) * 4; width < int(size) * 12; width += 3) {
            const Vec2 measured = layout.Measure(float(width), false);
            // The measured size is passed back unchanged, so it leaves no slack: if measuring and
            // fitting rounded differently, a word could slip to a further line, below the measured
            // height.
            layout.Fit({.size = measured});
            EXPECT_LE(layout.items().back().place.y, measured.y) << LinesOf(layout) << ", " << size << ", " << width;
        }
    }
}

TEST_F(TextLayoutTest, LargeWordMakesOnlyItsOwnLineHigher)
{
    TextLayout layout;
    layout.SetText("small ", kBody);
    const float width = layout.Measure(0, false).x + 60; // enough for the first letters of the next word
    layout.SetText("small <size=60>Large</size>", kBody);
    // The first letters of "Large" fit on the first line before the whole word moves down. They
    // mustn't raise that line, so the sum is 36 + 72 = 108.
    EXPECT_FLOAT_EQ(layout.Measure(width, true).y, 30 * 1.2f + 60 * 1.2f);
}

TEST_F(TextLayoutTest, AlignsItsLines)
{
    TextLayout layout;
    for (const float align : {0.f, 0.5f, 1.f}) {
        TextStyle style = kBody;
        style.align = align;
        layout.SetText("A", style);
        layout.Fit({.size = {300, 100}, .align = align});
        const TextLayout::Item& letter = layout.items().front();
        EXPECT_NEAR(letter.place.x, (300 - letter.advance) * align, 0.01f);
        // The line is 30 × 1.2 = 36 high and its baseline lies about 26.3 below its top. Centred
        // in 100, that gives 32 + 26.3 = 58.3.
        EXPECT_NEAR(letter.place.y, (100 - 36) * align + 26.3f, 0.1f);
    }
}

TEST_F(TextLayoutTest, PosTagsPlaceTheTextAfterThem)
{
    TextLayout layout;
    TextStyle style = kBody;
    style.align = 0.5f;
    layout.SetText(
        "<align=\"left\"><pos=10%><width=50%>Unit damage in battle</width><color=#FFC144><pos=75%>x2</color>", style);
    layout.Fit({.size = {400, 0}, .wraps = true});
    // Positions are shares of the fitted width of 400: 10% is 40, and 75% is 300 for the factor.
    // The align tag overrides the centred style.
    EXPECT_EQ(layout.items().front().place.x, 40);
    const auto factor = std::find_if(layout.items().begin(), layout.items().end(),
                                     [&](const auto& item) { return layout.plain()[item.byte] == 'x'; });
    EXPECT_EQ(factor->place.x, 300);
}

TEST_F(TextLayoutTest, FindsLinks)
{
    TextLayout layout;
    layout.SetText("Read <link=https://example.com/privacy\"><color=#3F7BFF>this</color></link> first", kBody);
    layout.Fit({.size = {600, 60}});
    const float y = layout.items().front().place.y - 5;
    // "Read " takes bytes 0 to 4 and "this" 5 to 8, so byte 10 is already behind the link. The
    // points lie 2 inside a letter and 5 above the baseline. The stray quote after the address
    // must not become part of it.
    EXPECT_EQ(layout.LinkAt({layout.CursorAt(0).x + 2, y}), "");
    EXPECT_EQ(layout.LinkAt({layout.CursorAt(5).x + 2, y}), "https://example.com/privacy");
    EXPECT_EQ(layout.LinkAt({layout.CursorAt(10).x + 2, y}), "");
    EXPECT_EQ(layout.LinkAt({layout.CursorAt(5).x + 2, y + 60}), "");
}

TEST(Typeface, RefusesDamagedFiles)
{
    const std::filesystem::path file = std::filesystem::path(testing::TempDir()) / "damaged.ttf";
    std::string font = *ReadFile(AssetPath("fonts/VanguardText.ttf"));
    WriteFile(file, font.substr(0, 2000));
    EXPECT_THROW(Typeface{file}, std::runtime_error);
    EXPECT_THROW(Typeface{file / "missing"}, std::runtime_error);
    std::fill(font.begin() + 3000, font.begin() + 90000, '\x7F'); // opens, but its glyphs are rubbish
    WriteFile(file, font);
    // Either outcome passes, an exception or senseless glyphs; what the test rules out is a crash
    // or another kind of exception while shaping and drawing.
    try {
        const Typeface face(file);
        std::vector<ShapedGlyph> glyphs;
        face.Shape("Vanguards", glyphs);
        GlyphPicture picture;
        for (const ShapedGlyph& glyph : glyphs) face.Draw(glyph.glyph, {40, 4}, picture);
    } catch (const std::runtime_error&) {
    }
}

} // namespace
} // namespace host
