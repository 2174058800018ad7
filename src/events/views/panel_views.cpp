// Event panel views: the parts of which the panels, and the home screens inside events, are made.

#include "app/game_mode.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "events/entering.h"
#include "events/panels.h"
#include "events/views/event_view.h"
#include "platform/account_popup.h"
#include "platform/app_version.h"

namespace {

// Does nothing for a part that the template lacks, so that panels and home screens with different
// parts can share one view.
void SetShown(const host::Child<host::Object>& part, bool shown)
{
    if (part) part->SetActive(shown);
}

/// Shows the parts that fit the state of the event and the game mode.
class EventPanelView final : public EventUiView {
    void Setup() override
    {
        // Read once: apart from the watch below, the parts don't follow later changes. Without an
        // event both flags are false, and only the exit button can show.
        const GameEntity* shown = event();
        const bool isAnnounced = shown && shown->isUpcomingEvent(), runs = shown && shown->isActiveEvent();
        // Each mode but Normal counts as inside, whatever has become of the event, so the way out
        // doesn't depend on it.
        const bool isInside = !IsGameMode(contexts().game, GameMode::Normal);
        SetShown(upcoming_, isAnnounced);
        SetShown(active_, runs);
        SetShown(enter_, runs && !isInside);
        SetShown(exit_, isInside);
        // What begins now takes the place of its announcement.
        if (isAnnounced)
            Watch<IAnyUpcomingEventRemovedListener>([this] {
                // The removal may concern another announcement. The panel closes only when its own
                // event is gone or is no longer announced.
                if (!event() || !event()->isUpcomingEvent()) entity().isOpen(false);
            });
    }

    host::Child<host::Object> upcoming_{*this, "UpcomingEventContent", host::kOptional};
    host::Child<host::Object> active_{*this, "ActiveEventContent", host::kOptional};
    host::Child<host::Object> enter_{*this, "EventEnterButton", host::kOptional};
    host::Child<host::Object> exit_{*this, "EventExitButton", host::kOptional};
};

class EventEnterButtonView final : public EventUiView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            entity().isOpen(false);
            // Asked at the tap and not in Setup: the event may have ended while the panel was
            // open, and then the tap only closes it.
            if (GameEntity* entered = event()) EnterEvent(contexts(), *entered);
        });
    }
    host::Child<PrismButton> button_{*this, "EventEnterButton"};
};

class EventExitButtonView final : public EventUiView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // Passes on nullptr when the event is over: unlike entering, leaving isn't skipped
            // then.
            ExitEvent(contexts(), event());
            entity().isOpen(false);
        });
    }
    host::Child<PrismButton> button_{*this, "EventExitButton"};
};

class EventInfoUiView final : public EventUiView {
    void Setup() override
    {
        Show();
        host::texts().changed().Listen(object(), [this] { Show(); }); // the home screen's strip stays open meanwhile
    }
    void Show()
    {
        const GameEntity* shown = event();
        // Without an event the icon and the labels keep what they showed last.
        if (!shown) return;
        const EventConfig& config = GetBaseEventConfig(*shown);
        if (icon_) icon_->sprite = GetEventSprite(*shown);
        if (name_) name_->SetText(config.EventTitle.Text());
        if (online_) online_->SetText(config.OnlinePopupMessage.Text());
        // Only lines about the welcome text may follow, since a template without one ends here.
        if (!welcome_) return;
        welcome_->SetText(config.WelcomeMessage.Text());
        // An event that has no prestige counts as Normal. The welcome is hidden from the first
        // higher prestige on, and once the event is complete.
        welcome_->object().SetActive(shown->prestigeOr(Prestige::Normal) == Prestige::Normal && !shown->isComplete());
    }

    host::Child<host::Image> icon_{*this, "EventIcon", host::kOptional};
    host::Child<host::Text> name_{*this, "EventName", host::kOptional};
    host::Child<host::Text> welcome_{*this, "WelcomeText", host::kOptional};
    host::Child<host::Text> online_{*this, "OnlineText", host::kOptional};
};

class EventTimerView final : public EventUiView {
    void Setup() override
    {
        // Set before Follow, so that the colour is known whenever the label is first written.
        countdown_.customColor = kPanelTimeColor;
        // May be nullptr, which Follow takes as no event.
        countdown_.Follow(event(), *timer_, CountdownText::Sentence);
    }

    host::Child<host::Text> timer_{*this, "Timer"};
    EventCountdown countdown_;
};

class OpenEventPanelButton final : public EventUiView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // The event is looked up at each tap, so the button opens the one that is current
            // then, and does nothing when there is none.
            if (GameEntity* opened = event()) OpenEventPanel(contexts().ui, *opened);
        });
    }
    host::Child<PrismButton> button_{*this, "Button"};
};

/// Stands in for the panel of an online event while nobody is signed in.
class OnlineEventEnterPanelUiView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            OpenSignInRequiredPopup(contexts().ui);
            entity().isOpen(false);
        });
    }
    // The same object name as in EventEnterButtonView, but here the tap leads to the sign-in popup
    // and never into the event.
    host::Child<PrismButton> button_{*this, "EventEnterButton"};
};

/// The same while the game is too old for the boards.
class UpdateClientToJoinUiView final : public UiPrismView {
    // Doesn't close the view, unlike the sign-in panel above: it is still open when the player
    // comes back from the store.
    void Setup() override { button_->AddClickListener(OpenStore); }
    host::Child<PrismButton> button_{*this, "UpdateButton"};
};

/// Its object is there in some game modes only.
class EventToggleUiView final : public UiPrismView {
    void Describe(host::Fields& fields) override { fields("ShowInGameModes", modes_); }
    // Decided once, in Setup. An empty list hides the object in every mode, since the count is
    // then 0.
    void Setup() override { object().SetActive(std::ranges::count(modes_, contexts().game.gameMode()) > 0); }
    std::vector<GameMode> modes_;
};

HOST_BEHAVIOUR(EventPanelView);
HOST_BEHAVIOUR(EventEnterButtonView);
HOST_BEHAVIOUR(EventExitButtonView);
HOST_BEHAVIOUR(EventInfoUiView);
HOST_BEHAVIOUR(EventTimerView);
HOST_BEHAVIOUR(OpenEventPanelButton);
HOST_BEHAVIOUR(OnlineEventEnterPanelUiView);
HOST_BEHAVIOUR(UpdateClientToJoinUiView);
HOST_BEHAVIOUR(EventToggleUiView);

} // namespace
