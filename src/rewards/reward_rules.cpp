/*
 * Answers three questions about a reward: what it is worth in gems, whether the feature it belongs
 * to is open, and whether the thing it is for is full already. Each answer is a switch over the
 * reward's type that reads further components where a type needs them. Only the conversion changes
 * anything: it rewrites the same entity, so those who refer to the reward find gems there from
 * then on. It asks neither of the two checks, so the caller must decide when it is due.
 */
#include "rewards/reward_rules.h"

#include "app/feature_names.h"
#include "collections/companions/item_slots.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/reward_conversion_config.h"
#include "ecs/contexts.h"
#include "unlocks/unlocks.h"

namespace {

/// The gems for one piece.
std::optional<float> GemsFor(const GameEntity& reward)
{
    const GameContext& game = GameOf(reward);
    const RewardConversionConfig& config = *game.rewardConversionConfig();
    switch (reward.rewardType()) {
    case RewardType::Cards:
        return config.CardsConversionValue;
    case RewardType::Skills:
        return config.SkillConversionValue;
    case RewardType::SpecificCard:
        // A specific card or item is priced by its rarity, while unspecified cards and all skills
        // have a flat rate.
        return GetCardRarityConversionAmount(game, game.cardCollectionConfig()->GetCardData(reward.cardType()).Rarity);
    case RewardType::SpecificCompanionItem:
        return GetItemRarityConversionAmount(
            game, game.companionsConfig()->GetCompanionItemData(reward.companionItemId()).Rarity);
    case RewardType::DungeonKey:
        if (reward.dungeonType() == DungeonType::ZombieRush) return config.ZombieKeyConversionValue;
        if (reward.dungeonType() == DungeonType::Bosses) return config.BossKeyConversionValue;
        // Keys of other dungeons, such as `Stories`, have no rate and can't be converted.
        return std::nullopt;
    case RewardType::Currency:
        if (reward.currencyType() == CurrencyType::RunePotions) return config.RunePotionConversionValue;
        if (reward.currencyType() == CurrencyType::SkillPotions) return config.SkillPotionConversionValue;
        if (reward.currencyType() == CurrencyType::CompanionPotions) return config.CompanionPotionConversionValue;
        return std::nullopt;
    // `nullopt` isn't the same as a rate of 0: the first leaves the reward as it is, the second
    // would turn it into 0 gems.
    default:
        return std::nullopt;
    }
}

} // namespace

bool TryConvertRewardToGems(GameEntity& reward)
{
    if (!reward.hasRewardType()) return false;
    // The rate must be read before anything changes, as it depends on the type and on components
    // that are removed below. A failure therefore leaves the reward untouched.
    const std::optional<float> gems = GemsFor(reward);
    if (!gems) return false;
    // What named the old prize goes first, so that the entity doesn't end up as gems that still
    // carry, say, a `CardType`.
    reward.TryRemoveSkillType();
    reward.TryRemoveCardType();
    reward.TryRemoveStatId();
    reward.TryRemoveCompanionId();
    reward.TryRemoveCompanionItemId();
    reward.TryRemoveDungeonType();
    reward.ReplaceRewardType(RewardType::Currency);
    reward.ReplaceCurrencyType(CurrencyType::Gems);
    // Rate times pieces: 30 cards at a rate of 2, say, become 60 gems. The reward must have a
    // `RewardAmount`. A second call does nothing, as gems have no rate themselves.
    reward.ReplaceRewardAmount(double(*gems) * reward.rewardAmount());
    reward.isParticlesSpawn(true);
    return true;
}

bool TryConvertNestedRewardToGems(const GameEntity& owner)
{
    // An owner without a `Reward` falls back to null here and gives false.
    GameEntity* reward = owner.rewardOr(nullptr).get();
    return reward && TryConvertRewardToGems(*reward);
}

namespace {

/// Slots for some of them open later than the companions themselves.
bool IsItemUnlocked(GameContext& game, std::string_view item)
{
    return IsFeatureUnlocked(game, Features::Companions) &&
           IsItemKindUnlocked(game, game.companionsConfig()->GetCompanionItemData(item).GachaType);
}

} // namespace

bool IsRewardTypeUnlocked(const GameEntity& reward)
{
    GameContext& game = GameOf(reward);
    switch (reward.rewardType()) {
    case RewardType::Currency:
        if (reward.currencyType() == CurrencyType::CompanionPotions)
            return IsFeatureUnlocked(game, Features::Companions);
        if (reward.currencyType() == CurrencyType::SkillPotions) return IsFeatureUnlocked(game, Features::Skills);
        if (reward.currencyType() == CurrencyType::RunePotions) return IsFeatureUnlocked(game, Features::Runes);
        // The remaining currencies, coins and gems among them, aren't tied to a feature.
        return true;
    case RewardType::Companion:
    case RewardType::CompanionItems:
        return IsFeatureUnlocked(game, Features::Companions);
    case RewardType::EventCoinBoost:
    case RewardType::EventFoodBoost:
        // Either of the two features is enough for the boosts.
        return IsFeatureUnlocked(game, Features::Event) || IsFeatureUnlocked(game, Features::EventUnlock);
    case RewardType::DungeonKey:
        if (reward.dungeonType() == DungeonType::ZombieRush) return IsFeatureUnlocked(game, Features::ZombieDungeon);
        if (reward.dungeonType() == DungeonType::Stories) return IsFeatureUnlocked(game, Features::StoryDungeon);
        // A dungeon not named above is treated as the boss dungeon.
        return IsFeatureUnlocked(game, Features::BossDungeon);
    case RewardType::MissionSkip:
        return IsFeatureUnlocked(game, Features::Missions);
    case RewardType::Skills:
        return IsFeatureUnlocked(game, Features::Skills);
    case RewardType::SpecificCompanionItem:
        return IsItemUnlocked(game, reward.companionItemId());
    // A type without a case counts as open, so a new kind that depends on a feature must be added
    // here.
    default:
        return true;
    }
}

bool IsRewardMaxed(const GameEntity& reward)
{
    if (!reward.hasRewardType()) return false;
    GameContext& game = GameOf(reward);
    // Cards and items are full at their last level, skills as soon as there are copies for it.
    const auto isFull = [](const GameEntity& item) { return item.isPotentialToMax() && item.isMaxed(); };
    // With `PotentialToMax` set but `Maxed` not yet, a skill counts as full while a card doesn't.
    const auto isFullSkill = [](const GameEntity& skill) { return skill.isPotentialToMax() || skill.isMaxed(); };
    ecs::Group<GameEntity>& cards =
        game.GetGroup(ecs::AllOf(GameMatcher::GachaItem(), GameMatcher::Card(), GameMatcher::CardType()));

    switch (reward.rewardType()) {
    case RewardType::Cards:
        // The draw isn't known beforehand, so a single card that can still grow keeps the reward
        // useful.
        for (const GameEntity& card : cards)
            if (!isFull(card)) return false;
        return true;
    case RewardType::SpecificCard:
        for (const GameEntity& card : cards)
            if (card.cardType() == reward.cardType()) return isFull(card);
        // No entity was found for this card, so nothing is full yet.
        return false;
    case RewardType::Skills: {
        if (reward.hasSkillType()) {
            // Null for a skill without a proxy, which counts as not full.
            const GameEntity* skill = game.GetEntityWithActiveSkillProxy(reward.skillType());
            return skill && isFullSkill(*skill);
        }
        ecs::Group<GameEntity>& skills = game.GetGroup(GameMatcher::ActiveSkillProxy());
        for (const GameEntity& skill : skills)
            if (!isFullSkill(skill)) return false;
        // The loop also passes when there are no skills at all; that must not count as all of them
        // being full.
        return !skills.isEmpty();
    }
    case RewardType::SpecificCompanionItem:
        for (const GameEntity& item : game.GetGroup(
                 ecs::AllOf(GameMatcher::GachaItem(), GameMatcher::CompanionItem(), GameMatcher::CompanionItemId())))
            if (item.companionItemId() == reward.companionItemId()) return isFull(item);
        return false;
    // Other kinds, such as currencies and keys, never count as full.
    default:
        return false;
    }
}
