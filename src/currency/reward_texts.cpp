/*
 * Builds the display text for a reward entity. FormatRewardString picks the wording by reward
 * type: currencies go to the shared value formatter, keys and chests get an icon and the amount,
 * cards and skills a translated count, and event boosts go through FormatEventBoost, which needs
 * the event for its icon and names. The overload that takes a config makes a short-lived entity,
 * has it formatted by the first overload and removes it again.
 */
#include "currency/reward_texts.h"

#include "app/translate.h"
#include "config/event_configs.h"
#include "config/reward_config.h"
#include "currency/currencies.h"
#include "ecs/contexts.h"
#include "host/data/enum_names.h"
#include "host/log.h"

namespace {

// Any type but EventCoinBoost is treated as food here, so only the two boost types may be sent in.
// Without an event the text is empty and a warning is logged.
std::string FormatEventBoost(const GameEntity& reward, const GameEntity* event)
{
    if (!event) {
        host::log().Warning("No Event Entity");
        return {};
    }
    const InstancedEventConfig& config = GameOf(reward).eventConfigs()->GetInstanced(event->eventName());
    const bool isCoins = reward.rewardType() == RewardType::EventCoinBoost;
    const std::string icon =
        isCoins ? InlineSprites::GetEventCoinInlineSprite(*event) : InlineSprites::GetEventFoodInlineSprite(*event);
    const std::string boost = Translate("Events", isCoins ? "EventCoinBoost" : "EventFoodBoost",
                                        (isCoins ? config.EventCurrencyName : config.EventFoodName).Text());
    return icon + " x" + FormatMultiplier(reward.rewardAmount(), 2) + " " + boost;
}

} // namespace

std::string FormatRewardString(const GameEntity& reward, const GameEntity* event)
{
    // Both parts are read further down, so a reward that lacks either gives an empty text.
    if (!reward.hasRewardType() || !reward.hasRewardAmount()) return {};
    const GameContext& game = GameOf(reward);
    const double amount = reward.rewardAmount();
    // Only the translated counts of cards and skills use the integer; the other texts show the
    // amount as it is.
    const auto whole = host::ToInteger<int64_t>(amount);
    switch (reward.rewardType()) {
    case RewardType::Currency:
        return FormatValue(game, amount, reward.currencyType(), true, event);
    case RewardType::EventCoinBoost:
    case RewardType::EventFoodBoost:
        return FormatEventBoost(reward, event);
    case RewardType::DungeonKey:
        return host::Format("{0} {1}", InlineSprites::GetDungeonKeyIcon(reward.dungeonType()), amount);
    case RewardType::RelicChest:
        return host::Format("{0} {1}", InlineSprites::GetRelicChestIcon(reward.relicChestType()), amount);
    case RewardType::Cards:
        return Translate("Cards", "XCards", whole);
    case RewardType::Skills:
        return Translate("Skills", "XSkills", whole);
    case RewardType::CoinsForever:
        return host::Format("{0} x{1} {2}!", InlineSprites::GetCoinInlineSprite(game, event), amount,
                            Translate("Shop", "CoinsGainedForever"));
    // These types give a readable note instead of an error, so the caller still has something to
    // show.
    case RewardType::BattleCurrencyCached:
    case RewardType::Badge:
    case RewardType::Companion:
    case RewardType::CompanionItems:
    case RewardType::MissionSkip:
    case RewardType::SeededCards:
    case RewardType::SpecificCard:
    case RewardType::SpecificCompanionItem:
        return "No reward string format for " + std::string(host::EnumName(reward.rewardType()));
    // These types leave the switch and end in the throw below.
    case RewardType::InstantCoins:
    case RewardType::SlayerWeekPass:
    case RewardType::VanguardFundPass:
    case RewardType::SlayerSeasonPass:
        break;
    }
    throw host::ArgumentOutOfRangeError("type");
}

std::string FormatRewardString(GameContext& game, RewardConfig& config, const GameEntity* event)
{
    GameEntity& reward = config.CreateRewardEntity(game);
    // The text has to be finished before the entity goes, because formatting reads the entity's
    // components.
    std::string text = FormatRewardString(reward, event);
    game.Destroy(reward);
    return text;
}
