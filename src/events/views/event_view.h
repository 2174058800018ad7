// Event view: what the views of all events have in common.
#pragma once

#include "events/views/countdown.h"
#include "ui/button.h"
#include "ui/view.h"

class EventUiView : public UiPrismView {
protected:
    /// The event of its `EventRef`; without one, the event that is played, or the one on the home screen's button.
    /// nullptr when it is over.
    GameEntity* event() const;
};

/// The side button of the season or the league, with a countdown and a counter. Its template is made from
/// "events/main_game_button". It is hidden during battles, and unless its event runs and is unlocked.
class MainGameEventButtonView : public UiPrismView {
protected:
    /// `name`: of the event and of its feature.
    explicit MainGameEventButtonView(const char* name) : name_(name) {}

    void Setup() override;
    virtual void OpenEvent(GameEntity& event) = 0;
    /// Icon and counter: at first, and whenever an event begins or ends or a displayed amount changes.
    virtual void UpdateUi(GameEntity& event) = 0;
    void Refresh();

    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Object> counterChip_{*this, "Counter"};
    host::Child<host::Text> counter_{*this, "Counter/Label"};

private:
    host::Child<PrismButton> button_{*this, "Button"};
    host::Child<host::Text> timer_{*this, "Tag/Label"};
    const char* const name_;
    GameEntityRef shown_;
    EventCountdown countdown_;
};
