// Debug tracker: shows developers what is reported, in the log.
#include "ads/ad_config.h"
#include "ads/ad_info.h"
#include "app/logging.h"
#include "app/prism_product.h"
#include "app/version.h"
#include "ecs/content_id.h"
#include "ecs/contexts.h"
#include "host/log.h"
#include "savegame/records/content.h"
#include "tracking/progress_tracking.h"
#include "tracking/trackers/common.h"
#include "tracking/trackers/trackers.h"

#include <cmath>

using host::Format;

namespace {

const char* TextOf(bool value) { return value ? "True" : "False"; }
// The caller chooses the text for a battle outside a dungeon: "None" for battle ends, empty for
// unit events.
std::string TextOf(std::optional<DungeonType> dungeon, const char* none) { return dungeon ? NameOf(*dungeon) : none; }

/// "0:00:01.5"
std::string DurationText(int32_t milliseconds)
{
    // Splits the whole into days, hours, minutes, seconds and milliseconds, which are printed one
    // by one below.
    const host::TimeSpan time = host::TimeSpan::Milliseconds(milliseconds);
    char text[32];
    std::snprintf(text, sizeof text, "%d:%02d:%02d.%03d", time.hours(), time.minutes(), time.seconds(),
                  time.milliseconds());
    std::string shortest = text;
    // Cuts trailing zeros, and the dot stops the cut before it reaches the seconds. 1500 ms goes
    // from "0:00:01.500" to "0:00:01.5", while 10000 ms goes to "0:00:10." and keeps its last
    // zero.
    shortest.erase(shortest.find_last_not_of('0') + 1);
    // A whole number of seconds leaves the dot at the end, so it goes too.
    if (shortest.back() == '.') shortest.pop_back();
    // Days are put in front only when there are some: 90061500 ms gives "1:1:01:01.5".
    return time.days() ? std::to_string(time.days()) + ":" + shortest : shortest;
}

// Writes a log line for nearly every tracking signal it hears, as readable text. The constructor
// does all the subscribing, and afterwards the object just holds the logger its handlers write to.
// Many handlers capture this, so the object must stay alive and in place as long as the tracking
// service can raise signals.
class DebugTracker {
public:
    DebugTracker(TrackingService& tracking, Contexts& contexts);

private:
    // The text is passed as an argument and not as the format, so braces in a product id or a
    // reason are not taken for placeholders.
    void LogEvent(const std::string& text) const { logger_.Debug("[Tracking]: {0}", text); }
    void LogFirstAd(const AdConfig& config, const AdInfo& ad, int32_t milliseconds) const;

    // Taken from the service context once, in the constructor, and shared by the handlers that
    // capture this.
    const ModuleLogger logger_;
};

// Looks up the ad's unit through all sets of the config to add its type to the log line. The first
// unit with the same id wins and ends the search.
void DebugTracker::LogFirstAd(const AdConfig& config, const AdInfo& ad, int32_t milliseconds) const
{
    for (const AdSetConfig& set : config.AdUnitDatas) {
        for (const AdUnitConfig& unit : set.AdUnits) {
            if (unit.Id != ad.AdUnitId) continue;
            // Type and id are joined without a space between them.
            logger_.Debug("{0} First {1} ad load time: {2} - {3}", TrackingEvents::AdFirstLoadTime,
                          NameOf(unit.Type) + unit.Id, DurationText(milliseconds), ad.text());
            return;
        }
    }
    // Reached when no set contains the id. The load time is still logged, so a gap in the config
    // doesn't hide it.
    logger_.Debug("conf not found {0} - {1}", DurationText(milliseconds), ad.text());
}

DebugTracker::DebugTracker(TrackingService& tracking, Contexts& contexts) : logger_(GetTrackingLogger(contexts.service))
{
    namespace Events = TrackingEvents;

    // This and the similar helpers below build handlers that differ only in a label. The inner
    // lambda copies the pointer to the label, not its text, so labels must be constants or
    // literals that live on.
    const auto ad = [this](const char* name) {
        return [this, name](const AdInfo& ad) { logger_.Debug("{0} - {1}", name, ad.text()); };
    };
    // Like the helper above, for signals that also bring the seconds the ad was shown.
    const auto impression = [this](const char* name) {
        return [this, name](const AdInfo& ad, double seconds) {
            logger_.Debug("{0} - {1} - {2}", name, ad.text(), seconds);
        };
    };
    // The first argument is not logged. The number of attempts and the last error are, which the
    // attribution events leave out.
    const auto cantLoad = [this](const char* name) {
        return [this, name](auto, int32_t attempt, std::string_view error) {
            logger_.Debug("{0}, made {1} attempts with error: {2}", name, attempt, error);
        };
    };
    tracking.TrackRewardedImpression.Listen(impression(Events::RewardedImpression));
    tracking.TrackRewardedCantLoad.Listen(cantLoad(Events::RewardedCantLoad));
    tracking.TrackRewardedCancelled.Listen(ad(Events::RewardedCancelled));
    tracking.TrackRewardedFailedToDisplay.Listen(ad(Events::RewardedFailedToDisplay));
    // The name itself serves as the format here, which works because it contains no braces.
    tracking.TrackRewardedNotInitialized.Listen([this] { logger_.Debug(Events::RewardedNotInitialized); });
    tracking.TrackInterstitialCantLoad.Listen(cantLoad(Events::InterstitialCantLoad));
    tracking.TrackInterstitialImpression.Listen(impression(Events::InterstitialImpression));
    tracking.TrackInterstitialFailedToDisplay.Listen(ad(Events::InterstitialFailedToDisplay));
    // The log uses the signal's own name here, not the "ad_revenue" that the attribution client
    // receives.
    tracking.TrackAdRevenuePaid.Listen(ad("TrackAdRevenuePaid"));
    tracking.TrackFirstAdLoadTimeMs.Listen([this, &contexts](const AdInfo& ad, int32_t milliseconds) {
        // The config is fetched when the signal arrives, not when the handler is added, so it need
        // not exist during the constructor but must be there by then.
        LogFirstAd(*contexts.game.adConfig(), ad, milliseconds);
    });
    tracking.TrackAdLoaded.Listen(ad(Events::AdLoaded));

    // Serves the three ways content can end, which share one line and differ in the word for the
    // outcome.
    const auto ended = [this](const char* how) {
        return [this, how](const ContentId& id, const ContentData& content) {
            // Rounds to whole seconds. In the default rounding mode halves go to the even
            // neighbour, so 2.5 gives 2 and 3.5 gives 4.
            logger_.Debug("Content {0}: {1} After {2}s", how, id.text(), std::nearbyint(content.ElapsedTime));
        };
    };
    // The content data is ignored, as no elapsed time is logged at the start.
    tracking.TrackOnContentStarted.Listen(
        [this](const ContentId& id, auto&) { logger_.Debug("Content started: {0}", id.text()); });
    tracking.TrackOnContentAbandoned.Listen(ended("abandoned"));
    tracking.TrackOnContentFailed.Listen(ended("failed"));
    tracking.TrackOnContentCompleted.Listen(ended("completed"));
    tracking.TrackOnContentUnlocked.Listen(
        [this](const ContentId& id, auto&) { logger_.Debug("Content unlocked: {0}", id.text()); });

    // Logs every property, while the attribution tracker picks out the pseudo user id alone.
    tracking.TrackUserProperty.Listen([this](std::string_view name, std::string_view value) {
        logger_.Debug("User Property: {0} = {1}", name, value);
    });
    tracking.TrackRemoteConfigActivated.Listen([this] { logger_.Debug(Events::RemoteConfigActivation); });
    // One signal gives two lines. The playtime isn't part of the signal but is read from the
    // metrics at that moment, which is why the handler needs contexts.
    tracking.TrackFirstOpenTime.Listen([this, &contexts](const host::DateTime& time) {
        logger_.Debug("{0}: {1}", Events::FirstOpenTime, time.ticks());
        logger_.Debug("{0}: {1}", Events::LifetimePlaytimeInSeconds, TotalPlaytimeText(contexts));
    });
    // Logs the packed number, so 1.57.2 appears as 15702.
    tracking.TrackInstallVersion.Listen(
        [this](const Version& version) { logger_.Debug("{0}: {1}", Events::InstallVersion, NumberOf(version)); });
    tracking.TrackRemoteConfigKeyActivated.Listen([this](std::string_view key) {
        // The cut at 40 characters includes the prefix of 6, so up to 34 characters of the key
        // remain. Keys with the same first 34 look alike in the log.
        logger_.Trace("RemoteConfig key activated: {0}", Format("tw_rc_{0}", key).substr(0, 40));
    });
    // Id and price go out as two separate lines, in this order.
    tracking.TrackInAppPurchase.Listen([this](const PrismProduct& product) {
        LogEvent("InApp Purchase: " + product.StoreId);
        LogEvent(Format("InAppPurchase-Price:{0}", product.Metadata.LocalizedPrice));
    });
    tracking.TrackIAPTimeOut.Listen([this](int32_t seconds) { LogEvent(Format("IAP Timeout {0}", seconds)); });
    // This handler and a few others below write to the host's log directly and so need no this.
    tracking.TrackConsent.Listen([](bool all) { host::log().Info(Format("{0} {1}", Events::Consent, TextOf(all))); });
    tracking.TrackAttConsent.Listen(
        [](bool consent) { host::log().Info(Format("{0} {1}", Events::AttConsent, TextOf(consent))); });
    // One line for each experiment, in the map's order; an empty map logs nothing.
    tracking.TrackExperimentAssignments.Listen([this](const host::OrderedMap<int32_t, int32_t>& assignments) {
        for (const auto& [experiment, variant] : assignments)
            logger_.Debug("Experiment Assignment: {0} = {1}", experiment, variant);
    });
    tracking.TrackExperimentActivation.Listen([this](Experiment experiment, int32_t level) {
        // The experiment is shown as a number, the same form in which the assignments above list
        // theirs.
        logger_.Debug("Experiment Activation: {0}, Activation Level: {1}", int32_t(experiment), level);
    });
    tracking.TrackDamageNumberEnabled.Listen([this](bool isEnabled) {
        logger_.Info("{0} [ShowDamageNumbers: {1}]", Events::ShowDamageNumbers, TextOf(isEnabled));
    });
    tracking.TrackRating.Listen(
        [this](RatingInteraction rating) { LogEvent("Rating Interaction: " + NameOf(rating)); });

    // The arguments are matched to the format by position, from 0 to 10. A new field needs its
    // place in both lists, and inserting one in the middle shifts all numbers after it.
    tracking.TrackProgression.Listen([this](const ProgressEventData& p) {
        logger_.Info("Progression: [InstallVersion: {0}] [FirstOpenUtc: {1}] [Age: {2}] [Timeline: {3}] [Battle: {4}]  "
                     "[MaxBattleInTimeline: {5} [DamageMultiplier: {6}] [HpMultiplier: {7}] [CardProgress: {8}] "
                     "[SkillProgress: {9}] [DungeonProgress: {10}]",
                     p.InstallVersion, p.FirstOpenUtc, p.Age, p.Timeline, p.Battle, p.MaxBattleInTimeline,
                     p.DamageMultiplier, p.HpMultiplier, p.CardProgress, p.SkillProgress, p.DungeonProgress);
    });
    // The two counts sit side by side with the same type, so swapping them would compile and only
    // show in the log.
    tracking.TrackReadyToEvolve.Listen([this](int32_t inAge, int32_t total, bool isFree) {
        LogEvent(Format("{0} - battlesPlayedInAge: {1} - totalBattlesPlayed: {2} - isFree: {3}", Events::ReadyToEvolve,
                        inAge, total, TextOf(isFree)));
    });
    tracking.TrackEvolve.Listen([this](int32_t timeline, int32_t age) {
        logger_.Info("{0} [TimelineId: {1}] [AgeId: {2}]", Events::Evolve, timeline, age);
    });
    tracking.TrackNewSkillDiscovered.Listen([this](ActiveSkill skill, int32_t total) {
        logger_.Info("{0} [Skill: {1}, TotalSkillsUnlocked: {2}]", Events::NewSkillDiscovered, NameOf(skill), total);
    });
    tracking.TrackDailyTaskComplete.Listen(
        [](int32_t task) { host::log().Info(Format("{0} {1}", Events::DailyTaskComplete, task)); });

    tracking.TrackBattleEnd.Listen([this](const BattlePlace& at, std::optional<DungeonType> dungeon, bool isWin) {
        // Battle, timeline and age are counted from 0 in the data and shown from 1, so battle 2
        // appears as 3. The unit lines below print the raw numbers, so the same battle reads one
        // lower there.
        logger_.Info("Battle {0} is {1} in Timeline {2}, Age {3} in {4} mode with DungeonType {5}", at.battle + 1,
                     isWin ? "Won" : "Lost", at.timeline + 1, at.age + 1, NameOf(at.mode), TextOf(dungeon, "None"));
    });
    tracking.TrackSkillsUsedInBattle.Listen([this](std::span<const ActiveSkill> skills, std::string_view battleType) {
        std::string text = Format("{0} BattleType: {1}, ", Events::SkillsUsedInBattle, battleType);
        // Numbers the skills from 0 as ParametersOf does, so the line can be compared with the
        // attribution event. Each entry ends in a comma and a space, the last one too.
        for (size_t i = 0; i < skills.size(); ++i) text += Format("Skill{0}: {1}, ", i, NameOf(skills[i]));
        // The finished text is an argument here as well, so its content isn't read as a format.
        logger_.Info("{0}", text);
    });
    tracking.TrackUnlockedUnit.Listen([this](std::string_view unit, const BattlePlace& at) {
        LogEvent(Format("Unit {0} unlocked in age {1}, battle {2}, timeline {3}, game mode {4}", unit, at.age,
                        at.battle, at.timeline, NameOf(at.mode)));
    });
    // Shared by spawning and dying. The flag becomes "player" or "enemy", and outside a dungeon
    // the type at the end stays empty.
    const auto unit = [this](const char* what) {
        return [this, what](std::string_view unit, bool isPlayers, const BattlePlace& at,
                            std::optional<DungeonType> dungeon) {
            LogEvent(Format("Unit {0} {1} {2} in age {3}, battle {4}, timeline {5}, game mode {6}, dungeon type {7}",
                            unit, isPlayers ? "player" : "enemy", what, at.age, at.battle, at.timeline, NameOf(at.mode),
                            TextOf(dungeon, "")));
        };
    };
    tracking.TrackUnitSpawned.Listen(unit("spawned"));
    tracking.TrackUnitDied.Listen(unit("died"));
    tracking.TrackDoubleBattleReward.Listen([this](int32_t timeline, int32_t age, bool usedGems) {
        logger_.Info("{0} [TimelineId: {1}] [AgeId: {2}] [UsedGems: {3}]", Events::DoubleBattleReward, timeline, age,
                     TextOf(usedGems));
    });
    // All five values are doubles, so their order in the lambda must match the signal's; the
    // compiler would not notice a swap.
    tracking.TrackRelicShardDrops.Listen(
        [this](double battle, double withAds, double daily, double total, double totalAds) {
            LogEvent(Format("{0} - battleRelicShards: {1} - battleRelicShardsWithAds: {2} - dailyRelicShards: {3} - "
                            "totalRelicShards: {4} - totalRelicShardsWithAds: {5}",
                            Events::RelicShardDrops, battle, withAds, daily, total, totalAds));
        });

    // Receiving and spending share this form. The second label names the reason, so that income
    // shows a source and spending a sink.
    const auto moved = [this](const char* name, const char* reasonName) {
        return [this, name, reasonName](CurrencyType currency, double amount, std::string_view reason) {
            logger_.Debug("{0} - currency_name: {1}, currency_amount: {2}, {3}: {4}", name, NameOf(currency), amount,
                          reasonName, reason);
        };
    };
    tracking.TrackCurrencyReceived.Listen(moved(Events::CurrencyReceived, "currency_source"));
    tracking.TrackCurrencySpent.Listen(moved(Events::CurrencySpent, "currency_sink"));
    tracking.TrackShopUnlock.Listen([] { host::log().Info(Events::ShopUnlock); });
    tracking.TrackDailyGemsClaim.Listen(
        [](int32_t pack) { host::log().Info(Format("{0} {1}", Events::DailyGemsClaim, pack)); });

    // The signal brings the feature first, but the line puts the quest id in front and the feature
    // last.
    const auto quest = [this](const char* name) {
        return [this, name](std::string_view feature, std::string_view id, int32_t difficulty) {
            logger_.Info("{0} [QuestId: {1}] [Difficulty: {2}] [FeatureName: {3}]", name, id, difficulty, feature);
        };
    };
    tracking.TrackQuestStarted.Listen(quest(Events::QuestStarted));
    tracking.TrackQuestCompleted.Listen(quest(Events::QuestCompleted));
    tracking.TrackRewardTrackTierUnlocked.Listen([this](std::string_view feature, int32_t tier) {
        logger_.Info("{0} [RewardTier: {1}] [FeatureName: {2}]", Events::RewardTierUnlock, tier, feature);
    });
    // Here the parts follow the event name bare and without labels, so their order alone tells
    // them apart.
    tracking.TrackPrestigeSeen.Listen([this](std::string_view event, int32_t timeline) {
        LogEvent(Format("{0} {1} {2}", Events::PrestigeSeenForTheFirstTime, event, timeline));
    });
    tracking.TrackPrestigeAdjustment.Listen([this](std::string_view event, int32_t prestige, std::string_view time) {
        LogEvent(Format("{0} {1} {2} {3}", Events::PrestigeApplied, event, prestige, time));
    });
    tracking.TrackVanguardLeaguesOpen.Listen([this] { LogEvent(Events::VanguardLeaguesOpen); });
}

} // namespace

// Hands the creation of the tracker to the tracking service; contexts is captured by reference in
// some handlers and must outlive them.
void AddDebugTracker(TrackingService& tracking, Contexts& contexts) { tracking.Install<DebugTracker>(contexts); }
