// Tiles: each shows one product of the shop.
#pragma once

#include "currency/price_button.h"
#include "events/views/countdown.h"
#include "host/world/puppet.h"
#include "rewards/reward_box.h"

/// Stands beside a ProductTileView, and shows the battle speed that the product brings.
class BattleSpeedLabel final : public host::Behaviour {
public:
    /// 1 or 2, as `PermanentSpeedId` counts them.
    void SetSpeedIndex(const GameContext& game, int32_t index);

private:
    host::Child<host::Text> speedText_{*this, "Amount"};
};

/// A product of the store. Its texts and its picture come from the store's catalogue.
class ProductTileView final : public host::Behaviour {
public:
    void Init(Contexts& contexts, GameEntity& product);
    /// The id that the template has set.
    int32_t iapId() const { return iapId_; }

private:
    void Describe(host::Fields& fields) override;
    void ShowCoinsForever(const GameEntity& product);

    host::Child<IapButtonView> buy_{*this, "Buy"};
    host::Child<host::Text> title_{*this, "Title"};
    host::Child<host::Text> description_{*this, "Description", host::kOptional};
    host::Child<host::Image> picture_{*this, "Picture"};
    host::Child<host::Text> amount_{*this, "Amount", host::kOptional};
    host::Child<host::Object> total_{*this, "Total", host::kOptional};
    host::Child<host::Text> totalText_{*this, "Total/Label", host::kOptional};
    int32_t iapId_ = 0;
    Subscriptions subscriptions_;
};

/// Stands beside a ProductTileView, and shows the look, the time left and the bundle of an event.
class EventOfferTileView final : public host::Behaviour {
public:
    void Show(const GameEntity& product, const GameEntity& event);

private:
    void OnWake() override { gems_ = picture_->sprite; }

    host::Child<host::Image> plate_{*this, "."};
    host::Child<host::Image> picture_{*this, "Picture"};
    host::Child<host::Object> description_{*this, "Description"};
    host::Child<host::Puppet> mascot_{*this, "Mascot"};
    host::Child<host::Text> timer_{*this, "Countdown/Timer"};
    host::Child<RewardBox> rewards_{*this, "Rewards"};
    host::Sprite gems_; ///< the template's picture, for a bundle without a chest
    EventCountdown countdown_;
};

class CoinPackView final : public host::Behaviour {
public:
    void Init(Contexts& contexts, GameEntity& pack);

private:
    host::Child<PriceButtonView> buy_{*this, "Buy"};
    host::Child<host::Image> picture_{*this, "Picture"};
    host::Child<host::Text> amount_{*this, "Amount"};
    host::Child<host::Object> discount_{*this, "Discount"};
};

/// The coins of the `Reward` that the button buys will start from this place.
void BurstOnClick(host::Object& button, GameEntity& sold, const host::Object& place);

/// A tile of the template for each coin pack that is on offer.
void CreateCoinPackViews(Contexts& contexts, std::string_view templateId, host::Object& parent);
