/*
 * Checks how rows, columns and grids place the children of one group, by comparing rounded
 * rectangles after a layout pass. The fixture holds a scene with an empty group; a test adds a
 * layout to it, fills it through Box and Words, and reads the result through Places, which runs
 * the pass first. Writing stands in for real text: its size can be worked out by hand, and it
 * counts how often it is measured, which shows whether a pass reached it.
 */
#include "host/scene/scene.h"
#include "host/widgets/layout.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

/// A text: 10 units for each letter, in lines 20 units high.
struct Writing final : Behaviour, IContent {
    std::string text;
    int asked = 0;
    explicit Writing(std::string text) : text(std::move(text)) {}
    Vec2 PreferredSize(float width) override
    {
        ++asked;
        const float whole = float(text.size()) * 10;
        // A width of 0 or less means no limit. Fifteen letters are 150 wide; within 90 units they
        // take ceil(150 / 90) = 2 lines and are 40 high.
        if (width <= 0 || whole <= width) return {whole, 20};
        return {width, std::ceil(whole / width) * 20};
    }
};

class LayoutTest : public testing::Test {
protected:
    Object& Box(Vec2 size, const Sizing& sizing = {})
    {
        Object& object = Object::Create("box", &group_);
        object.SetSizeDelta(size);
        object.SetSizing(sizing);
        return object;
    }
    Writing& Words(const char* text) { return Box({}, {.fitWidth = true, .fitHeight = true}).Add<Writing>(text); }
    /// Upper left corner and size of every child, measured from the upper left corner of the group.
    std::vector<std::array<int, 4>> Places()
    {
        // Without this pass the rectangles would not yet show what changed since the last one.
        scene_.Layout();
        std::vector<std::array<int, 4>> places;
        const Rect outer = group_.worldRect();
        // Free and inactive children are listed as well, so an index follows the order of
        // creation.
        for (const auto& child : group_.children()) {
            const Rect rect = child->worldRect();
            // World y points up, so the distance downwards is the outer top minus the top of the
            // child.
            places.push_back({int(std::lround(rect.x - outer.x)), int(std::lround(outer.top() - rect.top())),
                              int(std::lround(rect.w)), int(std::lround(rect.h))});
        }
        return places;
    }
    using Boxes = std::vector<std::array<int, 4>>;

    // Must stay before group_: members are built in this order, and group_ is created in the
    // scene.
    Scene scene_;
    Object& group_ = Object::Create("group");
};

TEST_F(LayoutTest, RowSharesItsSpace)
{
    group_.SetSizeDelta({500, 100});
    Row& row = group_.Add<Row>();
    row.SetPadding({20, 10, 30, 10});
    row.SetGap(10);
    Box({100, 40});
    Words("fifteen letters");
    Box({50, 20}, {.free = true}).SetAnchoredPosition({0, 0});
    Box({0, 30}, {.grow = 1});
    Box({0, 30}, {.grow = 2, .min = {30, 0}});
    Box({70, 40}).SetActive(false);
    // Of the 500 units, padding takes 50, three gaps 30, the first box and the text 250 and the
    // minimum width 30. The remaining 140 are shared 1 to 2, which gives 46.7 and 30 + 93.3. The
    // free box and the inactive one take no part and stay in the middle of the group.
    EXPECT_EQ(Places(), (Boxes{{20, 30, 100, 40},
                               {130, 40, 150, 20},
                               {225, 40, 50, 20},
                               {290, 35, 47, 30},
                               {347, 35, 123, 30},
                               {215, 30, 70, 40}}));

    // Too narrow: the text becomes narrower and gets more lines.
    group_.SetSizeDelta({300, 100});
    // Here 300 - 50 - 30 leaves 220. The first box keeps its 100 and the minimum its 30, so the
    // text has to do with 90.
    EXPECT_EQ(Places()[1], (std::array{130, 30, 90, 40}));
}

TEST_F(LayoutTest, LinesAlignAndJustify)
{
    group_.SetSizeDelta({300, 100});
    Row& row = group_.Add<Row>();
    Box({50, 20});
    Box({50, 40});
    struct Case {
        Align align;
        Justify justify;
        Boxes places;
    };
    const Case cases[] = {
        {Align::Start, Justify::Start, {{0, 0, 50, 20}, {50, 0, 50, 40}}},
        {Align::End, Justify::End, {{200, 80, 50, 20}, {250, 60, 50, 40}}},
        {Align::Center, Justify::Between, {{0, 40, 50, 20}, {250, 30, 50, 40}}},
        {Align::Stretch, Justify::Center, {{100, 0, 50, 100}, {150, 0, 50, 100}}},
    };
    for (const Case& c : cases) {
        row.SetAlign(c.align);
        row.SetJustify(c.justify);
        // The boxes leave 200 of the 300 units unused: Between puts them all in the middle, Center
        // puts 100 on either side.
        EXPECT_EQ(Places(), c.places);
    }
}

TEST_F(LayoutTest, ColumnIsAsHighAsWhatItHolds)
{
    group_.SetSizeDelta({100, 0});
    group_.SetSizing({.fitHeight = true});
    Column& column = group_.Add<Column>();
    column.SetGap(5);
    column.SetAlign(Align::Stretch);
    Words("short");
    Words("rather long words");
    Object& inner = Box({}, {.fitWidth = true, .fitHeight = true});
    inner.Add<Row>().SetPadding({1, 2, 3, 4});
    Object& icon = Object::Create("icon", &inner);
    icon.SetSizeDelta({30, 30});
    // Seventeen letters need 170 units, so two lines at a width of 100. The inner row is 30 + 2 +
    // 4 = 36 high, and the group 20 + 5 + 40 + 5 + 36 = 106.
    EXPECT_EQ(Places(), (Boxes{{0, 0, 100, 20}, {0, 25, 100, 40}, {0, 70, 100, 36}}));
    EXPECT_EQ(group_.size(), (Vec2{100, 106}));

    // Just the icon is touched, yet both the row around it and the group have to grow by 20.
    icon.SetSizeDelta({30, 50});
    EXPECT_EQ(Places()[2], (std::array{0, 70, 100, 56}));
    EXPECT_EQ(group_.size().y, 126);
    inner.SetActive(false);
    Places();
    // An inactive child gives up its gap too: 20 + 5 + 40 = 65.
    EXPECT_EQ(group_.size().y, 65);
}

TEST_F(LayoutTest, FittingObjectKeepsItsPinnedEdge)
{
    for (const auto& [anchor, left] : {std::pair{0.f, 0.f}, {0.5f, 0.5f}, {1.f, 1.f}}) {
        Object& object = Object::Create("text");
        object.SetAnchors({anchor, 0}, {anchor, 0});
        object.SetSizing({.fitWidth = true});
        Writing& writing = object.Add<Writing>("twelve chars");
        for (const char* text : {"twelve chars", "ab"}) {
            writing.text = text;
            // The text is a plain field, so the object has to be told that its size may differ.
            object.NeedLayout();
            scene_.Layout();
            // Anchored at 1, the width shrinks from 120 to 20 while x moves from -120 to -20, so
            // the right edge stays at 0.
            EXPECT_FLOAT_EQ(object.worldRect().x + left * object.size().x, 0) << text << " at " << anchor;
        }
    }
}

TEST_F(LayoutTest, OnlyWhatChangedIsLaidOut)
{
    group_.SetSizeDelta({500, 100});
    group_.Add<Row>();
    Writing& words = Words("some");
    Places();
    const int asked = words.asked;
    Places();
    Object::Create("elsewhere").SetSizeDelta({5, 5});
    group_.SetPosition({40, 40});
    Places();
    // Neither a new object elsewhere nor moving the group as a whole may measure the text again.
    EXPECT_EQ(words.asked, asked);
    words.text = "other words";
    words.object().NeedLayout();
    EXPECT_EQ(Places()[0][2], 110);
}

/// A grid that centers its last line.
struct CenteredGrid final : Grid {
    // The first argument is the number of cells in the line being placed, so a short line is
    // aligned by its own length.
    int LineLength(int cells, int) const override { return cells; }
};

TEST_F(LayoutTest, GridPlacesItsCells)
{
    struct Case {
        const char* what;
        std::function<void(Grid&)> set;
        Boxes places;
    };
    // Three cells need 3 * 40 + 2 * 10 = 140 of the 150 units, a fourth would need 190. Two
    // columns are 90 wide; with 140 left by the padding, they start at 10 + 50 / 2 = 35.
    const Case cases[] = {
        {"as many as fit",
         [](Grid&) {},
         {{0, 0, 40, 30}, {50, 0, 40, 30}, {100, 0, 40, 30}, {0, 35, 40, 30}, {50, 35, 40, 30}}},
        {"two columns, padded, in the middle",
         [](Grid& grid) {
             grid.SetConstraint(Grid::Constraint::Columns, 2);
             grid.SetPadding({10, 0, 0, 0});
             grid.SetAlign({0.5f, 0});
         },
         {{35, 0, 40, 30}, {85, 0, 40, 30}, {35, 35, 40, 30}, {85, 35, 40, 30}, {35, 70, 40, 30}}},
        {"two rows, downwards",
         [](Grid& grid) {
             grid.SetConstraint(Grid::Constraint::Rows, 2);
             grid.SetStartAxis(Grid::Axis::Vertical);
         },
         {{0, 0, 40, 30}, {0, 35, 40, 30}, {50, 0, 40, 30}, {50, 35, 40, 30}, {100, 0, 40, 30}}},
        {"from the lower right",
         [](Grid& grid) { grid.SetStartCorner(Grid::Corner::LowerRight); },
         {{100, 35, 40, 30}, {50, 35, 40, 30}, {0, 35, 40, 30}, {100, 0, 40, 30}, {50, 0, 40, 30}}},
    };
    for (int i = 0; i < 5; ++i) Box({1, 1});
    group_.SetSizeDelta({150, 200});
    for (const Case& c : cases) {
        Grid& grid = group_.Add<Grid>();
        grid.SetCell({40, 30});
        grid.SetGap({10, 5});
        c.set(grid);
        EXPECT_EQ(Places(), c.places) << c.what;
        // The next case needs a grid with default settings, and no second grid that places the
        // same children.
        group_.Remove(grid);
    }

    Grid& centered = group_.Add<CenteredGrid>();
    centered.SetCell({40, 30});
    centered.SetGap({10, 5});
    centered.SetAlign({0.5f, 0});
    const Boxes places = Places();
    // A full line starts at (150 - 140) / 2 = 5, the last one with two cells at (150 - 90) / 2 =
    // 30.
    EXPECT_EQ(places[0], (std::array{5, 0, 40, 30}));
    EXPECT_EQ(places[3], (std::array{30, 35, 40, 30}));
    EXPECT_EQ(places[4], (std::array{80, 35, 40, 30}));

    group_.SetSizing({.fitHeight = true});
    Places();
    EXPECT_EQ(group_.size(), (Vec2{150, 65}));
}

} // namespace
