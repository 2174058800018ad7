/*
 * Looks up a stat's node by its id and falls back to 1 where there is none, so a missing stat
 * leaves the caller's product unchanged.
 */
#include "progression/stat_tree.h"

#include "host/log.h"

double GetTotalMultiplier(const GameContext& game, const StatId& id)
{
    if (const GameEntity* node = game.contexts().UniqueStatNodesByStatId.find(id)) return node->totalMultiplier();
    host::log().Error("No stat node found for: " + id.text());
    return 1;
}

double GetStatValue(const GameContext& game, const StatId& id)
{
    const GameEntity* node = game.contexts().UniqueStatNodesByStatId.find(id);
    return GetTotalMultiplier(game, id) * (node && node->hasBaseValue() ? node->baseValue() : 1);
}
