/*
 * Takes tiers of a reward track from request to claim. A `TryClaim` flag wakes
 * `RewardTrackClaimSystem`, which goes through the tiers of each owner it has a savegame for,
 * tests them with `IsTierClaimable`, records the claim and flags the reward `Claim`. Apart from
 * that, a change in the count of a card can turn card tiers into gems.
 */
#include "rewards/reward_track.h"

#include "collections/cards/card_draws.h"
#include "currency/sources.h"
#include "rewards/reward_rules.h"
#include "savegame/records/shop.h"

namespace {

bool IsOnTrack(const GameEntityRef& track, const GameEntity& tier)
{
    return track && std::ranges::any_of(track->rewards(), [&](const GameEntityRef& own) { return own.get() == &tier; });
}

struct RewardTrackCardRewardConversionOnMaxSystem final : GameReaction {
    explicit RewardTrackCardRewardConversionOnMaxSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Count()))
    {}
    bool Accepts(const GameEntity& card) const override { return card.isCard() && card.isGachaItem(); }
    void Execute(GameEntities) override
    {
        constexpr int32_t kPlenty = 20;
        const int32_t left = RemainingCardsToSummon(game);
        if (left > kPlenty) return;
        for (const GameEntity& owner : game.GetGroup(GameMatcher::RewardTracks()))
            for (const GameEntity* tier : TiersOf(owner)) {
                GameEntity& reward = *tier->reward().get();
                // With 12 cards left, a tier of 15 is converted and one of 10 stays. A converted
                // tier is a currency, so later runs pass it by.
                if (reward.rewardType() != RewardType::Cards || reward.rewardAmount() <= left) continue;
                TryConvertRewardToGems(reward);
                reward.ReplaceCurrencySource(CurrencySources::GemSources::EventSlayerWeekRewardTrack);
            }
    }
};

} // namespace

std::vector<GameEntity*> TiersOf(const GameEntity& owner)
{
    std::vector<GameEntity*> tiers;
    for (const GameEntityRef& track : {owner.rewardTracks().FreeTrackRewards, owner.rewardTracks().PaidTrackRewards}) {
        if (!track) continue;
        for (const GameEntityRef& tier : track->rewards())
            if (tier) tiers.push_back(tier.get());
    }
    return tiers;
}

bool IsTierClaimable(const GameEntity& tier)
{
    return tier.isAffordable() && !tier.isLocked() && !tier.isClaimed() && tier.reward() &&
           IsRewardTypeUnlocked(*tier.reward().get());
}

void MarkTierClaimed(const GameEntity& owner, GameEntity& tier, RewardTrackSavegame& record)
{
    // Decided by membership: a tier that isn't among the paid ones is saved as free.
    const bool isPaid = IsOnTrack(owner.rewardTracks().PaidTrackRewards, tier);
    (isPaid ? record.ClaimedPaidRewards : record.ClaimedFreeRewards).push_back(tier.index());
    tier.isClaimed(true);
    if (GameEntity* reward = tier.reward().get()) reward->isClaimed(true);
}

RewardTrackClaimSystem::RewardTrackClaimSystem(Contexts& all)
    : GameReaction(all, Gained(GameMatcher::TryClaim())),
      owners_(all.game.GetGroup(GameMatcher::RewardTracks()))
{}

void RewardTrackClaimSystem::Execute(GameEntities)
{
    // Goes through the owners instead of the flagged tiers, as the savegame to write to is found
    // by owner.
    for (GameEntity& owner : owners_) {
        RewardTrackSavegame* record = TryGetSavegame(owner);
        // Tiers of such an owner keep their `TryClaim` for the system that does know it.
        if (!record) continue;
        for (GameEntity* tier : TiersOf(owner)) {
            if (!tier->isTryClaim()) continue;
            // Cleared before the test, so a refused request doesn't linger and the player can ask
            // again.
            tier->isTryClaim(false);
            if (!IsTierClaimable(*tier)) continue;
            MarkTierClaimed(owner, *tier, *record);
            // The reward can't be null here, as `IsTierClaimable` has tested it. The hook below
            // runs last, when the claim is already recorded.
            tier->reward()->isClaim(true);
            HandleRewardClaimed(owner);
        }
    }
}

void AddTrackCardConversionSystem(ecs::Feature& feature, Contexts& contexts)
{
    feature.Add<RewardTrackCardRewardConversionOnMaxSystem>(contexts);
}
