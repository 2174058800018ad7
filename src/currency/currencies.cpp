/*
 * Keeps each currency as an entity and carries its amount between the savegame, the game and the
 * texts of the interface. The functions change the owned and the displayed amount; a change of the
 * owned one wakes the system of that currency, which writes it to the place that SavedAmount
 * finds. Only AddAmountUnseen and SaveCurrencyCache write to the savegame themselves, without
 * waiting for that. Purchases run through flags: AffordableSystem marks what can be paid,
 * BuySystem takes the money and sets the claim, and RemovePriceSystem then takes the price away.
 * The currency entities are made when the systems are initialized, and changing an amount before
 * that throws.
 */
#include "currency/currencies.h"

#include "ages/ages.h"
#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/event_names.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/logging.h"
#include "calendar/events.h"
#include "calendar/season_look.h"
#include "config/coin_sprites.h"
#include "config/companions_config.h"
#include "config/event_configs.h"
#include "config/shop_config.h"
#include "config/world_config.h"
#include "host/data/enum_names.h"
#include "savegame/records/savegame.h"

namespace {

// For changes, which need the entity: a missing one throws here, while GetCurrencyAmountOwned
// answers 0 for it.
GameEntity& CurrencyEntity(const GameContext& game, CurrencyType type)
{
    if (GameEntity* currency = game.GetEntityWithCurrency(type)) return *currency;
    throw host::InvalidOperationError("There are no " + std::string(host::EnumName(type)) + " yet");
}

// Sets both amounts at once, so the counters don't lag behind and no coins are left to fly in. The
// owned one goes first, so the displayed one doesn't exceed it in between when the amount grows.
void SetAmount(GameEntity& currency, double value)
{
    currency.ReplaceAmountOwned(value);
    currency.ReplaceAmountDisplayed(value);
}

/// nullptr when there is no season.
double* SkullAmount(GameContext& game)
{
    for (const GameEntity& event : game.GetGroup(ecs::AllOf(GameMatcher::ActiveEvent(), GameMatcher::EventName()))) {
        // Skulls live in the record of the running season. An event of another name, or one
        // without that record, is passed over and the search goes on.
        EventSavegame* season =
            event.eventName() == EventNames::SlayerSeason ? GetEventSavegameUntilStopped(event) : nullptr;
        if (season && season->EventSlayerSeasonSavegame) return &season->EventSlayerSeasonSavegame->SkullAmount;
    }
    return nullptr;
}

/// Where the amount is saved. nullptr for trophies, and while there is no such place.
double* SavedAmount(GameContext& game, CurrencyType type)
{
    // The result points into the savegame itself, so writing through it changes what is saved. Ask
    // for it anew each time instead of keeping it: the current age's record and the season's can
    // be replaced by others.
    CurrencySavegame& purse = game.gameSavegame()->CurrencySavegame;
    switch (type) {
    case CurrencyType::Coins:
        return &GetCurrentAgeSavegame(game).CoinsAmount;
    case CurrencyType::Gems:
        return &purse.GemsAmount;
    case CurrencyType::RunePotions:
        return &purse.RunePotionsAmount;
    case CurrencyType::SkillPotions:
        return &purse.SkillPotionsAmount;
    case CurrencyType::CompanionPotions:
        return &purse.CompanionPotionsAmount;
    case CurrencyType::RelicShards:
        return &purse.RelicShardsAmount;
    case CurrencyType::Skulls:
        return SkullAmount(game);
    case CurrencyType::Trophy:
        // Trophies are kept in a leaderboard record instead of a plain number, so TrophySystem
        // loads and saves them itself.
        break;
    }
    return nullptr;
}

TrackingService& GetTracking(const GameContext& game) { return *game.contexts().service.trackingService(); }

} // namespace

double GetCurrencyAmountOwned(const GameContext& game, CurrencyType type)
{
    const GameEntity* currency = game.GetEntityWithCurrency(type);
    return currency ? currency->amountOwned() : 0;
}

GameEntity& AddAmountUnseen(GameContext& game, CurrencyType type, double value, std::string_view source)
{
    GameEntity& currency = CurrencyEntity(game, type);
    // Only the owned amount grows here. With 100 owned and displayed, a gain of 50 gives 150 owned
    // and still 100 displayed, until AddAmountDisplayed brings the rest.
    currency.ReplaceAmountOwned(currency.amountOwned() + value);
    // Rewards come after the currencies' systems, and whatever paid for them may be saved as spent in this frame.
    if (double* saved = SavedAmount(game, type)) *saved = currency.amountOwned();
    // Zero and negative values change the amount without being reported as received.
    if (value > 0 && !source.empty()) GetTracking(game).TrackCurrencyReceived(type, value, source);
    return currency;
}

GameEntity& AddAmountOwned(GameContext& game, CurrencyType type, double value, std::string_view source)
{
    // The owned amount must grow first, because AddAmountDisplayed stops at it. From 100 and 100,
    // adding 50 in the other order would leave the display at 100 with 150 owned.
    AddAmountUnseen(game, type, value, source);
    return AddAmountDisplayed(game, type, value);
}

GameEntity& AddAmountDisplayed(GameContext& game, CurrencyType type, double value)
{
    GameEntity& currency = CurrencyEntity(game, type);
    // Coins that arrive after some were spent can't lift the display over what is left: with 40
    // owned, 30 displayed and 20 arriving, it shows 40.
    currency.ReplaceAmountDisplayed(std::min(currency.amountOwned(), currency.amountDisplayed() + value));
    return currency;
}

void ReplaceCurrencyAmount(GameContext& game, CurrencyType type, double value)
{
    // The savegame isn't touched here; it follows when the system of this currency reacts to the
    // new owned amount.
    SetAmount(CurrencyEntity(game, type), value);
}

void SpendCurrencyAmountOwned(GameContext& game, CurrencyType type, double newAmount, double spentAmount,
                              std::string_view sink)
{
    // `newAmount` is stored as it is and `spentAmount` goes only into the report, so the caller
    // has to keep the two consistent, as BuySystem does with `owned - price` and `price`.
    SetAmount(CurrencyEntity(game, type), newAmount);
    if (sink.empty()) return;
    std::string name(sink);
    const bool buysCoins = sink == CurrencySinks::GemSinks::InstantCoinsS ||
                           sink == CurrencySinks::GemSinks::InstantCoinsM ||
                           sink == CurrencySinks::GemSinks::InstantCoinsL;
    // Gems are shared by all game modes but coins are not, so gems that buy coins outside the
    // normal mode are reported under a sink of their own, with "event_" before the name.
    if (buysCoins && type == CurrencyType::Gems && !IsGameMode(game, GameMode::Normal)) {
        name = "event_" + name;
        GetTrackingLogger(game.contexts().service).Info("Adding event prefix to sink name: {0}", name);
    }
    GetTracking(game).TrackCurrencySpent(type, spentAmount, name);
}

GameEntity& CreateCurrencyCache(GameContext& game, CurrencyType type, double value)
{
    GameEntity& cache = game.CreateEntity();
    cache.AddCurrencyType(type);
    cache.AddCurrencyCache(value);
    return cache;
}

void SaveCurrencyCache(GameContext& game, const GameEntity& cache)
{
    const CurrencyType type = cache.currencyType();
    // The sum replaces the saved amount and the owned one stays as it was, so saving twice counts
    // the cache once: 100 owned and 30 in the cache give 130 each time. When the 30 are paid out
    // later, AddAmountUnseen writes the same 130. Any other change of the owned amount in between
    // overwrites the sum with the owned amount alone.
    if (double* saved = SavedAmount(game, type)) *saved = GetCurrencyAmountOwned(game, type) + cache.currencyCache();
}

GameEntity& CreateCurrencyReward(GameContext& game, CurrencyType type, double amount, std::string source)
{
    GameEntity& reward = game.CreateEntity();
    reward.AddRewardType(RewardType::Currency);
    reward.AddCurrencyType(type);
    reward.AddRewardAmount(amount);
    reward.AddCurrencySource(std::move(source));
    return reward;
}

// ---- Pictures and texts

const CoinSpriteConfig& GetCurrentCoinSpriteConfig(const GameContext& game, const GameEntity* event)
{
    if (!event) event = TryGetGameModeEventEntity(game);
    // A given event wins, then the event of the game mode; without either, the world's default
    // coins are used.
    return event ? game.eventConfigs()->GetInstanced(event->eventName()).CoinSpriteConfig
                 : game.worldConfig()->DefaultCoinConfig;
}

host::Sprite IconOf(const GameContext& game, CurrencyType type, const GameEntity* event)
{
    // Only coins depend on `event`. The switch has no default, so a value outside the enumeration
    // ends at the throw below.
    switch (type) {
    case CurrencyType::Coins:
        return GetCurrentCoinSpriteConfig(game, event).Coin;
    case CurrencyType::Gems:
        return game.shopConfig()->GemSprite;
    case CurrencyType::RunePotions:
        return host::Sprite::Find("ui/parts/icon-potion-rune");
    case CurrencyType::SkillPotions:
        return game.shopConfig()->SkillPotionSprite;
    case CurrencyType::Trophy:
        return host::Sprite::Find("ui/parts/icon-race-trophy");
    case CurrencyType::Skulls:
        return GetSeasonalSlayerSeasonConfig(game).CollectIcon;
    case CurrencyType::CompanionPotions:
        return game.shopConfig()->CompanionPotionSprite;
    case CurrencyType::RelicShards:
        return game.shopConfig()->RelicShardSprite;
    }
    throw host::ArgumentOutOfRangeError("type");
}

namespace {

std::string FormatCurrency(const GameContext& game, std::string_view text, CurrencyType type, const GameEntity* event)
{
    return InlineSprites::GetInlineSprite(game, type, event) + " " + std::string(text);
}

// Expects a value that is already rounded, and the limit for gems is checked after that rounding.
// A cost of 999,999.5 gems arrives as 1,000,000 and is shortened by FormatNumber, while 999,999 is
// written with all its digits.
std::string FormatWhole(const GameContext& game, double value, CurrencyType type, bool withIcon,
                        const GameEntity* event)
{
    constexpr double kGemsInFull = 1'000'000;
    const bool inFull = type == CurrencyType::Gems && value < kGemsInFull;
    const std::string text = inFull ? std::to_string(host::ToInteger<int64_t>(value)) : FormatNumber(value);
    return withIcon ? FormatCurrency(game, text, type, event) : text;
}

} // namespace

std::string FormatCost(const GameContext& game, double value, CurrencyType type, bool withIcon, const GameEntity* event)
{
    // Costs are rounded up and amounts down, so before any shortening a displayed amount that
    // reaches the displayed cost is really enough. With 12.9 owned and a price of 12.3 the texts
    // say 12 and 13, though AffordableSystem compares the exact numbers and allows the purchase.
    return FormatWhole(game, std::ceil(value), type, withIcon, event);
}

std::string FormatValue(const GameContext& game, double value, CurrencyType type, bool withIcon,
                        const GameEntity* event)
{
    return FormatWhole(game, std::floor(value), type, withIcon, event);
}

// These two leave the rounding to FormatNumber and don't go through FormatWhole.
std::string FormatRunePotions(double value) { return InlineSprites::RunePotion + FormatNumber(value, RoundUp); }
std::string FormatSkillPotions(double value) { return InlineSprites::SkillPotion + FormatNumber(value, RoundUp); }

// ---- Systems

namespace {

/// Makes a currency from the savegame, and saves its changes.
struct CurrencySavegameSystem : GameReaction, ecs::InitializeSystem {
    CurrencySavegameSystem(Contexts& all, CurrencyType type)
        : GameReaction(all, AddedOrRemoved(GameMatcher::AmountOwned())),
          type_(type)
    {}
    // 0 also when the currency has no place in the savegame, such as skulls outside a season.
    virtual double Load()
    {
        const double* amount = SavedAmount(game, type_);
        return amount ? *amount : 0;
    }
    virtual void Save(double value)
    {
        // Without a place to save, the change stays in the entity only.
        if (double* amount = SavedAmount(game, type_)) *amount = value;
    }

    void Initialize() final
    {
        GameEntity& currency = game.CreateEntity();
        currency.AddCurrency(type_);
        // Load is called here and not in the constructor, where the override of TrophySystem
        // wouldn't be reached yet.
        const double amount = Load();
        currency.AddAmountOwned(amount);
        currency.AddAmountDisplayed(amount);
    }
    // The reaction also wakes when an amount is removed, so the amount has to be checked before
    // Execute reads it. The type keeps each system to its own currency.
    bool Accepts(const GameEntity& entity) const final { return entity.hasCurrency(type_) && entity.hasAmountOwned(); }
    // One entity is enough, since Initialize makes a single one for the type.
    void Execute(GameEntities currencies) final { Save(currencies.front()->amountOwned()); }

    const CurrencyType type_;
};

/// The score in the present league. It counts from the week's beginning, also while the player has no board yet: the
/// last week's result comes first. Who joins takes it along.
struct TrophySystem final : CurrencySavegameSystem {
    explicit TrophySystem(Contexts& all) : CurrencySavegameSystem(all, CurrencyType::Trophy) {}
    EventSavegame* week()
    {
        const GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
        return league ? GetEventSavegameUntilStopped(*league) : nullptr;
    }
    double Load() override { return GetLeaguesTrophyAmount(week()); }
    void Save(double value) override
    {
        EventSavegame* record = week();
        // Without an active league the score isn't saved.
        if (!record) return;
        // A reference to the pointer in the record, so that a board made below belongs to the
        // savegame.
        std::shared_ptr<LeaderBoardSavegame>& board = record->LeaderBoardSavegame;
        // A score of 0 doesn't make a board, but it does overwrite the score on one that exists.
        if (!board && value > 0) board = std::make_shared<LeaderBoardSavegame>();
        if (board) board->FinalScores = {RoundToInt(float(value))};
    }
};

/// Each game mode has coins of its own.
struct CoinsChangeOnGameModeSystem final : GameReaction {
    explicit CoinsChangeOnGameModeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::GameMode())) {}
    void Execute(GameEntities) override
    {
        // Takes the coins from the savegame of the mode that has begun. Nothing is reported, since
        // the player has neither earned nor spent them.
        ReplaceCurrencyAmount(game, CurrencyType::Coins, GetCurrentAgeSavegame(game).CoinsAmount);
    }
};

/// Each request to buy is paid at once; the features of the products see the claim in the same frame.
struct BuySystem final : GameReaction {
    explicit BuySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::TryBuy())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.hasPrice() && entity.hasCurrencyType() && entity.isAffordable();
    }
    void Execute(GameEntities wanted) override
    {
        for (GameEntity* entity : wanted) {
            // Cleared whether or not the purchase succeeds, so the entity can't be bought again
            // until AffordableSystem has looked at it. Spending replaces the owned amount, which
            // wakes that system.
            entity->isAffordable(false);
            const CurrencyType type = entity->currencyType();
            const double price = entity->price();
            // Read anew for each entity, since several can ask in one frame. With 100 coins and
            // two prices of 60, the first purchase leaves 40 and the second is skipped without a
            // claim.
            const double owned = GetCurrencyAmountOwned(game, type);
            if (owned < price) continue; // an earlier purchase took the money
            entity->isClaim(true);
            SpendCurrencyAmountOwned(game, type, owned - price, price,
                                     entity->hasCurrencySink() ? entity->currencySink() : std::string());
        }
    }
};

struct RemovePriceSystem final : GameReaction {
    explicit RemovePriceSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    // Without its price an entity no longer passes the check of BuySystem, so it can't be paid for
    // twice. One that is multi-purchasable keeps it.
    bool Accepts(const GameEntity& entity) const override { return entity.hasPrice() && !entity.isMultiPurchasable(); }
    void Execute(GameEntities bought) override
    {
        for (GameEntity* entity : bought) {
            entity->RemovePrice();
            // Accepts asks for a price only, so the currency type may be missing.
            if (entity->hasCurrencyType()) entity->RemoveCurrencyType();
        }
    }
};

/// One changed amount or price is a reason to look at all prices.
struct AffordableSystem final : GameReaction {
    explicit AffordableSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Price()), Added(GameMatcher::AmountOwned()))
    {}
    // A changed amount matters only on a currency, a price on whatever entity has it.
    bool Accepts(const GameEntity& entity) const override { return entity.hasPrice() || entity.hasCurrency(); }
    void Execute(GameEntities) override
    {
        for (GameEntity& entity : priced_)
            entity.isAffordable(GetCurrencyAmountOwned(game, entity.currencyType()) >= entity.price());
    }
    // A price without a currency type isn't in this group, so such an entity doesn't get the flag
    // here.
    ecs::Group<GameEntity>& priced_ = game.GetGroup(ecs::AllOf(GameMatcher::Price(), GameMatcher::CurrencyType()));
};

/// Flags when the player has enough potions for all missing companions.
struct CompanionPotionPotentialMaxCheckSystem final : GameReaction {
    explicit CompanionPotionPotentialMaxCheckSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::AmountOwned()), Added(GameMatcher::Companion()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.isCompanion() || entity.hasCurrency(CurrencyType::CompanionPotions);
    }
    void Execute(GameEntities) override
    {
        GameEntity* summoning = game.GetEntityWithFeature(Features::CompanionSummon);
        if (!summoning) return;
        const CompanionsConfig& config = *game.companionsConfig();
        // Both counts become double before the subtraction, because unsigned sizes would wrap
        // around if there were more companions than configs.
        const double missing = double(config.CompanionUnitConfigs.size()) - double(companions_.size());
        const double potions = GetCurrencyAmountOwned(game, CurrencyType::CompanionPotions);
        // With 10 configured companions, 7 owned and a cost of 50, it takes 150 potions. When none
        // is missing, 0 are enough and the flag is set.
        summoning->isPotentialToMax(potions >= config.CompanionSummoningCost * missing);
    }
    ecs::Group<GameEntity>& companions_ = game.GetGroup(GameMatcher::Companion());
};

} // namespace

// A new currency needs a system here, which makes its entity, and a case in both SavedAmount and
// IconOf.
CurrencyFeature::CurrencyFeature(Contexts& contexts)
{
    AddNamed<CurrencySavegameSystem>("CoinsSavegameSystem", contexts, CurrencyType::Coins);
    Add<CoinsChangeOnGameModeSystem>(contexts);
    AddNamed<CurrencySavegameSystem>("GemsSavegameSystem", contexts, CurrencyType::Gems);
    AddNamed<CurrencySavegameSystem>("RunePotionsSystem", contexts, CurrencyType::RunePotions);
    AddNamed<CurrencySavegameSystem>("SkillPotionsSystem", contexts, CurrencyType::SkillPotions);
    Add<TrophySystem>(contexts);
    AddNamed<CurrencySavegameSystem>("SkullCurrencySystem", contexts, CurrencyType::Skulls);
    AddNamed<CurrencySavegameSystem>("CompanionPotionSavegameSystem", contexts, CurrencyType::CompanionPotions);
    AddNamed<CurrencySavegameSystem>("RelicShardsSavegameSystem", contexts, CurrencyType::RelicShards);
    // BuySystem is added before RemovePriceSystem because the claim that it sets is what the other
    // reacts to.
    contexts.app.beforeGameBarrier()->Add<BuySystem>(contexts);
    contexts.app.beforeGameBarrier()->Add<RemovePriceSystem>(contexts);
    contexts.app.afterGameBarrier()->Add<AffordableSystem>(contexts);
    Add<CompanionPotionPotentialMaxCheckSystem>(contexts);
}
