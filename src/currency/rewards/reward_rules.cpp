/*
 * Answers what can be done with a reward entity: whether its feature is open, whether what it
 * improves is already full, what it is worth in gems and how it reads as text. The checks and the
 * conversion are separate calls, and none of them calls another, so the caller decides when a
 * locked or maxed reward is turned into gems. Conversion rewrites the entity in place, while the
 * checks only read. Prices, rarities and item kinds come from the configs of the game context that
 * the entity belongs to.
 */
#include "currency/rewards/reward_rules.h"

#include "app/feature_names.h"
#include "app/translate.h"
#include "collections/companions/item_slots.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/event_configs.h"
#include "config/reward_config.h"
#include "config/reward_conversion_config.h"
#include "currency/currencies.h"
#include "ecs/contexts.h"
#include "host/data/enum_names.h"
#include "host/language/texts.h"
#include "host/log.h"
#include "unlocks/unlocks.h"

namespace {

// Finds the game context through the entity itself, so the functions that take only a reward need
// no context as an argument. It gives a mutable context even for a const entity.
GameContext& gameOf(const GameEntity& entity) { return entity.context().contexts().game; }

/// Of one piece.
std::optional<float> gemsFor(const GameEntity& reward)
{
    const GameContext& game = gameOf(reward);
    const RewardConversionConfig& config = *game.rewardConversionConfig();
    // An empty result means that the reward can't be converted, which differs from a price of
    // zero: the caller would carry out a conversion at zero.
    switch (reward.rewardType()) {
    case RewardType::Cards:
        return config.CardsConversionValue;
    case RewardType::Skills:
        return config.SkillConversionValue;
    case RewardType::SpecificCard:
        // A specific card is priced by its rarity, which is looked up from its type, while the
        // plain Cards type has one flat price.
        return GetCardRarityConversionAmount(game, game.cardCollectionConfig()->GetCardData(reward.cardType()).Rarity);
    case RewardType::SpecificCompanionItem:
        return GetItemRarityConversionAmount(
            game, game.companionsConfig()->GetCompanionItemData(reward.companionItemId()).Rarity);
    case RewardType::DungeonKey:
        if (reward.dungeonType() == DungeonType::ZombieRush) return config.ZombieKeyConversionValue;
        if (reward.dungeonType() == DungeonType::Bosses) return config.BossKeyConversionValue;
        // Keys of any other dungeon, such as Stories, have no price and stay as they are.
        return std::nullopt;
    case RewardType::Currency:
        if (reward.currencyType() == CurrencyType::RunePotions) return config.RunePotionConversionValue;
        if (reward.currencyType() == CurrencyType::SkillPotions) return config.SkillPotionConversionValue;
        if (reward.currencyType() == CurrencyType::CompanionPotions) return config.CompanionPotionConversionValue;
        // Gems end up here too, so a reward that has been converted once is refused the second
        // time and its amount isn't multiplied again.
        return std::nullopt;
    default:
        return std::nullopt;
    }
}

} // namespace

// Works in a fixed order: find the price, strip the old details, then write the new type and
// amount. A reward of 3 cards at a price of 5 becomes a currency reward of 15 gems.
bool TryConvertRewardToGems(GameEntity& reward)
{
    if (!reward.hasRewardType()) return false;
    // The price must be found before anything is removed, since it is looked up by the card type,
    // item id or dungeon type that the next lines take away. A reward without a price is returned
    // unchanged.
    const std::optional<float> gems = gemsFor(reward);
    if (!gems) return false;
    // Details of the old type must not stay behind, or the entity would still match groups and
    // lookups for cards, items or dungeons while its type says currency.
    reward.TryRemoveSkillType();
    reward.TryRemoveCardType();
    reward.TryRemoveStatId();
    reward.TryRemoveCompanionId();
    reward.TryRemoveCompanionItemId();
    reward.TryRemoveDungeonType();
    reward.ReplaceRewardType(RewardType::Currency);
    reward.ReplaceCurrencyType(CurrencyType::Gems);
    // The old amount is still the number of pieces at this point, so this line may run only once
    // for each conversion.
    reward.ReplaceRewardAmount(double(*gems) * reward.rewardAmount());
    reward.isParticlesSpawn(true);
    return true;
}

// The owner is const, but the reward it points to is a separate entity and does get changed. An
// owner without a reward gives false.
bool TryConvertNestedRewardToGems(const GameEntity& owner)
{
    GameEntity* reward = owner.rewardOr(nullptr).get();
    return reward && TryConvertRewardToGems(*reward);
}

namespace {

/// Slots for some of them open later than the companions themselves.
bool isItemUnlocked(GameContext& game, std::string_view item)
{
    // The companions feature is asked first, and the item's config is looked up only when that is
    // open. The item's GachaType then decides which kind of slot has to be open.
    return IsFeatureUnlocked(game, Features::Companions) &&
           IsItemKindUnlocked(game, game.companionsConfig()->GetCompanionItemData(item).GachaType);
}

} // namespace

// Expects a reward that has its type, as well as the currency, dungeon or item that goes with it.
// A type without a case counts as unlocked, so a new type that belongs to a feature needs a case
// here.
bool IsRewardTypeUnlocked(const GameEntity& reward)
{
    GameContext& game = gameOf(reward);
    switch (reward.rewardType()) {
    case RewardType::Currency:
        if (reward.currencyType() == CurrencyType::CompanionPotions)
            return IsFeatureUnlocked(game, Features::Companions);
        if (reward.currencyType() == CurrencyType::SkillPotions) return IsFeatureUnlocked(game, Features::Skills);
        if (reward.currencyType() == CurrencyType::RunePotions) return IsFeatureUnlocked(game, Features::Runes);
        // Currencies other than the three potions don't depend on a feature.
        return true;
    case RewardType::Companion:
    case RewardType::CompanionItems:
        return IsFeatureUnlocked(game, Features::Companions);
    case RewardType::EventCoinBoost:
    case RewardType::EventFoodBoost:
        // Either of the two features is enough.
        return IsFeatureUnlocked(game, Features::Event) || IsFeatureUnlocked(game, Features::EventUnlock);
    case RewardType::DungeonKey:
        if (reward.dungeonType() == DungeonType::ZombieRush) return IsFeatureUnlocked(game, Features::ZombieDungeon);
        if (reward.dungeonType() == DungeonType::Stories) return IsFeatureUnlocked(game, Features::StoryDungeon);
        // Reached by every dungeon type except ZombieRush and Stories, so a new dungeon would be
        // judged by the boss dungeon until it gets its own line.
        return IsFeatureUnlocked(game, Features::BossDungeon);
    case RewardType::MissionSkip:
        return IsFeatureUnlocked(game, Features::Missions);
    case RewardType::Skills:
        return IsFeatureUnlocked(game, Features::Skills);
    case RewardType::SpecificCompanionItem:
        return isItemUnlocked(game, reward.companionItemId());
    default:
        return true;
    }
}

// Looks at the entities that the reward would improve, not at the reward's amount. A missing
// reward type and types without a case both give false.
bool IsRewardMaxed(const GameEntity& reward)
{
    if (!reward.hasRewardType()) return false;
    GameContext& game = gameOf(reward);
    const auto isFull = [](const GameEntity& item) { return item.isPotentialToMax() && item.isMaxed(); };
    const auto isFullSkill = [](const GameEntity& skill) { return skill.isPotentialToMax() || skill.isMaxed(); };
    ecs::Group<GameEntity>& cards =
        game.GetGroup(ecs::AllOf(GameMatcher::GachaItem(), GameMatcher::Card(), GameMatcher::CardType()));

    switch (reward.rewardType()) {
    // The reward doesn't say which card it will be, so a single card with room left is enough for
    // false.
    case RewardType::Cards:
        for (const GameEntity& card : cards)
            if (!isFull(card)) return false;
        return true;
    case RewardType::SpecificCard:
        for (const GameEntity& card : cards)
            if (card.cardType() == reward.cardType()) return isFull(card);
        // No entity stands for this card, so there is nothing that could be full.
        return false;
    case RewardType::Skills: {
        // Starts as false so that the answer is also false when there are no skills at all, or
        // when the reward names a skill that isn't among them.
        bool allFull = false;
        for (const GameEntity& skill : game.GetGroup(GameMatcher::ActiveSkillProxy())) {
            // A reward that names its skill is decided by that skill alone, and the others are
            // passed over. Without a name, the first skill with room left ends the search, and
            // true needs every skill to be full.
            if (reward.hasSkillType()) {
                if (skill.activeSkillProxy() == reward.skillType()) return isFullSkill(skill);
            } else if (!isFullSkill(skill)) {
                return false;
            } else {
                allFull = true;
            }
        }
        return allFull;
    }
    case RewardType::SpecificCompanionItem:
        for (const GameEntity& item : game.GetGroup(
                 ecs::AllOf(GameMatcher::GachaItem(), GameMatcher::CompanionItem(), GameMatcher::CompanionItemId())))
            if (item.companionItemId() == reward.companionItemId()) return isFull(item);
        // An item that has no entity with its id can still be gained, so it isn't maxed.
        return false;
    default:
        return false;
    }
}

namespace {

// Chooses icon, label and currency name together by one flag, so they can't contradict each other.
// A missing event gives an empty text and a warning.
std::string formatEventBoost(const GameEntity& reward, const GameEntity* event)
{
    if (!event) {
        host::log().Warning("No Event Entity");
        return {};
    }
    // The config belongs to the event with this name, so the same boost reads differently from
    // event to event.
    const InstancedEventConfig& config = gameOf(reward).eventConfigs()->GetInstanced(event->eventName());
    const bool isCoins = reward.rewardType() == RewardType::EventCoinBoost;
    const std::string icon =
        isCoins ? InlineSprites::GetEventCoinInlineSprite(*event) : InlineSprites::GetEventFoodInlineSprite(*event);
    const std::string boost = Translate("Events", isCoins ? "EventCoinBoost" : "EventFoodBoost",
                                        (isCoins ? config.EventCurrencyName : config.EventFoodName).text());
    return icon + " x" + FormatMultiplier(reward.rewardAmount(), 2) + " " + boost;
}

} // namespace

std::string FormatRewardString(const GameEntity& reward, const GameEntity* event)
{
    // An incomplete reward gives an empty text; the type and amount are read without further
    // checks after this.
    if (!reward.hasRewardType() || !reward.hasRewardAmount()) return {};
    const GameContext& game = gameOf(reward);
    const double amount = reward.rewardAmount();
    // Translated counts take a whole number, while the icon texts keep the fraction.
    const auto whole = host::toInteger<int64_t>(amount);
    switch (reward.rewardType()) {
    case RewardType::Currency:
        return FormatValue(game, amount, reward.currencyType(), true, event);
    case RewardType::EventCoinBoost:
    case RewardType::EventFoodBoost:
        return formatEventBoost(reward, event);
    case RewardType::DungeonKey:
        return host::format("{0} {1}", InlineSprites::GetDungeonKeyIcon(reward.dungeonType()), amount);
    case RewardType::RelicChest:
        return host::format("{0} {1}", InlineSprites::GetRelicChestIcon(reward.relicChestType()), amount);
    case RewardType::Cards:
        return Translate("Cards", "XCards", whole);
    case RewardType::Skills:
        return Translate("Skills", "XSkills", whole);
    case RewardType::CoinsForever:
        return host::format("{0} x{1} {2}!", InlineSprites::GetCoinInlineSprite(game, event), amount,
                            Translate("Shop", "CoinsGainedForever"));
    case RewardType::BattleCurrencyCached:
    case RewardType::Badge:
    case RewardType::Companion:
    case RewardType::CompanionItems:
    case RewardType::MissionSkip:
    case RewardType::SeededCards:
    case RewardType::SpecificCard:
    case RewardType::SpecificCompanionItem:
        // Names the type in the text, which shows at once which case lacks a wording.
        return "No reward string format for " + std::string(host::enumName(reward.rewardType()));
    case RewardType::InstantCoins:
    case RewardType::SlayerWeekPass:
    case RewardType::VanguardFundPass:
    case RewardType::SlayerSeasonPass:
        break;
    }
    // Reached by the pass types and InstantCoins, and by a value that matches no case. Callers
    // must not ask for a text for these.
    throw host::ArgumentOutOfRangeError("type");
}

std::string FormatRewardString(GameContext& game, RewardConfig& config, const GameEntity* event)
{
    // The entity exists in the game context only for the length of this call; nothing may keep a
    // reference to it after the text is made.
    GameEntity& reward = config.CreateRewardEntity(game);
    std::string text = FormatRewardString(reward, event);
    game.Destroy(reward);
    return text;
}
