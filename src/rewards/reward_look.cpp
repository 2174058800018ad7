#include "rewards/reward_look.h"

#include "app/translate.h"
#include "calendar/season_look.h"
#include "config/active_skills_config.h"
#include "config/card_collection_config.h"
#include "config/coin_sprites.h"
#include "config/companions_config.h"
#include "config/event_configs.h"
#include "config/shop_config.h"
#include "currency/currencies.h"
#include "ecs/contexts.h"
#include "rewards/rewards.h"
#include "ui/colors.h"

namespace {

constexpr host::Color kPink = host::Color::Hex(0xFF9ACB);
constexpr host::Color kSky = host::Color::Hex(0x8FDCFF);
constexpr host::Color kSand = host::Color::Hex(0xFFE08A);
constexpr host::Color kMint = host::Color::Hex(0xA6E58F);
constexpr host::Color kPeach = host::Color::Hex(0xFFB199);
constexpr host::Color kLilac = host::Color::Hex(0xC9B0FF);
constexpr host::Color kSkillTeal = host::Color::Hex(0x2FB8C6);

host::Sprite icon(std::string_view name) { return host::Sprite::find("ui/parts/icon-" + std::string(name)); }
std::string text(std::string_view path) { return Translate(path); }

template <class List, class Value, class Member>
const auto& entryOf(const List& list, Value value, Member member)
{
    const auto found = std::ranges::find(list, value, member);
    if (found == list.end()) throw host::ArgumentOutOfRangeError("reward");
    return *found;
}

RewardLook collectible(const GachaItemData& item, host::Color color)
{
    return {host::Sprite::find(item.Icon), color, {}, item.Name.text()};
}

const CoinSpriteConfig& coinSprites(const GameContext& game, const GameEntity* event)
{
    return event ? game.eventConfigs()->GetInstanced(event->eventName()).CoinSpriteConfig
                 : GetCurrentCoinSpriteConfig(game);
}

RewardLook currency(const GameContext& game, CurrencyType type, const GameEntity* event)
{
    const ShopConfig& shop = *game.shopConfig();
    switch (type) {
    case CurrencyType::Coins:
        return {coinSprites(game, event).Coin, kSand, {}, text("General/Coins")};
    case CurrencyType::Gems:
        return {shop.GemSprite, kPink, {}, text("General/Gems")};
    case CurrencyType::RunePotions:
        return {icon("potion-rune"), kSand, {}, text("General/RunePotions")};
    case CurrencyType::SkillPotions:
        return {shop.SkillPotionSprite, kSky, {}, text("General/SkillPotions")};
    case CurrencyType::Trophy:
        return {icon("race-trophy"), kSky, {}, text("General/Trophy")};
    case CurrencyType::Skulls:
        return {GetSeasonalSlayerSeasonConfig(game).CollectIcon, kLilac, {}, text("General/Skulls")};
    case CurrencyType::CompanionPotions:
        return {shop.CompanionPotionSprite, kPeach, {}, text("General/CompanionPotions")};
    case CurrencyType::RelicShards:
        return {shop.RelicShardSprite, kLilac, {}, text("General/RelicShards")};
    }
    throw host::ArgumentOutOfRangeError("type");
}

RewardLook key(DungeonType dungeon)
{
    if (dungeon == DungeonType::ZombieRush) return {icon("key-zombie"), kMint, {}, text("Shop/ZombieKeys")};
    if (dungeon == DungeonType::Stories) return {icon("key-story"), kSky, {}, text("Shop/StoryKeys")};
    return {icon("key-boss"), kPeach, {}, text("Shop/BossKeys")};
}

std::optional<Rarity> rarityOf(const GameEntity& reward)
{
    const GameContext& game = reward.context().contexts().game;
    if (reward.rewardType() == RewardType::SpecificCard)
        return entryOf(game.cardCollectionConfig()->CardDataList, reward.cardType(), &CardData::Type).Rarity;
    if (reward.rewardType() == RewardType::SpecificCompanionItem)
        return game.companionsConfig()->GetCompanionItemData(reward.companionItemId()).Rarity;
    return std::nullopt;
}

RewardLook lookOfKind(const GameContext& game, const GameEntity& reward, const GameEntity* event)
{
    switch (reward.rewardType()) {
    case RewardType::Currency:
    case RewardType::BattleCurrencyCached:
    case RewardType::InstantCoins:
        return currency(game, reward.currencyType(), event);
    case RewardType::EventCoinBoost:
        return {coinSprites(game, event).Coin, kMint, {}, text("Shop/CoinBoost")};
    case RewardType::EventFoodBoost:
        return {coinSprites(game, event).Food, kMint, {}, text("General/FoodProduction")};
    case RewardType::CoinsForever:
        return {icon("coins-gained"), kSand, {}, text("Shop/CoinsGainedForever")};
    case RewardType::DungeonKey:
        return key(reward.dungeonType());
    case RewardType::Cards:
    case RewardType::SeededCards:
        return {icon("tab-cards"), kSky, {}, text("Cards/Cards")};
    case RewardType::SpecificCard:
        return collectible(entryOf(game.cardCollectionConfig()->Cards, reward.cardType(), &CardDataConfig::Type),
                           GetColor(*rarityOf(reward)));
    case RewardType::Skills:
        if (!reward.hasSkillType()) return {icon("meteorite"), kSkillTeal, {}, text("Skills/Skills")};
        return collectible(
            entryOf(game.activeSkillsConfig()->ActiveSkills, reward.skillType(), &ActiveSkillConfig::SkillId),
            kSkillTeal);
    case RewardType::SpecificCompanionItem:
        return collectible(*host::loadConfig<CompanionItemConfig>(reward.companionItemId()),
                           GetColor(*rarityOf(reward)));
    case RewardType::CompanionItems:
        return {icon("armor"), kPeach, {}, text("Companions/Hero")};
    case RewardType::Companion:
        return {icon("companions"), kPeach, {}, reward.companionId()};
    case RewardType::RelicChest: {
        const RelicChestType type = reward.relicChestType();
        return {entryOf(game.shopConfig()->RelicPackData, type, &RelicChestConfig::Type).SmallIcon,
                kLilac,
                {},
                Translate("Relics", host::enumName(type))};
    }
    case RewardType::Badge:
        return {icon("badges"), kSand, {}, text("Events/Badges")};
    case RewardType::MissionSkip:
        return {icon("missions"), kSky, {}, text("Missions/Missions")};
    case RewardType::SlayerWeekPass:
    case RewardType::SlayerSeasonPass:
        return {icon("slayer-pass"), kLilac, {}, text("Events/SlayerPass")};
    case RewardType::VanguardFundPass:
        return {icon("fund"), kMint, {}, text("Shop/VanguardFund")};
    }
    throw host::ArgumentOutOfRangeError("type");
}

std::string amountOf(const GameContext& game, const GameEntity& reward)
{
    if (!reward.hasRewardAmount()) return {};
    const double amount = reward.rewardAmount();
    if (reward.hasMultiplier()) return "x" + FormatMultiplier(amount, 2);
    if (reward.rewardType() == RewardType::InstantCoins) return FormatNumber(GetInstantCoins(game, amount));
    return reward.hasCurrencyType() ? FormatValue(game, amount, reward.currencyType(), false) : FormatNumber(amount);
}

} // namespace

RewardLook lookOf(const GameEntity& reward, const GameEntity* event)
{
    const GameContext& game = reward.context().contexts().game;
    RewardLook look = lookOfKind(game, reward, event);
    look.amount = amountOf(game, reward);
    return look;
}

int displayOrder(const GameEntity& reward)
{
    static constexpr RewardType kKinds[] = {
        RewardType::RelicChest, RewardType::SpecificCard,          RewardType::Cards,   RewardType::Skills,
        RewardType::Companion,  RewardType::SpecificCompanionItem, RewardType::Currency};
    constexpr int kRarities = 5;
    if (reward.hasCurrencyType(CurrencyType::Gems)) return -1;
    const int kind = int(std::ranges::find(kKinds, reward.rewardType()) - std::begin(kKinds));
    return kind * kRarities + int(Rarity::Ultimate) - int(rarityOf(reward).value_or(Rarity::Common));
}
