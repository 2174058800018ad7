#include "ui/particles.h"

#include "ecs/bases.h"

namespace {

struct DelayedParticlesSpawnSystem final : GameReaction {
    explicit DelayedParticlesSpawnSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ParticlesSpawn())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDelay(); }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) {
            entity->isDelayedParticlesSpawn(true);
            entity->AddTimer(entity->delay());
        }
    }
};

struct RemoveDelayedParticleSpawnSystem final : GameReaction {
    explicit RemoveDelayedParticleSpawnSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isDelayedParticlesSpawn(); }
    void Execute(GameEntities entities) override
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
