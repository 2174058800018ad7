#include "battle/flow/battle_end.h"

#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "battle/field/waves.h"
#include "battle/flow/battle.h"
#include "events/events.h"
#include "progression/ages/ages.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

bool isNumberedBattle(const GameContext& game) { return IsMainGameBattle(game) || IsEventStoryBattle(game); }

} // namespace

MainBattleEndSystem::MainBattleEndSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Dead())),
      game_(contexts.game)
{}

bool MainBattleEndSystem::Filter(const GameEntity& entity) const
{
    return entity.isDead() && entity.isBase() && IsMainGameBattle(game_);
}

void MainBattleEndSystem::Execute(std::span<GameEntity* const> bases)
{
    for (const GameEntity* base : bases) {
        game_.isActiveBattle(false);
        if (base->isEnemy()) {
            game_.isBattleWon(true);
            game_.battleWonEntity()->isMainGameBattle(true);
        } else {
            game_.isBattleLost(true);
        }
    }
}

BattleEndSystem::BattleEndSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::ActiveBattle())),
      contexts_(contexts),
      game_(contexts.game),
      units_(contexts.game.GetGroup(GameMatcher::Unit())),
      rewards_(contexts.game.GetGroup(GameMatcher::ActiveBattleReward()))
{}

void BattleEndSystem::Execute(std::span<GameEntity* const>)
{
    StopUnits();
    GameEntity& session = *game_.battleSessionEntity();
    session.ReplaceTimer(endDelay());
    TrackEnd(session);
}

void BattleEndSystem::StopUnits()
{
    const bool won = game_.isBattleWon(), lost = game_.isBattleLost();
    for (GameEntity& unit : units_) {
        if (unit.isPlayer() ? lost : won) unit.isDead(true);
        unit.isMovementDisabled(true);
        unit.isAttackDisabled(true);
        // Those who fell before, in this frame too, are still paid for.
        if (unit.hasReward() && !unit.isClaim()) unit.RemoveReward();
    }
}

float BattleEndSystem::endDelay() const
{
    if (game_.battleSessionEntity()->isStopBattle()) return 0.3f;
    return IsDungeonBattle(game_, DungeonType::ZombieRush) || IsDungeonBattle(game_, DungeonType::Stories) ? 2 : 3;
}

void BattleEndSystem::TrackEnd(GameEntity& session)
{
    const bool isSeason = IsSlayerSeasonEventActiveAndEnabled(game_);
    std::map<AttachedParams, double> skulls;
    for (const GameEntity& reward : rewards_)
        if (reward.currencyType() == CurrencyType::Skulls && reward.currencyCache() > 0)
            skulls[isSeason ? AttachedParams::SeasonSkulls : AttachedParams::Skulls] = reward.currencyCache();
    if (isSeason) skulls.emplace(AttachedParams::SeasonSkulls, 0);
    ReplaceContentData(session, skulls);

    if (game_.isBattleWon())
        session.isCompleteContent(true);
    else if (session.isStopBattle())
        session.isAbandonContent(true);
    else
        session.isFailContent(true);

    std::optional<DungeonType> dungeon;
    if (session.hasDungeonType()) dungeon = session.dungeonType();
    contexts_.service.trackingService()->TrackBattleEnd(game_.currentTimeLine(), game_.currentAge(),
                                                        game_.currentBattle(), game_.isBattleWon(), game_.gameMode(),
                                                        dungeon);
}

BattleEndSfxSystem::BattleEndSfxSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
      game_(contexts.game)
{}

bool BattleEndSfxSystem::Filter(const GameEntity& entity) const
{
    return !entity.hasTimer() && entity.isBattleSession() && game_.isBattleWon();
}

void BattleEndSfxSystem::Execute(std::span<GameEntity* const>)
{
    AudioHelper::PlaySfx(game_.audioConfig()->SfxConfig.WinBattle);
}

CurrentBattleWinSystem::CurrentBattleWinSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Destroyed())),
      game_(contexts.game)
{}

bool CurrentBattleWinSystem::Filter(const GameEntity& entity) const
{
    return entity.isBattleSession() && isNumberedBattle(game_) && game_.isBattleWon();
}

void CurrentBattleWinSystem::Execute(std::span<GameEntity* const>)
{
    AgeSavegame& age = GetCurrentAgeSavegame(game_);
    if (!HasNextBattle(game_)) {
        game_.currentBattleEntity()->isMaxed(true);
        age.AllBattlesWon = true;
        return;
    }
    const int32_t won = game_.currentBattle(), next = won + 1;
    game_.ReplaceCurrentBattle(next);
    if (won != game_.maxBattle()) return;
    game_.ReplaceMaxBattle(next);
    age.BattlesPlayedInEnemyAge = 0;
    if (game_.maxBattleInTimeline() < next) game_.ReplaceMaxBattleInTimeline(next);
}

BattleCountSystem::BattleCountSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Destroyed())),
      game_(contexts.game)
{}

bool BattleCountSystem::Filter(const GameEntity& entity) const
{
    return entity.isBattleSession() && entity.isMainGameBattle();
}

void BattleCountSystem::Execute(std::span<GameEntity* const>)
{
    game_.ReplaceBattlesCompletedCount(++game_.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted);
}

MainBattleAndEventAllEnemiesDefeated::MainBattleAndEventAllEnemiesDefeated(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Dead())),
      game_(contexts.game),
      livingEnemies_(
          contexts.game.GetGroup(ecs::AllOf(GameMatcher::Enemy(), GameMatcher::Unit()).NoneOf(GameMatcher::Dead()))),
      playerUnits_(
          contexts.game.GetGroup(ecs::AllOf(GameMatcher::Player(), GameMatcher::Unit(), GameMatcher::BaseDamage())))
{}

bool MainBattleAndEventAllEnemiesDefeated::Filter(const GameEntity& entity) const
{
    return entity.isEnemy() && entity.isUnit() && entity.isDead() && isNumberedBattle(game_);
}

void MainBattleAndEventAllEnemiesDefeated::Execute(std::span<GameEntity* const>)
{
    constexpr double kBoost = 4;
    if (!haveAllWavesCome(game_) || livingEnemies_.size() > 0) return;
    game_.battleSessionEntity()->isAllEnemiesDefeated(true);
    for (GameEntity& unit : playerUnits_) unit.ReplaceBaseDamage(unit.baseDamage() * kBoost);
}

MainBattleAndEventBoostOnAllEnemiesDefeatedSystem::MainBattleAndEventBoostOnAllEnemiesDefeatedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Unit())),
      game_(contexts.game)
{}

bool MainBattleAndEventBoostOnAllEnemiesDefeatedSystem::Filter(const GameEntity& entity) const
{
    return entity.isPlayer() && entity.isUnit() && entity.hasBaseDamage() && isNumberedBattle(game_) &&
           game_.battleSessionEntity()->isAllEnemiesDefeated();
}

void MainBattleAndEventBoostOnAllEnemiesDefeatedSystem::Execute(std::span<GameEntity* const> units)
{
    constexpr double kBoost = 10;
    for (GameEntity* unit : units) unit->ReplaceBaseDamage(unit->baseDamage() * kBoost);
}
