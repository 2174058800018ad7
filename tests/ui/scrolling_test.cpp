/*
 * Checks the scrolling helpers on the playground's list: the position that brings an item into the
 * middle, the shadows, a drag during a roll, and the centred last line. The normalised position
 * runs from 1 at the top to 0 at the bottom.
 */
#include "ui/scrolling.h"

#include "host/engine.h"
#include "host/scene/scene.h"
#include "host/scene/template.h"
#include "host/widgets/graphic.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

class ScrollingTest : public testing::Test {
protected:
    // The engine takes its path, and the list needs the engine, so these members must stay in this
    // order.
    const TempFolder folder_;
    Engine engine_{{.headless = true, .assets = bakedAssets(), .data = folder_.path, .seed = 1, .language = "en"}};
    Object& list_ = Instantiate(*FindTemplate("playground/scrolling"), nullptr);
    ScrollView& view_ = *list_.find<ScrollView>();
};

TEST_F(ScrollingTest, AFocusedItemComesIntoTheMiddle)
{
    Scene::current().Layout(); // six cells of 100, in a window of 300
    struct Case {
        const char* item;
        float y;
    };
    // 600 of content in a window of 300 leaves 300 to scroll. The middle of item 2 lies at 250,
    // which is 100 below the window's middle, hence 1 - 100 / 300. Items 0 and 5 can't reach the
    // middle and stop at the ends.
    for (const Case& c : {Case{"0", 1}, Case{"2", 1 - 100 / 300.f}, Case{"5", 0}}) {
        SCOPED_TRACE(c.item);
        EXPECT_NEAR(CalculateFocusedScrollPosition(view_, *list_.FindChild(c.item)).y, c.y, 1e-4f);
        EXPECT_EQ(CalculateFocusedScrollPosition(view_, *list_.FindChild(c.item)).x, view_.normalizedPosition().x);
    }
}

TEST_F(ScrollingTest, ShadowsShowWhereTheListContinues)
{
    const Graphic& above = *list_.FindChild("Above")->get<Graphic>();
    const Graphic& below = *list_.FindChild("Below")->get<Graphic>();
    engine_.StepFrame(0.1f);
    EXPECT_EQ(above.color.a, 0);
    EXPECT_EQ(below.color.a, 1);
    FocusOnItem(view_, *list_.FindChild("5"), 10);
    for (int i = 0; i < 5; ++i) engine_.StepFrame(0.1f);
    EXPECT_EQ(above.color.a, 1);
    EXPECT_EQ(below.color.a, 0);
}

/// The list went on rolling, and the drag was lost.
TEST_F(ScrollingTest, ADragStopsAListThatRolls)
{
    engine_.StepFrame(0.1f);
    FocusOnItem(view_, *list_.FindChild("5"), 1);
    for (int i = 0; i < 3; ++i) engine_.StepFrame(0.1f);
    const float rolled = view_.normalizedPosition().y;
    EXPECT_LT(rolled, 1);
    // The drag begins while the list is still on its way, as the check above makes sure.
    view_.OnDragBegin({{0, 0}});
    engine_.StepFrame(0.1f);
    view_.OnDrag({{0, 30}});
    for (int i = 0; i < 10; ++i) engine_.StepFrame(0.1f);
    // The drag of 30 is a tenth of the 300 that can be scrolled. The ten frames before this would
    // show a roll that went on.
    EXPECT_NEAR(view_.normalizedPosition().y, rolled - 0.1f, 1e-4f);
}

TEST_F(ScrollingTest, TheLastLineIsCentered)
{
    Object& cells = *list_.FindChild("Centered");
    Scene::current().Layout();
    // Cells 4 and 5 form the last line. Its gaps to both sides must be equal, and it must start
    // further right than the full first line.
    const float left = cells.children()[4]->worldRect().x, right = cells.children()[5]->worldRect().right();
    EXPECT_FLOAT_EQ(left - cells.worldRect().x, cells.worldRect().right() - right);
    EXPECT_GT(left, cells.children()[0]->worldRect().x);
}

} // namespace
