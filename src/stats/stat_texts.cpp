/*
 * Adds up the stat boosts of entities and turns them into rich text for the player.
 * GetTotalMultipliers collects sources and their children into two lists, products of multipliers
 * and sums of increase factors, and GetMultiplier joins them for one stat. The functions that
 * return lists of totals filter and sort such entries or read finished totals from stat nodes,
 * then pass name and factor to FormattedTotalMultiplierText. The breakdown goes through the
 * sources of one stat instead and groups them by contributor. Names come from GetEffectText, which
 * swaps in the event's own coin and food names while an event is played.
 */
#include "stats/stat_texts.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/numbers.h"
#include "app/translate.h"
#include "config/event_configs.h"
#include "currency/inline_sprites.h"

#include <cmath>

namespace {

/// The value of this key; a new one begins with `start`.
template <class Key>
double& GetEntry(std::vector<std::pair<Key, double>>& map, const Key& key, double start)
{
    // A linear search that keeps the order of first appearance. The returned reference points into
    // the vector and is valid until the next entry is added, so callers use it within the same
    // statement.
    for (auto& [known, value] : map)
        if (known == key) return value;
    return map.emplace_back(key, start).second;
}

void AddSource(Multipliers& sums, const GameEntity& source, bool includeNonApplied)
{
    if (!source.hasStatId() || !(source.isApply() || includeNonApplied)) return;
    if (source.hasMultiplier()) GetEntry(sums.TotalMultipliers, source.statId(), 1) *= source.multiplier();
    if (source.hasIncreaseFactor()) GetEntry(sums.TotalIncreaseFactors, source.statId(), 0) += source.increaseFactor();
}

/// Single units first, whole sides last.
void Order(std::vector<std::pair<StatId, double>>& entries)
{
    // The layer is negated so that higher enum values come first; within a layer the order of
    // StatType decides.
    std::ranges::stable_sort(entries, {}, [](const auto& entry) {
        return std::pair(-int(entry.first.LayerType), int(entry.first.StatType));
    });
}

const InstancedEventConfig* FindEvent(const GameContext& game)
{
    const GameEntity* event = TryGetGameModeEventEntity(game);
    return event ? &game.eventConfigs()->GetInstanced(event->eventName()) : nullptr;
}

std::string CoinBoost(const InstancedEventConfig& event)
{
    return Translate("Events", "EventCoinBoost", event.EventCurrencyName.Text());
}
std::string FoodBoost(const InstancedEventConfig& event)
{
    return Translate("Events", "EventFoodBoost", event.EventFoodName.Text());
}

} // namespace

double Multipliers::GetMultiplier(StatType type) const
{
    // Looks for the entry that equals StatId{type}, so boosts meant for a particular layer don't
    // count here. A missing entry falls back to the neutral 1 or 0. With a product of 1.8 and
    // increases of 0.3 the result is 1.8 * 1.3 = 2.34.
    const auto find = [&](const auto& map, double otherwise) {
        const auto found = std::ranges::find(map, StatId{type}, &std::pair<StatId, double>::first);
        return found == map.end() ? otherwise : found->second;
    };
    return find(TotalMultipliers, 1.0) * (1 + find(TotalIncreaseFactors, 0.0));
}

Multipliers GetTotalMultipliers(const StatSources& sources, bool includeNonApplied)
{
    Multipliers sums;
    for (const GameEntity* source : sources) {
        AddSource(sums, *source, includeNonApplied);
        // A companion item that isn't equipped adds its own stat but not those of its children.
        // Children are followed one level deep.
        if (!source->hasChildRefs() || (source->isCompanionItem() && !source->isEquipped())) continue;
        for (const GameEntityRef& child : source->childRefs())
            if (const GameEntity* entity = child.get()) AddSource(sums, *entity, includeNonApplied);
    }
    return sums;
}

// Decides how a value is written. These stats hold their chance on top of 1, so 1.05 reads as 5
// percent; the others are written as a factor after an "x".
bool IsChance(StatType type)
{
    switch (type) {
    case StatType::CriticalChance:
    case StatType::BlockChance:
    case StatType::ExtraGoldChance:
    case StatType::FoodOnDeathChance:
    case StatType::LifeSteal:
        return true;
    default:
        return false;
    }
}

std::string GetTotalMultipliersString(const GameContext& game, const StatSources& sources, bool includeNonApplied,
                                      const std::vector<StatType>& alwaysShown)
{
    auto entries = GetTotalMultipliers(sources, includeNonApplied).TotalMultipliers;
    // Drops what has no visible effect, and also anything below 1. Increase factors aren't part of
    // this text; GetTotalIncreaseFactorsString writes those.
    std::erase_if(entries, [](const auto& entry) { return entry.second <= 1.00001; });
    // Must follow the filter, which would remove these neutral entries again, and precede the
    // sorting, which puts them in place. The check ignores the layer: an entry for one layer is
    // enough to keep the default line away.
    for (const StatType type : alwaysShown)
        if (std::ranges::none_of(entries, [&](const auto& entry) { return entry.first.StatType == type; }))
            entries.emplace_back(StatId{type}, 1);
    Order(entries);
    std::string text;
    for (const auto& [id, value] : entries) {
        // For a chance of 1.05 the number 5 is formatted, between "+" and "%".
        const std::string factor =
            IsChance(id.StatType) ? "+" + FormatMultiplier3((value - 1) * 100) + "%" : "x" + FormatMultiplier3(value);
        text += FormattedTotalMultiplierText(GetEffectText(game, id, true), factor) + "\n";
    }
    return text;
}

std::string GetTotalMultipliersString(GameContext& game)
{
    StatSources sources;
    // The group takes in entities of any feature, but of those only the badges count, so the
    // others are passed over. Sources that aren't applied are left out as well.
    for (const GameEntity& source : game.GetGroup(
             ecs::AnyOf(GameMatcher::Feature(), GameMatcher::Rune(), GameMatcher::Card(), GameMatcher::CompanionItem(),
                        GameMatcher::ActiveSkillProxy(), GameMatcher::RewardType())))
        if (!source.hasFeature() || source.feature() == Features::Badges) sources.push_back(&source);
    return GetTotalMultipliersString(game, sources, false,
                                     {StatType::UnitDamageMultiplier, StatType::UnitHealthMultiplier});
}

std::string GetTotalIncreaseFactorsString(const GameContext& game, const StatSources& sources, bool includeNonApplied)
{
    auto entries = GetTotalMultipliers(sources, includeNonApplied).TotalIncreaseFactors;
    Order(entries);
    std::string text;
    // Increase factors are neutral at 0, not 1, so the limit differs from that for multipliers. A
    // value of 0.25 is written as 25 percent.
    for (const auto& [id, value] : entries)
        if (value > 0.00001)
            text += FormattedTotalMultiplierText(GetEffectText(game, id, true),
                                                 "+" + FormatMultiplier3(value * 100) + "%") +
                    "\n";
    return text;
}

std::string GetTotalMultiplierText(const GameEntity& node)
{
    const double total = node.totalMultiplier();
    // Hands over the whole multiplier, not the part above 1 as GetTotalMultipliersString does with
    // its own formatting.
    return IsChance(node.statId().StatType) ? "+" + FormatMultiplierPercentage(total, 1)
                                            : "x" + FormatMultiplier3(total);
}

std::string GetTotalMultiplierTextForAllStats(const GameContext& game, int32_t layerIdx)
{
    std::string text;
    for (const host::EnumEntry& type : EnumEntries(StatType{})) {
        const StatId id{StatType(type.value), StatLayerType::All, layerIdx};
        // The total for battle speed and the parts it is made of don't belong in this list.
        if (IsBattleSpeedChild(id.StatType) || id.StatType == StatType::BattleSpeed) continue;
        const GameEntity* node = GetStatNode(game, id);
        const bool alwaysShown =
            id.StatType == StatType::UnitDamageMultiplier || id.StatType == StatType::UnitHealthMultiplier;
        // Tests the distance from 1, so a reduction such as 0.9 is listed too. Damage and health
        // appear even at exactly 1, but a stat without a node is left out whatever it is.
        if (!node || (!alwaysShown && std::abs(node->totalMultiplier() - 1) < 0.001)) continue;
        text += FormattedTotalMultiplierText(GetEffectText(game, id, true), GetTotalMultiplierText(*node)) + "\n";
    }
    return text;
}

std::string GetEffectIcon(const GameContext& game, const StatId& id, bool ignoreEvent)
{
    return InlineSprites::GetInlineSprite(game, id.StatType, id.LayerType != StatLayerType::All, ignoreEvent);
}

std::string GetEffectText(const GameContext& game, const StatId& id, bool showIcon, bool ignoreEvent)
{
    const std::string icon = showIcon ? GetEffectIcon(game, id, ignoreEvent) + " " : std::string();
    // An event renames coins and food; the other stats keep their normal names. With ignoreEvent
    // the event isn't even looked up.
    if (const InstancedEventConfig* event = ignoreEvent ? nullptr : FindEvent(game)) {
        if (id.StatType == StatType::GoldGainedMultiplier) return icon + CoinBoost(*event);
        if (id.StatType == StatType::FoodProduction) return icon + FoodBoost(*event);
    }
    // The key is built from the enum's name, so renaming a value also changes the text it finds.
    // On a layer other than All, UnitDamageMultiplier becomes "CompanionsUnitDamageMultiplier".
    const std::string key(host::EnumName(id.StatType));
    return icon + Translate("Boosts", id.LayerType == StatLayerType::All ? key : "Companions" + key);
}

std::string FormattedTotalMultiplierText(std::string_view effect, std::string_view factor)
{
    // Hyphens split words just as spaces do, and the pieces are joined with spaces below, so a
    // hyphen in the name doesn't survive.
    std::vector<std::string> words{""};
    for (const char c : effect) {
        if (c == ' ' || c == '-')
            words.emplace_back();
        else
            words.back() += c;
    }
    constexpr ptrdiff_t kLongName = 24;
    // When there is no '>', find returns npos and adding 1 wraps to 0, which keeps the whole text.
    const std::string_view name = effect.substr(effect.find('>') + 1); // after its icon, if there is one
    // Counts characters, not bytes: continuation bytes of UTF-8 are skipped, so an accented letter
    // counts once. Spaces are counted too.
    const auto letters = std::ranges::count_if(name, [](char c) { return (c & 0xC0) != 0x80; });
    // A long name takes two rows, with the icon between them.
    if (letters >= kLongName && words.size() >= 4) {
        // The lowered part ends after the second piece, which fits an icon tag with one space in
        // it. With 4 pieces the break index is 3 / 2 + 1 = 2, so the last piece goes to the lower
        // row; with 6 it is 3, and pieces 4 and 5 go there. The offset opened at the very end
        // centres the factor between the rows and is closed by the final tag of the text.
        words[0].insert(0, "<voffset=-0.5em>");
        words[1] += "</voffset>";
        words[(words.size() - 1) / 2 + 1] += "<voffset=-1em><pos=15.5%>";
        words.back() += "</voffset><voffset=-0.5em>";
    }
    std::string text = "<align=\"left\"><pos=10%><width=73%>" + words[0];
    for (size_t i = 1; i < words.size(); ++i) text += " " + words[i];
    return text + "</width><color=#FFC144><pos=75%>" + std::string(factor) + "</color></voffset>";
}

namespace {

// The first match wins, so the order matters for an entity with several marks. The result is the
// key under which factors are merged and also the name that GetStatEffectText translates. What
// matches nothing counts as a card.
std::string ContributorName(const GameEntity& source)
{
    if (source.isRune()) return "Runes";
    if (source.isRelic()) return "Relics";
    if (source.hasActiveSkillProxy()) return "Skills";
    if (source.isCompanionItem()) return "CompanionItems";
    if (source.isCompanion()) return "Companions";
    if (source.hasFeature()) return source.feature();
    if (source.hasPrestige()) return std::string(host::EnumName(source.prestige()));
    if (source.isBadge()) return "Badge";
    return source.isBattleSpeed() ? "Base" : "Cards";
}

std::string GetStatEffectText(const GameContext& game, std::string_view contributor)
{
    // Names that are also reward types, such as "Cards", "Skills" or "CompanionItems", get the
    // reward's text. The comparisons below handle the remaining ones, and an unknown name gives an
    // empty label beside its factor.
    for (const host::EnumEntry& type : EnumEntries(RewardType{}))
        if (type.name == contributor) return GetRewardTypeEffectText(game, RewardType(type.value));
    if (contributor == "Relics") return Translate("Relics", "Relics");
    if (contributor == "Companions") return Translate("Boosts", "Companion");
    if (contributor == "Runes" || contributor == "Normal" || contributor == "Hard" || contributor == "Extreme" ||
        contributor == "Nightmare")
        return Translate("General", contributor);
    return {};
}

std::string BreakdownLine(const GameContext& game, std::string_view contributor, const std::string& factor)
{
    return "<align=\"left\"><pos=2.5%>" + GetStatEffectText(game, contributor) + "<color=#FFC144><pos=85%>" + factor +
           "</color>\n";
}

} // namespace

std::string GetStatBoostBreakdownText(GameContext& game, const StatId& id)
{
    using Contributors = std::vector<std::pair<std::string, double>>;
    Contributors multipliers, increases, rewards;
    // Selects applied entities that have both a stat and the given kind of factor. Stat nodes are
    // excluded.
    const auto sources = [&](const ecs::Matcher& factor) -> ecs::Group<GameEntity>& {
        return game.GetGroup(
            ecs::AllOf(GameMatcher::StatId(), GameMatcher::Apply(), factor).NoneOf(GameMatcher::StatNode()));
    };
    for (const GameEntity& source : sources(GameMatcher::Multiplier())) {
        if (source.statId() != id) continue;
        // Rewards keep a line each, while other sources are merged by contributor: two cards of
        // 1.1 and 1.2 become one line with 1.32.
        if (source.hasRewardType())
            rewards.emplace_back(host::EnumName(source.rewardType()), source.multiplier());
        else
            GetEntry(multipliers, ContributorName(source), 1) *= source.multiplier();
    }
    // Increase factors are summed into one line for the companion items, without asking where they
    // come from.
    for (const GameEntity& source : sources(GameMatcher::IncreaseFactor()))
        if (source.statId() == id) GetEntry(increases, std::string("CompanionItems"), 0) += source.increaseFactor();
    // Sorted after merging, so the largest combined contribution is on top. Rewards aren't sorted
    // and stay in the order of the group.
    std::ranges::stable_sort(multipliers, std::greater(), &Contributors::value_type::second);

    const bool isChance = IsChance(id.StatType);
    std::string text;
    for (const auto& [name, value] : multipliers)
        text +=
            BreakdownLine(game, name, isChance ? FormatMultiplierPercentage(value, 1) : "x" + FormatMultiplier3(value));
    for (const auto& [name, value] : increases)
        text += BreakdownLine(game, name, FormatIncreaseFactorPercentage(value, 1));
    for (const auto& [name, value] : rewards)
        text += BreakdownLine(game, name,
                              isChance ? FormatMultiplierPercentage(value, 1) : "x" + FormatMultiplier(value, 2));
    return text;
}

std::string GetRewardTypeEffectText(const GameContext& game, RewardType type)
{
    // Null outside an event. The two event boosts then fall back to fixed English words, while
    // types that aren't handled below return an empty text.
    const InstancedEventConfig* event = FindEvent(game);
    switch (type) {
    case RewardType::EventCoinBoost:
        return event ? CoinBoost(*event) : "Coin Boost";
    case RewardType::EventFoodBoost:
        return event ? FoodBoost(*event) : "Food Boost";
    case RewardType::Badge:
        return Translate("Events", "Badges");
    case RewardType::Companion:
    case RewardType::CompanionItems:
        return Translate("Boosts", host::EnumName(type));
    case RewardType::Cards:
    case RewardType::SeededCards:
        return Translate("Cards", host::EnumName(type));
    case RewardType::Skills:
        return Translate("Skills", "Skills");
    case RewardType::CoinsForever:
        return Translate("Shop", "CoinsGainedForever");
    default:
        return {};
    }
}
