/*
 * Grants claimed collection rewards, with one reaction per kind of reward. RewardKindSystem starts
 * each of them on a gained Claim and lets through just the rewards of its own kind. From there a
 * reward's amount goes to the summon functions, and their SummonResults go on to a reveal or a
 * summon animation. For cards and skills, what the draw couldn't deliver is first turned into a
 * gem entry in the same results, so this has to happen before the reveal.
 * AddCollectionRewardSystems puts the systems into the feature that the caller passes.
 */
#include "collections/collection_rewards.h"

#include "analytics/tracking_service.h"
#include "collections/cards/card_draws.h"
#include "collections/companions/companions.h"
#include "collections/companions/item_draws.h"
#include "config/reward_conversion_config.h"
#include "config/shop_config.h"
#include "gacha/reveal.h"
#include "host/log.h"
#include "skills/collection/skill_draws.h"

namespace {

/// For the claimed rewards of one kind.
class RewardKindSystem : public GameReaction {
protected:
    // A system wakes on the Claim of any entity; `Accepts` then compares the reward type, and is
    // final so that a derived system can't widen it.
    RewardKindSystem(Contexts& all, RewardType kind) : GameReaction(all, Gained(GameMatcher::Claim())), kind_(kind) {}
    // A reward without an amount counts as 0, and then ConvertMissing adds nothing for it.
    static int32_t AmountOf(const GameEntity& reward) { return host::ToInteger<int32_t>(reward.rewardAmountOr(0)); }
    /// Gives gems for draws that a complete collection couldn't use: the box may have been paid for.
    static void ConvertMissing(SummonResults& drawn, int32_t amount, float gemsForEach)
    {
        // The size is signed, so more results than asked for give a negative number and no gems.
        // With an amount of 10, 7 results and 5 gems for each, one entry with 15 gems is added
        // rather than three entries.
        if (const auto missing = amount - std::ssize(drawn); missing > 0)
            drawn.emplace_back().ConversionAmount = double(missing) * double(gemsForEach);
    }

private:
    bool Accepts(const GameEntity& reward) const final { return reward.hasRewardType(kind_); }
    RewardType kind_;
};

// A companion can be owned once, so a reward for one that is already there is passed over.
struct CompanionUnitRewardSystem final : RewardKindSystem {
    explicit CompanionUnitRewardSystem(Contexts& all) : RewardKindSystem(all, RewardType::Companion) {}
    void Execute(GameEntities rewards) override
    {
        // The check is made anew for each reward, after the earlier ones have created their
        // companions. Two rewards for the same id in one batch therefore give one companion and
        // one animation.
        for (const GameEntity* reward : rewards)
            if (reward->hasCompanionId() && !FindCompanion(game, reward->companionId()))
                CreateNewCompanion(game, reward->companionId());
    }
};

/// Any cards, or copies of the reward's `CardType`.
struct CardRewardSystem final : RewardKindSystem {
    CardRewardSystem(Contexts& all, RewardType kind) : RewardKindSystem(all, kind) {}
    void Execute(GameEntities rewards) override
    {
        for (const GameEntity* reward : rewards) {
            const int32_t amount = AmountOf(*reward);
            const bool isSpecific = reward->rewardType() == RewardType::SpecificCard;
            SummonResults cards =
                isSpecific ? SummonCardType(game, reward->cardType(), amount) : SummonCards(game, amount);
            // Must stay before Reveal, which gets the gem entry along with the cards.
            ConvertMissing(cards, amount, game.rewardConversionConfig()->CardsConversionValue);
            Reveal(*reward, cards, GachaType::Cards);
            contexts.service.trackingService()->TrackCardsGained(amount);
        }
    }
};

/// All skills of a frame share one reveal. Without `SkillType` they are drawn.
struct SkillRewardSystem final : RewardKindSystem {
    explicit SkillRewardSystem(Contexts& all) : RewardKindSystem(all, RewardType::Skills) {}
    void Execute(GameEntities rewards) override
    {
        SummonResults all;
        // Rewards in one batch may differ in whether they skip the animation. The last one that
        // doesn't skip it stands for all in the reveal; if all skip it, the first one does.
        const GameEntity* shown = rewards.front();
        for (const GameEntity* reward : rewards) {
            const int32_t amount = AmountOf(*reward);
            SummonResults results = reward->hasSkillType() ? SummonSkillType(game, reward->skillType(), amount)
                                                           : SummonSkills(game, amount);
            // Converted per reward, since each amount has to be compared with its own draw and not
            // with the joined list.
            ConvertMissing(results, amount, game.rewardConversionConfig()->SkillConversionValue);
            all.insert(all.end(), results.begin(), results.end());
            if (!reward->isSkipAnimation()) shown = reward;
        }
        Reveal(*shown, all, GachaType::Skills);
    }
};

/// As many cards as the shop's first offer has, drawn again until they double both damage and health.
struct SeededCardsRewardSystem final : RewardKindSystem {
    // The reward entity itself isn't read: the number of cards comes from the shop's
    // configuration.
    explicit SeededCardsRewardSystem(Contexts& all) : RewardKindSystem(all, RewardType::SeededCards) {}
    void Execute(GameEntities) override
    {
        PlaySummonAnimation(ui, SummonPreparedCards(game, PrepareGoodOffer()), GachaType::Cards);
    }
    // Offers are only prepared here. The one that is returned goes to SummonPreparedCards, the
    // others are dropped.
    PreparedCardsData PrepareGoodOffer()
    {
        constexpr int kMostTries = 80;
        constexpr double kPromised = 2;
        // The configuration needs at least one card offer.
        const int32_t amount = game.shopConfig()->CardOfferData.at(0).CardAmount;
        for (int tries = 0; tries < kMostTries; ++tries) {
            const PreparedCardsData offer = PrepareSummonCards(game, amount);
            // Both increases must reach 2: an offer with 2.5 for damage and 1.9 for health is
            // dropped.
            if (offer.DamageMultiplierIncrease < kPromised || offer.HealthMultiplierIncrease < kPromised) continue;
            host::log().Warning(host::Format("SeededCardsReward: Found a good offer after {0} tries.", tries));
            host::log().Info(host::Format("SeededCardsReward: offer dmg multi: {0}, hp multi: {1}",
                                          offer.DamageMultiplierIncrease, offer.HealthMultiplierIncrease));
            return offer;
        }
        // The 80 in this text is written out, so it has to be changed together with kMostTries.
        host::log().Warning(
            "SeededCardsReward: Couldn't find a good offer after 80 tries. Using whatever is generated now. Sorry!");
        // This is one more draw, the 81st, and it is taken without looking at its multipliers.
        return PrepareSummonCards(game, amount);
    }
};

struct SpecificItemRewardSystem final : RewardKindSystem {
    explicit SpecificItemRewardSystem(Contexts& all) : RewardKindSystem(all, RewardType::SpecificCompanionItem) {}
    void Execute(GameEntities rewards) override
    {
        for (const GameEntity* reward : rewards)
            Reveal(*reward, SummonItemId(game, reward->companionItemId(), AmountOf(*reward)), GachaType::AnyItem);
    }
};

} // namespace

void AddCollectionRewardSystems(ecs::Feature& rewards, Contexts& contexts)
{
    rewards.Add<CompanionUnitRewardSystem>(contexts);
    // One class serves both kinds of card reward, so each instance gets a name of its own.
    rewards.AddNamed<CardRewardSystem>("CardsRewardSystem", contexts, RewardType::Cards);
    rewards.AddNamed<CardRewardSystem>("SpecificCardRewardSystem", contexts, RewardType::SpecificCard);
    rewards.Add<SkillRewardSystem>(contexts);
    rewards.Add<SeededCardsRewardSystem>(contexts);
    rewards.Add<SpecificItemRewardSystem>(contexts);
}
