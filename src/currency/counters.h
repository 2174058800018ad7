// Counters: they show what the player owns, and what was won flies in.
#pragma once

#include "currency/flying_coins.h"
#include "ecs/subscriptions.h"
#include "host/widgets/text.h"
#include "ui/motion.h"

class CurrencyView final : public host::Behaviour {
public:
    /// `event`: counts the coins of this event.
    void Init(Contexts& contexts, GameEntity* event = nullptr);
    void Dispose();
    void OnDisable() override;
    void Describe(host::Fields& fields) override { fields("CurrencyType", type_); }

private:
    std::vector<CurrencyView*> alike() const; // all counters of its currency, with itself
    CurrencyView& front();
    void Follow(GameEntity& currency);
    void FlyIn(GameEntity& currency, double amount);
    void Land(double amount);
    void Punch(float scale);
    void ShowAll() const;

    host::Child<host::Text> coinLabel_{*this, "Label"};
    host::Child<host::Image> icon_{*this, "Icon", host::kOptional}; // if there is none, the icon stands in the text
    CurrencyType type_ = CurrencyType::Coins;

    Contexts* contexts_ = nullptr;
    Subscriptions subscriptions_;
    GameEntityRef event_;
    CoinFlights flights_;
    Motion punch_;
    double displayed_ = 0; // the amount that it last heard of
    double inFlight_ = 0;  // the part of it that flying coins still bring
    int coins_ = 0;        // that fly now
};

/// What a battle has earned so far.
class CurrencyCacheView final : public host::Behaviour {
public:
    void Init(GameEntity& cache);

private:
    host::Child<host::Text> coinLabel_{*this, "Label"};
    Subscriptions subscriptions_;
};
