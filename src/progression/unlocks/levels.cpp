/*
 * Keeps the level of an entity within its maximum and sets Maxed to whether that maximum is
 * reached, each time the level is set.
 */
#include "progression/unlocks/levels.h"

#include "app/barriers.h"
#include "ecs/contexts.h"

namespace {

class MaxLevelSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit MaxLevelSystem(Contexts& contexts) : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Level())) {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.hasLevel() && entity.hasMaxLevel(); }
    void Execute(std::span<GameEntity* const> entities) override
    {
        for (GameEntity* entity : entities) {
            // Cut first, compare after: level 12 with a maximum of 10 becomes 10 and thus counts
            // as Maxed.
            if (entity->level() > entity->maxLevel()) entity->ReplaceLevel(entity->maxLevel());
            entity->isMaxed(entity->level() == entity->maxLevel());
        }
    }
};

} // namespace

LevelFeature::LevelFeature(Contexts& contexts) { contexts.app.beforeGameBarrier()->Add<MaxLevelSystem>(contexts); }
