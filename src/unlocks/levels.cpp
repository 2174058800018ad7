/*
 * Whenever a `Level` is gained on an entity that has a `MaxLevel`, one reaction corrects the level
 * and then sets or clears `Maxed`.
 */
#include "unlocks/levels.h"

#include "app/barriers.h"
#include "ecs/bases.h"

namespace {

struct MaxLevelSystem final : GameReaction {
    explicit MaxLevelSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasMaxLevel(); }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) {
            // Lowered before the comparison: 12 of 10 becomes 10 and is maxed, 9 isn't.
            if (entity->level() > entity->maxLevel()) entity->ReplaceLevel(entity->maxLevel());
            entity->isMaxed(entity->level() == entity->maxLevel());
        }
    }
};

} // namespace

LevelFeature::LevelFeature(Contexts& contexts) { contexts.app.beforeGameBarrier()->Add<MaxLevelSystem>(contexts); }
