// Analytics tracker: counts what players do, for those who balance the game.
#include "ads/ad_info.h"
#include "app/version.h"
#include "ecs/content_id.h"
#include "ecs/contexts.h"
#include "host/log.h"
#include "host/outside/outside.h"
#include "platform/remote_config.h"
#include "platform/remote_config_data.h"
#include "savegame/records/savegame.h"
#include "tracking/progress_tracking.h"
#include "tracking/trackers/common.h"
#include "tracking/trackers/trackers.h"

#include <deque>

using host::EventParameters;

namespace {

// Counted in session time, not by the clock: OnSessionTime adds up what it is given.
constexpr double kSecondsBetweenPlaytimes = 30;
// Five pieces of kLongestParameter. Longer texts are left out as a whole.
constexpr size_t kLongestAttachedData = 500;
constexpr size_t kLongestParameter = 100;
// Limits the memory that waiting events take while the service hasn't started.
constexpr size_t kMostWaiting = 10'000;

// The ad's six parameters come first and the additional ones follow: revenue with its currency
// makes eight.
EventParameters ParametersOf(const AdInfo& ad, EventParameters more = {})
{
    EventParameters parameters{{"ad_platform", "AppLovin"},    {"ad_source", ad.NetworkName},
                               {"ad_unit_name", ad.AdUnitId},  {"ad_format", ad.AdFormat},
                               {"ad_placement", ad.Placement}, {"ad_creative_id", ad.CreativeIdentifier}};
    parameters.insert(parameters.end(), more.begin(), more.end());
    return parameters;
}

/// The values attached to content, in pieces: a single parameter is too short for them.
void AddAttachedData(EventParameters& parameters, const ContentData& content)
{
    if (content.AttachedData.empty()) return;
    const std::string text = host::ToJson(content.AttachedData);
    // Cut off at the limit, the JSON could no longer be read back, so none of it is sent.
    if (text.size() > kLongestAttachedData) return;
    // A text of 250 characters gives attached_data with 0 to 99, attached_data_1 with 100 to 199
    // and attached_data_2 with the last 50. A reader must join the pieces in this order. At 200
    // characters the loop stops after two, without an empty third.
    for (size_t i = 0; i * kLongestParameter < text.size(); ++i)
        parameters.emplace_back(i == 0 ? "attached_data" : "attached_data_" + std::to_string(i),
                                text.substr(i * kLongestParameter, kLongestParameter));
}

class AnalyticsTracker {
public:
    AnalyticsTracker(TrackingService& tracking, Contexts& contexts);

private:
    /// Events wait until the service has started. User properties don't need to.
    void Send(std::string name, EventParameters parameters = {})
    {
        // Waiting events go first, so that the service gets them in the order in which they
        // happened.
        if (contexts_.app.isCloudProviderInit()) {
            SendWaiting();
            host::outside().analytics.LogEvent(name, parameters);
            return;
        }
        // At the limit the oldest event makes room for the new one, so the size stays at
        // kMostWaiting. The warning comes once, as isFull_ is never reset.
        if (waiting_.size() == kMostWaiting) {
            if (!std::exchange(isFull_, true))
                host::log().Warning("Analytics hasn't started: the oldest events are dropped");
            waiting_.pop_front();
        }
        waiting_.emplace_back(std::move(name), std::move(parameters));
    }
    // Called by Send and by OnSessionTime, in both after the check that the service has started;
    // it doesn't check again.
    void SendWaiting()
    {
        for (const auto& [name, parameters] : waiting_) host::outside().analytics.LogEvent(name, parameters);
        waiting_.clear();
    }

    void SendContent(std::string name, const ContentId& id, const ContentData& content, bool hasTime);
    void SendAdRevenue(const AdInfo& ad);
    void OnSessionTime(double seconds);
    void SetPlaytime()
    {
        host::outside().analytics.SetUserProperty(TrackingEvents::LifetimePlaytimeInSeconds,
                                                  TotalPlaytimeText(contexts_));
    }

    Contexts& contexts_;
    // The events outlive the calls that made them, so handlers turn string views into strings
    // before they get here.
    std::deque<std::pair<std::string, EventParameters>> waiting_;
    bool isFull_ = false;
    double secondsSincePlaytime_ = 0;
};

// Describes the content by its id, then adds the battle counts of the savegame, so that each event
// also tells how much the player had played. Parts of the id that are missing are left out rather
// than sent empty.
void AnalyticsTracker::SendContent(std::string name, const ContentId& id, const ContentData& content, bool hasTime)
{
    EventParameters parameters{{"content_type", id.type()}};
    if (id.universeId()) parameters.emplace_back("universe_id", *id.universeId());
    if (id.worldId()) parameters.emplace_back("world_id", *id.worldId());
    if (id.levelId()) parameters.emplace_back("level_id", *id.levelId());
    // Set for content that has ended; a start or an unlock has no time to tell.
    if (hasTime) parameters.emplace_back("elapsed_time_seconds", content.ElapsedTime);

    // The savegame must be loaded before content events arrive, as the counts come from there.
    const VanguardsSavegame& game = *contexts_.app.savegame()->Data.GameSavegame;
    const AgeSavegame& age = game.AgesSavegame.CurrentAge;
    parameters.emplace_back("total_battle_count", game.BattleStatisticsSavegame.BattlesCompleted);
    parameters.emplace_back("attempts_in_age", age.BattlesPlayedInPlayerAge);
    parameters.emplace_back("attempts_in_battle", age.BattlesPlayedInEnemyAge);
    AddAttachedData(parameters, content);
    Send(std::move(name), std::move(parameters));
}

// One paid impression goes out under two names with the same parameters. A third event follows
// only when CumulativeAdRevenue returns a sum, and carries that sum instead of this ad's revenue.
void AnalyticsTracker::SendAdRevenue(const AdInfo& ad)
{
    const EventParameters revenue = ParametersOf(ad, {{"value", ad.Revenue}, {"currency", "USD"}});
    Send(TrackingEvents::AdImpression, revenue);
    Send(TrackingEvents::CustomAdImpression, revenue);

    const RemoteConfigData& config = contexts_.service.remoteConfigService()->data();
    if (const auto sum = CumulativeAdRevenue(contexts_, ad.Revenue, config.AnalyticsAdRevReportThresholdCents,
                                             config.AnalyticsAdRevReportWindowDays))
        Send(TrackingEvents::CustomAdRevThreshold, {{"value", *sum}, {"currency", "USD"}});
}

// Keeps counting before the service has started, so the playtime can go out at the first call
// after it. With calls of 10 seconds the third one sets it: 30 isn't below the limit. What goes
// beyond is dropped, so 34 starts again at 0, not at 4.
void AnalyticsTracker::OnSessionTime(double seconds)
{
    secondsSincePlaytime_ += seconds;
    if (!contexts_.app.isCloudProviderInit()) return;
    // Without this, events that waited would stay until the next Send.
    SendWaiting();
    if (secondsSincePlaytime_ < kSecondsBetweenPlaytimes) return;
    secondsSincePlaytime_ = 0;
    SetPlaytime();
}

// Connects signals of the tracking service to events and user properties. Most handlers keep a
// pointer to this tracker, so it must stay at its address for as long as the service can call
// them. What goes through Send may have to wait; a user property is set at once.
AnalyticsTracker::AnalyticsTracker(TrackingService& tracking, Contexts& contexts) : contexts_(contexts)
{
    namespace Events = TrackingEvents;

    // Only the attempt is reported; the other two arguments are ignored.
    tracking.TrackRewardedCantLoad.Listen([this](auto, int32_t attempt, auto) {
        Send(Events::RewardedCantLoad, {{"tw_retry_attempt", attempt}});
    });
    tracking.TrackRewardedNotInitialized.Listen([this] { Send(Events::RewardedNotInitialized); });
    tracking.TrackRewardedImpression.Listen([this](const AdInfo& ad, double seconds) {
        Send(Events::RewardedImpression, ParametersOf(ad, {{"ad_duration_sec", seconds}}));
    });
    tracking.TrackRewardedCancelled.Listen(
        [this](const AdInfo& ad) { Send(Events::RewardedCancelled, ParametersOf(ad)); });
    tracking.TrackRewardedFailedToDisplay.Listen(
        [this](const AdInfo& ad) { Send(Events::RewardedFailedToDisplay, ParametersOf(ad)); });
    tracking.TrackInterstitialCantLoad.Listen([this](auto, int32_t attempt, auto) {
        Send(Events::InterstitialCantLoad, {{"tw_retry_attempt", attempt}});
    });
    tracking.TrackInterstitialImpression.Listen([this](const AdInfo& ad, double seconds) {
        Send(Events::InterstitialImpression, ParametersOf(ad, {{"ad_duration_sec", seconds}}));
    });
    tracking.TrackInterstitialFailedToDisplay.Listen(
        [this](const AdInfo& ad) { Send(Events::InterstitialFailedToDisplay, ParametersOf(ad)); });
    tracking.TrackAdRevenuePaid.Listen([this](const AdInfo& ad) { SendAdRevenue(ad); });
    tracking.TrackFirstAdLoadTimeMs.Listen([this](const AdInfo& ad, int32_t milliseconds) {
        Send(Events::AdFirstLoadTime, ParametersOf(ad, {{"tw_load_time_ms", milliseconds}}));
    });
    tracking.TrackAdLoaded.Listen([this](const AdInfo& ad) { Send(Events::AdLoaded, ParametersOf(ad)); });

    // Makes the handler for one content event. The name is kept as a pointer, which suits the
    // literals below, as they last for the whole run.
    const auto content = [this](const char* name, bool hasTime) {
        return [this, name, hasTime](const ContentId& id, const ContentData& data) {
            SendContent(name, id, data, hasTime);
        };
    };
    tracking.TrackOnContentStarted.Listen(content("tw_content_started", false));
    tracking.TrackOnContentAbandoned.Listen(content("tw_content_abandoned", true));
    tracking.TrackOnContentFailed.Listen(content("tw_content_failed", true));
    tracking.TrackOnContentCompleted.Listen(content("tw_content_completed", true));
    tracking.TrackOnContentUnlocked.Listen(content("tw_content_unlocked", false));

    tracking.TrackUserProperty.Listen([](std::string_view name, std::string_view value) {
        if (name != TrackingService::UserPseudoIdProperty)
            host::outside().analytics.SetUserProperty(name, value); // the other one comes from this service
    });
    tracking.TrackRemoteConfigActivated.Listen([this] { Send(Events::RemoteConfigActivation); });
    // Sets the playtime along with it, so that it needn't wait for the first 30 seconds of
    // OnSessionTime.
    tracking.TrackFirstOpenTime.Listen([this](const host::DateTime& time) {
        host::outside().analytics.SetUserProperty(Events::FirstOpenTime, std::to_string(time.ticks()));
        SetPlaytime();
    });
    tracking.TrackInstallVersion.Listen([](const Version& version) {
        host::outside().analytics.SetUserProperty(Events::InstallVersion, std::to_string(NumberOf(version)));
    });
    tracking.TrackIAPTimeOut.Listen([this](int32_t seconds) { Send(Events::IAPTimeOut, {{"seconds", seconds}}); });
    // The flag goes out as a number, 1 for yes and 0 for no.
    tracking.TrackConsent.Listen([this](bool all) { Send(Events::Consent, {{"consent_all", int64_t(all)}}); });
    tracking.TrackAttConsent.Listen([this](bool consent) {
        Send(Events::AttConsent, {{"att_consent", int64_t(consent)}});
    });
    // One event for each experiment: a player in three sends three, a player in none sends
    // nothing.
    tracking.TrackExperimentAssignments.Listen([this](const host::OrderedMap<int32_t, int32_t>& assignments) {
        for (const auto& [experiment, variant] : assignments)
            Send(Events::ExperimentAssignment, {{"tw_experiment_id", experiment}, {"tw_variant_id", variant}});
    });
    // The level is the variant here: ExperimentActivationSystem passes the player's variant in its
    // place.
    tracking.TrackExperimentActivation.Listen([this](Experiment experiment, int32_t level) {
        Send(Events::ExperimentActivation, {{"tw_experiment_id", int64_t(experiment)}, {"tw_activation_level", level}});
    });
    tracking.TrackSessionElapsedTime.Listen([this](double seconds) { OnSessionTime(seconds); });
    tracking.TrackDamageNumberEnabled.Listen([this](bool isEnabled) {
        Send(Events::ShowDamageNumbers, {{"IsEnabled", int64_t(isEnabled)}});
    });
    tracking.TrackRating.Listen([this](RatingInteraction rating) {
        Send(Events::RatingInteraction, {{"tw_interaction_type", NameOf(rating)}});
    });

    tracking.TrackLogin.Listen([this](AuthenticationMethod method) {
        Send(Events::Login, {{"method", NameOf(method)}});
    });
    tracking.TrackLogout.Listen([this] { Send(Events::Logout); });
    tracking.TrackAccountCreated.Listen([this](AuthenticationMethod method) {
        Send(Events::AccountCreated, {{"method", NameOf(method)}});
    });
    tracking.TrackAccountDeleted.Listen([this] { Send(Events::AccountDeleted); });
    // Both ids are copied, since the event may wait in the queue after the caller's text is gone.
    tracking.TrackLocalSaveOverwritten.Listen([this](std::string_view oldId, std::string_view newId) {
        Send(Events::LocalSaveOverwritten,
             {{"old_savegame_id", std::string(oldId)}, {"new_savegame_id", std::string(newId)}});
    });

    // Sends one event for each call, and ProgressTracking calls twice when the age and the
    // furthest battle change together. The card, skill and dungeon levels arrive as finished comma
    // lists.
    tracking.TrackProgression.Listen([this](const ProgressEventData& p) {
        Send(Events::Progress, {{"InstallVersion", p.InstallVersion},
                                {"FirstOpenUTC", p.FirstOpenUtc},
                                {"Age", p.Age},
                                {"Timeline", p.Timeline},
                                {"Battle", p.Battle},
                                {"MaxBattleInTimeline", p.MaxBattleInTimeline},
                                {"DamageMultiplier", p.DamageMultiplier},
                                {"HpMultiplier", p.HpMultiplier},
                                {"CardProgress", p.CardProgress},
                                {"SkillProgress", p.SkillProgress},
                                {"DungeonProgress", p.DungeonProgress}});
    });
    tracking.TrackReadyToEvolve.Listen([this](int32_t inAge, int32_t total, bool isFree) {
        Send(Events::ReadyToEvolve,
             {{"BattlesPlayedInAge", inAge}, {"TotalBattlesPlayed", total}, {"IsFree", int64_t(isFree)}});
    });
    // Timeline first, then age, as EvolveTracking passes them. Both are int32_t, so a swap would
    // compile unnoticed.
    tracking.TrackEvolve.Listen([this](int32_t timeline, int32_t age) {
        Send(Events::Evolve, {{"TimelineId", timeline}, {"AgeId", age}});
    });
    tracking.TrackNewSkillDiscovered.Listen([this](ActiveSkill skill, int32_t total) {
        Send(Events::NewSkillDiscovered, {{"Skill", NameOf(skill)}, {"TotalSkillsUnlocked", total}});
    });
    tracking.TrackDailyTaskComplete.Listen([this](int32_t task) { Send(Events::DailyTaskComplete, {{"idx", task}}); });
    tracking.TrackSkillsUsedInBattle.Listen([this](std::span<const ActiveSkill> skills, std::string_view battleType) {
        // Picks another overload of ParametersOf than the one for ads above: it takes the skills
        // and the type of battle.
        Send(Events::SkillsUsedInBattle, ParametersOf(skills, battleType));
    });
    // UsedGems goes out as the text true or false, unlike IsFree above, which is sent as 1 or 0.
    tracking.TrackDoubleBattleReward.Listen([this](int32_t timeline, int32_t age, bool usedGems) {
        Send(Events::DoubleBattleReward,
             {{"TimelineId", timeline}, {"AgeId", age}, {"UsedGems", usedGems ? "true" : "false"}});
    });
    // Five numbers of the same type: the order must match the caller's, as the compiler can't tell
    // them apart.
    tracking.TrackRelicShardDrops.Listen(
        [this](double battle, double withAds, double daily, double total, double totalAds) {
            Send(Events::RelicShardDrops, {{"BattleRelicShards", battle},
                                           {"BattleRelicShardsWithAds", withAds},
                                           {"DailyRelicShards", daily},
                                           {"TotalRelicShards", total},
                                           {"TotalRelicShardsWithAds", totalAds}});
        });

    // Coins change too often.
    tracking.TrackCurrencyReceived.Listen([this](CurrencyType currency, double amount, std::string_view source) {
        // Leaves before Send, so coins take no room in the queue either.
        if (currency == CurrencyType::Coins) return;
        Send(Events::CurrencyReceived, {{"currency_name", NameOf(currency)},
                                        {"currency_amount", amount},
                                        {"currency_source", std::string(source)}});
    });
    tracking.TrackCurrencySpent.Listen([this](CurrencyType currency, double amount, std::string_view sink) {
        if (currency == CurrencyType::Coins) return;
        Send(Events::CurrencySpent,
             {{"currency_name", NameOf(currency)}, {"currency_amount", amount}, {"currency_sink", std::string(sink)}});
    });
    tracking.TrackShopUnlock.Listen([this] { Send(Events::ShopUnlock); });
    tracking.TrackDailyGemsClaim.Listen([this](int32_t pack) { Send(Events::DailyGemsClaim, {{"idx", pack}}); });

    // Makes the handler for a quest event, so that start and completion carry the same parameters.
    // The signal gives the feature first, the event lists it last.
    const auto quest = [this](const char* name) {
        return [this, name](std::string_view feature, std::string_view id, int32_t difficulty) {
            Send(
                name,
                {{"QuestId", std::string(id)}, {"QuestDifficulty", difficulty}, {"FeatureName", std::string(feature)}});
        };
    };
    tracking.TrackQuestStarted.Listen(quest(Events::QuestStarted));
    tracking.TrackQuestCompleted.Listen(quest(Events::QuestCompleted));
    const auto tier = [this](const char* name) {
        // The inner tier is the number of the reward tier and hides the lambda of the same name.
        return [this, name](std::string_view feature, int32_t tier) {
            Send(name, {{"RewardTier", tier}, {"FeatureName", std::string(feature)}});
        };
    };
    tracking.TrackRewardTrackTierUnlocked.Listen(tier(Events::RewardTierUnlock));
    tracking.TrackPaidRewardTrackUnlocked.Listen(tier(Events::PaidRewardTrackUnlock));
    tracking.TrackPrestigeSeen.Listen([this](std::string_view event, int32_t timeline) {
        Send(Events::PrestigeSeenForTheFirstTime, {{"event_name", std::string(event)}, {"timeline_id", timeline}});
    });
    tracking.TrackPrestigeAdjustment.Listen([this](std::string_view event, int32_t prestige, std::string_view time) {
        Send(Events::PrestigeApplied,
             {{"event_name", std::string(event)}, {"prestige", prestige}, {"time", std::string(time)}});
    });
    tracking.TrackVanguardLeaguesOpen.Listen([this] { Send(Events::VanguardLeaguesOpen); });
}

} // namespace

// Install is given the contexts alone; the tracking service reaches the constructor as its first
// argument.
void AddAnalyticsTracker(TrackingService& tracking, Contexts& contexts)
{
    tracking.Install<AnalyticsTracker>(contexts);
}
