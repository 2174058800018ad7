/*
 * Changes what the player owns, either by setting a currency outright or by creating a reward and
 * claiming it at once. Setting replaces the amount, while a reward goes through the game's own
 * claiming.
 */
#include "commands/commands.h"
#include "config/reward_config.h"
#include "currency/currencies.h"
#include "rewards/rewards.h"
#include "savegame/records/messages.h"

namespace {

void SetCurrency(Contexts& contexts, const Arguments& words)
{
    ReplaceCurrencyAmount(contexts.game, words.Named<CurrencyType>(0), words.Number(1));
}

void GrantReward(Contexts& contexts, const Arguments& words)
{
    GameEntity* reward = CreateReward(contexts, {words.Text(0), words.Integer(1)});
    // An unknown reward type gives null, which must be caught before the flags are set.
    if (!reward) throw std::runtime_error("there is no reward " + words.Text(0));
    reward->isClaim(true);
    if (!reward->hasIapId()) reward->isDestroyed(true); // products of the shop stay
}

const SetupCommands kCurrencyCommands{
    {"currency TYPE AMOUNT", "sets how much of a currency the player owns", SetCurrency},
    {"reward TYPE AMOUNT", "grants a reward as a message would: currency-Gems, skills", GrantReward},
};

} // namespace
