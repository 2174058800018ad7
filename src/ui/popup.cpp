#include "ui/popup.h"

#include "app/translate.h"
#include "host/widgets/graphic.h"
#include "host/widgets/image.h"
#include "host/widgets/layout.h"
#include "host/widgets/text.h"
#include "ui/unique_views.h"

namespace {

constexpr float kClosedScale = 0.5f;
constexpr float kOpenDelay = 0.01f; // so that it lies over a screen that opens in the same frame
constexpr float kOpenSeconds = 0.1f;
constexpr float kFadeOutSeconds = 0.12f;
constexpr float kShrinkSeconds = 0.2f;

PopupMotion* PopupOf(const UiEntity& view)
{
    return view.hasGameObjectLink() ? view.gameObjectLink()->get<PopupMotion>() : nullptr;
}

/// Covers the whole screen, and may be open already when it is made.
class FullscreenPopupView final : public PopupMotion {
    void Setup() override
    {
        const bool isOpen = entity().isOpen();
        Begin(*container_);
        if (isOpen) OnOpen();
    }
    host::Child<host::Object> container_{*this, "Container"};
};

/// Slides up from the lower edge, and leaves the rest of the screen in sight.
class SheetView final : public PopupView {
    static constexpr float kSeconds = 0.15f;

    void Setup() override
    {
        PopupView::Setup();
        place_ = container().anchoredPosition();
    }
    host::Tween Enter() override
    {
        container().SetAnchoredPosition(below());
        return host::SlideTo(container(), place_, kSeconds);
    }
    host::Tween Leave() override { return host::SlideTo(container(), below(), kSeconds).With(host::Ease::InQuad); }
    host::Vec2 below() const { return place_ - host::Vec2{0, container().size().y}; }

    host::Vec2 place_;
};

/// Lies over a main screen and its bottom bar, and closes when another main screen opens.
class SubScreenView final : public PopupView {
    void OnAnyOpen(const UiEntity& opened) override
    {
        if (opened.hasMainScreenType())
            Close();
        else
            PopupView::OnAnyOpen(opened);
    }
};

/// Stands at the place that its entity names.
class InPlacePopupUiView : public PopupMotion {
protected:
    void Setup() override
    {
        bubble_->SetWorldPosition(entity().position());
        backgroundButton_->AddClickListener([this] { Close(); });
        Begin(*bubble_);
    }

private:
    host::Child<host::Object> bubble_{*this, "SpeechBubbleRect"};
    host::Child<PrismButton> backgroundButton_{*this, "BackgroundButton"};
};

class SpeechBubbleUiView final : public InPlacePopupUiView {
    void Setup() override
    {
        text_->SetText(entity().text());
        InPlacePopupUiView::Setup();
        KeepOnScreen();
    }
    /// The tail stays at its place; the body moves aside, and near the upper edge it hangs below.
    void KeepOnScreen()
    {
        constexpr float kMargin = 34;
        const float room = std::max((object().size().x - body_->size().x) / 2 - kMargin, 0.f);
        const float tip = container().position().x;
        const bool hangs = container().position().y > object().size().y / 3;
        body_->SetPosition({(std::clamp(tip, -room, room) - tip) * (hangs ? -1 : 1), body_->position().y});
        if (!hangs) return;
        for (host::Object* turned : {&container(), body_.get()}) turned->SetRotation(180);
        tail_->sprite = host::Sprite::Find("ui/parts/speech-tail-light"); // the body is darker at its lower edge only
        body_->get<host::Column>()->SetJustify(host::Justify::Start);
    }
    host::Child<host::Object> body_{*this, "Body"};
    host::Child<host::Image> tail_{*this, "Tail"};
    host::Child<host::Text> text_{*this, "SpeechBubbleText"};
};

/// A small "i" that explains something in a bubble.
class OpenSpeechBubbleUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener(
            [this] { OpenSpeechBubble(contexts(), Translate(text_), button_->object().worldPosition()); });
    }
    void Describe(host::Fields& fields) override { fields("Text", text_); }

    host::Child<PrismButton> button_{*this, "Button"};
    std::string text_; // "Table/Key"
};

HOST_BEHAVIOUR(FullscreenPopupView);
HOST_BEHAVIOUR(SheetView);
HOST_BEHAVIOUR(SubScreenView);
HOST_BEHAVIOUR(SpeechBubbleUiView);
HOST_BEHAVIOUR(OpenSpeechBubbleUiView);

} // namespace

HOST_BEHAVIOUR(PopupView);
HOST_BEHAVIOUR(Notice);

void PopupMotion::Begin(host::Object& container)
{
    container_ = &container;
    object().SetActive(false);
    if (object().get<Notice>()) IgnoreFirstTaps(entity());
    Listen<IOpenListener>([this] { OnOpen(); });
    Listen<IOpenRemovedListener>([this] { OnClose(); });
    Listen<IAnyOpenListener>([this](const UiEntity& opened) { OnAnyOpen(opened); });
}

void PopupMotion::OnOpen()
{
    group_->alpha = 0;
    if (patience_) return Wait(*patience_);
    const float unseen = std::exchange(ignoresTaps_, 0);
    group_->interactable = unseen == 0;
    tween_ = host::Sequence(object())
                 .Wait(kOpenDelay)
                 .Call([this, unseen] {
                     object().SetActive(true);
                     object().SetLastSibling();
                     // From its first picture on: on a slow device, that comes late.
                     if (unseen > 0)
                         host::DelayedCall(object(), unseen, [this] { group_->interactable = entity().isOpen(); });
                 })
                 .Append(host::FadeTo(*group_, 1, kOpenSeconds))
                 .Join(Enter());
}

void PopupMotion::OnClose()
{
    if (entity().isDestroyed()) return;
    group_->interactable = false;
    tween_ = host::Sequence(object())
                 .Append(host::FadeTo(*group_, 0, kFadeOutSeconds).With(host::Ease::InQuad))
                 .Join(Leave())
                 .OnComplete([this] {
                     object().SetActive(false);
                     if (!entity().isDoNotDestroyOnClose()) entity().isDestroyed(true);
                 });
}

/// Another finger may be quicker than the popup, and open a screen that would bury it, together with the bars.
void PopupMotion::OnAnyOpen(const UiEntity& opened)
{
    if (entity().isOpen() && IsScreen(opened)) host::DelayedCall(object(), 0, [this] { object().SetLastSibling(); });
}

void PopupMotion::Wait(float seconds, int looks)
{
    tween_ = host::DelayedCall(object(), seconds, [this, looks] {
        if (isCovered()) return Wait(0);
        if (looks > 1) return Wait(0, looks - 1);
        patience_.reset();
        OnOpen();
    });
}

/// A popup that no longer waits has no patience_, which is less than any: it covers those that wait. Of these, the one
/// with less patience covers the other.
bool PopupMotion::isCovered() const
{
    if (contexts().game.isBattleSession()) return true;
    return std::ranges::any_of(contexts().ui.GetGroup(UiMatcher::Open()).entities(), [this](const UiEntity* other) {
        if (IsScreen(*other)) return false;
        const PopupMotion* popup = PopupOf(*other);
        return !popup || popup->patience_ < patience_;
    });
}

host::Tween PopupMotion::Enter()
{
    container_->SetScale(kClosedScale);
    return host::ScaleTo(*container_, 1, kOpenSeconds);
}

host::Tween PopupMotion::Leave()
{
    return host::ScaleTo(*container_, kClosedScale, kShrinkSeconds).With(host::Ease::InQuad);
}

void PopupView::Setup()
{
    if (closeButton_) closeButton_->AddClickListener([this] { Close(); });
    if (backgroundButton_) backgroundButton_->AddClickListener([this] { Close(); });
    Begin(*container_);
}

void AwaitTurn(UiEntity& popup, float patience)
{
    if (!popup.gameObjectLink()->isActive()) PopupOf(popup)->patience_ = patience;
    IgnoreFirstTaps(popup);
}

void IgnoreFirstTaps(UiEntity& popup, float seconds)
{
    if (!popup.gameObjectLink()->isActive()) PopupOf(popup)->ignoresTaps_ = seconds;
}

void IgnoreFirstTaps(host::CanvasGroup& buttons, float seconds)
{
    buttons.interactable = false;
    // The time begins with their first picture: on a slow device, that comes late.
    host::DelayedCall(buttons.object(), 0, [&buttons, seconds] {
        host::DelayedCall(buttons.object(), seconds, [&buttons] { buttons.interactable = true; });
    });
}

void IgnoreFirstTaps(const UiEntity& view, std::string_view buttons, float seconds)
{
    IgnoreFirstTaps(view.gameObjectLink()->GetChild<host::CanvasGroup>(buttons), seconds);
}

bool IsPopup(const UiEntity& view) { return PopupOf(view); }

bool IsPopupOpen(UiContext& ui)
{
    return std::ranges::any_of(ui.GetGroup(UiMatcher::Open()).entities(),
                               [](const UiEntity* view) { return !view->isDestroyed() && IsPopup(*view); });
}

bool IsFadingOut(const UiEntity& popup)
{
    if (popup.isOpen() || popup.isDestroyed() || popup.isDoNotDestroyOnClose()) return false;
    return IsPopup(popup);
}

void OpenSpeechBubble(Contexts& contexts, std::string text, host::Vec2 position)
{
    TryDestroyUniqueView(contexts.ui, "SpeechBubbleUiView");
    OpenUniqueView(contexts.ui, "SpeechBubbleUiView", [&](UiEntity& bubble) {
        bubble.AddText(std::move(text));
        bubble.AddPosition(position);
    });
}
