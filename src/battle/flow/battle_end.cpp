/*
 * Decides a fight and leads the session back to the home screen. A fallen stronghold removes
 * `ActiveBattle` and sets the outcome; BattleEndSystem reacts to the removal, stops the units and
 * gives the session a timer for the pause before the reward. Once the reward's coins are
 * collected, the session is destroyed behind a black screen, which in turn selects the next battle
 * and counts the finished one. A victory is noted in the savegame earlier, as soon as it is known.
 * Two more systems raise the damage of the player's units when no enemy is left.
 */
#include "battle/flow/battle_end.h"

#include "ages/ages.h"
#include "analytics/tracking_service.h"
#include "app/game_mode.h"
#include "battle/dungeons/fight.h"
#include "battle/field/waves.h"
#include "battle/flow/battle.h"
#include "home/navigation.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

/// A battle of the main game or a story ends with a stronghold.
struct StrongholdFallSystem final : GameReaction {
    // The kind is asked when a stronghold falls, so one copy for main battles and one for stories
    // can stand side by side.
    StrongholdFallSystem(Contexts& all, BattleKind kind) : GameReaction(all, Gained(GameMatcher::Dead())), isKind_(kind)
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isBase() && isKind_(game); }
    void Execute(GameEntities bases) override
    {
        for (const GameEntity* base : bases) {
            game.isActiveBattle(false);
            if (base->isEnemy()) {
                game.isBattleWon(true);
                // The outcome stays until the next battle starts, longer than the session, so it
                // keeps its own note of the kind.
                game.battleWonEntity()->isMainGameBattle(IsMainGameBattle(game));
            } else {
                game.isBattleLost(true);
            }
        }
    }
    const BattleKind isKind_;
};

/// Ends any battle: the losers fall, the winners stand still, and after a moment the session continues with the reward.
struct BattleEndSystem final : GameReaction {
    explicit BattleEndSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::ActiveBattle())) {}
    bool Accepts(const GameEntity&) const override { return game.isBattleSession(); }
    void Execute(GameEntities) override
    {
        StopUnits();
        GameEntity& session = *game.battleSessionEntity();
        session.ReplaceTimer(endDelay());
        TrackEnd(session);
    }
    void StopUnits()
    {
        const bool won = game.isBattleWon(), lost = game.isBattleLost();
        for (GameEntity& unit : units_) {
            // The side that lost dies: after a victory the enemies, after a defeat the player's
            // units. With neither outcome set, nobody dies here and all just stand still.
            if (unit.isPlayer() ? lost : won) unit.isDead(true);
            unit.isMovementDisabled(true);
            unit.isAttackDisabled(true);
            // Enemies that fell before, in this frame too, are still paid for.
            if (unit.hasReward() && !unit.isClaim()) unit.RemoveReward();
        }
    }
    float endDelay() const
    {
        // A battle that was stopped gets hardly any pause. Otherwise it is 2 for the two dungeons
        // below and 3 for the rest, main battles included.
        if (game.battleSessionEntity()->isStopBattle()) return 0.3f;
        return IsDungeonBattle(game, DungeonType::ZombieRush) || IsDungeonBattle(game, DungeonType::Stories) ? 2 : 3;
    }
    void TrackEnd(GameEntity& session)
    {
        // The victory is asked first, so a won battle counts as complete even if it was also
        // stopped. Exactly one of the three marks is set.
        if (game.isBattleWon())
            session.isCompleteContent(true);
        else if (session.isStopBattle())
            session.isAbandonContent(true);
        else
            session.isFailContent(true);

        contexts.service.trackingService()->TrackBattleEnd(GetBattlePlace(game), DungeonOfBattle(game),
                                                           game.isBattleWon());
    }

    ecs::Group<GameEntity>& units_ = game.GetGroup(GameMatcher::Unit());
};

struct BattleEndSfxSystem final : GameReaction {
    explicit BattleEndSfxSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    // Other entities lose timers too; the session's is the pause that BattleEndSystem began.
    bool Accepts(const GameEntity& entity) const override { return entity.isBattleSession() && game.isBattleWon(); }
    void Execute(GameEntities) override { AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.WinBattle); }
};

/// When the coins were collected, the screen fades to the home screen and the session ends while the screen is black.
struct BattleSessionEndSystem final : GameReaction {
    explicit BattleSessionEndSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Collect())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Collecting another currency doesn't end the session.
        return entity.isActiveBattleReward() && entity.hasCurrencyType(CurrencyType::Coins);
    }
    void Execute(GameEntities rewards) override
    {
        for (GameEntity* reward : rewards) reward->isActiveBattleReward(false);
        TryDestroyUniqueView(ui, "BattleRewardUiView");
        FadeToBlack(ui, [this] {
            // Asked for again, since this runs later, when the screen is black, and the session
            // may be gone by then. Destroying it sets off CurrentBattleWinSystem and
            // BattleCountSystem.
            if (GameEntity* session = game.battleSessionEntity()) session->isDestroyed(true);
            OpenMainScreen(ui, MainScreenType::Home);
        });
    }
};

/// Saves at once: the player may leave the reward of a victory on the screen for a long time.
struct BattleWinSavegameSystem final : GameReaction {
    explicit BattleWinSavegameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleWon())) {}
    bool Accepts(const GameEntity&) const override { return IsNumberedBattle(game); }
    void Execute(GameEntities) override
    {
        AgeSavegame& age = GetCurrentAgeSavegame(game);
        if (!HasNextBattle(game)) {
            age.AllBattlesWon = true;
            return;
        }
        // `currentBattle` is still the one just won, because CurrentBattleWinSystem raises it when
        // the session ends. Winning battle 4 notes 5; if the record is 7 already, it stays at 7.
        const int32_t next = game.currentBattle() + 1;
        age.MaxBattle = std::max(age.MaxBattle, next);
        // The record of the timeline belongs to the normal mode, so battles of events end here.
        if (!IsGameMode(game, GameMode::Normal)) return;
        int32_t& inTimeline = game.gameSavegame()->AgesSavegame.MaxBattleInCurrentTimeline;
        inTimeline = std::max(inTimeline, next);
    }
};

/// After a victory, the next battle of the age comes.
struct CurrentBattleWinSystem final : GameReaction {
    explicit CurrentBattleWinSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // The session's entity is marked as destroyed but can still be asked about its kind, and
        // the outcome is still set.
        return entity.isBattleSession() && IsNumberedBattle(game) && game.isBattleWon();
    }
    void Execute(GameEntities) override
    {
        if (!HasNextBattle(game)) {
            game.currentBattleEntity()->isMaxed(true);
            return;
        }
        // Both numbers are taken before the replacement, since `won` is compared below. With the
        // furthest battle at 4, winning 4 moves both to 5; with the furthest at 7, winning 4
        // selects 5 and leaves the rest alone.
        const int32_t won = game.currentBattle(), next = won + 1;
        game.ReplaceCurrentBattle(next);
        if (won != game.maxBattle()) return;
        game.ReplaceMaxBattle(next);
        GetCurrentAgeSavegame(game).BattlesPlayedInEnemyAge = 0;
        if (game.maxBattleInTimeline() < next) game.ReplaceMaxBattleInTimeline(next);
    }
};

struct BattleCountSystem final : GameReaction {
    explicit BattleCountSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Defeats and stopped battles count as well, since the outcome isn't asked.
        return entity.isBattleSession() && entity.isMainGameBattle();
    }
    void Execute(GameEntities) override
    {
        game.ReplaceBattlesCompletedCount(++game.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted);
    }
};

/// Each time the last enemy falls, the player's units strike harder.
struct MainBattleAndEventAllEnemiesDefeated final : GameReaction {
    explicit MainBattleAndEventAllEnemiesDefeated(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.isEnemy() && entity.isUnit() && IsNumberedBattle(game);
    }
    void Execute(GameEntities) override
    {
        constexpr double kBoost = 4;
        // A gap between two waves isn't enough, since more enemies would come.
        if (!HaveAllWavesCome(game) || livingEnemies_.size() > 0) return;
        game.battleSessionEntity()->isAllEnemiesDefeated(true);
        // The boost multiplies what is there, so it builds up if enemies come again and fall: a
        // damage of 10 becomes 40, then 160.
        for (GameEntity& unit : playerUnits_) unit.ReplaceBaseDamage(unit.baseDamage() * kBoost);
    }
    ecs::Group<GameEntity>& livingEnemies_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Enemy(), GameMatcher::Unit()).NoneOf(GameMatcher::Dead()));
    ecs::Group<GameEntity>& playerUnits_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Player(), GameMatcher::Unit(), GameMatcher::BaseDamage()));
};

/// Units that come after that strike even harder.
struct MainBattleAndEventBoostOnAllEnemiesDefeatedSystem final : GameReaction {
    explicit MainBattleAndEventBoostOnAllEnemiesDefeatedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Unit()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // IsNumberedBattle is false without a session, so it must be asked before the session's
        // entity is used.
        return entity.isPlayer() && entity.hasBaseDamage() && IsNumberedBattle(game) &&
               game.battleSessionEntity()->isAllEnemiesDefeated();
    }
    void Execute(GameEntities units) override
    {
        constexpr double kBoost = 10;
        // A damage of 10 becomes 100. The mark that leads here is on the session's entity, so the
        // next battle begins without it.
        for (GameEntity* unit : units) unit->ReplaceBaseDamage(unit->baseDamage() * kBoost);
    }
};

} // namespace

void AddBattleEndSystems(ecs::Feature& battle, Contexts& contexts)
{
    battle.AddNamed<StrongholdFallSystem>("MainBattleEndSystem", contexts, IsMainGameBattle);
    battle.AddNamed<DungeonBattleEndSystem>("ZombieRushBattleEndSystem", contexts, DungeonType::ZombieRush);
    battle.AddNamed<DungeonBattleEndSystem>("StoriesBattleEndSystem", contexts, DungeonType::Stories);
    battle.AddNamed<DungeonBattleEndSystem>("BossesBattleEndSystem", contexts, DungeonType::Bosses);
    battle.AddNamed<StrongholdFallSystem>("EventBattleEndSystem", contexts, IsEventStoryBattle);
    // Comes after the systems that decide the fight, since it reads the outcome they set.
    battle.Add<BattleEndSystem>(contexts);
    battle.Add<BattleEndSfxSystem>(contexts);
    battle.Add<BattleSessionEndSystem>(contexts);
    battle.Add<BattleWinSavegameSystem>(contexts);
    battle.Add<CurrentBattleWinSystem>(contexts);
    battle.Add<BattleCountSystem>(contexts);
}

void AddAllEnemiesDefeatedSystems(ecs::Feature& battle, Contexts& contexts)
{
    battle.Add<MainBattleAndEventAllEnemiesDefeated>(contexts);
    battle.Add<MainBattleAndEventBoostOnAllEnemiesDefeatedSystem>(contexts);
}
