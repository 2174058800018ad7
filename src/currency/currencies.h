// Currencies: what the player owns. Each currency is an entity with the amount that the player has and the amount that
// the interface shows, which follows when coins have flown in. All gains and spendings are made here, so that all are
// reported.
//
// Whatever is sold is an entity with a `Price` and a `CurrencyType`. It is `Affordable` while the player can pay.
// `TryBuy` asks for it, and in the same frame it is paid and gets `Claim`, to which its own feature reacts. It loses
// its price then, unless it is `MultiPurchasable`.
#pragma once

#include "app/numbers.h"
#include "currency/inline_sprites.h"
#include "currency/sources.h"
#include "ecs/enums.h"
#include "ecs/system.h"

class Contexts;
class GameContext;
class GameEntity;
struct CoinSpriteConfig;

/// 0 before the game has started.
double GetCurrencyAmountOwned(const GameContext& game, CurrencyType type);

/// A gain is reported with its source, unless that is empty. Returns the currency.
GameEntity& AddAmountOwned(GameContext& game, CurrencyType type, double value, std::string_view source);
/// The same, but its counters wait for AddAmountDisplayed.
GameEntity& AddAmountUnseen(GameContext& game, CurrencyType type, double value, std::string_view source);
/// Never shows more than there is.
GameEntity& AddAmountDisplayed(GameContext& game, CurrencyType type, double value);
/// Neither earned nor spent: nothing is reported.
void ReplaceCurrencyAmount(GameContext& game, CurrencyType type, double value);
/// `newAmount`: what is left. Without a sink nothing is reported.
void SpendCurrencyAmountOwned(GameContext& game, CurrencyType type, double newAmount, double spentAmount,
                              std::string_view sink);

/// What a battle has earned and the player hasn't collected yet.
GameEntity& CreateCurrencyCache(GameContext& game, CurrencyType type, double value);
/// Saves it before the player gets it: after a log-out or a power cut it would be lost.
void SaveCurrencyCache(GameContext& game, const GameEntity& cache);

/// A reward that pays a currency once it gets `Claim` (rewards/rewards.h). With `ParticlesSpawn` the coins fly to their
/// counter.
GameEntity& CreateCurrencyReward(GameContext& game, CurrencyType type, double amount, std::string source);

// ---- As pictures and texts. `event`: the event of the coins; unless given, the one that is played.

/// Each event has its own coins and food.
const CoinSpriteConfig& GetCurrentCoinSpriteConfig(const GameContext& game, const GameEntity* event = nullptr);
host::Sprite IconOf(const GameContext& game, CurrencyType type, const GameEntity* event = nullptr);

/// A price, rounded up: "<coin> 1.24k". Gems are shown to the last one up to a million.
std::string FormatCost(const GameContext& game, double value, CurrencyType type, bool withIcon = true,
                       const GameEntity* event = nullptr);
/// An amount, rounded down.
std::string FormatValue(const GameContext& game, double value, CurrencyType type, bool withIcon = true,
                        const GameEntity* event = nullptr);
std::string FormatRunePotions(double value);
std::string FormatSkillPotions(double value);

/// Makes the currencies from the savegame and writes back what changes; buying and prices run with it.
class CurrencyFeature final : public ecs::Feature {
public:
    explicit CurrencyFeature(Contexts& contexts);
};
