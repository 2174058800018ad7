#include "battle/flow/battle_end.h"

#include "ages/ages.h"
#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "app/game_mode.h"
#include "battle/field/waves.h"
#include "calendar/events.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

StrongholdFallSystem::StrongholdFallSystem(Contexts& all, BattleKind kind)
    : GameReaction(all, Gained(GameMatcher::Dead())),
      isKind_(kind)
{}

bool StrongholdFallSystem::Accepts(const GameEntity& entity) const { return entity.isBase() && isKind_(game); }

void StrongholdFallSystem::Execute(GameEntities bases)
{
    for (const GameEntity* base : bases) {
        game.isActiveBattle(false);
        if (base->isEnemy()) {
            game.isBattleWon(true);
            game.battleWonEntity()->isMainGameBattle(IsMainGameBattle(game));
        } else {
            game.isBattleLost(true);
        }
    }
}

BattleEndSystem::BattleEndSystem(Contexts& all)
    : GameReaction(all, Removed(GameMatcher::ActiveBattle())),
      units_(game.GetGroup(GameMatcher::Unit())),
      rewards_(game.GetGroup(GameMatcher::ActiveBattleReward()))
{}

void BattleEndSystem::Execute(GameEntities)
{
    StopUnits();
    GameEntity& session = *game.battleSessionEntity();
    session.ReplaceTimer(endDelay());
    TrackEnd(session);
}

void BattleEndSystem::StopUnits()
{
    const bool won = game.isBattleWon(), lost = game.isBattleLost();
    for (GameEntity& unit : units_) {
        if (unit.isPlayer() ? lost : won) unit.isDead(true);
        unit.isMovementDisabled(true);
        unit.isAttackDisabled(true);
        // Enemies that fell before, in this frame too, are still paid for.
        if (unit.hasReward() && !unit.isClaim()) unit.RemoveReward();
    }
}

float BattleEndSystem::endDelay() const
{
    if (game.battleSessionEntity()->isStopBattle()) return 0.3f;
    return IsDungeonBattle(game, DungeonType::ZombieRush) || IsDungeonBattle(game, DungeonType::Stories) ? 2 : 3;
}

void BattleEndSystem::TrackEnd(GameEntity& session)
{
    const bool isSeason = IsSlayerSeasonEventActiveAndEnabled(game);
    std::map<AttachedParams, double> skulls;
    for (const GameEntity& reward : rewards_)
        if (reward.currencyType() == CurrencyType::Skulls && reward.currencyCache() > 0)
            skulls[isSeason ? AttachedParams::SeasonSkulls : AttachedParams::Skulls] = reward.currencyCache();
    if (isSeason) skulls.emplace(AttachedParams::SeasonSkulls, 0);
    ReplaceContentData(session, skulls);

    if (game.isBattleWon())
        session.isCompleteContent(true);
    else if (session.isStopBattle())
        session.isAbandonContent(true);
    else
        session.isFailContent(true);

    contexts.service.trackingService()->TrackBattleEnd(GetBattlePlace(game), DungeonOfBattle(game), game.isBattleWon());
}

BattleEndSfxSystem::BattleEndSfxSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}

bool BattleEndSfxSystem::Accepts(const GameEntity& entity) const
{
    return entity.isBattleSession() && game.isBattleWon();
}

void BattleEndSfxSystem::Execute(GameEntities) { AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.WinBattle); }

BattleWinSavegameSystem::BattleWinSavegameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleWon())) {}

void BattleWinSavegameSystem::Execute(GameEntities)
{
    AgeSavegame& age = GetCurrentAgeSavegame(game);
    if (!HasNextBattle(game)) {
        age.AllBattlesWon = true;
        return;
    }
    const int32_t next = game.currentBattle() + 1;
    age.MaxBattle = std::max(age.MaxBattle, next);
    if (!IsGameMode(game, GameMode::Normal)) return;
    int32_t& inTimeline = game.gameSavegame()->AgesSavegame.MaxBattleInCurrentTimeline;
    inTimeline = std::max(inTimeline, next);
}

CurrentBattleWinSystem::CurrentBattleWinSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Destroyed())) {}

bool CurrentBattleWinSystem::Accepts(const GameEntity& entity) const
{
    return entity.isBattleSession() && IsNumberedBattle(game) && game.isBattleWon();
}

void CurrentBattleWinSystem::Execute(GameEntities)
{
    if (!HasNextBattle(game)) {
        game.currentBattleEntity()->isMaxed(true);
        return;
    }
    const int32_t won = game.currentBattle(), next = won + 1;
    game.ReplaceCurrentBattle(next);
    if (won != game.maxBattle()) return;
    game.ReplaceMaxBattle(next);
    GetCurrentAgeSavegame(game).BattlesPlayedInEnemyAge = 0;
    if (game.maxBattleInTimeline() < next) game.ReplaceMaxBattleInTimeline(next);
}

BattleCountSystem::BattleCountSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Destroyed())) {}

bool BattleCountSystem::Accepts(const GameEntity& entity) const
{
    return entity.isBattleSession() && entity.isMainGameBattle();
}

void BattleCountSystem::Execute(GameEntities)
{
    game.ReplaceBattlesCompletedCount(++game.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted);
}

MainBattleAndEventAllEnemiesDefeated::MainBattleAndEventAllEnemiesDefeated(Contexts& all)
    : GameReaction(all, Gained(GameMatcher::Dead())),
      livingEnemies_(game.GetGroup(ecs::AllOf(GameMatcher::Enemy(), GameMatcher::Unit()).NoneOf(GameMatcher::Dead()))),
      playerUnits_(game.GetGroup(ecs::AllOf(GameMatcher::Player(), GameMatcher::Unit(), GameMatcher::BaseDamage())))
{}

bool MainBattleAndEventAllEnemiesDefeated::Accepts(const GameEntity& entity) const
{
    return entity.isEnemy() && entity.isUnit() && IsNumberedBattle(game);
}

void MainBattleAndEventAllEnemiesDefeated::Execute(GameEntities)
{
    constexpr double kBoost = 4;
    if (!HaveAllWavesCome(game) || livingEnemies_.size() > 0) return;
    game.battleSessionEntity()->isAllEnemiesDefeated(true);
    for (GameEntity& unit : playerUnits_) unit.ReplaceBaseDamage(unit.baseDamage() * kBoost);
}

MainBattleAndEventBoostOnAllEnemiesDefeatedSystem::MainBattleAndEventBoostOnAllEnemiesDefeatedSystem(Contexts& all)
    : GameReaction(all, Gained(GameMatcher::Unit()))
{}

bool MainBattleAndEventBoostOnAllEnemiesDefeatedSystem::Accepts(const GameEntity& entity) const
{
    return entity.isPlayer() && entity.hasBaseDamage() && IsNumberedBattle(game) &&
           game.battleSessionEntity()->isAllEnemiesDefeated();
}

void MainBattleAndEventBoostOnAllEnemiesDefeatedSystem::Execute(GameEntities units)
{
    constexpr double kBoost = 10;
    for (GameEntity* unit : units) unit->ReplaceBaseDamage(unit->baseDamage() * kBoost);
}
