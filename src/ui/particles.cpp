#include "ui/particles.h"

#include "ecs/bases.h"

namespace {

struct DelayedParticlesSpawnSystem final : GameReaction {
    explicit DelayedParticlesSpawnSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ParticlesSpawn())) {}
    /// The delay of a reward begins only when it is paid.
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.hasDelay() && (entity.hasParticleSpawn() || entity.hasCurrency());
    }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) {
            entity->isDelayedParticlesSpawn(true);
            entity->ReplaceTimer(entity->delay()); // a request that still waits joins this one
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

/// Views get a request later in this frame. The request also ends when no view plays it.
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
