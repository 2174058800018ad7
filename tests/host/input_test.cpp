/*
 * Checks how touches, keys and the wheel reach buttons, fields and lists that scroll. The tests
 * send events to an Input at places given in canvas units, and the objects note the calls they get
 * in one shared list, which Taken returns and empties. Time stands still until a test advances the
 * clock or runs Frames, so the pauses between taps and the speed of a finger are exact. ScrollTest
 * adds a window with a list of buttons to the same fixture.
 */
#include "host/clock.h"
#include "host/log.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/graphic.h"
#include "host/widgets/scroll_view.h"

#include <gtest/gtest.h>

using namespace host;

namespace {

std::vector<std::string> calls;
std::vector<std::string> Taken() { return std::exchange(calls, {}); }
using Calls = std::vector<std::string>;

// Draws nothing; it gives an object an area that touches can hit.
struct Picture final : Graphic {
    void Draw(Painter&) override {}
};

// Notes each call with the name of its object. Since it also takes typing, a selected button
// serves the tests as a text field.
struct Button final : Behaviour, IPointerDown, IPointerUp, IPointerClick, IPointerExit, IDeselect, ITyping {
    void Note(const std::string& call) { calls.push_back(object().name() + " " + call); }
    void OnPointerDown(const Pointer&) override { Note("down"); }
    void OnPointerUp(const Pointer&) override { Note("up"); }
    void OnPointerClick(const Pointer&) override { Note("click"); }
    void OnPointerExit(const Pointer&) override { Note("exit"); }
    void OnDeselect() override { Note("deselect"); }
    void OnText(std::string_view text) override { Note("text " + std::string(text)); }
    void OnKey(const Key& key) override { Note("key " + std::string(key.name)); }
};

// Hears the keys that no selected field takes.
struct Cheats final : Behaviour, IShortcuts {
    void OnShortcut(const Key& key) override { calls.push_back("cheat " + std::string(key.name)); }
};

/// The screen has half the canvas' resolution: a pixel is two units.
class InputTest : public testing::Test {
protected:
    InputTest()
    {
        calls.clear();
        scene_.SetScreenSize({540, 960});
        canvas_.Add<Canvas>();
    }
    /// The box is measured from the upper left corner of the canvas, in units.
    Object& Place(const char* name, Rect box, Object* parent = nullptr)
    {
        Object& object = Object::Create(name, parent ? parent : &canvas_);
        // Both corners are measured from the parent's upper left corner, with y upwards. The box
        // {100, 100, 300, 150} therefore reaches from (100, -250) to (400, -100).
        object.SetAnchors({0, 1}, {0, 1});
        object.SetOffsets({box.x, -box.y - box.h}, {box.x + box.w, -box.y});
        return object;
    }
    Object& PlaceButton(const char* name, Rect box, Object* parent = nullptr)
    {
        Object& object = Place(name, box, parent);
        object.Add<Picture>();
        object.Add<Button>();
        return object;
    }
    // Input expects pixels, which are half the units here. In both, y is counted from the top.
    void Down(float x, float y) { input_.PointerDown({x / 2, y / 2}); }
    void Move(float x, float y) { input_.PointerMove({x / 2, y / 2}); }
    void Up(float x, float y) { input_.PointerUp({x / 2, y / 2}); }
    // Returns what has been noted since the last Taken, so calls left over from earlier steps
    // would appear here too. The clock doesn't move during a tap.
    Calls Tap(float x, float y)
    {
        Down(x, y);
        Up(x, y);
        return Taken();
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            // The clock goes first, so that the scene sees the new time, and the layout follows
            // what the frame has changed.
            clock_.Advance(1 / 60.f);
            scene_.Frame(1 / 60.f);
            scene_.Layout();
        }
    }

    Log log_;
    Clock clock_{DateTime::Utc(2026, 1, 5)};
    Scene scene_;
    Input input_;
    // Comes last, because the scene must exist before an object is created in it.
    Object& canvas_ = Object::Create("canvas");
};

TEST_F(InputTest, TapGoesToTheTopmostPicture)
{
    PlaceButton("buy", {100, 100, 300, 150});
    EXPECT_EQ(Tap(250, 170), (Calls{"buy down", "buy up", "buy click"}));
    EXPECT_EQ(Tap(250, 600), Calls{});

    // Created later than the button, so it lies above it.
    Object& veil = Place("veil", {0, 0, 1080, 1920});
    Picture& picture = veil.Add<Picture>();
    EXPECT_EQ(Tap(250, 170), Calls{}) << "covered";
    picture.catchesTouches = false;
    EXPECT_EQ(Tap(250, 170).size(), 3u);
    picture.catchesTouches = true;
    veil.SetScale(0);
    EXPECT_EQ(Tap(250, 170).size(), 3u) << "shrunk to nothing";
    veil.SetScale(1);
    veil.Add<CanvasGroup>().blocksTouches = false;
    EXPECT_EQ(Tap(250, 170).size(), 3u);
    Place("light", {0, 0, 1080, 1920}).Add<Clip>();
    EXPECT_EQ(Tap(250, 170).size(), 3u) << "a Clip only cuts its own children";
    veil.Destroy();
    // Destroy takes effect at the end of a frame. No frame runs here, so the veil is removed by
    // hand.
    scene_.EndDestroyed();

    // Set on the canvas, it holds for the buttons below it.
    CanvasGroup& group = canvas_.Add<CanvasGroup>();
    group.interactable = false;
    EXPECT_EQ(Tap(250, 170), Calls{});
    group.interactable = true;

    // A picture without a reaction of its own belongs to the button around it.
    Object& icon = Place("icon", {10, 10, 50, 50}, canvas_.FindChild("buy"));
    icon.Add<Picture>();
    EXPECT_EQ(Tap(120, 120).size(), 3u);
    // In pixels: (60, 60) is (120, 120) in units, which lies on the icon from 110 to 160.
    EXPECT_EQ(input_.ButtonAt({60, 60})->name(), "buy");
}

TEST_F(InputTest, LeavingAButtonEndsItsPress)
{
    PlaceButton("buy", {100, 100, 300, 150});
    // A move within the button changes nothing, and of the two moves outside only the first notes
    // an exit. Lifting the finger there gives no click.
    Down(250, 170);
    Move(260, 170);
    Move(250, 700);
    Move(250, 720);
    Up(250, 720);
    EXPECT_EQ(Taken(), (Calls{"buy down", "buy exit", "buy up"}));
    Down(250, 170);
    Move(250, 700);
    // A finger that comes back before it is lifted still clicks, in spite of the exit.
    Move(250, 170);
    Up(250, 170);
    EXPECT_EQ(Taken(), (Calls{"buy down", "buy exit", "buy up", "buy click"}));

    Object& buy = *canvas_.FindChild("buy");
    // Two units inside the left edge. At 0.9 the button is 30 units narrower, 15 on each side if
    // it shrinks about its middle, so 104 now lies beside it. The press must still count, or
    // buttons that shrink under the finger would lose taps at their edges.
    Down(102, 170);
    buy.SetScale(0.9f);
    Move(104, 170);
    Up(104, 170);
    EXPECT_EQ(Taken(), (Calls{"buy down", "buy up", "buy click"})) << "a pressed button shrinks";
    buy.SetScale(1);
    Down(102, 170);
    Object& veil = Place("veil", {0, 0, 1080, 1920});
    veil.Add<Picture>();
    // There was no move since the veil appeared, so lifting the finger has to check again what
    // lies under it.
    Up(102, 170);
    EXPECT_EQ(Taken(), (Calls{"buy down", "buy exit", "buy up"})) << "covered meanwhile";
    veil.SetActive(false);

    // Only one finger counts.
    Down(250, 170);
    // The second finger neither presses anything nor ends the press of the first.
    Down(250, 600);
    Up(250, 170);
    EXPECT_EQ(Taken(), (Calls{"buy down", "buy up", "buy click"}));

    Down(250, 170);
    // A button that disappears while pressed hears nothing more, not even the up.
    canvas_.FindChild("buy")->SetActive(false);
    Up(250, 170);
    EXPECT_EQ(Taken(), Calls{"buy down"});
}

TEST_F(InputTest, SmallButtonsAnswerAroundTheirPicture)
{
    PlaceButton("row", {0, 400, 1080, 200});
    PlaceButton("info", {500, 470, 60, 60});
    PlaceButton("plus", {500, 100, 60, 60});
    // The button begins at x = 500. A touch 25 units beside or below it still counts, one 35 units
    // away doesn't.
    EXPECT_EQ(Tap(475, 130).size(), 3u);
    EXPECT_EQ(Tap(530, 185).size(), 3u);
    EXPECT_EQ(Tap(465, 130), Calls{});
    // This is 25 units from "info" as well, but lies on the row itself.
    EXPECT_EQ(Tap(475, 500)[0], "row down") << "a button that is hit exactly comes first";
    Place("panel", {0, 0, 1080, 300}).Add<Picture>();
    EXPECT_EQ(Tap(475, 130), Calls{}) << "covered";
}

TEST_F(InputTest, KeysGoToTheSelectedFieldOrAreShortcuts)
{
    Object& field = PlaceButton("field", {100, 100, 300, 150});
    canvas_.Add<Cheats>();
    // Runs a frame, so that the new components have started before the first key arrives.
    scene_.Frame(0);
    input_.KeyDown({"F1"});
    EXPECT_EQ(Taken(), Calls{"cheat F1"});

    input_.Select(&field);
    EXPECT_TRUE(input_.isTyping());
    input_.KeyDown({"Return"});
    input_.Text("ä");
    EXPECT_EQ(Taken(), (Calls{"field key Return", "field text ä"}));
    // A tap on the field that is already selected doesn't deselect it; a tap beside it does.
    EXPECT_EQ(Tap(250, 170).size(), 3u);
    EXPECT_EQ(input_.selected(), &field);
    EXPECT_EQ(Tap(250, 900), Calls{"field deselect"});
    EXPECT_EQ(input_.selected(), nullptr);
}

TEST_F(InputTest, TapSeriesEndsWithAPauseOrNewTarget)
{
    // Returns how long the current series of taps has lasted. 0 means that this tap has begun a
    // new one.
    const auto tapAfter = [this](float seconds, float x) {
        clock_.Advance(seconds);
        Tap(x, 170);
        return clock_.unscaledTime() - input_.tappingSince();
    };
    EXPECT_EQ(tapAfter(5, 250), 0);
    EXPECT_NEAR(tapAfter(0.5f, 250), 0.5, 1e-4);
    // 40 units aside is still the same place, so the series adds up to 1 s. The next tap, after
    // 0.7 s, comes too late to continue it.
    EXPECT_NEAR(tapAfter(0.5f, 290), 1, 1e-4);
    EXPECT_EQ(tapAfter(0.7f, 250), 0);
    EXPECT_NEAR(tapAfter(0.2f, 600), 0.2, 1e-4) << "two thumbs may take turns";
    EXPECT_NEAR(tapAfter(0.4f, 600), 0.4, 1e-4) << "the series now begins with the first tap there";
    // The last tap at this place was 0.8 s ago, and the series belongs to the other one now.
    EXPECT_EQ(tapAfter(0.4f, 250), 0);
}

TEST_F(InputTest, QuickTapsDontHitWhatAppearsBetweenThem)
{
    Object& list = Place("list", {0, 0, 1080, 600});
    PlaceButton("row", {100, 100, 300, 150}, &list);
    PlaceButton("beside", {400, 100, 300, 150});
    Object& popup = PlaceButton("popup", {0, 0, 1080, 1920});
    // Splits the pause so that the last frame has a given length, because the pause a tap needs
    // depends on it. Returns the last call noted, or "" if the tap was ignored.
    const auto tapAfter = [this](float seconds, float x = 380, float frame = 1 / 60.f) {
        clock_.Advance(seconds - frame);
        clock_.Advance(frame);
        const Calls heard = Tap(x, 170);
        return heard.empty() ? "" : heard.back();
    };
    popup.SetActive(false);
    // The row ends at x = 400, where "beside" begins. The places 380 and 420 are thus close
    // together, but on different buttons.
    EXPECT_EQ(tapAfter(1), "row click");
    EXPECT_EQ(tapAfter(0.25f, 420), "beside click") << "a new target";
    EXPECT_FALSE(input_.isDoubleClick());
    EXPECT_EQ(tapAfter(0.25f), "row click");
    EXPECT_EQ(tapAfter(0.25f), "row click");
    EXPECT_TRUE(input_.isDoubleClick());

    // What lies under the finger has changed since the tap before, so a quick tap was meant for
    // the row. Two taps are ignored, and the third, 0.75 s after the last one on the row, is
    // accepted.
    popup.SetActive(true);
    EXPECT_EQ(tapAfter(0.25f), "");
    EXPECT_EQ(tapAfter(0.25f), "") << "too soon after the popup to be meant for it";
    EXPECT_EQ(tapAfter(0.25f), "popup click");
    popup.SetActive(false);
    // The same holds when the popup goes: a pause of 0.25 s is too short for what appears, 0.35 s
    // is enough.
    EXPECT_EQ(tapAfter(0.25f), "");
    EXPECT_EQ(tapAfter(0.34f, 380, 0.1f), "") << "after a slow frame the pause must be longer";
    EXPECT_EQ(tapAfter(0.35f), "row click") << "after a pause the player has seen the screen";

    PlaceButton("far", {100, 1000, 300, 150});
    clock_.Advance(0.2f);
    // "far" ends at x = 400, so this tap hits nothing, although it is close.
    EXPECT_EQ(Tap(420, 1080), Calls{});
    clock_.Advance(0.2f);
    EXPECT_EQ(Tap(380, 1080).size(), 3u) << "the tap before has missed, this one corrects it";
    EXPECT_EQ(tapAfter(0.25f), "row click");

    // The new row covers the old one and has its name, box and parent, so a player who taps
    // through a list isn't held up.
    PlaceButton("row", {100, 100, 300, 150}, &list);
    EXPECT_EQ(tapAfter(0.25f), "row click") << "the next row of the same list";
    // Name and box are the same again, but the parent is another one.
    PlaceButton("row", {100, 100, 300, 150}, &Place("list", {0, 0, 1080, 600}));
    EXPECT_EQ(tapAfter(0.25f), "") << "a row of another list, as in the next message";
    PlaceButton("row", {0, 0, 1080, 1920}, &Place("list", {0, 0, 1080, 600}));
    EXPECT_EQ(tapAfter(0.25f), "row click") << "a row that fills the screen, as in the next reveal";
}

TEST_F(InputTest, SecondClickDoesntCloseTheFieldJustOpened)
{
    PlaceButton("log in", {100, 100, 300, 150});
    EXPECT_EQ(Tap(250, 170).size(), 3u);
    PlaceButton("popup", {0, 0, 1080, 1920});
    input_.Select(&PlaceButton("field", {100, 800, 300, 150}));
    // Soon enough for the tap to be ignored as a whole. Otherwise it would hit the popup and take
    // the selection from the field, as the tap after a second does.
    clock_.Advance(0.2f);
    EXPECT_EQ(Tap(250, 170), Calls{});
    EXPECT_TRUE(input_.isTyping());
    clock_.Advance(1);
    EXPECT_EQ(Tap(250, 170)[0], "field deselect");
}

/// A list of ten buttons, each 200 high, in a window of 1000.
class ScrollTest : public InputTest {
protected:
    ScrollTest()
    {
        // The content is as wide as the window and hangs from its upper edge. Its 2000 units hold
        // the ten rows exactly.
        content_.SetAnchors({0, 1}, {1, 1});
        content_.SetOffsets({0, -2000}, {0, 0});
        for (int i = 0; i < 10; ++i)
            PlaceButton(("row" + std::to_string(i)).c_str(), {0, 200 * float(i), 600, 200}, &content_);
        scroll_ = &window_.Add<ScrollView>();
        // Starts the view and lays out the list before the first touch.
        Frames(1);
    }
    // 1 at the top and 0 at the end. 1000 of the 2000 units are hidden, so 0.1 stands for 100
    // units.
    float at() { return scroll_->normalizedPosition().y; }

    Object& window_ = Place("window", {100, 100, 600, 1000});
    Object& content_ = Object::Create("Content", &window_);
    ScrollView* scroll_;
};

TEST_F(ScrollTest, DragThatStartsOnAButtonScrolls)
{
    EXPECT_EQ(at(), 1);
    EXPECT_EQ(Tap(300, 250)[0], "row0 down");
    Down(300, 950);
    // 10 units are too few for a drag, so the row stays pressed and hears nothing more.
    Move(300, 940);
    EXPECT_EQ(Taken(), Calls{"row4 down"});
    // The list begins to move from 920, where the drag is recognised. It follows for 920 - 620 =
    // 300 of the 1000 hidden units, so at() falls from 1 to 0.7.
    for (float y = 920; y >= 620; y -= 20) {
        Move(300, y);
        Frames(1);
    }
    // The view takes the touch over from the row, which is released without a click.
    EXPECT_EQ(Taken(), (Calls{"row4 exit", "row4 up"}));
    EXPECT_NEAR(at(), 0.7f, 0.001f) << "the content stays under the finger";
    Up(300, 620);
    EXPECT_EQ(Taken(), Calls{});

    // It keeps its momentum; a touch stops it and presses nothing.
    Frames(5);
    const float before = at();
    EXPECT_LT(before, 0.65f);
    // The same tap presses a row once the list stands still.
    EXPECT_EQ(Tap(300, 600), Calls{});
    Frames(5);
    EXPECT_EQ(at(), before);
    EXPECT_EQ(Tap(300, 600).size(), 3u);

    // Sideways there is nothing to scroll.
    Down(300, 600);
    Move(500, 600);
    Up(500, 600);
    EXPECT_EQ(Taken().size(), 3u);

    // A drag that starts between the entries scrolls, too.
    for (const auto& row : content_.children()) row->SetActive(false);
    Down(300, 900);
    Move(300, 870);
    // The drag begins at 870, so the list moves by about 170 units.
    Move(300, 700);
    EXPECT_LT(at(), before - 0.1f);
}

TEST_F(ScrollTest, AListRunsOnAsFastAsTheFingerWas)
{
    // Returns how many units the list moves in this many frames; the 1000 is its hidden length.
    const auto stepOf = [this](int frames) {
        const float before = at();
        Frames(frames);
        return (before - at()) * 1000;
    };
    Down(300, 950);
    Move(300, 920);
    for (float y = 890; y >= 590; y -= 30) {
        Move(300, y);
        Frames(1);
    }
    // Half a step of 15 units, without a frame after it. The next frame must add only the other
    // 15, so that the list neither jumps nor stalls when the finger is lifted.
    Move(300, 575);
    Up(300, 575);
    EXPECT_NEAR(15 + stepOf(1), 30, 1) << "the finger let go in the middle of a frame";
    EXPECT_NEAR(stepOf(1), 30, 1.5f);

    scroll_->SetNormalizedPosition({0, 1});
    Down(300, 950);
    Move(300, 920);
    // No frame runs between the moves and the release, so the speed can't be taken from finished
    // frames alone.
    Move(300, 820);
    Up(300, 820);
    EXPECT_GT(stepOf(10), 100) << "a flick within a single frame";

    scroll_->SetNormalizedPosition({0, 1});
    Down(300, 950);
    Move(300, 920);
    Move(300, 820);
    // After 40 frames of rest the earlier flick mustn't count any more, nor may the last 20 units
    // pass for a new one.
    Frames(40);
    Move(300, 800);
    Up(300, 800);
    EXPECT_NEAR(stepOf(20), 0, 0.1f) << "a finger that rested trembles as it is lifted";
}

TEST_F(ScrollTest, PointerLostClicksNothingAndEndsTheScrolling)
{
    Down(300, 950);
    // The button is released as if the finger had left it, so it doesn't stay pressed.
    input_.PointerLost();
    EXPECT_EQ(Taken(), (Calls{"row4 down", "row4 exit", "row4 up"}));
    Down(300, 950);
    Move(300, 920);
    Move(300, 720);
    const float before = at();
    EXPECT_LT(before, 1);
    input_.PointerLost();
    // No finger is down any more, so this mustn't move the list.
    Move(300, 500);
    EXPECT_EQ(at(), before);
}

TEST_F(ScrollTest, AListPulledBeyondItsEndComesBack)
{
    Down(300, 300);
    Move(300, 330);
    Move(300, 930);
    // The gap that opens above the list. The finger has moved on by 600 units, and the list must
    // follow, but with resistance, by 100 to 400.
    const float pulled = window_.worldRect().top() - content_.worldRect().top();
    EXPECT_GT(pulled, 100);
    EXPECT_LT(pulled, 400);
    Up(300, 930);
    Frames(60);
    // Exactly 1, so the return has ended after a second and doesn't just come close.
    EXPECT_EQ(at(), 1);

    // Momentum runs into the end and comes back.
    scroll_->SetNormalizedPosition({0, 0.2f});
    // 200 units are left below. The finger takes 60 of them in a frame, so the list passes its end
    // and has to return from there.
    Down(300, 900);
    for (float y = 880; y > 300; y -= 60) {
        Move(300, y);
        Frames(1);
    }
    Up(300, 300);
    Frames(120);
    EXPECT_NEAR(at(), 0, 1e-4f);
}

TEST_F(ScrollTest, VerticalWheelScrollsAHorizontalList)
{
    scroll_->horizontal = true;
    scroll_->vertical = false;
    // 1000 units wider than the window, so again 1000 are hidden, this time sideways.
    content_.SetSizeDelta({1000, 2000});
    scroll_->SetNormalizedPosition({});
    input_.Wheel({150, 300}, {0, -2});
    Frames(60);
    // Two notches move the list by 300 units.
    EXPECT_NEAR(scroll_->normalizedPosition().x, 0.3f, 0.01f);
}

TEST_F(ScrollTest, WheelScrollsRowsIntoReach)
{
    const Object& row9 = *content_.FindChild("row9");
    EXPECT_FALSE(input_.IsInReach(row9));
    // The window ends at y = 1100. Rows below it exist, but are cut off and mustn't react.
    EXPECT_EQ(Tap(300, 1300), Calls{}) << "outside the window there is no list";
    input_.Wheel({150, 300}, {0, -2});
    Frames(60);
    EXPECT_NEAR(at(), 0.7f, 0.01f);
    // Row 6 begins 1200 units down the list. After 300 units of scrolling it lies from 900 to 1100
    // in a window that is 1000 high.
    EXPECT_TRUE(input_.IsInReach(*content_.FindChild("row6"))) << "half of it is visible";
    // Far more than is left, so the list has to stop exactly at its end, and the same goes for the
    // way back.
    input_.Wheel({150, 300}, {0, -20});
    Frames(60);
    EXPECT_EQ(at(), 0);
    EXPECT_TRUE(input_.IsInReach(row9));
    input_.Wheel({150, 300}, {0, 100});
    Frames(120);
    EXPECT_EQ(at(), 1);

    // A list that fits stays at its top, however it is scrolled.
    content_.SetSizeDelta({0, 400});
    Frames(60);
    EXPECT_EQ(content_.worldRect().top(), window_.worldRect().top());
    EXPECT_EQ(at(), 1);
    // A drag of 300 units, which would pull a longer list away from its edge, leaves this one
    // where it is.
    Down(300, 300);
    Move(300, 600);
    EXPECT_EQ(Taken().front(), "row0 down");
    EXPECT_EQ(content_.worldRect().top(), window_.worldRect().top());
}

} // namespace
