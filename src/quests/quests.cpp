/*
 * Turns the player's actions into quest progress and carries the state of each quest into its
 * savegame record. Many of the systems are built from a deed, which joins a trigger with a
 * function for how much a changed entity counts. The sum goes to the quests of that type at once,
 * or into a tally shared by the battle systems, which is paid out when a battle is fought to its
 * end. Progress stops at the target, and each rise sets off the reactions that save it and decide
 * whether the quest is complete. No quest gains progress while the feature is locked.
 */
#include "quests/quests.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/dungeons/levels.h"
#include "ecs/bases.h"
#include "host/log.h"
#include "host/world/physics.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

// Copies the record into components and keeps the record itself, so that later changes can be
// written back to it.
GameEntity& CreateQuestEntity(GameContext& game, std::shared_ptr<QuestSavegame> record)
{
    GameEntity& quest = game.CreateEntity();
    quest.isSlayerSeasonQuest(true);
    quest.AddQuestMaxProgress(record->Target);
    // Whether the quest is complete isn't restored here. Gaining progress sets off
    // QuestCompleteSystem, which works it out from progress and target.
    quest.AddQuestProgress(record->Progress);
    quest.AddQuestType(record->QuestType);
    quest.AddQuestDifficulty(record->QuestDifficulty);
    quest.isClaimed(record->Claimed);
    // Must stay last: the pointer is moved away here, and the lines above still read through it.
    quest.AddQuestSavegame(std::move(record));
    return quest;
}

bool IsSlayerQuestFeatureUnlocked(const GameContext& game)
{
    return IsFeatureUnlocked(game, Features::SlayerSeasonQuests);
}

namespace {

// Visits complete, claimed and locked quests too. The change runs while the group is being walked,
// so it should not add or remove a quest's type.
void ForQuests(GameContext& game, QuestType type, std::invocable<GameEntity&> auto change)
{
    if (!IsSlayerQuestFeatureUnlocked(game)) return;
    for (GameEntity& quest : game.GetGroup(GameMatcher::QuestType()))
        if (quest.questType() == type) change(quest);
}

void AddProgress(GameEntity& quest, double amount)
{
    // Stops at the target: with 8 of 10 done, an amount of 5 gives 10.
    const double progress = std::min(quest.questProgress() + amount, quest.questMaxProgress());
    // Replaces the progress only when it rises. A full quest or an amount of 0 thus sets off no
    // saving, and progress never falls here, even if it already lies above the target.
    if (progress > quest.questProgress()) quest.ReplaceQuestProgress(progress);
}

} // namespace

void AddProgressToQuests(GameContext& game, QuestType type, double amount)
{
    ForQuests(game, type, [&](GameEntity& quest) { AddProgress(quest, amount); });
}

void EvolveQuestOnTimelineSkip(GameContext& game, int32_t evolutions)
{
    // Makes the same exception for races as EvolveQuestSystem, which counts the evolutions that
    // the player claims one by one.
    if (!IsGameMode(game, GameMode::EventRace)) AddProgressToQuests(game, QuestType::Evolve, evolutions);
}

bool IsQuestClaimed(const GameEntity& quest) { return quest.isClaim() || quest.isClaimed(); }

bool IsQuestClaimable(const GameEntity& quest)
{
    // A locked quest still gathers progress and can be complete, but its reward has to wait for
    // the unlocking.
    return quest.isComplete() && !quest.isLocked() && !IsQuestClaimed(quest);
}

void ClaimQuest(GameEntity& quest)
{
    if (!IsQuestClaimable(quest)) return;
    // Claim is the signal that reactions answer to, Claimed the lasting state that
    // QuestClaimedSystem saves. A second call finds them set and does nothing, so the reward can't
    // be asked for twice.
    quest.isClaim(true);
    quest.isClaimed(true);
}

namespace {

struct QuestProgressSavegameSystem final : GameReaction {
    explicit QuestProgressSavegameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::QuestProgress())) {}
    bool Accepts(const GameEntity& quest) const override { return quest.hasQuestSavegame(); }
    void Execute(GameEntities quests) override
    {
        // Writes through the shared pointer, so the change is made in the record itself and not in
        // a copy.
        for (GameEntity* quest : quests) quest->questSavegame()->Progress = quest->questProgress();
    }
};

struct QuestCompleteSystem final : GameReaction {
    explicit QuestCompleteSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::QuestProgress())) {}
    void Execute(GameEntities quests) override
    {
        // Worked out anew at each change, in both directions. There is no filter, so an entity
        // with quest progress must also have a target.
        for (GameEntity* quest : quests) quest->isComplete(quest->questProgress() >= quest->questMaxProgress());
    }
};

struct QuestClaimedSystem final : GameReaction {
    // Listens to both directions, so that a quest set back to unclaimed is saved as well.
    explicit QuestClaimedSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Claimed())) {}
    bool Accepts(const GameEntity& quest) const override { return quest.hasQuestSavegame(); }
    void Execute(GameEntities quests) override
    {
        for (GameEntity* quest : quests) quest->questSavegame()->Claimed = quest->isClaimed();
    }
};

// ---- Deeds

/// An action that counts for quests of one type.
struct Deed {
    QuestType type;
    ecs::Trigger trigger;
    /// How much a changed entity counts; 0 when it isn't such an action.
    std::function<double(const GameEntity&)> worth;
};

using BattleProgress = std::map<QuestType, double>;

struct BaseQuestSystem : GameReaction {
    // The base class is built first and reads the trigger before the deed is moved into the
    // member.
    BaseQuestSystem(Contexts& all, Deed deed) : GameReaction(all, deed.trigger), deed_(std::move(deed)) {}
    // The worth is asked here and again in Execute, so it must have no side effects.
    bool Accepts(const GameEntity& entity) const final { return deed_.worth(entity) > 0; }
    void Execute(GameEntities entities) final
    {
        if (!IsSlayerQuestFeatureUnlocked(game)) return;
        double amount = 0;
        // One run may bring several entities. Three enemies that fall together reach the quests as
        // a single amount of 3.
        for (const GameEntity* entity : entities) amount += deed_.worth(*entity);
        Count(amount);
    }
    // The one point where subclasses differ: they may send the amount elsewhere or add to what
    // happens here.
    virtual void Count(double amount) { AddProgressToQuests(game, deed_.type, amount); }
    const Deed deed_;
};

/// The quests get what it counts only at the battle's end.
struct BattleSessionQuestSystem final : BaseQuestSystem {
    // The tally is shared with the systems that clear it and pay it out, and it must outlive them
    // all.
    BattleSessionQuestSystem(Contexts& all, Deed deed, BattleProgress& battle)
        : BaseQuestSystem(all, std::move(deed)),
          battle_(battle)
    {}
    // A type without an entry yet starts at 0.
    void Count(double amount) override { battle_[deed_.type] += amount; }
    BattleProgress& battle_;
};

struct BattleSessionQuestsStartSystem final : GameReaction {
    BattleSessionQuestsStartSystem(Contexts& all, BattleProgress& battle)
        : GameReaction(all, Gained(GameMatcher::StartBattle())),
          battle_(battle)
    {}
    // Drops what a battle that was given up has left behind, so it isn't paid out with the next
    // one.
    void Execute(GameEntities) override { battle_.clear(); }
    BattleProgress& battle_;
};

/// A battle was won or lost, and not given up.
struct FoughtBattleReaction : GameReaction {
    explicit FoughtBattleReaction(Contexts& all)
        : GameReaction(all, Added(GameMatcher::BattleWon()), Added(GameMatcher::BattleLost()))
    {}
    bool Accepts(const GameEntity& entity) const final
    {
        const GameEntity* session = game.battleSessionEntity();
        // The stop mark may be on the result or on the session, and there may be no session at
        // all. A mark on either one rules the battle out.
        return !entity.isStopBattle() && !(session && session->isStopBattle());
    }
};

struct BattleSessionQuestsEndedSystem final : FoughtBattleReaction {
    BattleSessionQuestsEndedSystem(Contexts& all, BattleProgress& battle) : FoughtBattleReaction(all), battle_(battle)
    {}
    void Execute(GameEntities) override
    {
        // Empties the tally before paying it out, so another result before the next start adds
        // nothing twice.
        for (const auto& [type, amount] : std::exchange(battle_, {})) AddProgressToQuests(game, type, amount);
    }
    BattleProgress& battle_;
};

/// Whether the player has entered a dungeon that a rune wins at once.
bool IsAutoCompleted(const GameEntity& dungeon) { return dungeon.hasDungeonProxy() && IsWonAtOnce(dungeon); }

/// A day counts once, also when the clock is set back.
void ForQuestsOfANewDay(GameContext& game, std::invocable<GameEntity&> auto change)
{
    ForQuests(game, QuestType::BattlesDifferentDays, [&](GameEntity& quest) {
        const std::optional<host::DateTime>& lastDay = quest.questSavegame()->Data;
        // A quest without a stored day takes the first battle. Otherwise only the date matters:
        // battles shortly before and shortly after midnight count as two days, while a clock set
        // from day 6 back to day 4 adds nothing until day 7.
        if (!lastDay || DateTimeProvider::Now().date() > lastDay->date()) change(quest);
    });
}

void CountBattleDay(GameContext& game)
{
    ForQuestsOfANewDay(game, [](GameEntity& quest) { AddProgress(quest, 1); });
}

// Stores the day without touching progress. It has to come after CountBattleDay, because once
// today is stored it is no longer a new day and would not be counted.
void NoteBattleDay(GameContext& game)
{
    const host::DateTime today = DateTimeProvider::Now().date();
    ForQuestsOfANewDay(game, [&](GameEntity& quest) { quest.questSavegame()->Data = today; });
}

struct PlayBattleDifferentDaysQuestSystem final : FoughtBattleReaction {
    using FoughtBattleReaction::FoughtBattleReaction;
    void Execute(GameEntities) override { CountBattleDay(game); }
};

struct PlayBattleDifferentDaysQuestAutoCompleteSystem final : GameReaction {
    explicit PlayBattleDifferentDaysQuestAutoCompleteSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Claim()))
    {}
    bool Accepts(const GameEntity& dungeon) const override { return IsAutoCompleted(dungeon); }
    void Execute(GameEntities) override
    {
        // Such a dungeon is settled by its claim and not by a fought battle, so both steps are
        // done here, counting first.
        CountBattleDay(game);
        NoteBattleDay(game);
    }
};

struct PlayBattleDifferentDaysSavegameSystem final : FoughtBattleReaction {
    using FoughtBattleReaction::FoughtBattleReaction;
    void Execute(GameEntities) override { NoteBattleDay(game); }
};

struct GetGemQuestSystem final : GameReaction, ecs::InitializeSystem {
    explicit GetGemQuestSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::AmountOwned())) {}
    // Starts from the saved amount. Starting from 0 would count all gems the player already owns
    // as newly earned.
    void Initialize() override { lastSeen_ = game.gameSavegame()->CurrencySavegame.GemsAmount; }
    bool Accepts(const GameEntity& gems) const override
    {
        return gems.hasCurrency(CurrencyType::Gems) && IsSlayerQuestFeatureUnlocked(game);
    }
    void Execute(GameEntities gems) override
    {
        const double owned = gems.front()->amountOwned();
        // Counts only gains, yet always remembers the latest amount. Going from 100 to 130 counts
        // 30, spending down to 90 counts 0, and rising to 95 then counts 5.
        AddProgressToQuests(game, QuestType::GetGems, std::max(0.0, owned - std::exchange(lastSeen_, owned)));
    }
    double lastSeen_ = 0;
};

/// The first announcement opens the battle; each later one ends a wave.
bool EndsWave(const GameContext& game, const GameEntity& indicator)
{
    return IsFeature(indicator, Features::WaveIndicator) && indicator.count() > 1 && game.isActiveBattle();
}

/// Won or lost.
bool IsMissionOver(const GameEntity& mission)
{
    return mission.isMission() && mission.isApply() && mission.hasSuccessChance();
}

struct CompanionMissionQuestSystem final : BaseQuestSystem {
    explicit CompanionMissionQuestSystem(Contexts& all)
        : BaseQuestSystem(all, {QuestType::CompanionMission, Lost(GameMatcher::Timer()), IsMissionOver})
    {}
    void Count(double amount) override
    {
        host::log().Warning("CompanionMissionQuestSystem.GetProgressIncrease");
        BaseQuestSystem::Count(amount);
    }
};

bool IsUpgradeOf(const GameEntity& item, std::initializer_list<GachaType> types)
{
    // Quests, dungeons and units are claimed too, so these checks single out the upgrade of an
    // item. The type is read last, once it is known to be there.
    return item.isGachaItem() && item.hasGachaUpgradeConfig() && item.hasLevel() && item.hasGachaType() &&
           std::ranges::count(types, item.gachaType()) > 0;
}

ecs::Group<GameEntity>& GetEnemies(GameContext& game)
{
    return game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy()));
}

int32_t EnemiesHitBy(GameContext& game, const GameEntity& missile)
{
    constexpr float kReach = 3;
    if (!missile.isPredatorMissile() || !missile.hasPosition()) return 0;
    int32_t hit = 0;
    // Each enemy in reach adds 1. The limit itself is excluded: a distance of 2.9 counts and 3
    // doesn't. An enemy without a body has no position to measure and is passed over.
    for (const GameEntity& enemy : GetEnemies(game))
        hit += enemy.hasRigidbody() && host::Distance(enemy.rigidbody()->position(), missile.position()) < kReach;
    return hit;
}

} // namespace

QuestFeature::QuestFeature(Contexts& contexts)
{
    using enum QuestType;
    using Is = GameMatcher;
    using E = const GameEntity&;
    // The lambdas below hold on to this context and live on inside the systems, so it must outlive
    // the feature.
    GameContext& game = contexts.game;
    const auto atOnce = [&](const char* name, Deed deed) { AddNamed<BaseQuestSystem>(name, contexts, deed); };
    const auto perBattle = [&](const char* name, Deed deed) {
        AddNamed<BattleSessionQuestSystem>(name, contexts, deed, battleProgress_);
    };
    const auto each = [](E) { return 1; };
    const auto isPlayer = [](E unit) { return unit.isPlayer(); };
    // Passed on by copy below, since this local is gone when the constructor returns while the
    // deeds are still in use.
    const auto isRace = [&game] { return IsGameMode(game, GameMode::EventRace); };
    const ecs::Trigger claimed = Gained(Is::Claim());

    Add<QuestProgressSavegameSystem>(contexts);
    Add<QuestCompleteSystem>(contexts);
    Add<QuestClaimedSystem>(contexts);
    // Has to come before PlayBattleQuestSystem, which answers the same start of a battle by adding
    // 1 to the tally. Clearing afterwards would wipe out that battle.
    Add<BattleSessionQuestsStartSystem>(contexts, battleProgress_);
    Add<BattleSessionQuestsEndedSystem>(contexts, battleProgress_);

    perBattle("PlayBattleQuestSystem", {PlayBattles, Gained(Is::StartBattle()), each});
    // A dungeon won at once never passes through the tally, so it feeds the same quest type
    // directly on its claim.
    atOnce("PlayBattleQuestAutoCompleteSystem", {PlayBattles, claimed, IsAutoCompleted});
    Add<PlayBattleDifferentDaysQuestSystem>(contexts);
    Add<PlayBattleDifferentDaysQuestAutoCompleteSystem>(contexts);
    Add<PlayBattleDifferentDaysSavegameSystem>(contexts);
    atOnce("EvolveQuestSystem", {Evolve, claimed, [=](E e) { return IsFeature(e, Features::Evolve) && !isRace(); }});
    atOnce("TimelineQuestSystem", {Timeline, claimed, [=](E e) { return e.hasCurrentTimeLine() && !isRace(); }});
    perBattle("PlayDungeonQuestSystem",
              {PlayDungeons, Gained(Is::StartBattle()), [](E start) { return start.hasDungeonType(); }});
    atOnce("PlayDungeonQuestAutoCompleteSystem", {PlayDungeons, claimed, IsAutoCompleted});
    atOnce("EnemyWaveQuestSystem", {EnemyWaves, Removed(Is::Timer()), [&game](E e) { return EndsWave(game, e); }});
    // No announcement follows the last wave, so the victory counts it. With three waves, the
    // second and third announcements give 2 and the win makes it 3.
    atOnce("EnemyWaveWinQuestSystem", {EnemyWaves, Added(Is::BattleWon()), each});
    // The fall of an enemy base is not a defeated enemy, and units that vanish outside an active
    // battle don't count either.
    atOnce("DefeatEnemyQuestSystem", {DefeatEnemies, Gained(Is::Dead()), [&game](E e) {
                                          return e.isUnit() && e.isEnemy() && !e.isBase() && game.isActiveBattle();
                                      }});
    perBattle("CritsQuestSystem", {CriticalAttacks, Gained(Is::CriticalHit()), isPlayer});
    perBattle("BlocksQuestSystem", {BlockAttacks, Gained(Is::Block()), isPlayer});
    perBattle("UseCompanionQuestSystem", {UseCompanion, Gained(Is::CompanionUnit()), each});
    perBattle("UseSkillQuestSystem", {UseSkill, Added(Is::Used()), [](E skill) { return skill.hasActiveSkill(); }});
    Add<CompanionMissionQuestSystem>(contexts);
    // A task that loses its progress without being complete counts for nothing.
    atOnce("DailyTaskQuestSystem",
           {DailyTasks, Removed(Is::TaskProgress()), [](E task) { return task.isTask() && task.isComplete(); }});
    atOnce("UnlockUnitQuestSystem", {UnlockUnits, claimed, [=](E unit) { return unit.hasUnitProxy() && !isRace(); }});
    atOnce("LevelCardQuestSystem", {LevelCards, claimed, [](E item) { return IsUpgradeOf(item, {GachaType::Cards}); }});
    atOnce("LevelSkillQuestSystem",
           {LevelSkills, claimed, [](E item) { return IsUpgradeOf(item, {GachaType::Skills}); }});
    atOnce("LevelItemQuestSystem", {LevelItems, claimed, [](E item) {
                                        using enum GachaType;
                                        return IsUpgradeOf(item, {Head, Body, Sword, Necklace, Ring});
                                    }});
    Add<GetGemQuestSystem>(contexts);
    atOnce("UseSkillFreezeQuestSystem",
           {UseSkillFreeze, Gained(Is::Frozen()), [](E unit) { return unit.isUnit() && unit.isEnemy(); }});
    // Counts all enemies present when the skill is activated, wherever they stand: with 7 on the
    // field it adds 7. Other skills are worth 0 and are filtered out.
    atOnce("UseSkillPushQuestSystem", {UseSkillPush, Added(Is::Activate()), [&game](E skill) {
                                           const bool isPush = skill.hasActiveSkill(ActiveSkill::Push);
                                           return isPush ? double(GetEnemies(game).size()) : 0;
                                       }});
    atOnce("UseSkillNecroQuestSystem", {UseSkillNecro, Gained(Is::Risen()), isPlayer});
    atOnce("UseSkillPossessQuestSystem", {UseSkillPossess, Gained(Is::Possessed()), [](E e) { return e.isUnit(); }});
    atOnce("UseSkillMissileQuestSystem",
           {UseSkillMissile, Gained(Is::Landed()), [&game](E missile) { return EnemiesHitBy(game, missile); }});
    atOnce("UseSkillVengeanceQuestSystem", {UseSkillVengeance, Gained(Is::VengeanceHit()), each});
    atOnce("UseSkillMinesQuestSystem",
           {UseSkillMines, Gained(Is::Complete()), [](E e) { return e.isMine() && e.isLanded() && !e.isPending(); }});
}
