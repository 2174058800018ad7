/*
 * Fills the shop's tiles from product entities and wires up their buy buttons. CreateCoinPackViews
 * makes the coin pack tiles and calls Init on them; a ProductTileView takes its texts from the
 * store's catalogue and passes a speed index on to a BattleSpeedLabel on the same object, if there
 * is one. Both Init methods set up the buy button and hand it to BurstOnClick, so that coins start
 * from the tile's picture. The text for lifetime coins depends on what else is active, so
 * ShowCoinsForever is bound to a subscription.
 */
#include "shop/tab/tiles.h"

#include "app/game_mode.h"
#include "app/translate.h"
#include "calendar/events.h"
#include "config/battle_config.h"
#include "config/coin_sprites.h"
#include "config/event_configs.h"
#include "config/shop_config.h"
#include "config/world_config.h"
#include "currency/currencies.h"
#include "currency/flying_coins.h"
#include "currency/shortage.h"
#include "host/scene/template.h"
#include "rewards/reward_look.h"
#include "shop/offers/offers.h"
#include "shop/store/iap_service.h"
#include "ui/colors.h"

HOST_BEHAVIOUR(BattleSpeedLabel);
HOST_BEHAVIOUR(ProductTileView);
HOST_BEHAVIOUR(EventOfferTileView);
HOST_BEHAVIOUR(CoinPackView);

namespace {

std::string AmountTextOf(const GameEntity& product)
{
    return LookOf(*(product.hasReward() ? product.reward() : product.rewards().front()).get()).amount;
}

/// By how much what the player already owns beside this product multiplies all coins.
double OwnedCoinFactor(const GameEntity& sold)
{
    // Starts at 1, the result when nothing else is owned. Owned factors of 2 and 1.5 give 3; the
    // sold reward is skipped by address, or it would count twice once it is active.
    double factor = 1;
    for (const GameEntity& owned : GameOf(sold).GetGroup(ecs::AllOf(GameMatcher::RewardType(), GameMatcher::Active())))
        if (owned.rewardType() == RewardType::CoinsForever && &owned != &sold) factor *= owned.rewardAmount();
    return factor;
}

/// 0.257 is "-25%": rounded so that it never promises more than it gives.
std::string DiscountBadge(double discount) { return host::Format("{0}%", int(std::ceil(discount * -100))); }

/// By how much a coin of this pack is cheaper than one of the smallest pack.
double DiscountOf(GameContext& game, const GameEntity& pack)
{
    const auto gemsPerCoin = [](const GameEntity& sold) { return sold.price() / sold.reward()->rewardAmount(); };
    // At 0.4 gems a coin against 0.5 for the smallest pack, the result is 1 - 0.8 = 0.2. The
    // smallest pack itself gets 0, as does any pack while none has index 0.
    for (const GameEntity& smallest : game.GetGroup(GameMatcher::CoinPack()))
        if (smallest.index() == 0) return 1 - gemsPerCoin(pack) / gemsPerCoin(smallest);
    return 0;
}

host::Sprite PileOf(const GameContext& game, size_t index)
{
    if (!IsGameMode(game, GameMode::EventStory)) return game.shopConfig()->CoinPackData.at(index).Icon;
    const CoinSpriteConfig& piles = GetCurrentCoinSpriteConfig(game);
    return index == 0 ? piles.CoinS : index == 1 ? piles.CoinM : piles.CoinL;
}

} // namespace

void BurstOnClick(host::Object& button, GameEntity& sold, const host::Object& place)
{
    if (!sold.hasReward()) return;
    // The listener holds the place by reference, so that object must live as long as the button
    // can be clicked.
    button.get<PrismButton>()->AddClickListener([reward = sold.reward(), &place] { BurstFrom(*reward.get(), place); });
}

void BattleSpeedLabel::SetSpeedIndex(const GameContext& game, int32_t index)
{
    if (index != 1 && index != 2) throw host::ArgumentOutOfRangeError("index");
    const std::vector<float>& speeds = game.battleSpeedConfig()->SpeedMultipliers;
    speedText_->SetText("x" + FormatMultiplier(speeds.at(size_t(index) + 1), 2)); // the first two are free
}

void ProductTileView::Describe(host::Fields& fields) { fields("IapId", iapId_); }

void ProductTileView::Init(Contexts& contexts, GameEntity& product)
{
    const auto catalogue = contexts.service.iapIdService()->products();
    const host::Store::Product& entry = *std::ranges::find(catalogue, product.iapId(), &host::Store::Product::IapId);
    object().SetName("Product" + std::to_string(product.iapId()));
    title_->SetKey(entry.LocalizedTitle);
    if (description_) description_->SetKey(entry.LocalizedDescription);
    picture_->sprite = host::Sprite::Find(entry.Picture);
    // The first case that fits decides the amount. ShowCoinsForever needs Amount, Total and
    // Total/Label, so the template of such a product must have these otherwise optional children.
    if (auto* speed = object().get<BattleSpeedLabel>())
        speed->SetSpeedIndex(contexts.game, PermanentSpeedIdOf(product.iapId()));
    else if (product.hasOfferType(OfferType::CoinsForever))
        subscriptions_.Watch<IAnyActiveListener>(contexts, [this, &product] { ShowCoinsForever(product); });
    else if (amount_)
        amount_->SetText(AmountTextOf(product));
    buy_->Init(product, contexts);
    BurstOnClick(buy_->object(), product, picture_->object());
}

void ProductTileView::ShowCoinsForever(const GameEntity& product)
{
    const GameEntity& sold = *product.rewards().front().get();
    // With nothing owned, a product of x2 shows 2 and no total. With x3 owned, the amount shows
    // that 3, and the total shows x6, both factors together.
    const double owned = OwnedCoinFactor(sold);
    amount_->SetText(Translate("Shop", "AllProfit", FormatMultiplier(owned > 1 ? owned : sold.rewardAmount(), 2)));
    total_->SetActive(owned > 1);
    totalText_->SetText("x" + FormatMultiplier(owned * sold.rewardAmount(), 2)); // they multiply each other
}

void EventOfferTileView::Show(const GameEntity& product, const GameEntity& event)
{
    const GameContext& game = GameOf(product);
    const EventConfigs& configs = *game.eventConfigs();
    const AgeConfig& age = IsStoryEventActive(event) ? *configs.GetStory(event.eventName()).TimeLineConfig.Ages.front()
                                                     : *game.worldConfig()->TimeLines.front().Ages.front();
    if (const UiColorConfig* colors = TryGetEventColorConfig(game, event))
        plate_->color = colors->UiBackgroundHighlight;
    const auto isChest = [](const GameEntityRef& reward) {
        return reward && reward->hasRewardType(RewardType::RelicChest);
    };
    const bool hasChest = std::ranges::any_of(product.rewards(), isChest);
    // gems_ keeps the template's picture from before the first Show, so a tile that showed a chest
    // can go back to it.
    picture_->sprite = hasChest ? configs.GetInstanced(event.eventName()).EventOfferIcon : gems_;
    for (const RelicChestConfig& chest : game.shopConfig()->RelicPackData)
        if (chest.SmallIcon == picture_->sprite) picture_->sprite = chest.Icon; // an icon blurs at this size
    description_->SetActive(hasChest || !IsStoryEventActive(event)); // that of a story's bundle promises the chest
    mascot_->SetUnit(host::NameInRig(age.Units.front()->UnitPrefab), host::Side::Player);
    rewards_->SetRewards(product, &event);
    countdown_.Follow(&event, *timer_, CountdownText::TimeOnly);
}

void CoinPackView::Init(Contexts& contexts, GameEntity& pack)
{
    const GameContext& game = contexts.game;
    object().SetName("CoinPack" + std::to_string(pack.index()));
    picture_->sprite = PileOf(game, size_t(pack.index()));
    const double discount = DiscountOf(contexts.game, pack);
    // Below one percent the badge would read 0%, so it is hidden, as it is for a pack that costs
    // more per coin than the smallest.
    discount_->SetActive(discount >= 0.01);
    discount_->find<host::Text>()->SetText(DiscountBadge(discount));
    amount_->SetText(LookOf(*pack.reward().get()).amount);
    buy_->Init(pack, contexts);
    BurstOnClick(buy_->object(), pack, picture_->object());
}

void CreateCoinPackViews(Contexts& contexts, std::string_view templateId, host::Object& parent)
{
    // The map sorts the tiles by pack index, whatever order the packs come in. Of two packs with
    // the same index, the later one would replace the earlier.
    std::map<int32_t, GameEntity*> packs;
    for (GameEntity& pack : CoinPacksOnSale(contexts.game)) packs[pack.index()] = &pack;
    for (const auto& [index, pack] : packs)
        host::Instantiate(*host::FindTemplate(templateId), &parent).get<CoinPackView>()->Init(contexts, *pack);
}
