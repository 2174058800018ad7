#include "relics/runes/runes.h"

#include "ecs/contexts.h"

bool IsRuneApplied(GameContext& game, RuneType type)
{
    for (const GameEntity& rune : game.GetGroup(ecs::AllOf(GameMatcher::RuneType(), GameMatcher::Apply())))
        if (rune.runeType() == type) return true;
    return false;
}
