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
            entity->ReplaceTimer(entity->delay()); // one that still waits joins this one
        }
    }
};

struct RemoveDelayedParticleSpawnSystem final : GameReaction {
    explicit RemoveDelayedParticleSpawnSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isDelayedParticlesSpawn(); }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) {
            entity->isDelayedParticlesSpawn(false);
            entity->TryRemoveDelay();
        }
    }
};

/// Views hear of a request later in this frame. It ends also when none of them is there to play it.
struct ParticleRequestEndSystem final : GameReaction {
    explicit ParticleRequestEndSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::ParticleSpawn()), Lost(GameMatcher::Delay()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasParticleSpawn() && !entity.hasDelay(); }
    void Execute(GameEntities requests) override
    {
        for (GameEntity* request : requests) request->isDestroyed(true);
    }
};

} // namespace

ParticlesFeature::ParticlesFeature(Contexts& contexts)
{
    Add<DelayedParticlesSpawnSystem>(contexts);
    Add<RemoveDelayedParticleSpawnSystem>(contexts);
    Add<ParticleRequestEndSystem>(contexts);
}
