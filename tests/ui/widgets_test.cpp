// Touches the widgets of the playground.

#include "app/strings.h"
#include "host/device.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "support/running_game.h"
#include "ui/bubbles.h"
#include "ui/default_colors.h"
#include "ui/prefabs.h"
#include "ui/scrolling.h"
#include "ui/tabs.h"

namespace {

// Adds the playground's widgets page to a running game, after the loading screen that would
// otherwise take the touches. Each test gets a fresh page and finds its widgets by name.
class Widgets : public RunningGame {
protected:
    Widgets()
    {
        Run(1.5f); // until the loading screen has gone
        page_ = &AddPrefab(ui().CreateEntity(), "playground/widgets");
        Step();
    }
    // The name must exist in the page, since the result of the search is dereferenced straight
    // away.
    host::Object& Part(std::string_view name) const { return *page_->FindChild(name); }
    template <class T>
    T& The(std::string_view name) const
    {
        return *Part(name).get<T>();
    }
    // 1 is the top of the list and 0 the bottom. The wait gives shadows and bubbles time to reach
    // their new state.
    void ScrollTo(float y)
    {
        The<host::ScrollView>("List").SetNormalizedPosition({0, y});
        Run(0.4f);
    }

    host::Object* page_ = nullptr;
    int clicks_ = 0;
};

TEST_F(Widgets, ARemovedClickListenerIsNotCalled)
{
    PrismButton& button = The<PrismButton>("Repeating");
    // Adds 100 where the other listener adds 1, so the count tells which of them was called.
    const auto removed = button.AddClickListener([&] { clicks_ += 100; });
    button.AddClickListener([&] { ++clicks_; });
    button.RemoveClickListener(removed);
    Tap("Repeating");
    EXPECT_EQ(clicks_, 1);
}

TEST_F(Widgets, TapCountsAfterAHoldThatLeftTheButton)
{
    The<PrismButton>("Repeating").AddClickListener([&] { ++clicks_; });
    // A long touch that moves off the button while it repeats. Whatever state the hold leaves
    // behind must not swallow the next tap or count it twice.
    Touch(RectOnScreen(Part("Repeating")).center(), 90, {0, 90});
    ASSERT_GT(clicks_, 1);
    clicks_ = 0;
    Tap("Repeating");
    EXPECT_EQ(clicks_, 1);
}

TEST_F(Widgets, ALongFrameBeforeThePressIsNoHold)
{
    The<PrismButton>("Repeating").AddClickListener([&] { ++clicks_; });
    const host::Vec2 place = RectOnScreen(Part("Repeating")).center();
    host::input().PointerDown(place);
    host::input().PointerUp(place);
    // Pressed again before any frame has passed. The long frame that follows must not count as
    // holding time, so there is one click now and the second comes on release.
    host::input().PointerDown(place);
    Step(1 / 3.f);
    EXPECT_EQ(clicks_, 1) << "the second tap isn't over yet";
    host::input().PointerUp(place);
    EXPECT_EQ(clicks_, 2);
}

TEST_F(Widgets, ASwitchTogglesOnReleaseAlsoOutsideIt)
{
    Tap("Switch");
    EXPECT_TRUE(The<SimpleTogglePrismButton>("Switch").isActive());
    // Starts on the switch and ends 300 away from it, which still has to turn it off again.
    Touch(RectOnScreen(Part("Switch")).center(), 10, {0, 300});
    EXPECT_FALSE(The<SimpleTogglePrismButton>("Switch").isActive());
}

TEST_F(Widgets, DelayedButtonIsGreyAndDisabledAtFirst)
{
    The<PrismButton>("Delayed").AddClickListener([&] { ++clicks_; });
    // A reference, so the later checks see the colour as it is then: grey with equal red and blue
    // at first, blue once the button works.
    const host::Color& face = The<host::Graphic>("Delayed/Face").color;
    // One second in, the timer shows 2 and a touch does nothing. After two more the button must
    // click.
    Run(1);
    Touch(RectOnScreen(Part("Delayed")).center(), 1, {});
    EXPECT_EQ(clicks_, 0);
    EXPECT_EQ(TextOf("Delayed/TimerText"), "2");
    EXPECT_NEAR(face.b, 0.47f, 0.01f);
    EXPECT_EQ(face.r, face.b);
    Run(2);
    Tap("Delayed");
    EXPECT_EQ(clicks_, 1);
    EXPECT_EQ(face, host::Color::Hex(0x3F7BFF));
    EXPECT_FALSE(IsVisible("Delayed/TimerText"));
}

TEST_F(Widgets, OneTabIsOpenAndHidesItsNotification)
{
    TabsView& tabs = The<TabsView>("Tabs");
    tabs.SetActive(0);
    // The notification is set while the second tab is closed. Opening that tab only hides it, so
    // it shows again after going back to the first.
    tabs.Tab(1).SetNotification(true);
    EXPECT_TRUE(IsVisible("FirstPage") && IsVisible("Second/Notification"));
    EXPECT_FALSE(IsVisible("SecondPage"));
    Tap("Tabs/Second");
    EXPECT_FALSE(IsVisible("FirstPage") || IsVisible("Second/Notification"));
    EXPECT_TRUE(IsVisible("SecondPage"));
    Tap("Tabs/First");
    EXPECT_TRUE(IsVisible("Second/Notification"));
}

TEST_F(Widgets, AHintClosesWithATapElsewhere)
{
    The<HintBubbleUIView>("Hint").Toggle();
    Run(0.4f);
    EXPECT_TRUE(Part("Hint").isActive());
    Tap("Switch");
    Run(0.4f);
    EXPECT_FALSE(Part("Hint").isActive());
}

TEST_F(Widgets, ALinkOpensItsAddress)
{
    // The address sits in the text's own markup, so this also checks that a touch finds the link
    // inside the text.
    The<host::Text>("Link").SetText(ToLink("Terms", "https://example.com/terms", DefaultColors::Blue));
    Step();
    Touch(RectOnScreen(Part("Link")).center(), 1, {});
    EXPECT_EQ(host::device().openedUrls, std::vector<std::string>{"https://example.com/terms"});
}

TEST_F(Widgets, ScrolledAwayItemsAreHiddenAndABubblePointsThere)
{
    The<RectTransformBubble>("Pointer").Track(Part("Far"), Part("List"));
    struct Case {
        float scrolled;
        bool isAwake;
        float bubble;
    };
    // At the top, the item lies below the window: it is switched off and the bubble points to it.
    // Halfway it is in view. At the bottom it lies above the window and is off again, but without
    // a bubble.
    for (const Case& c : {Case{1, false, 1}, Case{0.5f, true, 0}, Case{0, false, 0}}) { // it points down only
        SCOPED_TRACE(c.scrolled);
        ScrollTo(c.scrolled);
        EXPECT_EQ(Part("Far/HideTarget").isActive(), c.isAwake);
        EXPECT_EQ(IsFullyInsideRectTransform(Part("Far"), Part("List")), c.isAwake);
        EXPECT_NEAR(Part("Pointer/Bubble").scale().x, c.bubble, 1e-4f);
    }
}

TEST_F(Widgets, AShortListHasNoShadowsEvenIfItScrolls)
{
    const host::Color& shadow = The<host::Graphic>("Shadows/Below").color;
    ScrollTo(1);
    EXPECT_GT(shadow.a, 0);
    // Shrinks two entries to shorten the content. The list is then put at the same position as
    // before, so only the length can have removed the shadow.
    for (const size_t i : {0, 2}) Part("List/Content").children()[i]->SetSize({400, 125});
    ScrollTo(1);
    EXPECT_EQ(shadow.a, 0);
}

TEST_F(Widgets, SiblingsAreSortedFromTheFirstFrame)
{
    std::string names;
    // A second page without a frame in between: the children must be in order as soon as the
    // prefab has been added.
    const host::Object& page = AddPrefab(ui().CreateEntity(), "playground/widgets");
    for (const auto& child : page.FindChild("Ordered")->children()) names += child->name();
    EXPECT_EQ(names, "abcd");
}

// Three columns of 300 with two gaps of 20 make 940; a fourth would make it 1260.
TEST_F(Widgets, GridIsAsWideAsTheColumnsThatFit) { EXPECT_EQ(Part("Columns").rect().w, 3 * 300 + 2 * 20); }

// No experiment is set up here, so the content must be off from the start.
TEST_F(Widgets, AnExperimentsContentIsHiddenOutsideIt) { EXPECT_FALSE(Part("Target").isActive()); }

} // namespace
