#include "backend/server_time.h"

#include "ecs/contexts.h"

bool IsServerTimeInSyncAndReliable(const GameContext& game)
{
    if (game.isOfflineError() || !game.isServerTimeFeature()) return false;
    const GameEntity& feature = *game.serverTimeFeatureEntity();
    return !feature.isPending() && feature.hasServerTimeStatus() && feature.serverTimeStatus().IsInSync;
}
