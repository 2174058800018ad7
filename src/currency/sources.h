// Currency sources: where money comes from and goes to, in the words of the trackers.
#pragma once

namespace CurrencySources {

namespace SharedSources {
// The words in this namespace aren't bound to one currency; those in the namespaces further down
// belong to the currency that the namespace names. The constant's name matters only to the code,
// whereas the text is what the trackers get: renaming the constant changes nothing for them, but
// changing the text starts a new entry in their statistics.
inline constexpr char Inbox[] = "inbox";
inline constexpr char OfferPurchase[] = "offer_purchase";
inline constexpr char FortuneWheel[] = "fortune_wheel";
inline constexpr char MissionsReward[] = "missions_reward";
inline constexpr char DungeonReward[] = "dungeon_reward";
inline constexpr char TimelineEvolution[] = "timeline_evolution";
// The text puts the words in another order than the name, as the event rewards among the gem
// sources do, so that they share the beginning "event_reward_".
inline constexpr char EventStoryReward[] = "event_reward_story";
inline constexpr char Cheats[] = "cheats";
inline constexpr char BattleReward[] = "battle_reward";
// Quests, missions and tasks are counted apart: "quest_reward" and "missions_reward" are shared,
// "task_reward" is for gems only.
inline constexpr char Quest[] = "quest_reward";
} // namespace SharedSources

namespace GemSources {
inline constexpr char TaskReward[] = "task_reward";
// The numbers of the bundles don't follow their size all the way: 0 to 4 run from small to
// massive, but 5 is the tiny one. Don't work out a size from the number.
inline constexpr char GemBundle0[] = "smallgempack";
inline constexpr char GemBundle1[] = "mediumgempack";
inline constexpr char GemBundle2[] = "largegempack";
inline constexpr char GemBundle3[] = "hugegempack";
inline constexpr char GemBundle4[] = "massivegempack";
inline constexpr char GemBundle5[] = "tinygempack";
inline constexpr char EventRaceReward[] = "event_reward_race";
inline constexpr char VanguardLeagueReward[] = "event_reward_vanguard_leagues";
inline constexpr char GemPackageFree[] = "gem_package_free";
// Differs from GemBundleCompensation, so the two kinds of compensation can be told apart.
inline constexpr char IapCompensation[] = "iap_compensation";
inline constexpr char EventSlayerWeekRewardTrack[] = "slayer_week_reward_track";
inline constexpr char EventSlayerSeasonRewardTrack[] = "slayer_season_reward_track";
inline constexpr char RewardConversion[] = "reward_conversion";
inline constexpr char GemBundleCompensation[] = "gem_bundle_compensation";
inline constexpr char VanguardFundRewardTrack[] = "vanguard_fund_reward_track";
} // namespace GemSources

namespace CoinSources {
// GemSinks has the same three texts. They differ only in being a source of coins here and a sink
// of gems there, so a change to one belongs in the other as well.
inline constexpr char InstantCoinsS[] = "instant_coins_small";
inline constexpr char InstantCoinsM[] = "instant_coins_medium";
inline constexpr char InstantCoinsL[] = "instant_coins_large";
} // namespace CoinSources

namespace SkillPotionSources {
// Not the same word as the shared "timeline_evolution" or the coin sink "evolution".
inline constexpr char AgeEvolution[] = "age_evolution";
} // namespace SkillPotionSources

namespace RunePotionSources {
// Potions that come back from a reset. The gems spent on a reset go under "rune_reset", with the
// words the other way round.
inline constexpr char ResetRunes[] = "reset_runes";
} // namespace RunePotionSources

} // namespace CurrencySources

namespace CurrencySinks {

namespace GemSinks {
inline constexpr char CoinBoost[] = "coin_boost";
inline constexpr char Cards[] = "cards";
inline constexpr char RuneReset[] = "rune_reset";
inline constexpr char MissionSkip[] = "mission_skip";
inline constexpr char InstantCoinsS[] = "instant_coins_small";
inline constexpr char InstantCoinsM[] = "instant_coins_medium";
inline constexpr char InstantCoinsL[] = "instant_coins_large";
inline constexpr char BattleRewardDouble[] = "battle_reward_double";
inline constexpr char CompanionPotionsS[] = "companion_potions_small";
inline constexpr char CompanionPotionsM[] = "companion_potions_medium";
inline constexpr char CompanionPotionsL[] = "companion_potions_large";
inline constexpr char SkillPotionsS[] = "skill_potions_small";
inline constexpr char SkillPotionsM[] = "skill_potions_medium";
inline constexpr char SkillPotionsL[] = "skill_potions_large";
// The name is singular, but the text is plural like those of the other packs.
inline constexpr char RelicPackS[] = "relic_packs_small";
inline constexpr char RelicPacksM[] = "relic_packs_medium";
// From here on the packs are told apart by theme instead of size.
inline constexpr char RelicPacksChess[] = "relic_packs_chess";
inline constexpr char RelicPacksSpace[] = "relic_packs_space";
inline constexpr char RelicPacksCandy[] = "relic_packs_candy";
inline constexpr char RelicPacksUnderwater[] = "relic_packs_underwater";
} // namespace GemSinks

namespace CoinSinks {
inline constexpr char UnitUnlock[] = "unit_unlock";
inline constexpr char UpgradeStat[] = "upgrade_stat";
inline constexpr char Evolution[] = "evolution";
} // namespace CoinSinks

namespace SkillPotionSinks {
inline constexpr char SkillSummon[] = "skill_summon";
inline constexpr char SkillAscension[] = "skill_ascension";
} // namespace SkillPotionSinks

namespace CompanionPotionSinks {
inline constexpr char CompanionUnitSummon[] = "companion_unit_summon";
} // namespace CompanionPotionSinks

namespace RunePotionSinks {
inline constexpr char RuneUpgrade[] = "rune_upgrade";
} // namespace RunePotionSinks

namespace RelicShardSinks {
inline constexpr char RelicSummon[] = "relic_summon";
} // namespace RelicShardSinks

} // namespace CurrencySinks
