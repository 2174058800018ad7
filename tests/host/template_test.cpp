/*
 * Checks how JSON templates turn into placed, wired and awake objects. Tests write template files
 * into a temporary folder, load them, and compare boxes, behaviours or error texts. Files must be
 * written before loading, since the fixture's helper loads, instantiates and lays out in one step.
 * The behaviours declared first are registered by name, so the JSON can attach them. Objects made
 * through the helper hang on a canvas of 1080 × 1920, against which the expected numbers are
 * worked out.
 */
#include "host/data/record.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "host/scene/template.h"
#include "host/widgets/graphic.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace host;

namespace {

struct Picture final : Graphic {
    std::string Sprite;
    float Size = 10;
    void Describe(Fields& fields) override
    {
        Graphic::Describe(fields);
        fields("Sprite", Sprite)("Size", Size);
    }
    void Draw(Painter&) override {}
};
HOST_BEHAVIOUR(Picture);

// Names its needs as paths from its own object: a direct child, a grandchild and, with ".", the
// object itself. Slots marked kOptional may stay null; an unfilled slot without that mark makes
// instantiation fail.
struct PriceView final : Behaviour {
    Child<Picture> icon{*this, "Icon"};
    Child<Object> label{*this, "Price/Label"};
    Child<Picture> own{*this, ".", kOptional};
    Child<Picture> badge{*this, "Badge", kOptional};
    bool wokenComplete = false;
    void OnWake() override { wokenComplete = icon.get() && label.get(); }
};
HOST_BEHAVIOUR(PriceView);

/// Remembers its position in OnWake, as a button does that moves away and comes back.
struct Mover final : Behaviour {
    Vec2 rest;
    void OnWake() override { rest = object().anchoredPosition(); }
};
HOST_BEHAVIOUR(Mover);

class TemplateTest : public testing::Test {
protected:
    // Empties the folder so that no file of an earlier test is found, and makes the subfolders
    // first because an ofstream doesn't create them.
    TemplateTest() : folder_(std::filesystem::path(testing::TempDir()) / "templates")
    {
        std::filesystem::remove_all(folder_);
        for (const char* inner : {"kit", "twice"}) std::filesystem::create_directories(folder_ / inner);
        canvas_.SetPivot({0, 0});
        canvas_.SetSizeDelta({1080, 1920});
    }
    void Write(const std::string& path, std::string_view json) { std::ofstream(folder_ / (path + ".json")) << json; }
    Object& Make(std::string_view id)
    {
        // Replaces the former Templates with one that starts again from the folder, so a test may
        // rewrite the same file and call this repeatedly.
        templates_.emplace(folder_);
        const Template* made = FindTemplate(id);
        if (!made) throw std::runtime_error("no such template");
        Object& object = Instantiate(*made, &canvas_);
        scene_.Layout();
        return object;
    }
    /// The object's box, from the upper left corner of the canvas, as in a design.
    std::vector<int> Box(const Object& object)
    {
        // World y grows upwards and the canvas has its pivot in the lower left corner, so the top
        // edge is turned into a distance from above: 1920 - 1892 gives 28.
        const Rect rect = object.worldRect();
        const auto round = [](float value) { return int(std::lround(value)); };
        return {round(rect.x), round(canvas_.size().y - rect.top()), round(rect.w), round(rect.h)};
    }
    std::string Failure(std::string_view id)
    {
        try {
            Make(id);
        } catch (const std::exception& error) {
            return error.what();
        }
        return "none";
    }

    Log log_;
    Scene scene_;
    Object& canvas_ = Object::Create("canvas");
    std::filesystem::path folder_;
    std::optional<Templates> templates_;
};

TEST_F(TemplateTest, PlacesFollowTheirPins)
{
    struct Case {
        const char* json;
        std::vector<int> design, wider; // on 1080 × 1920, then on 1280 × 2120
    };
    // The wider canvas is 200 larger both ways. Pinned to the bottom, a box keeps its distance to
    // the centre across and to the lower edge down, so 180 becomes 280 and 1404 becomes 1604;
    // opposite pins stretch it instead. Scale works around the pivot: with [1, 0.5] the fixed
    // point is 300, 125, so the doubled size of 400 × 100 starts at -100, 75.
    const Case cases[] = {
        {R"({})", {0, 0, 1080, 1920}, {0, 0, 1280, 2120}},
        {R"({"fill": 10})", {10, 10, 1060, 1900}, {10, 10, 1260, 2100}},
        {R"({"fill": [1, 2, 3, 4]})", {1, 2, 1076, 1914}, {1, 2, 1276, 2114}},
        {R"({"box": [34, 28, 330, 76]})", {34, 28, 330, 76}, {34, 28, 330, 76}},
        {R"({"box": [896, 360, 156, 200], "pin": "top right"})", {896, 360, 156, 200}, {1096, 360, 156, 200}},
        {R"({"box": [180, 1404, 720, 240], "pin": "bottom"})", {180, 1404, 720, 240}, {280, 1604, 720, 240}},
        {R"({"box": [0, 0, 1080, 150], "pin": "top left right"})", {0, 0, 1080, 150}, {0, 0, 1280, 150}},
        {R"({"box": [40, 500, 1000, 800], "pin": "left right top bottom"})",
         {40, 500, 1000, 800},
         {40, 500, 1200, 1000}},
        {R"({"size": [100, 60]})", {490, 930, 100, 60}, {590, 1030, 100, 60}},
        {R"({"size": [100, 60], "pin": "bottom right"})", {980, 1860, 100, 60}, {1180, 2060, 100, 60}},
        {R"({"box": [100, 100, 200, 50], "pivot": "top left", "scale": 2})",
         {100, 100, 400, 100},
         {100, 100, 400, 100}},
        {R"({"box": [100, 100, 200, 50], "pivot": [1, 0.5], "scale": 2})", {-100, 75, 400, 100}, {-100, 75, 400, 100}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.json);
        Write("place", c.json);
        // Undoes the wider size of the case before, because a box is measured against its parent
        // as it is when the object is made.
        canvas_.SetSizeDelta({1080, 1920});
        const Object& object = Make("place");
        EXPECT_EQ(Box(object), c.design);
        // No layout pass follows, so the box has to follow from the pins alone once the parent's
        // size changes.
        canvas_.SetSizeDelta({1280, 2120});
        EXPECT_EQ(Box(object), c.wider);
    }
}

TEST_F(TemplateTest, PiecesTakeParametersAndOverlays)
{
    // A parameter that is null here has no default and must be given; tint and size may be left
    // out. "$icon" is filled in within a longer string, while "$size" alone has to become a
    // number.
    Write("kit/button", R"({
        "parameters": {"icon": null, "tint": "#3F7BFF", "size": 44},
        "size": [200, 100], "Picture": {"Sprite": "button", "Color": "$tint"},
        "children": [
            {"name": "Icon", "box": [10, 20, 60, 60], "Picture": {"Sprite": "icons/icon-$icon", "Size": "$size"}},
            {"name": "Gloss", "Picture": {"Sprite": "gloss"}},
            {"name": "Corner", "box": [150, 0, 50, 50], "pin": "top right", "active": false}
        ]})");
    // The short name "button" finds kit/button. Members beside "use" are laid over the root of the
    // piece, and "set" reaches its children by name, where null takes a behaviour away. The box of
    // Plain has just a position, so the piece's size of 200 × 100 stays.
    Write("shop", R"({"children": [
        {"name": "Buy", "use": "button", "with": {"icon": "coin", "size": 58}, "box": [100, 200, 300, 120],
         "Picture": {"Sprite": "wide"},
         "set": {"Icon": {"Picture": {"Size": 5}}, "Corner": {"active": true, "Picture": {}}},
         "children": [{"name": "Label", "box": [290, 110, 10, 10], "pin": "bottom right"}]},
        {"name": "Plain", "use": "kit/button", "with": {"icon": "gem"}, "box": [0, 500], "set": {"Gloss": {"Picture": null}}}
    ]})");
    Object& shop = Make("shop");
    EXPECT_EQ(shop.name(), "shop");
    Object& buy = *shop.FindChild("Buy");
    EXPECT_EQ(Box(buy), (std::vector{100, 200, 300, 120}));
    // In the piece the corner ends flush with the right edge, 150 + 50 = 200. This button runs
    // from 100 to 400, which puts the corner at 350.
    EXPECT_EQ(Box(*buy.FindChild("Corner")), (std::vector{350, 200, 50, 50}))
        << "keeps to the corner of a wider button";
    EXPECT_EQ(Box(*buy.FindChild("Label")), (std::vector{390, 310, 10, 10})) << "measured in the button as it is here";
    EXPECT_EQ(buy.get<Picture>()->Sprite, "wide");
    EXPECT_EQ(buy.get<Picture>()->color, Color::Hex(0x3F7BFF)) << "settings that aren't overlaid stay";
    EXPECT_EQ(buy.FindChild("Icon")->get<Picture>()->Sprite, "icons/icon-coin");
    EXPECT_EQ(buy.FindChild("Icon")->get<Picture>()->Size, 5);
    EXPECT_TRUE(buy.FindChild("Corner")->isActive());

    Object& plain = *shop.FindChild("Plain");
    EXPECT_EQ(Box(plain), (std::vector{0, 500, 200, 100}));
    EXPECT_EQ(plain.FindChild("Icon")->get<Picture>()->Size, 44);
    EXPECT_EQ(plain.FindChild("Gloss")->get<Picture>(), nullptr);
    EXPECT_FALSE(plain.FindChild("Corner")->isActive());
}

TEST_F(TemplateTest, RowPlacesOnlyChildrenWithoutPinAndBox)
{
    Write("row", R"({"box": [100, 100, 600, 200], "Row": {"Gap": 10, "Padding": [20]}, "children": [
        {"size": [50, 60]},
        {"size": [40, 40], "pin": "top right"},
        {"box": [0, -30, 30, 30]},
        {"grow": 1, "size": [null, 20]},
        {"Column": {"Align": "End"}, "children": [{"size": [70, 20]}, {"size": [30, 20]}]}]})");
    const Object& row = Make("row");
    // Padding 20 and gap 10 leave 120 to 680 for the flow: the first child ends at 170, the column
    // takes the last 70 from 610, and the growing child gets what remains between the gaps, 180 to
    // 600. The pinned child and the one with a box use the row's whole area and take no room in
    // the flow.
    const std::vector<std::vector<int>> places = {
        {120, 170, 50, 60}, {660, 100, 40, 40}, {100, 70, 30, 30}, {180, 190, 420, 20}, {610, 180, 70, 40}};
    for (size_t i = 0; i < places.size(); ++i) EXPECT_EQ(Box(*row.children()[i]), places[i]) << i;
    EXPECT_EQ(Box(*row.children()[4]->children()[1]), (std::vector{650, 200, 30, 20}));
}

TEST_F(TemplateTest, PlacesAreFinalWhenObjectsWake)
{
    Write("bar", R"({"box": [0, 0, 300, 100], "Row": {}, "children": [
        {"size": [100, 100]}, {"size": [100, 100], "Mover": {}}]})");
    // The second child covers 100 to 200, so its middle lies 150 right of and 50 below the row's
    // upper left corner. Waking it before the row has placed it would store another position.
    EXPECT_EQ(Make("bar").children()[1]->get<Mover>()->rest, (Vec2{150, -50}));
}

TEST_F(TemplateTest, AllOmitsPiecesThatNeedParameters)
{
    Write("kit/free", R"({"parameters": {"icon": "coin"}})");
    Write("kit/bound", R"({"parameters": {"icon": null}})");
    templates_.emplace(folder_);
    EXPECT_EQ(templates_->all(), std::vector<std::string>{"kit/free"});
}

TEST_F(TemplateTest, ChildSlotsAreFilledBeforeAnythingWakes)
{
    // The inner Icon comes first and has another Size, so a search by bare name through the whole
    // tree would be noticed: the slot must hold the direct child.
    Write("price", R"({"PriceView": {}, "children": [
        {"name": "Price", "children": [{"name": "Label"}, {"name": "Icon", "Picture": {"Size": 1}}]},
        {"name": "Icon", "Picture": {"Size": 2}}
    ]})");
    const PriceView& view = *Make("price").get<PriceView>();
    EXPECT_TRUE(view.wokenComplete);
    EXPECT_EQ(view.icon->Size, 2);
    EXPECT_EQ(view.label->name(), "Label");
    EXPECT_EQ(view.own.get(), nullptr);
    EXPECT_EQ(view.badge.get(), nullptr);
}

TEST_F(TemplateTest, WorldObjectsAppearAtTheirPointAndRotation)
{
    Write(
        "unit",
        R"({"order": 3, "children": [{"name": "Feet", "at": [0.5, -1]}, {"name": "Eye", "at": [0, 2], "rotation": 90}]})");
    templates_.emplace(folder_);
    Object& unit = Instantiate(*FindTemplate("unit"), {4, 5}, 90);
    EXPECT_EQ(unit.drawOrder(), 3);
    EXPECT_EQ(unit.worldPosition(), (Vec2{4, 5}));
    // A quarter turn takes the offset (0.5, -1) to (1, 0.5), and adding (4, 5) gives (5, 5.5). The
    // tolerance absorbs rounding in the rotation.
    const Vec2 feet = unit.FindChild("Feet")->worldPosition();
    EXPECT_NEAR(feet.x, 5, 1e-4f);
    EXPECT_NEAR(feet.y, 5.5f, 1e-4f);
    // Position and rotation are world values even with a parent. The rider is put exactly where
    // its parent is, so both come out as zero locally.
    Object& rider = Instantiate(*FindTemplate("unit"), {4, 5}, 90, &unit);
    EXPECT_NEAR(rider.position().x, 0, 1e-4f);
    EXPECT_NEAR(rider.rotation(), 0, 1e-4f);
}

TEST_F(TemplateTest, ErrorsNameTemplatePlaceAndCause)
{
    Write("kit/piece", R"({"parameters": {"icon": null}, "children": [{"name": "Icon"}]})");
    // Together with b this makes a circle, which must be reported instead of followed without end;
    // the error names b.json, where a is used again.
    Write("a", R"({"use": "b"})");
    Write("b", R"({"children": [{"name": "Inner", "use": "a"}]})");
    Write("twice/same", "{}");
    Write("kit/same", "{}");
    struct Case {
        const char* json;
        const char* error;
    };
    // A place is the path of names below the root, with an index in brackets for a child without a
    // name, as in Bar/[1]. In the last case Icon exists but has no Picture, so it counts as
    // missing; the message gathers the missing slots and leaves out the optional ones.
    const Case cases[] = {
        {R"({"children": [{"name": "Bar", "children": [{}, {"Imagee": {}}]}]})",
         R"(templates/broken.json: Bar/[1]: there is no behaviour "Imagee")"},
        {R"({"children": [{"name": "Bar", "sise": [1, 2]}]})", R"(templates/broken.json: Bar: unknown member "sise")"},
        {R"({"children": [{"name": "Bar", "box": [1]}]})",
         "templates/broken.json: Bar: box has a wrong number of entries"},
        {R"({"children": [{"name": "Bar", "box": [1, "2"]}]})",
         "templates/broken.json: Bar: box[1]: expected a number"},
        {R"({"pin": "up"})", R"(templates/broken.json: expected left, top, right, bottom or center, not "up")"},
        {R"({"children": [{"name": "Bar", "Picture": {"Sise": 1}}]})",
         R"(templates/broken.json: Bar: Picture: unknown member "Sise")"},
        {R"({"Picture": {"Size": "big"}})", "templates/broken.json: Picture: Size: expected a number"},
        {R"({"children": [{"name": "Bar", "grow": 1}]})",
         "templates/broken.json: Bar: grow needs a row or column around it"},
        {"[{}]", "templates/broken.json: expected an object"},
        {R"({"children": ["Bar"]})", "templates/broken.json: [0]: expected an object"},
        {R"({"use": "kit/nothing"})", R"(templates/broken.json: there is no template "kit/nothing")"},
        {R"({"use": "piece"})", R"(templates/broken.json: the parameter "icon" must be given)"},
        {R"({"use": "piece", "with": {"icon": 1, "text": 2}})",
         R"(templates/broken.json: there is no parameter "text")"},
        {R"({"use": "piece", "with": {"icon": 1}, "set": {"Ikon": {}}})",
         R"(templates/broken.json: there is no "Ikon" to set)"},
        {R"({"name": "$icon"})", R"(templates/broken.json: there is no parameter "icon")"},
        {R"({"use": "a"})", R"(templates/b.json: Inner: "a" uses itself)"},
        {R"({"use": "same"})", R"(templates: "same" stands for several files)"},
        {R"({"children": [{"name": "Row", "size": [null, 50], "children": [{"box": [9, 9, 1, 1], "pin": "right"}]}]})",
         "templates/broken.json: Row/[0]: the parent has no width of its own to pin to"},
        {R"({"PriceView": {}, "children": [{"name": "Icon"}]})",
         R"(templates/broken.json: PriceView needs "Price/Label", "Icon" with Picture)"},
    };
    for (const Case& c : cases) {
        Write("broken", c.json);
        EXPECT_EQ(Failure("broken"), c.error) << c.json;
        // A failed instantiation must not leave half-made objects on the canvas.
        EXPECT_TRUE(canvas_.children().empty());
    }
    EXPECT_EQ(Failure("unheard of"), "no such template");
    Write("broken", "{");
    EXPECT_TRUE(Failure("broken").starts_with("templates/broken.json: ")) << Failure("broken");
}

} // namespace
