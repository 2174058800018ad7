// Trackers' common parts.
#pragma once

#include "analytics/tracking_service.h"
#include "host/outside/telemetry.h"

#include <string>

// Declares the helpers that trackers share and the event names they report under. The helpers turn
// game values into reportable ones: a version into a number, an enum into its name, a list of
// skills into event parameters. The names are kept in one place so that the attribution events and
// the debug log use the same text for the same signal.
class Contexts;

/// The sum to report when this revenue lifts the player's whole ad revenue over the next multiple of the threshold,
/// within so many days after the first start. A threshold of 0 or less turns the report off.
std::optional<double> CumulativeAdRevenue(const Contexts& contexts, double revenue, int32_t thresholdCents,
                                          int32_t windowDays);
/// All seconds ever played: "12,345".
std::string TotalPlaytimeText(const Contexts& contexts);
/// 1.57.2 is 15702.
int32_t NumberOf(const Version& version);

// A template over the enum type, so its body has to stay in the header. It returns a string of its
// own, which can be joined to other text or stored in the parameters.
std::string NameOf(auto value) { return std::string(host::EnumName(value)); }
// Gives Skill0, Skill1 and so on in the order of the span, then BattleType. Two skills make three
// parameters; an empty span leaves just BattleType.
host::EventParameters ParametersOf(std::span<const ActiveSkill> skills, std::string_view battleType);

/// The names under which all of them report.
namespace TrackingEvents {

// These texts are what receivers see. Changing one starts a new event there and cuts it off from
// what was collected under the old name, while renaming the constant changes nothing outside the
// code.
inline constexpr char RewardedImpression[] = "rewarded_impression";
inline constexpr char RewardedCantLoad[] = "rewarded_cant_load";
inline constexpr char RewardedNotInitialized[] = "rewarded_not_initialized";
inline constexpr char RewardedCancelled[] = "rewarded_cancelled";
// The text is shorter than the constant's name, so search for the text when comparing with
// reports.
inline constexpr char RewardedFailedToDisplay[] = "rewarded_failed";
inline constexpr char InterstitialImpression[] = "interstitial_impression";
inline constexpr char InterstitialCantLoad[] = "interstitial_cant_load";
inline constexpr char InterstitialFailedToDisplay[] = "interstitial_failed";
// The debug tracker writes this in front of the load time once it has found the ad's unit in the
// config.
inline constexpr char AdFirstLoadTime[] = "tw_ad_first_load_time";
inline constexpr char AdLoaded[] = "tw_ad_loaded";
inline constexpr char AdImpression[] = "ad_impression";
inline constexpr char CustomAdImpression[] = "custom_ad_impression";
// Sent without parameters when CumulativeAdRevenue returns a result.
inline constexpr char CustomAdRevThreshold[] = "tw_ad_rev_threshold";
inline constexpr char IAPTimeOut[] = "tw_iap_timeout";
inline constexpr char Consent[] = "tw_consent";
inline constexpr char AttConsent[] = "tw_att_consent";
inline constexpr char RemoteConfigActivation[] = "tw_remote_config_activated";
inline constexpr char FirstOpenTime[] = "tw_first_open_time";
// Logged together with FirstOpenTime, from the same signal.
inline constexpr char LifetimePlaytimeInSeconds[] = "tw_all_playtime_seconds";
inline constexpr char InstallVersion[] = "tw_install_version";
inline constexpr char ExperimentAssignment[] = "tw_experiment_assignment";
inline constexpr char ExperimentActivation[] = "tw_experiment_activation";
inline constexpr char NewSkillDiscovered[] = "tw_new_skill_discovered";
inline constexpr char SkillsUsedInBattle[] = "tw_skills_used_in_battle";
inline constexpr char Login[] = "tw_login";
inline constexpr char Logout[] = "tw_logout";
inline constexpr char AccountCreated[] = "tw_account_created";
inline constexpr char AccountDeleted[] = "tw_account_deleted";
inline constexpr char LocalSaveOverwritten[] = "tw_local_save_overwritten";
inline constexpr char ShowDamageNumbers[] = "tw_show_damage_numbers";
inline constexpr char CurrencyReceived[] = "tw_currency_received";
inline constexpr char CurrencySpent[] = "tw_currency_spent";
inline constexpr char QuestStarted[] = "tw_quest_started";
inline constexpr char QuestCompleted[] = "tw_quest_completed";
inline constexpr char RewardTierUnlock[] = "tw_reward_tier_unlock";
inline constexpr char PaidRewardTrackUnlock[] = "tw_paid_reward_track_unlock";
inline constexpr char PrestigeSeenForTheFirstTime[] = "tw_first_time_prestige_seen";
inline constexpr char PrestigeApplied[] = "tw_prestige_applied";
inline constexpr char VanguardLeaguesOpen[] = "vanguard_leagues_open";
inline constexpr char ReadyToEvolve[] = "tw_ready_to_evolve";
inline constexpr char RatingInteraction[] = "tw_rating_interaction";
inline constexpr char Progress[] = "tw_progress";
inline constexpr char Evolve[] = "tw_evolve";
// Here too the text differs from the constant's name.
inline constexpr char DoubleBattleReward[] = "tw_2x_battle_reward";
inline constexpr char RelicShardDrops[] = "tw_relic_shard_drops";
inline constexpr char ShopUnlock[] = "tw_shop_unlock";
inline constexpr char DailyGemsClaim[] = "tw_daily_gems_claim";
inline constexpr char DailyTaskComplete[] = "tw_daily_task_complete";

} // namespace TrackingEvents
