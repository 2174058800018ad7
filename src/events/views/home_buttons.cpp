// Event button: the present story or race on the home screen, and before events open, a notice of them.

#include "app/feature_names.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "events/panels.h"
#include "events/views/event_view.h"
#include "host/language/texts.h"
#include "host/widgets/graphic.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

GameEntity& GetEventFeature(const GameContext& game) { return *game.GetEntityWithFeature(Features::Event); }

class EventButtonView final : public UiPrismView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            if (GameEntity* event = GetInstancedEventEntity(contexts().game)) Open(*event);
        });
        Watch<IAnyActiveEventListener, IAnyActiveEventRemovedListener, IAnyUpcomingEventListener,
              IAnyUpcomingEventRemovedListener>([this] { Show(); });
        Watch<ILockedListener, ILockedRemovedListener>(GetEventFeature(contexts().game), [this] { Show(); });
    }
    /// Who is used to a story's "Play" taps its place without a look, also when an announced event or the race has no
    /// button there. That mustn't close the panel: the next taps, meant for the event's skills, would buy cards in the
    /// main game.
    void Open(GameEntity& event)
    {
        constexpr float kUntilPlay = 0.8f; // seconds in which the tap on "Play" follows
        IgnoreFirstTaps(OpenEventPanel(contexts().ui, event), "BackgroundButton", kUntilPlay);
    }
    void Show()
    {
        GameContext& game = contexts().game;
        const GameEntity* event = GetEventFeature(game).isLocked() ? nullptr : GetInstancedEventEntity(game);
        object().SetActive(event != nullptr);
        countdown_.Follow(event, *timer_, CountdownText::TimeOnly);
        if (!event) return;
        icon_->sprite = GetBaseEventConfig(*event).Icon; // its stronghold would read poorly at this size
        disc_->color = event->isUpcomingEvent() ? announcedColor_ : activeColor_;
    }
    void Describe(host::Fields& fields) override
    {
        fields("ActiveColor", activeColor_)("AnnouncedColor", announcedColor_);
    }

    host::Color activeColor_, announcedColor_;
    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Image> disc_{*this, "Disc"};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Text> timer_{*this, "Tag/Label"};
    EventCountdown countdown_;
};

class EventUnlockButtonView final : public UiPrismView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, "EventUnlockUiView"); });
        for (GameEntity* feature : {game.GetEntityWithFeature(Features::EventUnlock), &GetEventFeature(game)})
            Watch<ILockedListener, ILockedRemovedListener>(*feature, [this] { Show(); });
        host::texts().changed().Listen(object(), [this] {
            if (isLinked()) Show();
        });
    }
    void Show()
    {
        const GameContext& game = contexts().game;
        object().SetActive(IsFeatureUnlocked(game, Features::EventUnlock) && GetEventFeature(game).isLocked());
        unlockLabel_->SetText(Unlocks::GetTimeLineUnlockText(GetEventFeature(game)));
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Text> unlockLabel_{*this, "Tag/Label"};
};

class EventUnlockUiView final : public UiPrismView {
    void Setup() override
    {
        const int32_t timeline = GetEventFeature(contexts().game).timeLineUnlock() + 1;
        text_->SetText(Translate("Timelines", "UnlocksAtTimelineX", timeline));
    }
    host::Child<host::Text> text_{*this, "TimeLineUnlockText"};
};

HOST_BEHAVIOUR(EventButtonView);
HOST_BEHAVIOUR(EventUnlockButtonView);
HOST_BEHAVIOUR(EventUnlockUiView);

} // namespace
