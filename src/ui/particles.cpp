#include "ui/particles.h"

#include "ecs/contexts.h"

namespace {

class DelayedParticlesSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DelayedParticlesSpawnSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ParticlesSpawn()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isParticlesSpawn() && entity.hasDelay(); }
    void Execute(std::span<GameEntity* const> entities) override
    {
        for (GameEntity* entity : entities) {
            entity->isDelayedParticlesSpawn(true);
            entity->AddTimer(entity->delay());
        }
    }
};

class RemoveDelayedParticleSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit RemoveDelayedParticleSpawnSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isDelayedParticlesSpawn(); }
    void Execute(std::span<GameEntity* const> entities) override
    {
        for (GameEntity* entity : entities) {
            entity->isDelayedParticlesSpawn(false);
            if (entity->hasDelay()) entity->RemoveDelay();
        }
    }
};

} // namespace

ParticlesFeature::ParticlesFeature(Contexts& contexts)
{
    Add<DelayedParticlesSpawnSystem>(contexts);
    Add<RemoveDelayedParticleSpawnSystem>(contexts);
}
