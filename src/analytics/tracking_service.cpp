/*
 * Copies the player's current place out of the game context, in the field order of BattlePlace.
 */
#include "analytics/tracking_service.h"

#include "ecs/contexts.h"

BattlePlace GetBattlePlace(const GameContext& game)
{
    return {game.currentTimeLine(), game.currentAge(), game.currentBattle(), game.gameMode()};
}
