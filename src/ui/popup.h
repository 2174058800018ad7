// Popups: what opens over a screen. A popup is an entity with the flag `Open` whose template carries one of these
// views.
#pragma once

#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "ui/button.h"
#include "ui/view.h"

/// Grows and fades in when `Open` is set, and out when it is cleared. Then its entity ends, unless it is flagged
/// `DoNotDestroyOnClose`. A popup that is destroyed while it is open disappears at once.
class PopupMotion : public UiPrismView {
protected:
    /// `container` is what grows.
    void Begin(host::Object& container);
    void Close() { entity().isOpen(false); }
    void OnOpen();
    void OnClose();
    virtual void OnAnyOpen(const UiEntity& opened);
    // The container's movements. Enter puts it at its start at once.
    virtual host::Tween Enter();
    virtual host::Tween Leave();

    host::Object& container() const { return *container_; }
    Motion tween_;

private:
    friend void AwaitTurn(UiEntity& popup, float patience);
    friend void IgnoreFirstTaps(UiEntity& popup, float seconds);
    /// Looks in two frames: a letter, or the next popup after the last one, may come a frame later.
    void Wait(float seconds, int looks = 2);
    bool isCovered() const;

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Object* container_ = nullptr;
    std::optional<float> patience_; // while it awaits its turn
    float ignoresTaps_ = 0;         // until it has been in sight for so many seconds
};

/// Closed by its button and by a tap beside it, where the template has them.
class PopupView : public PopupMotion {
protected:
    void Setup() override;

private:
    host::Child<host::Object> container_{*this, "Container"};
    host::Child<PrismButton> closeButton_{*this, "CloseButton", host::kOptional};
    host::Child<PrismButton> backgroundButton_{*this, "BackgroundButton", host::kOptional};
};

/// Marks what stays open when the game mode changes: messages of the game and summoned cards, until the player has seen
/// them; and the overlay of the change. A popup with it may open at any time, so it ignores taps at first.
class Notice final : public host::Behaviour {};

/// For a popup that opens without a touch. Such popups count as open at once, but show one after the other, when no
/// battle is fought and nothing else lies over the screen. With `patience`, others that open within so many seconds
/// show first. Each ignores taps at first.
void AwaitTurn(UiEntity& popup, float patience = 0);
/// For any other popup that opens while the player may be tapping on what lies below.
void IgnoreFirstTaps(UiEntity& popup, float seconds = 0.6f);
/// A glance is enough when the player expects the popup, such as the pause panel.
inline constexpr float kGlanceSeconds = 0.35f;
/// Less still for a button that only collects: players know where it comes, and tap it at once.
inline constexpr float kBlinkSeconds = 0.2f;
/// For other buttons that come while the player may be tapping, also on a popup that can be closed at once.
void IgnoreFirstTaps(host::CanvasGroup& buttons, float seconds = 0.6f);
/// The same, with the name that their group has in the view.
void IgnoreFirstTaps(const UiEntity& view, std::string_view buttons, float seconds = 0.6f);

bool IsPopup(const UiEntity& view);
/// Counts a popup that still waits for its turn, too.
bool IsPopupOpen(UiContext& ui);
/// Closed, but still in sight. Everything on it ends with it.
bool IsFadingOut(const UiEntity& popup);

/// Opens a speech bubble with a text at a place of the screen.
void OpenSpeechBubble(Contexts& contexts, std::string text, host::Vec2 position);
