/*
 * Runs the life of a season's quests, from the day on which they are drawn to their removal at its
 * end. The config's seeds are the plan, and the length of the record's list tells which seed is
 * next. A timer on the quests' feature entity sets the pace: when it ends, every due quest gets a
 * type, a target, a record and an entity, and the timer is set for the next batch. Further systems
 * react to the new entities and add reward and lock. New quests are only drawn while the server
 * time is reliable.
 */
#include "season/quests/season_quests.h"

#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "backend/server_time.h"
#include "config/quests_config.h"
#include "currency/sources.h"
#include "host/random.h"
#include "quests/quests.h"
#include "savegame/records/season.h"
#include "season/last_chance.h"
#include "season/pass.h"
#include "season/quests/availability.h"
#include "season/season.h"
#include "unlocks/unlocks.h"

namespace {

constexpr double kSoon = 0.1; ///< seconds; when the feature's timer ends, the quests that are due appear

std::span<const SlayerSeasonQuestSeed> seeds() { return QuestSlayerQuestsConfig().QuestSeeds; }

// Callers use the count as the length of a prefix, so the seeds must be sorted by day. With days
// 0, 0, 1 and 3, day 1 gives 3: the first three seeds are due and the last is not.
size_t SeedsDueOn(int32_t day)
{
    return size_t(std::ranges::count_if(seeds(), [&](const SlayerSeasonQuestSeed& seed) { return seed.Day <= day; }));
}

int32_t DaysSinceStart(const GameEntity& season)
{
    // Whole days only: 47 hours after the start, this is still 1.
    return (DateTimeProvider::UtcNow() - season.startTimeRef().StartTimeUtc).days();
}

/// Draws the types of the seeds in their order.
class QuestDraw {
public:
    QuestType Next(GameContext& game, const SlayerSeasonQuestSeed& seed, int32_t daysLeft)
    {
        // The set belongs to one day and is emptied when a seed of another day arrives. For days
        // 2, 2 and 3, the second seed sees the group of the first, and the third sees none. The
        // initial 0 does no harm, as the set is empty then anyway.
        if (std::exchange(batchDay_, seed.Day) != seed.Day) batchGroups_.clear();
        const QuestType type =
            SelectNextQuestType(GetAvailableQuestTypes(game, daysLeft, seed.Difficulty, batchGroups_));
        // An empty id means no group. If it were noted, it would shut out every other quest
        // without a group on that day.
        if (const std::string& group = GetQuestConfig(type).QuestGroupId; !group.empty()) batchGroups_.insert(group);
        return type;
    }

private:
    int32_t batchDay_ = 0;
    QuestGroups batchGroups_;
};

GameEntity* GetQuestsFeature(const GameContext& game)
{
    return game.GetEntityWithFeature(Features::SlayerSeasonQuests);
}

ecs::Group<GameEntity>& QuestsOf(GameContext& game) { return game.GetGroup(GameMatcher::SlayerSeasonQuest()); }

void CreateSeasonQuest(GameContext& game, GameEntity& season, const std::shared_ptr<SlayerSeasonQuestSavegame>& record,
                       bool isPassQuest)
{
    // The quest works on the inner record. The outer one is handed along because it owns that
    // memory.
    GameEntity& quest = CreateQuestEntity(game, {record, &record->QuestSavegame});
    // The reward system only accepts quests with this reference, and the clean-up at the season's
    // end uses it to find the season.
    quest.AddEventRef(season);
    quest.isPremium(isPassQuest);
}

struct SlayerSeasonQuestSetupSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity& season) override
    {
        GameEntity* feature = GetQuestsFeature(game);
        // The entity is made once and then serves later seasons too, with a new reference and a
        // new timer.
        if (!feature) {
            feature = &game.CreateEntity();
            feature->AddFeature(Features::SlayerSeasonQuests);
            feature->isLocked(!IsFeatureUnlocked(game, Features::SlayerSeason));
            feature->isShowRemainingSeconds(true);
        }
        feature->ReplaceEventRef(season);
        // The end of this short timer wakes SlayerSeasonCreateQuestSystem, so the first quests of
        // a season take the same path as all later ones.
        feature->ReplaceTimer(kSoon);
    }
};

struct SlayerSeasonsQuestsUnlockSystem final : GameReaction {
    explicit SlayerSeasonsQuestsUnlockSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::SlayerSeason); }
    void Execute(GameEntities) override
    {
        GameEntity* feature = GetQuestsFeature(game);
        // The unlock can come before there was a season. Nothing is lost then, because the setup
        // reads the state of the lock when it makes the entity.
        if (!feature) return;
        feature->isLocked(false);
        feature->ReplaceTimer(kSoon);
    }
};

struct SlayerSeasonLoadQuestsSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity& season) override
    {
        const EventSlayerSeasonSavegame* record = TryGetSlayerSeasonSavegame(season);
        // Record and seed belong together by their index, so the order of the seeds must not
        // change during a season. The config decides whether a quest needs the pass, and the
        // record's own flag only steps in when the list of seeds has become shorter.
        for (size_t i = 0; record && i < record->QuestSavegames.size(); ++i) {
            const auto& quest = record->QuestSavegames[i];
            CreateSeasonQuest(game, season, quest, i < seeds().size() ? seeds()[i].IsPassQuest : quest->IsPassQuest);
        }
    }
};

struct SlayerSeasonQuestsDestroyOnEventEndedSystem final : SeasonEndReaction {
    using SeasonEndReaction::SeasonEndReaction;
    void End(GameEntity&) override
    {
        for (GameEntity& quest : QuestsOf(game)) {
            const GameEntity* season = quest.eventRefOr(nullptr).get();
            // Quests of a season that is still active are kept, while those whose season is gone
            // or over are removed.
            if (!season || !season->isActiveEvent()) quest.isDestroyed(true);
        }
        if (GameEntity* feature = GetQuestsFeature(game)) feature->isNotification(false);
    }
};

struct SlayerSeasonCreateQuestSystem final : GameReaction {
    explicit SlayerSeasonCreateQuestSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::Timer()), AddedOrRemoved(GameMatcher::ServerTimeStatus()))
    {}
    void Execute(GameEntities) override
    {
        // Any timer that ends wakes this system, so it often runs with nothing to do. That is
        // harmless, because the comparison with the record below lets each seed through just once.
        if (!IsSlayerQuestFeatureUnlocked(game) || !IsServerTimeInSyncAndReliable(game)) return;
        const RunningSeason season = GetRunningSeason(game);
        if (!season) return;
        const size_t due = SeedsDueOn(DaysSinceStart(*season.entity));
        if (season.record->QuestSavegames.size() >= due) return;

        QuestDraw draw;
        // With 4 quests in the record and 7 due, seeds 4, 5 and 6 are drawn. A player who was away
        // for days gets all the missed ones at once.
        for (size_t i = season.record->QuestSavegames.size(); i < due; ++i) CreateQuest(season, seeds()[i], draw);
        // Only an open tab needs the refresh, as one that opens later builds its rows from the
        // entities.
        if (ui.GetEntityWithSlayerSeasonTabType(SlayerSeasonTabType::Quests)) GetQuestsFeature(game)->isRefresh(true);
    }
    void CreateQuest(const RunningSeason& season, const SlayerSeasonQuestSeed& seed, QuestDraw& draw)
    {
        // Counted from now and not from the seed's day, so a quest that is made late is only asked
        // for what still fits. A started day is not counted: 2 days and 5 hours give 2.
        const int32_t daysLeft = (season.entity->endTimeRef().EndTimeUtc - DateTimeProvider::UtcNow()).days();
        const QuestType type = draw.Next(game, seed, daysLeft);
        // The types on the list were tested for this difficulty. PlayBattles can also come as the
        // fallback, so the config needs a target for it at every difficulty that a seed uses.
        const QuestTarget& target = *GetQuestConfig(type).Find(seed.Difficulty);

        const auto record = std::make_shared<SlayerSeasonQuestSavegame>();
        record->IsPassQuest = seed.IsPassQuest;
        record->QuestSavegame.QuestType = type;
        record->QuestSavegame.QuestDifficulty = seed.Difficulty;
        // The upper bound is not drawn, hence the 1: a range from 10 to 15 can give 15.
        record->QuestSavegame.Target = host::random().Range(target.TargetMin, target.TargetMax + 1);
        // This also marks the seed as used, because the next run starts at the length of this
        // list.
        season.record->QuestSavegames.push_back(record);
        CreateSeasonQuest(game, *season.entity, record, seed.IsPassQuest);
        contexts.service.trackingService()->TrackQuestStarted(Features::SlayerSeason, host::EnumName(type),
                                                              int32_t(seed.Difficulty));
    }
};

struct SlayerSeasonQuestRewardSetupSystem final : GameReaction {
    explicit SlayerSeasonQuestRewardSetupSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::QuestDifficulty()))
    {}
    bool Accepts(const GameEntity& quest) const override { return quest.hasEventRef(); }
    void Execute(GameEntities quests) override
    {
        for (GameEntity* quest : quests) {
            GameEntity& reward = GetQuestReward(quest->questDifficulty()).CreateRewardEntity(game);
            reward.AddCurrencySource(CurrencySources::SharedSources::Quest);
            quest->ReplaceReward(reward);
        }
    }
};

struct SlayerSeasonQuestLockedSystem final : GameReaction {
    explicit SlayerSeasonQuestLockedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::QuestSavegame())) {}
    void Execute(GameEntities quests) override
    {
        // Only quests of the pass are locked, and only while the season's record lacks it.
        if (const RunningSeason season = GetRunningSeason(game))
            for (GameEntity* quest : quests) quest->isLocked(quest->isPremium() && !season.record->PaidTrackUnlocked);
    }
};

/// A pass that is bought as a last chance is that of a past season. SlayerSeasonPassClaimSystem, which ends that offer,
/// runs later.
struct SlayerSeasonQuestUnlockOnPassSystem final : GameReaction {
    explicit SlayerSeasonQuestUnlockOnPassSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& reward) const override { return IsSlayerPass(reward) && !FindLastChanceOffer(game); }
    void Execute(GameEntities) override
    {
        // The lock is taken off directly and not worked out from the record, whose flag is only
        // set later, by SlayerSeasonPassClaimSystem.
        for (GameEntity& quest : QuestsOf(game)) quest.isLocked(false);
    }
};

struct SlayerSeasonQuestTimerSystem final : GameReaction {
    explicit SlayerSeasonQuestTimerSystem(Contexts& all)
        : GameReaction(all, Lost(GameMatcher::Timer()), Gained(GameMatcher::ServerTimeStatus()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.hasServerTimeStatus() || IsFeature(entity, Features::SlayerSeasonQuests);
    }
    void Execute(GameEntities) override
    {
        if (!IsServerTimeInSyncAndReliable(game)) return;
        // The batch whose time has just come counts as due and is no longer in this list, so the
        // first entry is the next one.
        const std::vector<QuestBatch> batches = HowManyQuestBatchesAreUpcomingWhen(game);
        if (batches.empty()) return;
        // If a batch is due 48 hours after the start and 36 have passed, the timer gets 43200
        // seconds. After the last batch no timer is set, and the chain ends.
        GetQuestsFeature(game)->ReplaceTimer((batches.front().dateUtc - DateTimeProvider::UtcNow()).totalSeconds());
    }
};

struct SlayerSeasonQuestsNotificationSystem final : GameReaction {
    explicit SlayerSeasonQuestsNotificationSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Complete()), Gained(GameMatcher::Claimed()),
                       Lost(GameMatcher::Locked()))
    {}
    bool Accepts(const GameEntity& quest) const override { return quest.isSlayerSeasonQuest(); }
    void Execute(GameEntities) override
    {
        bool isWaiting = false;
        // All quests are looked at again, so the notification stays after a claim as long as
        // another reward is waiting.
        for (const GameEntity& quest : QuestsOf(game)) isWaiting |= IsQuestClaimable(quest);
        GetQuestsFeature(game)->isNotification(isWaiting);
    }
};

struct TrackQuestCompletedSystem final : GameReaction {
    explicit TrackQuestCompletedSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Complete())) {}
    // A quest that is already claimed when it gains `Complete`, as a loaded one can be, is not
    // reported.
    bool Accepts(const GameEntity& quest) const override { return quest.hasQuestType() && !quest.isClaimed(); }
    void Execute(GameEntities quests) override
    {
        for (const GameEntity* quest : quests)
            contexts.service.trackingService()->TrackQuestCompleted(
                Features::SlayerSeason, host::EnumName(quest->questType()), int32_t(quest->questDifficulty()));
    }
};

} // namespace

std::vector<QuestBatch> HowManyQuestBatchesAreUpcomingWhen(GameContext& game)
{
    std::vector<QuestBatch> batches;
    const GameEntity* season = TryGetSlayerSeasonEventEntity(game);
    if (!season) return batches;
    // Seeds of one day stand next to each other, so comparing with the last batch is enough to
    // merge them. Remaining seeds for days 3, 3 and 5 give two batches, at the start plus 3 and
    // plus 5 days.
    for (const SlayerSeasonQuestSeed& seed : seeds().subspan(SeedsDueOn(DaysSinceStart(*season))))
        if (batches.empty() || batches.back().day != seed.Day)
            batches.push_back({seed.Day, season->startTimeRef().StartTimeUtc + host::TimeSpan::Days(seed.Day)});
    return batches;
}

void DryRunQuests(GameContext& game, int32_t daysSinceStart)
{
    constexpr int32_t kSeasonDays = 14;
    QuestDraw draw;
    // Nothing is stored: what remains is the log of each choice. All draws use the same number of
    // days left, for example 9 on day 5, just as when a player catches up on that day.
    for (const SlayerSeasonQuestSeed& seed : seeds().first(SeedsDueOn(daysSinceStart)))
        draw.Next(game, seed, kSeasonDays - daysSinceStart);
}

SlayerSeasonQuestFeature::SlayerSeasonQuestFeature(Contexts& contexts)
{
    // Stands first because later systems use the feature entity that it makes.
    Add<SlayerSeasonQuestSetupSystem>(contexts);
    Add<SlayerSeasonsQuestsUnlockSystem>(contexts);
    Add<SlayerSeasonLoadQuestsSystem>(contexts);
    Add<SlayerSeasonQuestsDestroyOnEventEndedSystem>(contexts);
    Add<SlayerSeasonCreateQuestSystem>(contexts);
    Add<SlayerSeasonQuestRewardSetupSystem>(contexts);
    Add<SlayerSeasonQuestLockedSystem>(contexts);
    Add<SlayerSeasonQuestUnlockOnPassSystem>(contexts);
    Add<SlayerSeasonQuestTimerSystem>(contexts);
    Add<SlayerSeasonQuestsNotificationSystem>(contexts);
    Add<TrackQuestCompletedSystem>(contexts);
}
