/*
 * Checks the text widget and the input field inside a laid-out scene. The fixture sets up
 * languages, fonts, scene and input, and builds objects from JSON through a template file that it
 * overwrites each time. Text tests change the language, size or scale and look at the resulting
 * size or at the triangles sent to a counting painter. Input field tests send keys, text and
 * touches through the input and watch the field's events and content.
 */
#include "host/widgets/text.h"

#include "host/clock.h"
#include "host/data/files.h"
#include "host/draw/renderer.h"
#include "host/language/texts.h"
#include "host/log.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/scene/template.h"
#include "host/text/fonts.h"
#include "host/widgets/input_field.h"

#include <gtest/gtest.h>

namespace host {
namespace {

struct TextTest : testing::Test {
    Object& Make(std::string_view json)
    {
        const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "text_test";
        std::filesystem::create_directories(folder);
        WriteFile(folder / "made.json", json);
        templates_.emplace(folder);
        Object& made = Instantiate(*FindTemplate("made"), &canvas);
        scene.Layout();
        return made;
    }

    Log log;
    Clock clock;
    Texts texts{"en"};
    Fonts fonts;
    Scene scene;
    Input input;
    Object& canvas = Object::Create("Canvas");
    Canvas& screen = canvas.Add<Canvas>();

private:
    std::optional<Templates> templates_;
};

TEST_F(TextTest, FollowsTheLanguageAndResizesItsObject)
{
    Object& object = Make(R"({"box": [0, 0], "Text": {"Role": "button", "Key": "General/BattleX"}})");
    Text& text = *object.get<Text>();
    EXPECT_EQ(text.text(), texts.Entry("General", "BattleX"));
    const float english = object.size().x;

    texts.Select(*texts.FindLocale("de"));
    scene.Layout();
    EXPECT_EQ(text.text(), texts.Entry("General", "BattleX"));
    EXPECT_NE(object.size().x, english);

    // Setting a text directly ends the link to the key, so the change of language below must leave
    // the number as it is.
    text.SetText(1234567);
    texts.Select(*texts.FindLocale("en"));
    scene.Layout();
    EXPECT_EQ(text.text(), "1234567");
    EXPECT_NEAR(object.size().x, text.PreferredSize().x, 0.01f);
}

TEST_F(TextTest, RefusesUnknownRoles) { EXPECT_THROW(Make(R"({"Text": {"Role": "shout"}})"), DataError); }

/// Counts the corners that it is given.
struct Counter final : Painter {
    size_t corners = 0;
    float stretch = 0; ///< pixels on the screen for one of the last glyph
    void Triangles(const GraphicsMemory*, std::span<const Vertex> vertices, std::span<const uint16_t>) override
    {
        corners += vertices.size();
        if (vertices.empty()) return;
        // Takes the first two corners as the left and right end of one glyph's edge. Their
        // distance on the screen divided by that in the page's texture gives pixels per texel.
        const float texels = (vertices[1].uv.x - vertices[0].uv.x) * float(fonts().page()->texture().size().x);
        stretch = (vertices[1].position.x - vertices[0].position.x) * transform.a / texels;
    }
    void PushClip(const Rect&) override {}
    void PopClip() override {}
    Rect clip() const override { return {}; }
};

TEST_F(TextTest, DrawsAllGlyphsWhenAPageIsFull)
{
    Text& text = *Make(R"({"size": [0, 0], "Text": {"Role": "hero"}})").get<Text>();
    // Holding the first page keeps it alive, so a new page can't get the same address and make the
    // comparison at the end fail by chance.
    const std::shared_ptr<GlyphPage> first = fonts.page();
    for (float size = 200; size < 240; ++size) {
        text.SetMaxSize(size);
        text.SetText("VICTORY");
        Counter painter;
        text.Draw(painter);
        // Seven letters with four corners each, drawn twice, make 56. A glyph dropped when the
        // page runs full would lower the count.
        EXPECT_EQ(painter.corners, 7 * 4 * 2u); // letters and outlines
    }
    EXPECT_NE(fonts.page(), first);
}

TEST_F(TextTest, StaysSharpWhileItKeepsGrowing)
{
    Text& text = *Make(R"({"size": [400, 200], "Text": {"Role": "button", "Text": "8"}})").get<Text>();
    for (float scale = 0.3f; scale < 2; scale += 0.1f) {
        Counter painter;
        painter.transform = Affine::Make({}, 0, {scale, scale});
        text.Draw(painter);
        // Well above 1 a glyph would be stretched and look blurred; far below 1 it would be kept
        // much larger than it is shown. Both bounds must hold at each step of the growth.
        EXPECT_GT(painter.stretch, 0.6f) << scale;
        EXPECT_LT(painter.stretch, 1.06f) << scale;
    }
}

struct InputFieldTest : TextTest {
    InputField& field = *Make(R"({"box": [0, 0, 400, 80], "InputField": {"Color": "#FFFFFF"}, "children": [
        {"name": "Text", "Text": {"Role": "number"}}, {"name": "Hint", "Text": {"Role": "number", "Text": "Name"}}]})")
                             .get<InputField>();

    void Press(std::initializer_list<std::string_view> keys)
    {
        for (const std::string_view key : keys) input.KeyDown({key});
    }
};

TEST_F(InputFieldTest, TakesWhatThePlayerTypes)
{
    std::vector<std::string> heard;
    field.changed().Listen(field.object(), [&] { heard.push_back(field.text()); });
    field.submitted().Listen(field.object(), [&] { heard.push_back("submitted"); });
    field.ended().Listen(field.object(), [&] { heard.push_back("ended"); });

    input.Text("lost"); // the field isn't active yet
    field.Activate();
    EXPECT_FALSE(field.object().FindChild("Hint")->isActive());
    input.Text("Jü");
    input.Text("<b>");
    // Three steps left from the end of "Jü<b>" put the cursor before "<", so Backspace removes the
    // whole ü, though it has two bytes. After End it removes ">". Delete has nothing behind the
    // cursor and reports no change. Return then ends the field before it submits.
    Press({"Left", "Left", "Left", "Backspace", "End", "Backspace", "Delete", "Return"});
    EXPECT_EQ(heard, (std::vector<std::string>{"Jü", "Jü<b>", "J<b>", "J<b", "ended", "submitted"}));
    EXPECT_FALSE(field.isActive());
    input.Text("lost");
    EXPECT_EQ(field.object().FindChild("Text")->get<Text>()->text(), "J<b");

    field.Activate();
    field.submitted().Listen(field.object(), [&] { field.Activate(); }); // as when the text is refused
    Press({"Return"});
    // The break between the marks becomes a single space, although it has two characters, and the
    // one at the end leaves nothing. Escape keeps what was typed.
    input.Text("!\r\n!\n"); // pasted
    Press({"Escape"});
    EXPECT_EQ(field.text(), "J<b! !");
}

TEST_F(InputFieldTest, EndsWhenTouchedElsewhereOrHidden)
{
    int ended = 0;
    field.ended().Listen(field.object(), [&] { ++ended; });
    input.PointerDown({200, 40});
    input.PointerUp({200, 40});
    EXPECT_TRUE(field.isActive());
    // The field ends as soon as the pointer goes down elsewhere, which is why the count is checked
    // before the pointer is lifted.
    input.PointerDown({900, 1800});
    EXPECT_EQ(ended, 1);
    input.PointerUp({900, 1800});

    field.Activate();
    field.object().SetActive(false);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(input.selected(), nullptr);
}

TEST_F(InputFieldTest, PutsTheCursorWhereItIsTouched)
{
    field.SetText("Müller");
    Text& text = *field.object().FindChild("Text")->get<Text>();
    // The cursor position counts bytes: M takes one and ü two, so 3 is the gap behind ü. The touch
    // lands slightly beside it and must still find that gap.
    const Vec2 place = text.object().toWorld()(text.CursorAt(3)); // before the first l
    const Vec2 pixel = screen.ToScreen(place + Vec2{3, 5});
    input.PointerDown(pixel);
    input.PointerUp(pixel);
    input.Text("h");
    Press({"Return"});
    EXPECT_EQ(field.text(), "Mühller");
}

} // namespace
} // namespace host
