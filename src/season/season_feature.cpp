/*
 * Builds the season out of small systems that share the feature entity, the season's event entity
 * and its saved record. Setup makes the feature entity with its unlock rule and battle clock. When
 * a season's entity appears, the start reactions give it its configuration and index and prepare
 * the displayed skulls and the past record. After that, each change of skulls leads to the checks
 * for the last tier, the copy to the past record and the tracking of new tiers.
 */
#include "season/season_feature.h"

#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "app/event_names.h"
#include "app/feature_names.h"
#include "calendar/events.h"
#include "calendar/schedule.h"
#include "calendar/season_look.h"
#include "quests/quests.h"
#include "rewards/reward_track.h"
#include "savegame/records/savegame.h"
#include "season/pass.h"
#include "season/quests/season_quests.h"
#include "season/season.h"
#include "season/skulls.h"
#include "season/tiers.h"
#include "season/tracks.h"
#include "season/unclaimed.h"
#include "season/views/bubble.h"
#include "unlocks/unlocks.h"

namespace {

struct SlayerSeasonFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature = game.CreateEntity();
        // The skull drops find this entity by its feature and use it without a null check, so it
        // has to exist before their systems run.
        feature.AddFeature(Features::SlayerSeason);
        // Seasons once opened earlier, and stay open for players who played one then.
        if (game.gameSavegame()->MigrationsSaveGame.Migration_50_SaveGame.SlayerSeasonWasActive)
            feature.AddAgeReachedUnlock(0, 2);
        else
            feature.AddTimeLineUnlock(TimeLineCountUnlocks::SlayerSeason);
        // The unlock rule has to be on the entity by now, since the lock is derived from it.
        feature.isLocked(!Unlocks::ShouldBeUnlocked(feature));
        feature.AddDuration(0); // in battle since the last skull (skulls.cpp)
        feature.isResetDaily(true);
    }
};

struct SlayerSeasonSeasonalConfigSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity& season) override
    {
        // The component holds a pointer to the configuration, not a copy, so the configuration
        // must outlive it.
        season.ReplaceSeasonalSlayerSeasonConfig(&GetSeasonalSlayerSeasonConfig(game));
    }
};

// Chooses the configuration again when the app returns from a pause. The season's entity may have
// lived through it, and then no start reaction fires.
struct SlayerSeasonSeasonalConfigUpdateSystem final : AppReaction {
    explicit SlayerSeasonSeasonalConfigUpdateSystem(Contexts& all) : AppReaction(all, Removed(AppMatcher::AppPaused()))
    {}
    void Execute(AppEntities) override
    {
        if (GameEntity* season = TryGetSlayerSeasonEventEntity(game))
            season->ReplaceSeasonalSlayerSeasonConfig(&GetSeasonalSlayerSeasonConfig(game));
    }
};

struct SlayerSeasonEventSetupOnActiveEventSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity& season) override
    {
        // Derived from the start time and not counted up, so each start of the game gives the same
        // season the same index.
        season.ReplaceCount(GetSeasonIndex(season.startTimeRef().StartTimeUtc));
        // Skulls that the counter had not shown before the game was closed count as shown from
        // here on.
        if (EventSlayerSeasonSavegame* record = TryGetSlayerSeasonSavegame(season))
            record->DisplayedSkullAmount = record->SkullAmount;
    }
};

struct SlayerSeasonEventAddToPastEventsOnActiveEventSystem final : SeasonStartReaction {
    using SeasonStartReaction::SeasonStartReaction;
    void Start(GameEntity& season) override
    {
        // Makes the past record before any skull arrives. Players who have not unlocked the
        // feature get none from here.
        if (IsFeatureUnlocked(game, Features::SlayerSeason)) CopySlayerSeasonProgressToPastEvent(game, season);
    }
};

/// The last tier brings the badge.
struct SlayerSeasonEventIsMaxedSystem final : SkullsReaction {
    using SkullsReaction::SkullsReaction;
    void Count(const RunningSeason& season) override
    {
        // Skulls can still change after the last tier is open; the flag ends those calls before
        // the tiers are computed.
        if (season.entity->isMaxed() || !GetSlayerSeasonTierValues(game, season.record->SkullAmount).isLast) return;
        season.entity->isMaxed(true);
        season.entity->isComplete(true);
        // Sets the saved badge tier and tests its old value in one step. The flags above live on
        // the entity and are set anew after a restart, while the saved 1 keeps the badge from
        // being given twice. The record can't be null here, because the season's own record was
        // found through it.
        if (std::exchange(GetEventSavegameUntilStopped(*season.entity)->BadgeTier, 1) == 1) return;
        GameEntity& badge = game.CreateEntity();
        badge.AddRewardType(RewardType::Badge);
        badge.AddEventBadge(EventNames::SlayerSeason);
        badge.AddLevel(1);
        badge.isClaim(true);
    }
};

struct SlayerSeasonSkullsOwnedUpdateSavegameSystem final : SkullsReaction {
    using SkullsReaction::SkullsReaction;
    void Count(const RunningSeason& season) override { CopySlayerSeasonProgressToPastEvent(game, *season.entity); }
};

struct SlayerSeasonNewRewardTierUnlockedSystem final : SkullsReaction, ecs::InitializeSystem {
    using SkullsReaction::SkullsReaction;
    // Takes the tier already reached as reported, so that a restart does not track old tiers
    // again. Without a running season it stays at 0.
    void Initialize() override
    {
        if (const RunningSeason season = GetRunningSeason(game))
            reported_ = GetCurrentTier(game, season.record->SkullAmount);
    }
    void Count(const RunningSeason& season) override
    {
        const int32_t tier = GetCurrentTier(game, season.record->SkullAmount);
        if (tier <= reported_) return;
        // One gain may open several tiers, and each is tracked: from 3 to 5, this sends 4 and then
        // 5. The content data gets only the highest.
        while (reported_ < tier)
            contexts.service.trackingService()->TrackRewardTrackTierUnlocked(Features::SlayerSeason, ++reported_);
        ReplaceContentData(*season.entity, {{AttachedParams::MaxTier, tier}});
    }
    int32_t reported_ = 0; ///< the highest tier of this run, whatever the season
};

} // namespace

SlayerSeasonFeature::SlayerSeasonFeature(Contexts& contexts)
{
    Add<SlayerLessRewardsFeature>(contexts);
    Add<SlayerSeasonFeatureInitializeSystem>(contexts);
    AddTrackSetupSystems(*this, contexts);
    Add<SlayerSeasonSeasonalConfigSystem>(contexts);
    Add<SlayerSeasonSeasonalConfigUpdateSystem>(contexts);
    Add<QuestFeature>(contexts);
    Add<SlayerSeasonQuestFeature>(contexts);
    Add<SlayerSeasonEventSetupOnActiveEventSystem>(contexts);
    Add<SlayerSeasonEventAddToPastEventsOnActiveEventSystem>(contexts);
    AddSkullDropSystems(*this, contexts);
    // Sets the badge tier that the system added next copies into the past record, so keep the two
    // in this order.
    Add<SlayerSeasonEventIsMaxedSystem>(contexts);
    Add<SlayerSeasonSkullsOwnedUpdateSavegameSystem>(contexts);
    AddTrackCardConversionSystem(*this, contexts);
    AddUnclaimedRewardsSystem(*this, contexts);
    AddTrackUpkeepSystems(*this, contexts);
    Add<SlayerSeasonNewRewardTierUnlockedSystem>(contexts);
    AddSeasonBubbleSystems(*this, contexts);
    AddSeasonPassSystems(*this, contexts);
}
