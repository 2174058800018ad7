// Views of the card tab: its four tabs, open, locked or switched off, and what all pages share.

#include "app/feature_names.h"
#include "app/translate.h"
#include "gacha/screens.h"
#include "home/navigation.h"
#include "host/widgets/text.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/tabs.h"
#include "ui/view.h"

namespace {

/// "TimelineX" or "AgeX" with the number at which the entity opens; `prefix` picks the kind of sentence.
std::string UnlockText(const GameEntity& locked, const std::string& prefix)
{
    // The age rule is checked first, so an entity that has both rules is described by its age.
    if (locked.hasAgeReachedUnlock()) {
        const auto [timeline, age] = locked.ageReachedUnlock();
        // An age is named only when it lies in the timeline being played; otherwise the sentence
        // falls back to the timeline. Shown numbers are one higher than stored ones: age 2 of the
        // current timeline reads as 3.
        if (GameOf(locked).currentTimeLine() == timeline) return Translate("Timelines", prefix + "AgeX", age + 1);
        return Translate("Timelines", prefix + "TimelineX", timeline + 1);
    }
    // An entity with neither rule gives an empty text.
    return locked.hasTimeLineUnlock() ? Translate("Timelines", prefix + "TimelineX", locked.timeLineUnlock() + 1) : "";
}

class CardTabUiMenuButton final : public PageTabView {
    void Describe(host::Fields& fields) override { fields("Type", type_); }
    void Setup() override
    {
        button_->AddClickListener([this] { OpenCardTab(contexts().ui, type_); });
        // The shown state follows the tab type held by the interface context and not the tap, so a
        // tab that was opened from elsewhere is marked too.
        Watch<IAnyOpenListener>([this] { ShowOpen(contexts().ui.hasCardTabType(type_)); });
    }
    host::Child<PrismButton> button_{*this, "Button"};
    CardTabType type_{};
};

/// About the feature that the template names, or else about the entity that the interface refers to.
class LockedFeatureView : public UiPrismView {
protected:
    void Describe(host::Fields& fields) override { fields("Feature", feature_); }
    GameEntity* feature() const
    {
        // The result can be null, so subclasses test it before they use it.
        return feature_.empty() ? entity().gameEntityRef().get() : contexts().game.GetEntityWithFeature(feature_);
    }

private:
    std::string feature_;
};

class TabLockUiView final : public LockedFeatureView {
    void Describe(host::Fields& fields) override
    {
        LockedFeatureView::Describe(fields);
        fields("ShowInGameModes", modes_);
    }
    void Setup() override
    {
        // Without a feature there is no entity to watch. One call is enough then: it hides both
        // lock states and shows the disabled elements.
        if (!feature()) return Show();
        Watch<ILockedListener, ILockedRemovedListener>(*feature(), [this] { Show(); });
    }
    void Show()
    {
        // An empty list of modes allows every mode. When this is false, the lines below stop
        // before they use the feature, which may be null.
        const bool isOn = feature() && (modes_.empty() || std::ranges::count(modes_, contexts().game.gameMode()) > 0);
        unlocked_->SetActive(isOn && !feature()->isLocked());
        locked_->SetActive(isOn && feature()->isLocked());
        if (disabled_) disabled_->SetActive(!isOn);
    }
    host::Child<host::Object> unlocked_{*this, "UnlockedElements"};
    host::Child<host::Object> locked_{*this, "LockedElements"};
    host::Child<host::Object> disabled_{*this, "DisabledElements", host::kOptional};
    std::vector<GameMode> modes_; // none: all
};

/// Says when the feature opens: in short, and after a tap in a banner.
class TabUnlockUiView final : public LockedFeatureView {
    void Setup() override
    {
        if (!feature()) return;
        // The prefix selects the translation key: "AgeX" here, "UnlocksAtAgeX" in the banner.
        text_->SetText(UnlockText(*feature(), ""));
        button_->AddClickListener([this] { OpenDetails(contexts().ui, "UnlockFeatureBannerUiView", *feature()); });
    }
    host::Child<PrismButton> button_{*this, "LockedElements"};
    host::Child<host::Text> text_{*this, "UnlockText"};
};

// Pops up from 0.6 to full size in a quarter of a second, starts to fade at second 1 and marks its
// own entity as destroyed at 1.5. It reads the linked entity without a test, so whoever opens it
// must supply one.
class UnlockFeatureBannerUiView final : public UiPrismView {
    void Setup() override
    {
        text_->SetText(UnlockText(*entity().gameEntityRef().get(), "UnlocksAt"));
        banner_->SetScale(0.6f);
        showing_ = host::Sequence(object())
                       .Insert(0, host::ScaleTo(*banner_, 1, 0.25f).With(host::Ease::OutBack))
                       .Insert(1, host::FadeTo(*group_, 0, 0.5f))
                       .OnComplete([this] { entity().isDestroyed(true); });
    }
    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Object> banner_{*this, "Banner"};
    host::Child<host::Text> text_{*this, "Label"};
    Motion showing_;
};

/// A page ends when it closes.
class TabScreenUiView final : public UiPrismView {
    void Setup() override
    {
        // Losing the open state destroys the entity, so showing the page again takes a new one.
        Listen<IOpenRemovedListener>([this] { entity().isDestroyed(true); });
        Watch<IOpenListener>([this] {
            object().SetActive(entity().isOpen());
            if (entity().isOpen()) ComeUp(object());
        });
    }
};

/// On the bottom bar: points at the screen until the player is there.
class CardTabTutorialUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& tab = *contexts().game.GetEntityWithFeature(Features::CardTab);
        // The condition joins two flags, and each can be set or removed, hence four listeners. The
        // tab is captured by reference and must outlive this view.
        Watch<ITutorialListener, ITutorialRemovedListener, IVisibleListener, IVisibleRemovedListener>(
            tab, [this, &tab] { indicator_->SetActive(tab.isTutorial() && !tab.isVisible()); });
    }
    host::Child<host::Object> indicator_{*this, "TutorialIndicator"};
};

HOST_BEHAVIOUR(CardTabUiMenuButton);
HOST_BEHAVIOUR(TabLockUiView);
HOST_BEHAVIOUR(TabUnlockUiView);
HOST_BEHAVIOUR(UnlockFeatureBannerUiView);
HOST_BEHAVIOUR(TabScreenUiView);
HOST_BEHAVIOUR(CardTabTutorialUiView);

} // namespace
