/*
 * Merging and copying rest on one identity tuple per reward, so two rewards are summed exactly
 * when a copy of one would differ from the other at most in its amount and particle flag. Reward
 * texts become short-lived entities that are marked as destroyed in the same call. Leftover
 * rewards pass through three steps: conversion to gems where something is maxed, summing into a
 * list of fresh copies, and marking the copies for the claim.
 */
#include "season/reward_sums.h"

#include "currency/sources.h"
#include "rewards/reward_rules.h"
#include "rewards/rewards.h"
#include "savegame/records/messages.h"

namespace {

/// What a reward gives, apart from the amount.
auto IdentityOf(const GameEntity& reward)
{
    using std::nullopt, std::optional;
    // An absent component becomes nullopt, so its getter is not called and absence differs from a
    // default value. The multiplier counts too: rewards that differ only in it stay separate.
    return std::tuple(reward.rewardType(), reward.hasCardType() ? optional(reward.cardType()) : nullopt,
                      reward.hasStatId() ? optional(reward.statId()) : nullopt,
                      reward.hasCompanionId() ? optional(reward.companionId()) : nullopt,
                      reward.hasCurrencyType() ? optional(reward.currencyType()) : nullopt,
                      reward.hasDungeonType() ? optional(reward.dungeonType()) : nullopt,
                      reward.hasCompanionItemId() ? optional(reward.companionItemId()) : nullopt,
                      reward.hasSkillType() ? optional(reward.skillType()) : nullopt,
                      reward.hasRelicChestType() ? optional(reward.relicChestType()) : nullopt,
                      reward.hasMultiplier() ? optional(reward.multiplier()) : nullopt);
}

} // namespace

bool AreSameRewards(const GameEntity& a, const GameEntity& b) { return IdentityOf(a) == IdentityOf(b); }

GameEntity& CopyRewardEntity(GameContext& game, const GameEntity& reward)
{
    // The names are bound by position, so they must keep the order of the tuple in IdentityOf. A
    // component added there needs a name and a line here.
    const auto [type, card, stat, companion, currency, dungeon, item, skill, chest, multiplier] = IdentityOf(reward);
    GameEntity& copy = game.CreateEntity();
    copy.AddRewardType(type);
    if (reward.hasRewardAmount()) copy.AddRewardAmount(reward.rewardAmount());
    copy.isParticlesSpawn(reward.isParticlesSpawn());
    if (card) copy.AddCardType(*card);
    if (stat) copy.AddStatId(*stat);
    if (companion) copy.AddCompanionId(*companion);
    if (currency) copy.AddCurrencyType(*currency);
    if (dungeon) copy.AddDungeonType(*dungeon);
    if (item) copy.AddCompanionItemId(*item);
    if (skill) copy.AddSkillType(*skill);
    if (chest) copy.AddRelicChestType(*chest);
    if (multiplier) copy.AddMultiplier(*multiplier);
    return copy;
}

void AddRewardEntityToList(GameContext& game, std::vector<GameEntityRef>& list, const GameEntity& reward)
{
    for (const GameEntityRef& listed : list) {
        if (!AreSameRewards(*listed.get(), reward)) continue;
        // Amounts of 50 and 30 leave one entry of 80. A reward without an amount leaves the entry
        // as it is.
        if (reward.hasRewardAmount()) listed->ReplaceRewardAmount(listed->rewardAmount() + reward.rewardAmount());
        return;
    }
    list.emplace_back(CopyRewardEntity(game, reward));
}

Reward InGems(Contexts& contexts, const Reward& text)
{
    GameEntity& reward = *CreateReward(contexts, text);
    // Marked before the first return, so that neither way out leaves the helper entity behind. It
    // is still read below.
    reward.isDestroyed(true);
    if (!reward.hasCurrencyType(CurrencyType::Gems) && !TryConvertRewardToGems(reward)) return text;
    return {"currency-Gems", host::ToInteger<int32_t>(reward.rewardAmount())};
}

GameEntity& CreateLeftoverRewards(Contexts& contexts, std::span<const Reward> rewards)
{
    std::vector<GameEntityRef> list;
    for (const GameEntityRef& reward : CreateRewards(contexts, rewards)) {
        // Converting before the merge lets the gems of several maxed rewards join in one entry.
        // When the conversion fails, the reward goes into the list unconverted.
        if (IsRewardMaxed(*reward.get())) TryConvertRewardToGems(*reward.get());
        AddRewardEntityToList(contexts.game, list, *reward.get());
        reward->isDestroyed(true);
    }
    for (const GameEntityRef& reward : list) {
        // Set on the finished entries, because CopyRewardEntity carries over neither this flag nor
        // a currency source. Gems from a conversion get the source as well.
        reward->isSkipAnimation(true);
        if (reward->hasCurrencyType())
            reward->AddCurrencySource(CurrencySources::GemSources::EventSlayerSeasonRewardTrack);
    }
    GameEntity& sum = contexts.game.CreateEntity();
    sum.AddRewards(std::move(list));
    return sum;
}
