// Chest tiles: the relic chests in the shop. Each opens the popup with its odds.
#pragma once

#include "currency/price_button.h"
#include "events/views/countdown.h"

class ChestTile : public host::Behaviour {
protected:
    /// `details`: the button that opens the popup.
    void Show(GameEntity& chest, PrismButton& details);

    host::Child<host::Image> plate_{*this, "."};

private:
    host::Child<host::Image> picture_{*this, "Picture"};
    host::Child<host::Text> title_{*this, "Title"};
};

class ChestPackView final : public ChestTile {
public:
    void Init(Contexts& contexts, GameEntity& pack);

private:
    void Describe(host::Fields& fields) override { fields("Colors", colors_); }

    host::Child<host::Text> count_{*this, "Count/Label"};
    host::Child<PriceButtonView> buy_{*this, "Buy"};
    host::Child<host::Object> max_{*this, "Max"};
    host::Child<PrismButton> info_{*this, "Info"};
    std::vector<host::Color> colors_; // by the chest's type; after the last comes the first again
    Subscriptions subscriptions_;
};

/// The chest of a story, which only that story gives.
class EventChestView final : public ChestTile {
public:
    void Init(GameEntity& chest);

private:
    host::Child<host::Text> timer_{*this, "Countdown/Timer"};
    host::Child<PrismButton> chances_{*this, "Chances"};
    EventCountdown countdown_;
};
