/*
 * Works out how a reward is shown and where it stands in a list. `LookOf` lets `LookOfKind` pick
 * icon, colour and name by the reward's type, then fills in the amount from `AmountOf`, which goes
 * by the components the reward carries. Rarity is read from the game's configs through `RarityOf`;
 * it colours cards and companion items and ranks them in `DisplayOrder`. No look is kept between
 * calls, so a changed reward must be looked up again.
 */
#include "rewards/reward_look.h"

#include "app/translate.h"
#include "config/active_skills_config.h"
#include "config/card_collection_config.h"
#include "config/coin_sprites.h"
#include "config/companions_config.h"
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

host::Sprite GetIcon(std::string_view name) { return host::Sprite::Find("ui/parts/icon-" + std::string(name)); }

template <class List, class Value, class Member>
const auto& EntryOf(const List& list, Value value, Member member)
{
    // Compares one member of each entry with the value and takes the first match. The result
    // refers into the list, so the list must outlive it. A missing entry throws instead of giving
    // an empty look.
    const auto found = std::ranges::find(list, value, member);
    if (found == list.end()) throw host::ArgumentOutOfRangeError("reward");
    return *found;
}

RewardLook Collectible(const GachaItemData& item, host::Color color)
{
    return {item.Icon, color, {}, item.Name.Text()};
}

host::Color ColorOf(CurrencyType type)
{
    switch (type) {
    case CurrencyType::Coins:
    case CurrencyType::RunePotions:
        return kSand;
    case CurrencyType::Gems:
        return kPink;
    case CurrencyType::SkillPotions:
    case CurrencyType::Trophy:
        return kSky;
    case CurrencyType::Skulls:
    case CurrencyType::RelicShards:
        return kLilac;
    case CurrencyType::CompanionPotions:
        return kPeach;
    }
    // Reached only by a value without a case above, so a new currency needs a colour here before
    // it can be shown.
    throw host::ArgumentOutOfRangeError("type");
}

RewardLook GetKey(DungeonType dungeon)
{
    if (dungeon == DungeonType::ZombieRush) return {GetIcon("key-zombie"), kMint, {}, Translate("Shop/ZombieKeys")};
    if (dungeon == DungeonType::Stories) return {GetIcon("key-story"), kSky, {}, Translate("Shop/StoryKeys")};
    // Any dungeon not named above gets the boss key.
    return {GetIcon("key-boss"), kPeach, {}, Translate("Shop/BossKeys")};
}

// Only a specific card or companion item has a rarity here. `LookOfKind` dereferences the result
// unchecked for just these two kinds, so neither branch may go.
std::optional<Rarity> RarityOf(const GameEntity& reward)
{
    const GameContext& game = GameOf(reward);
    if (reward.rewardType() == RewardType::SpecificCard)
        return EntryOf(game.cardCollectionConfig()->CardDataList, reward.cardType(), &CardData::Type).Rarity;
    if (reward.rewardType() == RewardType::SpecificCompanionItem)
        return game.companionsConfig()->GetCompanionItemData(reward.companionItemId()).Rarity;
    return std::nullopt;
}

// Each branch leaves the amount empty for `LookOf` to fill. `event` matters just to the currency
// kinds and the two event boosts. There is no default: a type without a case ends in the throw
// below.
RewardLook LookOfKind(const GameContext& game, const GameEntity& reward, const GameEntity* event)
{
    switch (reward.rewardType()) {
    case RewardType::Currency:
    case RewardType::BattleCurrencyCached:
    case RewardType::InstantCoins:
        return {IconOf(game, reward.currencyType(), event),
                ColorOf(reward.currencyType()),
                {},
                Translate("General", host::EnumName(reward.currencyType()))};
    case RewardType::EventCoinBoost:
        return {GetCurrentCoinSpriteConfig(game, event).Coin, kMint, {}, Translate("Shop/CoinBoost")};
    case RewardType::EventFoodBoost:
        return {GetCurrentCoinSpriteConfig(game, event).Food, kMint, {}, Translate("General/FoodProduction")};
    case RewardType::CoinsForever:
        return {GetIcon("coins-gained"), kSand, {}, Translate("Shop/CoinsGainedForever")};
    case RewardType::DungeonKey:
        return GetKey(reward.dungeonType());
    case RewardType::Cards:
    case RewardType::SeededCards:
        return {GetIcon("tab-cards"), kSky, {}, Translate("Cards/Cards")};
    case RewardType::SpecificCard:
        // The card is looked up twice: `Cards` has its icon and name, while `RarityOf` reads
        // `CardDataList`. It must be in both, or `EntryOf` throws.
        return Collectible(EntryOf(game.cardCollectionConfig()->Cards, reward.cardType(), &CardDataConfig::Type),
                           GetColor(*RarityOf(reward)));
    case RewardType::Skills:
        // Without a `SkillType` the reward stands for skills in general and gets a common picture.
        if (!reward.hasSkillType()) return {GetIcon("meteorite"), kSkillTeal, {}, Translate("Skills/Skills")};
        return Collectible(
            EntryOf(game.activeSkillsConfig()->ActiveSkills, reward.skillType(), &ActiveSkillConfig::SkillId),
            kSkillTeal);
    case RewardType::SpecificCompanionItem:
        return Collectible(*host::LoadConfig<CompanionItemConfig>(reward.companionItemId()),
                           GetColor(*RarityOf(reward)));
    case RewardType::CompanionItems:
        return {GetIcon("armor"), kPeach, {}, Translate("Companions/Hero")};
    case RewardType::Companion:
        return {GetIcon("companions"), kPeach, {}, reward.companionId()};
    case RewardType::RelicChest: {
        const RelicChestType type = reward.relicChestType();
        return {EntryOf(game.shopConfig()->RelicPackData, type, &RelicChestConfig::Type).SmallIcon,
                kLilac,
                {},
                Translate("Relics", host::EnumName(type))};
    }
    case RewardType::Badge:
        return {GetIcon("badges"), kSand, {}, Translate("Events/Badges")};
    case RewardType::MissionSkip:
        return {GetIcon("missions"), kSky, {}, Translate("Missions/Missions")};
    case RewardType::SlayerWeekPass:
    case RewardType::SlayerSeasonPass:
        return {GetIcon("slayer-pass"), kLilac, {}, Translate("Events/SlayerPass")};
    case RewardType::VanguardFundPass:
        return {GetIcon("fund"), kMint, {}, Translate("Shop/VanguardFund")};
    }
    throw host::ArgumentOutOfRangeError("type");
}

std::string AmountOf(const GameContext& game, const GameEntity& reward)
{
    if (!reward.hasRewardAmount()) return {};
    const double amount = reward.rewardAmount();
    // Checked before the currency, so a reward with both a multiplier and a currency reads as a
    // factor and not as a sum.
    if (reward.hasMultiplier()) return "x" + FormatMultiplier(amount, 2);
    // The stored amount is only the input here; the coins shown are what `GetInstantCoins` makes
    // of it.
    if (reward.rewardType() == RewardType::InstantCoins) return FormatNumber(GetInstantCoins(game, amount));
    return reward.hasCurrencyType() ? FormatValue(game, amount, reward.currencyType(), false) : FormatNumber(amount);
}

} // namespace

RewardLook LookOf(const GameEntity& reward, const GameEntity* event)
{
    const GameContext& game = GameOf(reward);
    RewardLook look = LookOfKind(game, reward, event);
    look.amount = AmountOf(game, reward);
    return look;
}

// Ranks by kind first and by rarity within a kind. Kinds are `kRarities` apart, so two kinds don't
// mix as long as `Common` and `Ultimate` are at most four apart. An Ultimate `SpecificCard` gets 1
// * 5 + 0 = 5, an Ultimate `SpecificCompanionItem` 5 * 5 + 0 = 25.
int DisplayOrder(const GameEntity& reward)
{
    static constexpr RewardType kKinds[] = {
        RewardType::RelicChest, RewardType::SpecificCard,          RewardType::Cards,   RewardType::Skills,
        RewardType::Companion,  RewardType::SpecificCompanionItem, RewardType::Currency};
    constexpr int kRarities = 5;
    // Ranks of kinds start at 0 or above, so gems lead whatever type the reward has.
    if (reward.hasCurrencyType(CurrencyType::Gems)) return -1;
    // A kind outside the list isn't found, which gives index 7 and puts it behind the seven listed
    // ones.
    const int kind = int(std::ranges::find(kKinds, reward.rewardType()) - std::begin(kKinds));
    // Counting down from `Ultimate` puts the rarest first. A kind without a rarity counts as
    // `Common`, so its rewards tie and keep their order in the stable sort of `RewardBox`.
    return kind * kRarities + int(Rarity::Ultimate) - int(RarityOf(reward).value_or(Rarity::Common));
}
