// Main screen views: its bars, and the black between screens.

#include "home/navigation.h"
#include "host/language/texts.h"
#include "host/scene/task.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "host/widgets/text.h"
#include "platform/remote_config.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/colors.h"
#include "ui/notifications.h"
#include "ui/view.h"

namespace {

/// A screen that is there while its entity is open.
class MainScreenView final : public UiPrismView {
    void Setup() override
    {
        Listen<IOpenListener>([this] { Open(); });
        Listen<IOpenRemovedListener>([this] { entity().isDestroyed(true); });
        object().SetActive(false);
        if (entity().isOpen()) Open();
    }
    void Open()
    {
        object().SetActive(true); // not in front of its siblings: it would cover the tab that has opened with it
        ComeUp(object());
    }
};

/// A field of the bottom bar. It stands out while its screen is open.
class BottomUiMenuButton final : public UiPrismView {
    void Setup() override
    {
        const UiColorConfig& colors = GetCurrentColorConfig(contexts().game);
        background_->color = colors.UiBackground;
        raised_->color = type_ == MainScreenType::Shop ? selectedColor_ : colors.UiBackgroundHighlight;
        button_->AddClickListener([this] { OpenMainScreen(contexts().ui, type_); });
        Listen<IAnyOpenListener>([this](const UiEntity& opened) {
            if (opened.hasMainScreenType() && object().isActiveInHierarchy()) Follow(opened.mainScreenType() == type_);
        });
        if (const UiEntity* open = contexts().ui.mainScreenTypeEntity()) Highlight(open->mainScreenType() == type_);
    }
    void Describe(host::Fields& fields) override
    {
        fields("Type", type_)("SelectedColor", selectedColor_)("SelectedY", selectedY_);
    }
    /// A banner that comes or goes with the screen moves the bar first.
    host::Task<> Follow(bool selected)
    {
        if (contexts().service.remoteConfigService()->data().BattleBannersEnabled) co_await host::NextFrame(3);
        Highlight(selected);
    }

    void Highlight(bool selected)
    {
        highlight_.Kill();
        raised_->object().SetActive(selected); // one of the two backgrounds shows
        background_->object().SetActive(!selected);
        badge_->ForceInactive(selected);
        highlight_ = host::Sequence(object())
                         .Append(host::SlideYTo(*lifted_, selected ? selectedY_ : 0, 0.1f))
                         .Join(host::ScaleTo(*icon_, selected ? 1 : 0.73f, 0.1f))
                         .Join(host::ScaleTo(*label_, selected ? 1.15f : 1, 0.1f));
    }

    host::Child<host::Object> lifted_{*this, "Lifted"}; // the bar keeps the field itself in its row
    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Graphic> background_{*this, "Background"};
    host::Child<host::Graphic> raised_{*this, "Raised"};
    host::Child<host::Object> icon_{*this, "Icon"};
    host::Child<host::Object> label_{*this, "Label"};
    host::Child<NotificationView> badge_{*this, "Badge"};
    MainScreenType type_{};
    host::Color selectedColor_; // of the shop; the others have the colours of the game mode
    float selectedY_ = 30;
    Motion highlight_;
};

/// Stands before a button until its feature opens.
class BottomUiLockedView final : public UiPrismView {
    void Setup() override
    {
        GameEntity* feature = contexts().game.GetEntityWithFeature(feature_);
        if (!feature) return Show(feature_.empty()); // a button without a feature is always open
        Watch<ILockedListener, ILockedRemovedListener>(*feature, [this, feature] { Show(!feature->isLocked()); });
    }
    void Describe(host::Fields& fields) override { fields("Feature", feature_); }
    void Show(bool open)
    {
        lock_->SetActive(!open);
        icon_->SetActive(open);
        button_->SetActive(open);
    }

    host::Child<host::Object> icon_{*this, "Icon"};
    host::Child<host::Object> lock_{*this, "Lock"};
    host::Child<host::Object> button_{*this, "Button"};
    std::string feature_;
};

class TopUiView final : public UiPrismView {
    void Setup() override
    {
        // A battle has the top of the screen for itself.
        Listen<IAnyBattleSessionListener>([this] { object().SetActive(false); });
        Listen<IAnyBattleSessionRemovedListener>([this] { object().SetActive(true); });
        Watch<IAnyTopUiTitleListener, IAnyTopUiSubTitleListener, IAnyTopUiSubTitleRemovedListener>(
            [this] { Update(); });
        host::texts().changed().Listen(object(), [this] {
            if (IsMainScreenTypeOpen(contexts().ui, MainScreenType::Home)) SetBattleTitle(contexts().ui);
        });
    }
    void Update()
    {
        const UiContext& ui = contexts().ui;
        if (title_->text() != ui.topUiTitle()) popIn_ = BounceAppearSequence(title_->object(), 0.8f, 1, 0.15f);
        title_->SetText(ui.topUiTitle());
        subTitleContainer_->SetActive(ui.hasTopUiSubTitle());
        if (ui.hasTopUiSubTitle()) subTitle_->SetText(ui.topUiSubTitle());
    }

    host::Child<host::Text> title_{*this, "Title"};
    host::Child<host::Text> subTitle_{*this, "SubTitle"};
    host::Child<host::Object> subTitleContainer_{*this, "SubTitleContainer"};
    Motion popIn_;
};

/// Covers the change from one screen to another, and takes the taps that were meant for the first one. A new request
/// restarts the fade; an action that still waits isn't lost.
class FadeToBlackUiView final : public UiPrismView {
    void Setup() override
    {
        Listen<IAnyFadeToBlackListener>([this](UiEntity& request) { Fade(request); });
    }
    void Fade(UiEntity& request)
    {
        constexpr float kFadeSeconds = 0.3f;
        object().SetLastSibling();
        if (request.hasUiCallBack()) waiting_.push_back(request.uiCallBack());
        request.isFadeToBlack(false); // the next request can come
        request.isDestroyed(true);
        group().alpha = 0.5f;
        group().blocksTouches = true;
        fade_ = host::Sequence(object())
                    .Append(host::FadeTo(group(), 1, kFadeSeconds))
                    .Call([this] {
                        for (const auto& action : std::exchange(waiting_, {})) action();
                    })
                    .Wait(kFromBlackSeconds - kFadeSeconds)
                    .Append(host::FadeTo(group(), 0, kFadeSeconds))
                    .OnComplete([this] { group().blocksTouches = false; });
    }
    host::CanvasGroup& group() const { return *object().get<host::CanvasGroup>(); }

    Motion fade_;
    std::vector<std::function<void()>> waiting_;
};

/// Stays in front when another screen opens.
class StayInForegroundUiView final : public UiPrismView {
    void Setup() override
    {
        object().SetLastSibling();
        Listen<IAnyOpenListener>([this](const UiEntity& opened) {
            if (IsScreen(opened)) object().SetLastSibling();
        });
    }
};

HOST_BEHAVIOUR(MainScreenView);
HOST_BEHAVIOUR(BottomUiMenuButton);
HOST_BEHAVIOUR(BottomUiLockedView);
HOST_BEHAVIOUR(TopUiView);
HOST_BEHAVIOUR(FadeToBlackUiView);
HOST_BEHAVIOUR(StayInForegroundUiView);

} // namespace
