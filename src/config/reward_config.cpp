/*
 * Turns configured rewards into entities, lets such an entity grow, and writes a reward as text
 * and a whole amount for savegames. The shared methods at the top do the common work and call the
 * hooks of each kind for the rest. CreateRewardEntity rolls a choice if one is still open, then
 * adds type, amount and details. TryAddRewardToEntity later compares those same components through
 * IsSame, so what AddDetails stores and what IsSame reads must match within a kind. Rolled choices
 * are kept in the configuration itself, which is therefore state shared by every reward made from
 * it.
 */
#include "config/reward_config.h"

#include "app/game_mode.h"
#include "app/lists.h"
#include "app/strings.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/relic_collection_config.h"
#include "ecs/contexts.h"
#include "savegame/records/messages.h"

std::span<const host::Variant<RewardConfig>> RewardConfig::Variants()
{
    using V = host::Variant<RewardConfig>;
    // Static, because the returned span only points to the table and must stay valid after the
    // call.
    static constexpr V kVariants[] = {
        V::Of<CurrencyRewardConfig>("CurrencyRewardConfig"),
        V::Of<CardsRewardConfig>("CardsRewardConfig"),
        V::Of<CardRewardConfig>("CardRewardConfig"),
        V::Of<CardOfRarityRewardConfig>("CardOfRarityRewardConfig"),
        V::Of<CoinsForeverRewardConfig>("CoinsForeverRewardConfig"),
        V::Of<CompanionRewardConfig>("CompanionRewardConfig"),
        V::Of<DungeonKeyRewardConfig>("DungeonKeyRewardConfig"),
        V::Of<EventCoinBoostRewardConfig>("EventCoinBoostRewardConfig"),
        V::Of<EventFoodBoostRewardConfig>("EventFoodBoostRewardConfig"),
        V::Of<InstantCoinsRewardConfig>("InstantCoinsRewardConfig"),
        V::Of<ItemOfRarityRewardConfig>("ItemOfRarityRewardConfig"),
        V::Of<ItemRewardConfig>("ItemRewardConfig"),
        V::Of<RelicChestRewardConfig>("RelicChestRewardConfig"),
        V::Of<SkillRewardConfig>("SkillRewardConfig"),
        V::Of<SkillsRewardConfig>("SkillsRewardConfig"),
    };
    return kVariants;
}

// Not const, since an open choice is rolled and stored here. Later calls find it chosen and create
// entities with the same card or item.
GameEntity& RewardConfig::CreateRewardEntity(GameContext& game)
{
    // Must come before AddDetails: CardOfRarityRewardConfig reads its selected card with value(),
    // which throws while there is none.
    if (!isChosen()) RollRandomReward(game);
    GameEntity& reward = game.CreateEntity();
    reward.AddRewardType(type());
    // A companion has no count. Without this component TryAddRewardToEntity returns false for it
    // before it gets to IsSame, which CompanionRewardConfig doesn't override.
    if (type() != RewardType::Companion) reward.AddRewardAmount(amount());
    AddDetails(reward);
    return reward;
}

bool RewardConfig::TryAddRewardToEntity(GameEntity& reward) const
{
    // The type has to match first, so that IsSame only compares details within one RewardType.
    if (!reward.hasRewardAmount() || !reward.hasRewardType(type())) return false;
    // The type alone is not enough: two rewards of type SpecificCard can hold different cards.
    if (!IsSame(reward)) return false;
    // An entity with 10 and a configuration with 5 give 15; no second entity is created.
    reward.ReplaceRewardAmount(reward.rewardAmount() + amount());
    return true;
}

Reward RewardConfig::ToReward() const
{
    // The kinds with a text are all counted by an int32_t Amount, so the conversion below gets a
    // whole number in range. A card or item of a rarity must be rolled before, or its text()
    // throws.
    std::string type = text();
    if (type.empty()) throw host::NotImplementedError("RewardType: " + std::string(host::EnumName(this->type())));
    return {std::move(type), host::ToInteger<int32_t>(amount())};
}

// Reached by kinds without their own comparison, such as CoinsForeverRewardConfig, when the entity
// has the same type and an amount.
bool RewardConfig::IsSame(const GameEntity&) const
{
    throw host::NotImplementedError("RewardType: " + std::string(host::EnumName(type())));
}

// The entities keep the order of RewardConfigs. Although this method is const, the configurations
// behind the pointers can still change, as creating an entity may roll their choice.
void RewardsConfig::AddRewardsToEntity(GameContext& game, GameEntity& owner) const
{
    std::vector<GameEntityRef> rewards;
    for (const auto& config : RewardConfigs) rewards.emplace_back(config->CreateRewardEntity(game));
    owner.AddRewards(std::move(rewards));
}

namespace {

template <host::NamedEnum E>
std::string TextOf(std::string_view kind, E value)
{
    return std::string(kind) + "-" + std::string(host::EnumName(value));
}

/// One of those with this rarity, at random.
template <class Data>
const Data& RollOfRarity(const std::vector<Data>& all, Rarity rarity)
{
    // Pointers avoid copying the entries. The result refers into the given list, which has to
    // outlive it and needs at least one entry of this rarity.
    std::vector<const Data*> fitting;
    for (const Data& data : all)
        if (data.Rarity == rarity) fitting.push_back(&data);
    return *GetRandomElement(fitting);
}

} // namespace

void CurrencyRewardConfig::AddDetails(GameEntity& reward) const
{
    reward.AddCurrencyType(Type);
    reward.isParticlesSpawn(true);
}
bool CurrencyRewardConfig::IsSame(const GameEntity& reward) const { return reward.hasCurrencyType(Type); }
std::string CurrencyRewardConfig::text() const { return TextOf("currency", Type); }

void CardRewardConfig::AddDetails(GameEntity& reward) const { reward.AddCardType(CardType); }
bool CardRewardConfig::IsSame(const GameEntity& reward) const { return reward.hasCardType(CardType); }
std::string CardRewardConfig::text() const { return TextOf("card", CardType); }

void CardOfRarityRewardConfig::RollRandomReward(const GameContext& game)
{
    SelectedCardType = RollOfRarity(game.cardCollectionConfig()->CardDataList, Rarity).Type;
}
void CardOfRarityRewardConfig::AddDetails(GameEntity& reward) const { reward.AddCardType(SelectedCardType.value()); }
bool CardOfRarityRewardConfig::IsSame(const GameEntity& reward) const
{
    // An empty optional equals no card, so this is false as long as nothing has been rolled.
    return reward.hasCardType() && reward.cardType() == SelectedCardType;
}
std::string CardOfRarityRewardConfig::text() const { return TextOf("card", SelectedCardType.value()); }

// The amount is also the factor: an Amount of 2 becomes a multiplier of 2 on GoldGainedMultiplier.
void CoinsForeverRewardConfig::AddDetails(GameEntity& reward) const
{
    reward.AddMultiplier(Amount);
    reward.AddStatId({StatType::GoldGainedMultiplier});
}

void CompanionRewardConfig::AddDetails(GameEntity& reward) const { reward.AddCompanionId(CompanionId); }

void DungeonKeyRewardConfig::AddDetails(GameEntity& reward) const { reward.AddDungeonType(DungeonType); }
bool DungeonKeyRewardConfig::IsSame(const GameEntity& reward) const { return reward.hasDungeonType(DungeonType); }
std::string DungeonKeyRewardConfig::text() const { return TextOf("dungeonkey", DungeonType); }

// The factor goes into the entity twice, as its reward amount through amount() and as the
// multiplier of the stat here.
void EventCoinBoostRewardConfig::AddDetails(GameEntity& reward) const
{
    reward.AddMultiplier(BoostIncreaseFactor);
    reward.AddStatId({StatType::GoldGainedMultiplier});
}
void EventFoodBoostRewardConfig::AddDetails(GameEntity& reward) const
{
    reward.AddMultiplier(BoostIncreaseFactor);
    reward.AddStatId({StatType::FoodProduction});
}

// Looks like a currency reward in coins, but keeps the type InstantCoins, so a
// CurrencyRewardConfig can't be added to it.
void InstantCoinsRewardConfig::AddDetails(GameEntity& reward) const
{
    reward.AddCurrencyType(CurrencyType::Coins);
    reward.isParticlesSpawn(true);
}

void ItemOfRarityRewardConfig::RollRandomReward(const GameContext& game)
{
    // The check keeps an item that was chosen earlier; clear SelectedItemId first to get another
    // roll.
    if (SelectedItemId.empty()) SelectedItemId = RollOfRarity(game.companionsConfig()->ItemData, Rarity).ID;
}
void ItemOfRarityRewardConfig::AddDetails(GameEntity& reward) const { reward.AddCompanionItemId(SelectedItemId); }
bool ItemOfRarityRewardConfig::IsSame(const GameEntity& reward) const
{
    return reward.hasCompanionItemId() && reward.companionItemId() == SelectedItemId;
}
std::string ItemOfRarityRewardConfig::text() const
{
    // Without this check the text would be a bare "companionitem-" that names no item. hasText()
    // asks isChosen() first and so doesn't end up here.
    if (SelectedItemId.empty())
        throw host::InvalidOperationError("ItemOfRarityRewardConfig: SelectedItemConfig is null");
    return "companionitem-" + SelectedItemId;
}

void ItemRewardConfig::Describe(host::Fields& f)
{
    f("Amount", Amount)("ItemConfig", ItemConfig);
    // An unknown item is reported while the configuration is described, not when a player is given
    // the reward. This needs CompanionsConfig to be loadable at that point.
    if (!host::LoadConfig<CompanionsConfig>("CompanionsConfig")->FindItem(ItemConfig))
        f.Fail("there is no item " + ItemConfig);
}
void ItemRewardConfig::AddDetails(GameEntity& reward) const { reward.AddCompanionItemId(ToLower(ItemConfig)); }
bool ItemRewardConfig::IsSame(const GameEntity& reward) const
{
    // AddDetails stored the id in lower case, so the configured one must be lowered as well:
    // "Fur_Hood" would never equal "fur_hood".
    return reward.hasCompanionItemId() && reward.companionItemId() == ToLower(ItemConfig);
}
std::string ItemRewardConfig::text() const { return "companionitem-" + ToLower(ItemConfig); }

void RelicChestRewardConfig::AddDetails(GameEntity& reward) const
{
    // Without a running story event the configured RelicChestType is used, even if UseEventName is
    // set.
    const GameEntity* event = UseEventName ? TryGetStoryEventEntity(GameOf(reward)) : nullptr;
    reward.AddRelicChestType(event ? GetRelicChestTypeForEvent(event->eventName()) : RelicChestType);
}
bool RelicChestRewardConfig::IsSame(const GameEntity& reward) const { return reward.hasRelicChestType(); }

// CreateRewardEntity doesn't call this, because isChosen() is always true for this kind. Whoever
// wants a random skill must roll before creating the entity; each roll overwrites SkillType.
void SkillRewardConfig::RollRandomReward(const GameContext&)
{
    const std::vector<ActiveSkill> all = enumValues<ActiveSkill>();
    SkillType = GetRandomElement(all);
}
void SkillRewardConfig::AddDetails(GameEntity& reward) const { reward.AddSkillType(SkillType); }
bool SkillRewardConfig::IsSame(const GameEntity& reward) const { return reward.hasSkillType(SkillType); }
std::string SkillRewardConfig::text() const { return TextOf("skill", SkillType); }

// SkillRewardConfig has the type Skills too, but adds a SkillType. An entity without one stands
// for random skills, so these are not added to a reward of, say, Freeze.
bool SkillsRewardConfig::IsSame(const GameEntity& reward) const { return !reward.hasSkillType(); }
