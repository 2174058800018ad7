/*
 * Finds the event that a view is about, and keeps a side button in step with its own event. Each
 * watched change leads to Refresh, which compares the event that runs now with `shown_`; a tap
 * opens whatever `shown_` holds at that moment.
 */
#include "events/views/event_view.h"

#include "app/game_mode.h"
#include "calendar/events.h"
#include "unlocks/unlocks.h"

GameEntity* EventUiView::event() const
{
    if (entity().hasEventRef()) return entity().eventRef().get();
    GameEntity* played = TryGetGameModeEventEntity(contexts().game);
    return played ? played : GetInstancedEventEntity(contexts().game);
}

void MainGameEventButtonView::Setup()
{
    button_->AddClickListener([this] {
        if (GameEntity* event = shown_.get()) OpenEvent(*event);
    });
    Watch<IAnyActiveEventListener, IAnyActiveEventRemovedListener, IAnyAmountDisplayedListener,
          IAnyActiveBattleListener, IAnyActiveBattleRemovedListener>([this] { Refresh(); });
    Watch<ILockedListener, ILockedRemovedListener>(*contexts().game.GetEntityWithFeature(name_), [this] { Refresh(); });
}

void MainGameEventButtonView::Refresh()
{
    GameContext& game = contexts().game;
    GameEntity* event = IsFeatureUnlocked(game, name_) ? TryGetActiveEventEntity(game, name_) : nullptr;
    object().SetActive(event && !game.isActiveBattle());
    // Compared before `shown_` is replaced, so that a changed amount or a battle doesn't start the
    // countdown anew.
    if (event != shown_.get()) countdown_.Follow(event, *timer_, CountdownText::TimeOnly);
    shown_ = event;
    if (event) UpdateUi(*event);
}
