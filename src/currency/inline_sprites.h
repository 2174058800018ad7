// Inline sprites: the small icons within texts: a coin before a price, a heart before a unit's health. While a live
// event is played, its own food and coins take the place of the usual ones.
#pragma once

#include "ecs/enums.h"
#include "host/draw/sprite.h"

#include <string>
#include <string_view>

class GameContext;
class GameEntity;

namespace InlineSprites {

inline constexpr char Damage[] = "<sprite name=damage>";
inline constexpr char Health[] = "<sprite name=health>";
inline constexpr char UnitDamage[] = "<sprite name=unit_damage>";
inline constexpr char UnitHealth[] = "<sprite name=unit_health>";
inline constexpr char Hp[] = "<sprite name=heart>";
inline constexpr char Video[] = "<sprite name=video>";
inline constexpr char ZombieKey[] = "<sprite name=zombie_key>";
inline constexpr char StoryKey[] = "<sprite name=story_key>";
inline constexpr char BossKey[] = "<sprite name=boss_key>";
inline constexpr char RunePotion[] = "<sprite name=potion>";
inline constexpr char SkillPotion[] = "<sprite name=skill_potion>";
inline constexpr char Trophy[] = "<sprite name=race_trophy>";
inline constexpr char RelicShard[] = "<sprite name=relicShard>";
inline constexpr char Food[] = "<size=120%><sprite name=food><size=100%>";
inline constexpr char FoodDungeon[] = "<size=120%><sprite name=food_dungeon><size=100%>";

/// Any icon of the group "sprite" in assets/art/ui/icons.tsv.
std::string Inline(std::string_view spriteName);

std::string GetInlineSprite(const GameContext& game, StatType stat, bool isCompanion = false,
                            bool ignoreEvents = false);

/// The picture itself, for images.
host::Sprite GetSprite(const GameContext& game, StatType stat);

/// Without `event`, uses the event that is played, if any.
std::string GetInlineSprite(const GameContext& game, CurrencyType type, const GameEntity* event = nullptr);
std::string GetCoinInlineSprite(const GameContext& game, const GameEntity* event = nullptr);
std::string GetEventCoinInlineSprite(const GameEntity& event);
/// Each season has its own skulls.
std::string GetSkullSprite(const GameContext& game);
/// The same in every event.
std::string GetDefaultInlineSprite(CurrencyType type);

std::string GetFoodInlineSprite(const GameContext& game);
std::string GetEventFoodInlineSprite(const GameEntity& event);
std::string GetDungeonKeyIcon(DungeonType type);
std::string GetRelicChestIcon(RelicChestType type);

} // namespace InlineSprites
