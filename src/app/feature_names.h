// Feature names: by these, parts of the game are unlocked and found: GetEntityWithFeature(Features::Evolve).
#pragma once

namespace Features {

// In each entry the text repeats the identifier, so a name seen in data can be searched for here
// directly. The constants are arrays: comparing two of them with == compares addresses, so turn
// one into a string_view first, as EventNames does with its parameters. Being inline, each is one
// object for the whole program, however many files include it.
inline constexpr char SlayerLessRewards[] = "SlayerLessRewards";
inline constexpr char EvolveOnHome[] = "EvolveOnHome";
inline constexpr char Skills[] = "Skills";
inline constexpr char BluePotionEvolveReward[] = "BluePotionEvolveReward";
inline constexpr char RedPotionEvolveReward[] = "RedPotionEvolveReward";
inline constexpr char SkillSummoning[] = "SkillSummoning";
inline constexpr char Pause[] = "Pause";
inline constexpr char Waves[] = "Waves";
inline constexpr char WaveIndicator[] = "WaveIndicator";
inline constexpr char Cards[] = "Cards";
inline constexpr char CardSummoning[] = "CardSummoning";
// Singular, while DungeonsTab is plural: a tab's name can't be built by adding "Tab" to the name
// of its feature.
inline constexpr char CardTab[] = "CardTab";
inline constexpr char Companions[] = "Companions";
// Ends in "Summon", where cards, skills and relics have "Summoning".
inline constexpr char CompanionSummon[] = "CompanionSummon";
inline constexpr char Dungeons[] = "Dungeons";
inline constexpr char DungeonsTab[] = "DungeonsTab";
inline constexpr char ZombieDungeon[] = "ZombieDungeon";
inline constexpr char StoryDungeon[] = "StoryDungeon";
inline constexpr char BossDungeon[] = "BossDungeon";
inline constexpr char Event[] = "Event";
inline constexpr char Badges[] = "Badges";
// EventNames has a Race with the same text, as it has SlayerSeason and VanguardLeagues. Keep the
// namespace in front, since one names a kind of event and the other a feature.
inline constexpr char Race[] = "Race";
inline constexpr char SlayerSeason[] = "SlayerSeason";
inline constexpr char SlayerSeasonQuests[] = "SlayerSeasonQuests";
inline constexpr char EventUnlock[] = "EventUnlock";
inline constexpr char VanguardLeagues[] = "VanguardLeagues";
inline constexpr char VanguardLeaguesEndsSoonBubble[] = "VanguardLeaguesEndsSoonBubble";
inline constexpr char VanguardLeaguesJoinBubble[] = "VanguardLeaguesJoinBubble";
inline constexpr char VanguardLeaguesRankBubble[] = "VanguardLeaguesRankBubble";
inline constexpr char VanguardLeaguesRankUpdater[] = "VanguardLeaguesRankUpdater";
inline constexpr char VanguardLeaguesRewardBubble[] = "VanguardLeaguesRewardBubble";
inline constexpr char OfflineGracePeriod[] = "OfflineGracePeriod";
inline constexpr char Evolve[] = "Evolve";
inline constexpr char EvolveTab[] = "EvolveTab";
// Written with a capital L; text comparison is case-sensitive, so "Timeline" would not match.
inline constexpr char TimeLine[] = "TimeLine";
inline constexpr char FortuneWheel[] = "FortuneWheel";
inline constexpr char GlobalLeaderboard[] = "GlobalLeaderboard";
inline constexpr char Inbox[] = "Inbox";
inline constexpr char Missions[] = "Missions";
inline constexpr char Notifications[] = "Notifications";
inline constexpr char Relics[] = "Relics";
inline constexpr char DebugRelics[] = "DebugRelics";
// The names around relics mix "Relic" and "Relics", so use the constants rather than typing the
// text.
inline constexpr char RelicDrops[] = "RelicDrops";
inline constexpr char RelicChests[] = "RelicChests";
inline constexpr char RelicsTutorial[] = "RelicsTutorial";
inline constexpr char RelicsReveal[] = "RelicsReveal";
inline constexpr char RelicSummoning[] = "RelicSummoning";
inline constexpr char Runes[] = "Runes";
inline constexpr char RuneReset[] = "RuneReset";
inline constexpr char Shop[] = "Shop";
inline constexpr char CoinBundlePopup[] = "CoinBundlePopup";
inline constexpr char FreeGemPack[] = "FreeGemPack";
inline constexpr char Tasks[] = "Tasks";
inline constexpr char Upgrade[] = "Upgrade";
inline constexpr char BaseHealthUpgradeUnlock[] = "BaseHealthUpgradeUnlock";
inline constexpr char UpgradeTab[] = "UpgradeTab";
inline constexpr char VanguardFund[] = "VanguardFund";

} // namespace Features
