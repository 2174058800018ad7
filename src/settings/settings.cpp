// The settings screen: switches that take effect at once, and buttons for other popups.

#include "analytics/tracking_service.h"
#include "app/device.h"
#include "app/links.h"
#include "app/translate.h"
#include "home/navigation.h"
#include "host/data/preferences.h"
#include "host/device.h"
#include "host/language/texts.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "settings/rate_us.h"
#include "ui/button.h"
#include "ui/toggle.h"
#include "ui/view.h"

namespace {

/// On the home screen only.
class OpenSettingsView final : public UiPrismView {
    void Setup() override
    {
        openButton_->AddClickListener([this] { OpenUniqueView(contexts().ui, "SettingsMenuView"); });
        // Listens for both events, since the main screen type can be set or removed, and the
        // button has to hide in either case unless Home is open.
        Watch<IAnyMainScreenTypeListener, IAnyMainScreenTypeRemovedListener>([this] { Update(); });
    }
    void Update() { openButton_->object().SetActive(IsMainScreenTypeOpen(contexts().ui, MainScreenType::Home)); }

    host::Child<PrismButton> openButton_{*this, "OpenButton"};
};

/// A switch for one flag of the game. `kOnWhen` is the flag's value when the switch is on.
template <class Added, class Removed, bool kOnWhen>
class SwitchView : public UiPrismView {
protected:
    // What a switch supplies: its flag, how to set it, and optionally what to do after a change.
    // The flag in the contexts is the one state; the view keeps no copy.
    virtual bool flag() const = 0;
    virtual void SetFlag(bool value) = 0;
    virtual void Changed() {}

private:
    void Setup() override
    {
        // A click changes just the flag. The toggle follows through the watch below, so a change
        // made elsewhere moves it too.
        button_->AddClickListener([this] { SetFlag(!flag()); });
        Watch<Added, Removed>([this] {
            // False on the first call, which sets the toggle to its starting state; later calls
            // pass true and run Changed. Without this, opening the screen would already set off
            // the haptic feedback.
            const bool hasChanged = std::exchange(isShown_, true);
            // For the mute flags kOnWhen is false: with isMuteAudio false the two are equal, so
            // the switch stands at on.
            toggle_->SetState(flag() == kOnWhen, hasChanged);
            if (hasChanged) Changed();
        });
    }

    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<ColoredToggle> toggle_{*this, "Toggle"};
    bool isShown_ = false;
};

class AudioSettingsView final : public SwitchView<IAnyMuteAudioListener, IAnyMuteAudioRemovedListener, false> {
    bool flag() const override { return contexts().audio.isMuteAudio(); }
    void SetFlag(bool value) override { contexts().audio.isMuteAudio(value); }
};

class MusicSettingsView final : public SwitchView<IAnyMuteMusicListener, IAnyMuteMusicRemovedListener, false> {
    bool flag() const override { return contexts().audio.isMuteMusic(); }
    void SetFlag(bool value) override { contexts().audio.isMuteMusic(value); }
};

class AmbienceSettingsView final : public SwitchView<IAnyMuteAmbienceListener, IAnyMuteAmbienceRemovedListener, false> {
    bool flag() const override { return contexts().audio.isMuteAmbience(); }
    void SetFlag(bool value) override { contexts().audio.isMuteAmbience(value); }
};

class HapticsSettingsView final : public SwitchView<IAnyMuteHapticsListener, IAnyMuteHapticsRemovedListener, false> {
    bool flag() const override { return contexts().audio.isMuteHaptics(); }
    void SetFlag(bool value) override { contexts().audio.isMuteHaptics(value); }
    void Changed() override
    {
        // The flag means muted, so only switching haptics on gives a sample pulse.
        if (flag()) return;
        // In a later frame, when the systems that play it know the flag.
        host::DelayedCall(object(), 0, [this] {
            contexts().audio.CreateEntity().AddHapticFeedback(HapticFeedback::MediumImpact);
        }).IgnoreTimeScale();
    }
};

// Unlike the mute flags this one is true when the switch is on, so flag and switch agree.
class DamageNumberSettingsView final
    : public SwitchView<IAnyShowDamageNumbersListener, IAnyShowDamageNumbersRemovedListener, true> {
    bool flag() const override { return contexts().game.isShowDamageNumbers(); }
    void SetFlag(bool value) override
    {
        contexts().game.isShowDamageNumbers(value);
        // Tracked here and not in Changed, so a report comes from the player's click and not from
        // a change made elsewhere.
        contexts().service.trackingService()->TrackDamageNumberEnabled(value);
    }
};

/// A button that opens another popup.
class OpenPopupView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, popup_); });
    }
    // The popup's name is a described field, so this one class can serve buttons for different
    // popups.
    void Describe(host::Fields& fields) override { fields("Popup", popup_); }

    host::Child<PrismButton> button_{*this, "Button"};
    std::string popup_;
};

/// Names the selected language.
class SelectedLanguageView final : public UiPrismView {
    void Setup() override
    {
        host::texts().changed().Listen(object(), [this] { Show(); });
        // The listener tells of later changes, so the present language is shown once by hand.
        Show();
    }
    // Preferences are flushed when this view goes, though it shows nothing but the language: its
    // end serves as the moment to save.
    void Cleanup() override { host::preferences().Flush(); }
    void Show() { label_->SetText(host::texts().selected().NativeName); }

    host::Child<host::Text> label_{*this, "Button/Label"};
};

class VersionView final : public host::Behaviour {
    void OnWake() override
    {
        object().get<host::Text>()->SetText(Translate("General", "Version", host::device().version));
    }
};

class RateUsSettingsView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // The other branch calls Rate directly, without RateUsView and without setting
            // isRated, so HasRated stays as it was.
            if (ShouldShowNewPanel(contexts()))
                OpenUniqueView(contexts().ui, "RateTheGameView");
            else
                Rate();
        });
    }
    host::Child<PrismButton> button_{*this, "Button"};
};

class ForumSettingsView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([] { host::device().OpenUrl(links().Forum); });
    }
    host::Child<PrismButton> button_{*this, "Button"};
};

class RestorePurchasesView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // The click merely raises a flag on the store's entity; without such an entity it does
            // nothing.
            if (ServiceEntity* store = contexts().service.iapServiceEntity()) store->isTryRestorePurchases(true);
        });
    }
    host::Child<PrismButton> button_{*this, "Button"};
};

HOST_BEHAVIOUR(OpenSettingsView);
HOST_BEHAVIOUR(AudioSettingsView);
HOST_BEHAVIOUR(MusicSettingsView);
HOST_BEHAVIOUR(AmbienceSettingsView);
HOST_BEHAVIOUR(HapticsSettingsView);
HOST_BEHAVIOUR(DamageNumberSettingsView);
HOST_BEHAVIOUR(OpenPopupView);
HOST_BEHAVIOUR(ForumSettingsView);
HOST_BEHAVIOUR(RestorePurchasesView);
HOST_BEHAVIOUR(SelectedLanguageView);
HOST_BEHAVIOUR(VersionView);
HOST_BEHAVIOUR(RateUsSettingsView);

} // namespace
