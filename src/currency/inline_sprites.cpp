/*
 * Turns stats, currencies, dungeon keys and relic chests into sprite tags for texts, or a stat
 * into a picture for images. Most lookups first choose a bare icon name, which Inline then wraps
 * into a tag. The event that is played replaces the names for coins and food, and skulls take
 * theirs from the season. A stat or currency without a name gives an empty one, while an unknown
 * dungeon or chest type throws.
 */
#include "currency/inline_sprites.h"

#include "app/game_mode.h"
#include "calendar/season_look.h"
#include "config/event_configs.h"
#include "ecs/contexts.h"
#include "host/draw/icons.h"
#include "host/errors.h"

namespace {

// The views point to literals, so they stay valid after the call. A stat that isn't listed gets
// past the switch and has an empty name.
std::string_view StatSprite(StatType stat)
{
    switch (stat) {
    case StatType::UnitHealthMultiplier:
        return "health";
    case StatType::UnitDamageMultiplier:
        return "damage";
    case StatType::CriticalChance:
        return "crit_chance";
    case StatType::CriticalDamage:
        return "crit_damage";
    case StatType::BlockChance:
        return "block_chance";
    case StatType::MovementSpeed:
        return "hero_movement_speed";
    case StatType::LifeSteal:
        return "hero_life_steal";
    case StatType::FoodProduction:
        return "food_production";
    case StatType::GoldGainedMultiplier:
        return "coins_gained";
    case StatType::AttackSpeed:
        return "hero_attack_speed";
    case StatType::ExtraGoldChance:
        return "drop_gold_chance";
    case StatType::AdBoostMultiplier:
        return "ad_boost_gold";
    case StatType::FoodOnDeathChance:
        return "food_chance";
    case StatType::StrongholdHealth:
        return "base_health";
    case StatType::BattleSpeed:
        return "battle_speed";
    case StatType::AttackRange:
        return "attack_range";
    }
    return {};
}

// The names follow no common spelling, as "skill_potion" and "potionYellow" show, so they can't be
// derived from the enum. "coin" and "skull" are the plain versions: GetInlineSprite sends both
// currencies elsewhere before it gets here.
std::string_view CurrencySprite(CurrencyType type)
{
    switch (type) {
    case CurrencyType::Coins:
        return "coin";
    case CurrencyType::Gems:
        return "gem";
    case CurrencyType::RunePotions:
        return "potion";
    case CurrencyType::SkillPotions:
        return "skill_potion";
    case CurrencyType::Trophy:
        return "race_trophy";
    case CurrencyType::Skulls:
        return "skull";
    case CurrencyType::CompanionPotions:
        return "potionYellow";
    case CurrencyType::RelicShards:
        return "relicShard";
    }
    return {};
}

// An event's coins are an icon with its name; its food is one more.
const std::string& CurrencyIcon(const GameEntity& event) { return event.eventName(); }
// An event named "Desert" needs an icon "Desert" for its coins and "DesertFood" for its food.
std::string FoodIcon(const GameEntity& event) { return event.eventName() + "Food"; }

/// Empty for a stat without an icon. `event`: the one that is played, if any.
std::string GetSpriteName(StatType stat, bool isCompanion, const GameEntity* event)
{
    // The event changes only food and gold, the companion only damage and health, so these checks
    // never compete. Every other stat looks the same for heroes and companions.
    if (event && stat == StatType::FoodProduction) return FoodIcon(*event);
    if (event && stat == StatType::GoldGainedMultiplier) return CurrencyIcon(*event);
    if (isCompanion && stat == StatType::UnitDamageMultiplier) return "unit_damage";
    if (isCompanion && stat == StatType::UnitHealthMultiplier) return "unit_health";
    return std::string(StatSprite(stat));
}

} // namespace

namespace InlineSprites {

// The name goes in as it is, without quotes or a check that such an icon exists. An empty name
// still makes a tag, so the result is never an empty text.
std::string Inline(std::string_view spriteName) { return "<sprite name=" + std::string(spriteName) + ">"; }

std::string GetInlineSprite(const GameContext& game, StatType stat, bool isCompanion, bool ignoreEvents)
{
    // A null event is how GetSpriteName is told to use the usual icons, even while an event is
    // played.
    return Inline(GetSpriteName(stat, isCompanion, ignoreEvents ? nullptr : TryGetGameModeEventEntity(game)));
}

host::Sprite GetSprite(const GameContext& game, StatType stat)
{
    // Uses the same names as the inline version, but always the hero's, and always with regard to
    // the event.
    return host::FindIcon("sprite", GetSpriteName(stat, false, TryGetGameModeEventEntity(game)));
}

// `event` matters for coins alone; gems, potions and the rest ignore it.
std::string GetInlineSprite(const GameContext& game, CurrencyType type, const GameEntity* event)
{
    if (type == CurrencyType::Skulls) return GetSkullSprite(game);
    if (type == CurrencyType::Coins) return GetCoinInlineSprite(game, event);
    return GetDefaultInlineSprite(type);
}

std::string GetCoinInlineSprite(const GameContext& game, const GameEntity* event)
{
    // The given event wins, then the one that is played; without either it is the plain coin. A
    // price in an event's coins can thus be shown outside that event, too.
    if (!event) event = TryGetGameModeEventEntity(game);
    return event ? GetEventCoinInlineSprite(*event) : GetDefaultInlineSprite(CurrencyType::Coins);
}

std::string GetEventCoinInlineSprite(const GameEntity& event) { return Inline(CurrencyIcon(event)); }
std::string GetSkullSprite(const GameContext& game)
{
    return Inline(GetSeasonalSlayerSeasonConfig(game).InlineIconName);
}
// Asked for coins, this gives the plain coin even during an event, unlike GetInlineSprite.
std::string GetDefaultInlineSprite(CurrencyType type) { return Inline(CurrencySprite(type)); }

std::string GetFoodInlineSprite(const GameContext& game)
{
    // Food follows an event in the story mode first. Otherwise the battle decides, and without a
    // battle, as in menus, it is the usual food.
    if (const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory))
        return GetEventFoodInlineSprite(*event);
    const GameEntity* battle = game.battleSessionEntity();
    return battle && battle->hasDungeonType() ? FoodDungeon : Food;
}

std::string GetEventFoodInlineSprite(const GameEntity& event)
{
    // Enlarged like Food and FoodDungeon, so that they can replace each other in a text. The last
    // tag sets the size to 100% for what follows.
    return "<size=120%>" + Inline(FoodIcon(event)) + "<size=100%>";
}

std::string GetDungeonKeyIcon(DungeonType type)
{
    // The key constants are whole tags already and must not go through Inline again.
    switch (type) {
    case DungeonType::ZombieRush:
        return ZombieKey;
    case DungeonType::Stories:
        return StoryKey;
    case DungeonType::Bosses:
        return BossKey;
    }
    throw host::ArgumentOutOfRangeError("dungeonType");
}

std::string GetRelicChestIcon(RelicChestType type)
{
    switch (type) {
    case RelicChestType::CandyChest:
        return Inline("chest_candy");
    case RelicChestType::ChessChest:
        return Inline("chest_chess");
    case RelicChestType::SpaceChest:
        return Inline("chest_space");
    case RelicChestType::UnderwaterChest:
        return Inline("chest_underwater");
    case RelicChestType::BattleChest:
    case RelicChestType::WarChest:
        return Inline(""); // they have no icon
    }
    throw host::ArgumentOutOfRangeError("relicChestType");
}

} // namespace InlineSprites
