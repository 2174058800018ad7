/*
 * Takes missions from offer to reward through systems that react to flags and components on the
 * mission entity. Chosen companions set the chance of success, Apply starts the countdown, the
 * loss of the Timer draws the result, and Claim marks the mission destroyed, which leads to the
 * cleanup. Mission entities and savegame records live side by side, so steps that start, end,
 * abort or remove a mission change both. A day change replaces the offers but spares what was
 * started. The order in which the constructor at the end adds the systems matters.
 */
#include "collections/missions/missions.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "backend/server_time.h"
#include "collections/missions/mission_board.h"
#include "collections/missions/mission_views.h"
#include "config/missions_config.h"
#include "ecs/bases.h"
#include "gacha/slots.h"
#include "host/log.h"
#include "host/random.h"
#include "platform/push_notifications.h"
#include "savegame/changes.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

MissionsSavegame& GetMissionsSavegame(const GameContext& game) { return game.gameSavegame()->MissionsSavegame; }

// A mission leaves this group as soon as it is marked destroyed, so its place counts as free at
// once.
ecs::Group<GameEntity>& MissionsOnBoard(GameContext& game)
{
    return game.GetGroup(GameMatcher::Mission().NoneOf(GameMatcher::Destroyed()));
}

// The new record is built before it is added, so its creation sees the list without it. The
// reference points into Missions: use it before that list changes again.
const std::shared_ptr<MissionSavegame>& AddMissionRecord(GameContext& game)
{
    return GetMissionsSavegame(game).Missions.emplace_back(CreateNewMissionSavegame(game));
}

// Counts entities, not records. With a maximum of 3 and one mission still running, it adds two
// records and an entity for each. The loop ends because the created missions join the group.
void FillBoard(GameContext& game)
{
    while (MissionsOnBoard(game).size() < game.missionsConfig()->MaxMissionCount)
        CreateMissionFromSavegame(game, AddMissionRecord(game));
}

// Undoes both sides of the link, the companion's mission and the mission's list. A second call
// finds no list and returns, so several systems may free the same mission.
void FreeCompanions(GameEntity& mission)
{
    if (!mission.hasAssignedCompanions()) return;
    for (const GameEntityRef& companion : mission.assignedCompanions())
        if (companion) companion->TryRemoveAssignedMission();
    mission.RemoveAssignedCompanions();
}

// Removing the Timer also wakes MissionEndSystem, which draws a result if the mission still counts
// as running. Clear Apply first if no result is wanted, as the abort does.
void StopCountdown(GameEntity& mission)
{
    mission.TryRemoveEndDate();
    mission.TryRemoveTimer();
    mission.TryRemoveRemainingSeconds();
}

// Limits a trigger to missions, since flags such as Claim are also set on other entities, for
// example the skip.
struct MissionReaction : GameReaction {
    using GameReaction::GameReaction;
    bool Accepts(const GameEntity& entity) const override { return entity.isMission(); }
};

struct MissionsFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature =
            CreateFeature(game, Features::Missions, &GameEntity::AddTimeLineUnlock, TimeLineCountUnlocks::Missions);
        feature.isResetDaily(true);
        feature.isLocalTime(true);
        feature.isShowRemainingSeconds(true);
    }
};

/// The board waits for the first server time: until then nobody knows what has ended.
struct MissionCreateSystem final : GameReaction {
    explicit MissionCreateSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ServerTimeStatus())) {}
    void Execute(GameEntities) override
    {
        // The exchange returns the old value: false on the first run, which goes on, and true on
        // later ones, which stop here.
        if (std::exchange(isDone_, true)) return;
        MissionsSavegame& saved = GetMissionsSavegame(game);
        if (IsNextDayLocalTime(saved.LastMissionDay)) {
            // Finished missions survive this too, because MissionEndSystem leaves
            // StartedMissionSavegame set. With a maximum of 3 and one started record, two new ones
            // follow. FillBoard would not fit here, as it makes an entity along with each record,
            // and the loop below does that for old and new alike.
            std::erase_if(saved.Missions, [](const auto& record) { return !record->StartedMissionSavegame; });
            while (std::ssize(saved.Missions) < game.missionsConfig()->MaxMissionCount) AddMissionRecord(game);
            saved.LastMissionDay = DateTimeProvider::Now();
        }
        for (const auto& record : saved.Missions) CreateMissionFromSavegame(game, record);
    }
    bool isDone_ = false;
};

struct MissionStartSystem final : GameReaction {
    explicit MissionStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Apply())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A mission that is already active is not started again, which would move its end date.
        return entity.isMission() && entity.hasAssignedCompanions() && !entity.isActive();
    }
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) Start(*mission);
        NoteChange(*app.savegame()); // otherwise another device wouldn't know of them
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.MeteoriteImpact.front());
    }
    static void Start(GameEntity& mission)
    {
        // One reading of the clock serves both the entity and the record. With a duration of 3600
        // and a start at 12:00, the end date is 13:00 and the saved start 12:00, so the two agree.
        const host::DateTime now = DateTimeProvider::UtcNow();
        StartedMissionSavegame started{.MissionStartTime = now, .AssignedCompanions = {}};
        mission.ReplaceEndDate(now + host::TimeSpan::Seconds(mission.duration()));
        mission.isShowRemainingSeconds(true);
        // From here on MissionDetailsCloseSystem leaves the companions with the mission.
        mission.isActive(true);
        for (const GameEntityRef& companion : mission.assignedCompanions()) {
            // Companions are unequipped at the start of the mission; ToggleMissionCompanion does
            // not do it when they are chosen.
            if (companion->isEquipped()) HandleUnEquip(*companion.get());
            // The savegame gets ids, since references to entities mean nothing after a restart.
            started.AssignedCompanions.push_back(companion->companionId());
        }
        // A record that holds this value counts as started and is kept when the day changes
        // between two sessions.
        mission.missionSavegame()->StartedMissionSavegame = std::move(started);
    }
};

/// The rewards' own systems, later in this frame, give what the mission brings.
struct MissionClaimSystem final : MissionReaction {
    explicit MissionClaimSystem(Contexts& all) : MissionReaction(all, Gained(GameMatcher::Claim())) {}
    void Execute(GameEntities missions) override
    {
        // Setting the flag is enough: MissionCleanupOnDestroySystem frees the companions and
        // erases the record.
        for (GameEntity* mission : missions) mission->isDestroyed(true);
    }
};

// Turns a running mission back into an offer. Entity and record stay, so the same mission can be
// started again.
struct MissionAbortSystem final : MissionReaction {
    explicit MissionAbortSystem(Contexts& all) : MissionReaction(all, Gained(GameMatcher::Abort())) {}
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) {
            // Cleared even if the abort is refused below, so that the next one triggers this
            // system again.
            mission->isAbort(false);
            // A skipped mission still counts as running until its result is drawn, so Skip has to
            // be checked as well.
            if (!IsMissionRunning(*mission) || mission->isSkip()) continue; // the companions are back already
            // Must come before the countdown stops: with Apply still set, the loss of the Timer
            // would make MissionEndSystem draw a result.
            mission->isApply(false);
            mission->isActive(false);
            StopCountdown(*mission);
            FreeCompanions(*mission);
            mission->missionSkipRef()->TryRemovePrice();
            // Without this the record would still count as started and outlast the next day
            // change.
            mission->missionSavegame()->StartedMissionSavegame.reset();
        }
    }
};

struct MissionSuccessChanceCalculateSystem final : MissionReaction {
    // New missions trigger this too, so that one without companions gets a chance of 0 instead of
    // none at all.
    explicit MissionSuccessChanceCalculateSystem(Contexts& all)
        : MissionReaction(all, AddedOrRemoved(GameMatcher::AssignedCompanions()), Gained(GameMatcher::Mission()))
    {}
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) {
            const size_t companions = mission->hasAssignedCompanions() ? mission->assignedCompanions().size() : 0;
            const double each = game.missionsConfig()->MissionConfigs.at(mission->difficulty()).SuccessChance;
            // With 0.3 for each companion, two give 0.6, while four would give 1.2 and are capped
            // at 1.0.
            mission->ReplaceSuccessChance(std::min(1.0, each * double(companions)));
        }
    }
};

struct MissionEndSystem final : GameReaction {
    // The Timer is lost when a skip stops the countdown as well, so skipped missions get their
    // result here too.
    explicit MissionEndSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isMission() && IsMissionRunning(entity); }
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) {
            // With a chance of 0.6, a draw of 0.59 wins and a draw of 0.6 loses.
            const bool isWon = mission->successChance() > host::random().Uniform01();
            mission->isApply(false);
            mission->isComplete(true);
            mission->ReplaceResult(isWon);
            mission->missionSavegame()->IsCompleted = true;
            mission->missionSavegame()->IsSuccess = isWon;
            // Lost missions count as well.
            ++GetMissionsSavegame(game).CompletedMissionsCount;
        }
    }
};

// Covers missions that exist when the board opens. MissionEntryUiViewCreateOnMissionSystem covers
// those that appear while it is open.
struct MissionEntryUiViewCreateOnOpenSystem final : UiReaction {
    explicit MissionEntryUiViewCreateOnOpenSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::UniqueView())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kMissionBoardView); }
    void Execute(UiEntities) override
    {
        for (GameEntity& mission : MissionsOnBoard(game)) CreateMissionEntryUiView(ui, mission);
    }
};

struct MissionEntryUiViewCreateOnMissionSystem final : GameReaction {
    explicit MissionEntryUiViewCreateOnMissionSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Mission()))
    {}
    // A mission that already has its entry must not get a second one.
    bool Accepts(const GameEntity& mission) const override { return !mission.hasUiEntityRef(); }
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) CreateMissionEntryUiView(ui, *mission);
    }
};

struct MissionCompanionSelectUiEntryCreateSystem final : UiReaction {
    explicit MissionCompanionSelectUiEntryCreateSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::UniqueView()))
    {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kMissionDetailsView); }
    void Execute(UiEntities views) override
    {
        for (UiEntity* details : views) CreateMissionCompanionEntries(*details);
    }
};

/// Companions that were chosen but not sent are free again.
struct MissionDetailsCloseSystem final : UiReaction {
    explicit MissionDetailsCloseSystem(Contexts& all)
        : UiReaction(all, Lost(UiMatcher::Open()), Gained(UiMatcher::Destroyed()))
    {}
    bool Accepts(const UiEntity& view) const override { return IsView(view, kMissionDetailsView); }
    void Execute(UiEntities views) override
    {
        // The view may have no mission. Active is tested because MissionEndSystem leaves it set,
        // so a finished mission keeps its companions until the cleanup.
        for (const UiEntity* details : views)
            if (GameEntity* mission = details->gameEntityRef().get(); mission && !mission->isActive())
                FreeCompanions(*mission);
    }
};

struct CloseMissionUiViewsOnOutOfSyncSystem final : GameReaction {
    explicit CloseMissionUiViewsOnOutOfSyncSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::OfflineError()), AddedOrRemoved(GameMatcher::ServerTimeStatus()))
    {}
    void Execute(GameEntities) override
    {
        // Either problem is enough to close the views. A status change that leaves the time
        // reliable does nothing.
        if (!game.isOfflineError() && IsServerTimeInSyncAndReliable(game)) return;
        TryDestroyUniqueView(ui, kMissionBoardView);
        TryDestroyUniqueView(ui, kMissionDetailsView);
        // Choices are dropped here directly, as MissionDetailsCloseSystem comes earlier in the
        // order. Running and finished missions keep their companions.
        for (GameEntity& mission : MissionsOnBoard(game))
            if (IsMissionOffered(mission)) FreeCompanions(mission);
    }
};

struct MissionSkipPriceSystem final : MissionReaction {
    explicit MissionSkipPriceSystem(Contexts& all) : MissionReaction(all, Gained(GameMatcher::RemainingSeconds())) {}
    void Execute(GameEntities missions) override
    {
        const auto gemsPerHour = float(game.missionsConfig()->GemsPerHourSkipped);
        for (const GameEntity* mission : missions) {
            GameEntity& skip = *mission->missionSkipRef().get();
            // The conversion to float comes first, since a whole-number division would give 0
            // below one hour. At 10 gems per hour, 1800 seconds cost 5 and 1801 cost 6, so a
            // started gem is paid in full.
            skip.ReplacePrice(std::ceil(float(mission->remainingSeconds()) / 3600 * gemsPerHour));
            // An abort removes the price but not the currency, so a mission started again may
            // already have it.
            if (!skip.hasCurrencyType()) skip.AddCurrencyType(CurrencyType::Gems);
        }
    }
};

// The claim arrives on the skip entity, and this passes it on to the mission as Skip.
struct MissionSkipClaimSystem final : GameReaction {
    explicit MissionSkipClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasRewardType(RewardType::MissionSkip); }
    void Execute(GameEntities skips) override
    {
        for (const GameEntity* skip : skips) skip->assignedMission()->isSkip(true);
    }
};

struct MissionSkipSystem final : MissionReaction {
    explicit MissionSkipSystem(Contexts& all) : MissionReaction(all, Gained(GameMatcher::Skip())) {}
    // Apply stays set, so the lost Timer leads to a result, unlike in the abort. The saved start
    // is moved back by the duration: for 3600 seconds and a skip at 12:00 it becomes 11:00, which
    // puts the end at 12:00.
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) {
            StopCountdown(*mission);
            // The result is drawn in the next frame; a game saved before that finds it overdue.
            if (auto& started = mission->missionSavegame()->StartedMissionSavegame)
                started->MissionStartTime = DateTimeProvider::UtcNow() - host::TimeSpan::Seconds(mission->duration());
        }
    }
};

struct MissionUpdateNextDaySystem final : GameReaction {
    explicit MissionUpdateNextDaySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Missions); }
    void Execute(GameEntities features) override
    {
        // Cleared so that the next day can trigger this system again.
        features.front()->isNewDay(false);
        features.front()->ReplaceEndDate(GetStartOfNextDayLocal());
        for (GameEntity& mission : MissionsOnBoard(game)) {
            // Running missions and those waiting to be claimed stay on the board over the day
            // change.
            if (!IsMissionOffered(mission)) continue;
            mission.isDestroyed(true);
            // Now, since the difficulty of new missions depends on the number of records.
            std::erase(GetMissionsSavegame(game).Missions, mission.missionSavegame());
        }
        // Keeps MissionCreateSystem from replacing the new offers if the game is started again on
        // the same day.
        GetMissionsSavegame(game).LastMissionDay = DateTimeProvider::Now();
        // The old offers are marked destroyed by now, so their places count as free.
        FillBoard(game);
    }
};

struct MissionRefreshOnAllDestroyed final : MissionReaction {
    explicit MissionRefreshOnAllDestroyed(Contexts& all) : MissionReaction(all, Gained(GameMatcher::Destroyed())) {}
    void Execute(GameEntities) override
    {
        // A partly empty board is not refilled here; its free places wait until the last mission
        // is gone or the day changes.
        if (MissionsOnBoard(game).isEmpty()) FillBoard(game);
    }
};

struct MissionNotificationSystem final : MissionReaction {
    explicit MissionNotificationSystem(Contexts& all) : MissionReaction(all, Gained(GameMatcher::Complete())) {}
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) mission->isNotification(true);
    }
};

struct MissionFeatureNotificationSystem final : MissionReaction {
    // A destroyed mission may still carry its Notification, but it has left the board, so its
    // destruction has to trigger a new count.
    explicit MissionFeatureNotificationSystem(Contexts& all)
        : MissionReaction(all, AddedOrRemoved(GameMatcher::Notification()), Gained(GameMatcher::Destroyed()))
    {}
    void Execute(GameEntities) override
    {
        const auto hasNews = [](const GameEntity* mission) { return mission->isNotification(); };
        game.GetEntityWithFeature(Features::Missions)
            ->isNotification(std::ranges::any_of(MissionsOnBoard(game).entities(), hasNews));
    }
};

struct MissionCleanupOnDestroySystem final : MissionReaction {
    explicit MissionCleanupOnDestroySystem(Contexts& all) : MissionReaction(all, Gained(GameMatcher::Destroyed())) {}
    void Execute(GameEntities missions) override
    {
        for (GameEntity* mission : missions) {
            FreeCompanions(*mission);
            // For offers replaced at the day change the record is gone already, and this finds
            // nothing.
            std::erase(GetMissionsSavegame(game).Missions, mission->missionSavegame());
            mission->missionSkipRef()->isDestroyed(true);
            // The entry may have gone before the mission, for instance with a closed board, so the
            // reference is checked too.
            if (mission->hasUiEntityRef() && mission->uiEntityRef()) mission->uiEntityRef()->isDestroyed(true);
        }
    }
};

/// Notifies a player who has left the game when the first mission ends.
struct MissionPushNotificationSystem final : AppReaction {
    explicit MissionPushNotificationSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPaused())) {}
    void Execute(AppEntities) override
    {
        // The feature entity has an EndDate of its own for the daily change, so Mission has to be
        // part of the match.
        const auto running = game.GetGroup(ecs::AllOf(GameMatcher::Mission(), GameMatcher::EndDate())).entities();
        // The minimum below needs at least one mission. Without reliable time the end dates can't
        // be used for a schedule.
        if (running.empty() || !IsServerTimeInSyncAndReliable(game)) return;
        const std::string title = Translate("Missions", "MissionConcluded");
        // Picks the mission with the earliest end: of 13:00 and 12:30 it takes 12:30, and one
        // notification is scheduled.
        const host::DateTime end = std::ranges::min(running, {}, &GameEntity::endDate)->endDate();
        host::log().Info("Sending mission push notification: " + end.text() + " - " + title);
        ScheduleGameNotification(contexts, title, end);
    }
};

} // namespace

// Offered, running and complete exclude one another, and Complete outweighs Apply.
bool IsMissionOffered(const GameEntity& mission) { return !mission.isApply() && !mission.isComplete(); }
bool IsMissionRunning(const GameEntity& mission) { return mission.isApply() && !mission.isComplete(); }
// The result is set when the mission ends, so Complete is checked before it is read.
bool IsMissionWon(const GameEntity& mission) { return mission.isComplete() && mission.result(); }

// Chooses a free companion or releases one that was chosen for this mission. One that belongs to
// another mission stays there, and the list keeps its content.
void ToggleMissionCompanion(GameEntity& mission, GameEntity& companion)
{
    if (!IsMissionOffered(mission)) return;
    // Works on a copy and hands it back through Replace, so that the change is noticed and the
    // chance of success is calculated anew.
    auto chosen = mission.hasAssignedCompanions() ? mission.assignedCompanions() : std::vector<GameEntityRef>();
    if (!companion.hasAssignedMission()) {
        companion.AddAssignedMission(mission);
        chosen.emplace_back(companion);
    } else if (companion.assignedMission() == mission) {
        companion.RemoveAssignedMission();
        std::erase(chosen, GameEntityRef(companion));
    }
    mission.ReplaceAssignedCompanions(std::move(chosen));
}

MissionFeature::MissionFeature(Contexts& contexts)
{
    Add<MissionsFeatureInitializeSystem>(contexts);
    Add<MissionCreateSystem>(contexts);
    Add<MissionStartSystem>(contexts); // before the details close, which would free its companions
    Add<MissionClaimSystem>(contexts);
    Add<MissionAbortSystem>(contexts);
    // Must come before MissionEndSystem, which reads the chance for its draw.
    Add<MissionSuccessChanceCalculateSystem>(contexts);
    Add<MissionEndSystem>(contexts);
    Add<MissionEntryUiViewCreateOnOpenSystem>(contexts);
    Add<MissionEntryUiViewCreateOnMissionSystem>(contexts);
    Add<MissionCompanionSelectUiEntryCreateSystem>(contexts);
    Add<MissionDetailsCloseSystem>(contexts);
    Add<CloseMissionUiViewsOnOutOfSyncSystem>(contexts);
    Add<MissionSkipPriceSystem>(contexts);
    // Before MissionSkipSystem, so that a claimed skip can take effect in the same pass.
    Add<MissionSkipClaimSystem>(contexts);
    Add<MissionSkipSystem>(contexts);
    Add<MissionUpdateNextDaySystem>(contexts);
    Add<MissionRefreshOnAllDestroyed>(contexts);
    // Before the feature's own notification, which sums up the flags set here.
    Add<MissionNotificationSystem>(contexts);
    Add<MissionFeatureNotificationSystem>(contexts);
    Add<MissionCleanupOnDestroySystem>(contexts);
    Add<MissionPushNotificationSystem>(contexts);
}
