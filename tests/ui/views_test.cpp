// How views and their entities end.

#include "host/scene/input.h"
#include "support/running_game.h"
#include "ui/popup.h"

namespace {

using Views = RunningGame;

TEST_F(Views, DestroyingAViewsObjectEndsItsEntity)
{
    ExpectError("SettingsMenuView - was destroyed without destroying entity");
    const UiEntityRef settings = OpenUniqueView(ui(), "SettingsMenuView");
    Run(0.2f);
    // Goes around the entity on purpose: the object is destroyed first, and the entity has to be
    // ended because of it, with an error in the log.
    settings->gameObjectLink()->Destroy();
    Step();
    EXPECT_EQ(GetUniqueView(ui(), "SettingsMenuView"), nullptr);
    contexts().audio.isMuteMusic(true); // the view's switch was a listener
    Step();
    EXPECT_FALSE(settings);
}

TEST_F(Views, OpenUniqueViewIgnoresAViewBeingDestroyed)
{
    const UiEntityRef old = OpenUniqueView(ui(), "SettingsMenuView");
    // The old view is only marked here and still exists, so opening must not hand it out again but
    // create a second entity.
    old->isDestroyed(true);
    EXPECT_NE(&OpenUniqueView(ui(), "SettingsMenuView"), old.get());
    Run(0.2f);
    EXPECT_TRUE(IsVisible("SettingsMenuView"));
}

TEST_F(Views, SpeechBubbleFitsTheScreenAndClosesWithATap)
{
    Run(1.5f); // until the loading screen has gone
    // A point near the side of the screen, where a bubble centred on it would stick out. The body
    // must be pushed back to keep 33 from either edge.
    const host::Vec2 corner = Object("TopUiView/OpenButton").worldPosition() - host::Vec2{0, 900};
    OpenSpeechBubble(contexts(), "Hello", corner);
    Run(0.3f);
    const host::Rect body = RectOnScreen(Object("SpeechBubbleUiView/Body"));
    EXPECT_GE(body.x, 33);
    EXPECT_LE(body.right(), 1080 - 33);
    Touch({540, 1500}, 1, {});
    Run(0.4f);
    EXPECT_FALSE(IsVisible("SpeechBubbleUiView"));
}

TEST_F(Views, SecondCauseBringsTheInputBlockToTheFront)
{
    // The first cause shows the input block, and the view opened next lies in front of it. The
    // second cause must bring the block forward again, although it is already active.
    ui().isAuthenticationInProgress(true);
    Step();
    OpenUniqueView(ui(), "SettingsMenuView");
    Run(0.3f);
    game().isVideoAdPlaying(true);
    Step();
    EXPECT_GT(Object("BlockInputView").siblingIndex(), Object("SettingsMenuView").siblingIndex());
    // One cause has ended and the other still holds the block, so it may only go when both are
    // over.
    ui().isAuthenticationInProgress(false);
    Step();
    EXPECT_TRUE(Object("BlockInputView").isActive());
    game().isVideoAdPlaying(false);
    Step();
    EXPECT_FALSE(Object("BlockInputView").isActive());
}

/// After the video, the input block lay in front of the view, and no tap reached it.
TEST_F(Views, ViewOpenedDuringSignInTakesTapsAfterAVideo)
{
    Run(1.5f); // until the loading screen has gone
    ui().isAuthenticationInProgress(true);
    Step();
    OpenUniqueView(ui(), "SettingsMenuView");
    game().isVideoAdPlaying(true);
    Run(0.3f);
    // Sign-in is still going on here, so the block's reason hasn't gone, but the view must be
    // reachable again.
    game().isVideoAdPlaying(false);
    Step();
    Tap("SettingsMenuView/CloseButton");
}

/// The popup lay behind that tab and all later ones, and its buttons could be tapped through their gaps.
TEST_F(Views, TabTappedRightAfterAPopupStaysBehindIt)
{
    Do("timeline 1");
    Run(2);
    // Presses a popup's button and then a tab with one frame between them, so the tab's screen
    // opens while the popup has barely begun to. Both must end up open, with the bottom tabs out
    // of reach behind the popup.
    const auto expectOnTop = [&](std::string_view popup, std::string_view tab, std::string_view screen) {
        for (const std::string_view button : {popup, tab}) {
            const host::Vec2 place = PlaceOf(button);
            host::input().PointerDown(place);
            host::input().PointerUp(place);
            Step();
        }
        Run(0.3f);
        EXPECT_TRUE(IsOpen(screen));
        EXPECT_FALSE(host::input().IsInReach(Object("BottomUiView/Home/Button"))) << popup;
    };
    expectOnTop("Settings/OpenButton", "BottomUiView/Shop/Button", "ShopUiView");
    // Closes the first popup and moves to the upgrade screen, whose own inner tabs are tried next.
    for (const std::string_view button : {"SettingsMenuView/CloseButton", "BottomUiView/UpgradeTab/Button"}) {
        Tap(button);
        Run(0.5f);
    }
    expectOnTop("RelicButton", "UpgradeTabUiView/Evolution/Button", "EvolveUiView");
}

TEST_F(Views, AClosingPopupTakesNoTaps)
{
    Run(1.5f); // until the loading screen has gone
    OpenUniqueView(ui(), "SettingsMenuView");
    Run(0.3f);
    // Taken while the view is fully open, because the tap below comes when it is already closing.
    const host::Vec2 toggle = PlaceOf("DamageNumbers/Button");
    const bool before = game().isShowDamageNumbers();
    GetUniqueView(ui(), "SettingsMenuView")->isOpen(false);
    Step();
    Touch(toggle, 1, {});
    EXPECT_EQ(game().isShowDamageNumbers(), before);
}

TEST_F(Views, OnASlowDeviceTooAPopupIsSeenBeforeItTakesTaps)
{
    Run(1.5f); // until the loading screen has gone
    // Frames this long can outlast the whole time in which taps are ignored. The first tap must be
    // ignored all the same, since the player has hardly seen the popup, and the second must work.
    nextFrameSeconds = [] { return 0.3f; };
    IgnoreFirstTaps(OpenUniqueView(ui(), "SettingsMenuView"), kBlinkSeconds);
    ASSERT_TRUE(RunUntil(1, [&] { return IsVisible("SettingsMenuView"); }));
    Touch(PlaceOf("SettingsMenuView/CloseButton"), 1, {});
    EXPECT_TRUE(IsOpen("SettingsMenuView")) << "the tap was meant for the home screen";
    Touch(PlaceOf("SettingsMenuView/CloseButton"), 1, {});
    EXPECT_FALSE(IsOpen("SettingsMenuView"));
}

/// As an event's daily result does: its entity ends when it is claimed.
TEST_F(Views, PopupFadesOutAfterItsEntityHasEnded)
{
    GameEntity& shown = game().CreateEntity();
    // Ties the view to a game entity that ends right after the closing begins. The view must still
    // be there to fade out, and be gone once that is done.
    UiEntity& popup = OpenUniqueView(ui(), "SettingsMenuView", [&](UiEntity& view) { view.AddGameEntityRef(shown); });
    Run(0.3f);
    popup.isOpen(false);
    shown.isDestroyed(true);
    Run(0.05f);
    EXPECT_TRUE(IsVisible("SettingsMenuView"));
    Run(0.3f);
    EXPECT_FALSE(Find("SettingsMenuView"));
}

class DebugViews : public RunningGame {
protected:
    DebugViews() : RunningGame(debugging()) {}
    // Static because it makes the argument for the base class, before this object exists.
    static host::Options debugging()
    {
        host::Options options = Seeded(3);
        options.debugBuild = true;
        return options;
    }
};

TEST_F(DebugViews, AnEntityWithoutComponentsIsReportedAndEnded)
{
    ExpectError("Empty Ui Entity");
    // Nothing is added to it, which the debug build reports as an error before ending the entity.
    const UiEntityRef empty = ui().CreateEntity();
    Run(0.1f);
    EXPECT_FALSE(empty);
}

} // namespace
