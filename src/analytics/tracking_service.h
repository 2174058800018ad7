// Tracking service: everything that the game reports about what happens in it. Features only call:
//     contexts.service.trackingService()->TrackEvolve(timeline, age);
// The trackers decide what to report; each listens to the calls that it needs.
#pragma once

#include "ecs/enums.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

class ContentId;
class GameContext;
struct AdInfo;
struct ContentData;
struct PrismProduct;
struct ProgressEventData;
struct Version;

namespace host {
class DateTime;
template <class K, class V>
class OrderedMap;
} // namespace host

/// Where the player stands when something happens. The numbers count from 0.
struct BattlePlace {
    int32_t timeline = 0;
    int32_t age = 0;    ///< the player's
    int32_t battle = 0; ///< also the age of the enemies
    GameMode mode = GameMode::Normal;
};
BattlePlace GetBattlePlace(const GameContext& game);

/// Called like a function; passes the call on to all listeners, in the order in which they came.
template <class Signature>
class Report;

template <class... Args>
class Report<void(Args...)> {
public:
    void operator()(Args... args) const
    {
        for (const auto& listener : listeners_) listener(args...);
    }
    void Listen(std::function<void(Args...)> listener) { listeners_.push_back(std::move(listener)); }

private:
    std::vector<std::function<void(Args...)>> listeners_;
};

using ContentReport = Report<void(const ContentId&, const ContentData&)>;

class TrackingService {
public:
    /// A name for TrackUserProperty: the analytics service's id for this installation.
    static constexpr char UserPseudoIdProperty[] = "user_pseudo_id";

    TrackingService() = default;
    TrackingService(const TrackingService&) = delete;

    /// Makes a tracker and keeps it. Its constructor gets this service first, to listen to the calls that it needs.
    template <class Tracker, class... Args>
    void Install(Args&&... args)
    {
        trackers_.push_back(std::make_shared<Tracker>(*this, std::forward<Args>(args)...));
    }

    // Advertising. Revenue is in US dollars.
    Report<void(std::string_view adUnitId, int32_t attempt, std::string_view error)> TrackRewardedCantLoad;
    Report<void()> TrackRewardedNotInitialized;
    Report<void(const AdInfo&, double durationSeconds)> TrackRewardedImpression;
    Report<void(const AdInfo&)> TrackRewardedCancelled;
    Report<void(const AdInfo&)> TrackRewardedFailedToDisplay;
    Report<void(std::string_view adUnitId, int32_t attempt, std::string_view error)> TrackInterstitialCantLoad;
    Report<void(const AdInfo&, double durationSeconds)> TrackInterstitialImpression;
    Report<void(const AdInfo&)> TrackInterstitialFailedToDisplay;
    Report<void(const AdInfo&)> TrackAdRevenuePaid;
    Report<void(const AdInfo&, int32_t millisecondsSinceStart)> TrackFirstAdLoadTimeMs;
    Report<void(const AdInfo&)> TrackAdLoaded; ///< for each ad but the first

    // Content
    ContentReport TrackOnContentStarted;
    ContentReport TrackOnContentAbandoned;
    ContentReport TrackOnContentFailed;
    ContentReport TrackOnContentCompleted;
    ContentReport TrackOnContentUnlocked;

    // The installed app and its player's choices
    Report<void(std::string_view name, std::string_view value)> TrackUserProperty;
    Report<void()> TrackRemoteConfigActivated;
    Report<void(const host::DateTime& utc)> TrackFirstOpenTime;
    Report<void(const Version&)> TrackInstallVersion;
    Report<void(std::string_view key)> TrackRemoteConfigKeyActivated;
    Report<void(const PrismProduct&)> TrackInAppPurchase;
    Report<void(int32_t seconds)> TrackIAPTimeOut;
    Report<void(bool consentAll)> TrackConsent;
    Report<void(bool attConsent)> TrackAttConsent;
    /// The variant of each experiment, by its number.
    Report<void(const host::OrderedMap<int32_t, int32_t>&)> TrackExperimentAssignments;
    Report<void(Experiment, int32_t activationLevel)> TrackExperimentActivation;
    Report<void(double realSeconds)> TrackSessionElapsedTime; ///< every frame
    Report<void(bool isEnabled)> TrackDamageNumberEnabled;
    Report<void(RatingInteraction)> TrackRating;

    // The player's account
    Report<void(AuthenticationMethod)> TrackLogin;
    Report<void()> TrackLogout;
    Report<void(AuthenticationMethod)> TrackAccountCreated;
    Report<void()> TrackAccountDeleted;
    Report<void(std::string_view oldId, std::string_view newId)> TrackLocalSaveOverwritten;

    // Progress
    Report<void(const ProgressEventData&)> TrackProgression;
    Report<void(int32_t battlesPlayedInAge, int32_t totalBattlesPlayed, bool isFree)> TrackReadyToEvolve;
    Report<void(int32_t timeline, int32_t age)> TrackEvolve;
    Report<void(ActiveSkill, int32_t totalSkillsUnlocked)> TrackNewSkillDiscovered;
    Report<void(int32_t amount)> TrackCardsGained;
    Report<void(int32_t amount)> TrackRelicsGained;
    Report<void(int32_t task)> TrackDailyTaskComplete;

    // Battles
    Report<void(const BattlePlace&, std::optional<DungeonType>)> TrackBattleStart;
    Report<void(const BattlePlace&, std::optional<DungeonType>, bool isWin)> TrackBattleEnd;
    /// The type is the name of the dungeon's type, or else of the game mode.
    Report<void(std::span<const ActiveSkill>, std::string_view battleType)> TrackSkillsUsedInBattle;
    Report<void(std::string_view unit, const BattlePlace&)> TrackUnlockedUnit;
    Report<void(std::string_view unit, bool isPlayers, const BattlePlace&, std::optional<DungeonType>)>
        TrackUnitSpawned;
    Report<void(std::string_view unit, bool isPlayers, const BattlePlace&, std::optional<DungeonType>)> TrackUnitDied;
    Report<void(int32_t timeline, int32_t age, bool usedGems)> TrackDoubleBattleReward;
    Report<void(double battle, double battleWithAds, double daily, double total, double totalWithAds)>
        TrackRelicShardDrops;

    // Currencies and the shop
    Report<void(CurrencyType, double amount, std::string_view source)> TrackCurrencyReceived;
    Report<void(CurrencyType, double amount, std::string_view sink)> TrackCurrencySpent;
    Report<void()> TrackShopUnlock;
    Report<void(int32_t pack)> TrackDailyGemsClaim;

    // Events and seasons
    Report<void(std::string_view feature, std::string_view quest, int32_t difficulty)> TrackQuestStarted;
    Report<void(std::string_view feature, std::string_view quest, int32_t difficulty)> TrackQuestCompleted;
    Report<void(std::string_view feature, int32_t tier)> TrackRewardTrackTierUnlocked;
    Report<void(std::string_view feature, int32_t tier)> TrackPaidRewardTrackUnlocked;
    Report<void(std::string_view event, int32_t timeline)> TrackPrestigeSeen;
    Report<void(std::string_view event, int32_t prestige, std::string_view time)> TrackPrestigeAdjustment;
    Report<void()> TrackVanguardLeaguesOpen;

private:
    std::vector<std::shared_ptr<void>> trackers_;
};
