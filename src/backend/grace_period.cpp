/*
 * Counts the seconds that the game spends in the offline-error state on one entity, and marks that
 * entity `Maxed` once they exceed the limit. The init system creates the entity, the frame system
 * adds to its duration, and the reaction puts it back to zero. After creation, duration and flag
 * change together through one helper, so the query at the end needs only the flag.
 */
#include "backend/grace_period.h"

#include "app/feature_names.h"
#include "backend/server_time.h"
#include "ecs/bases.h"
#include "host/clock.h"

namespace {

constexpr float kGraceSeconds = 180;

void SetOfflineDuration(GameEntity& grace, float seconds)
{
    grace.ReplaceDuration(seconds);
    // Exactly 180 seconds still count as within the limit. The flag is set on each call, so a
    // duration of 0 also clears it.
    grace.isMaxed(seconds > kGraceSeconds);
}

struct OfflineGracePeriodInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& grace = game.CreateEntity();
        grace.AddFeature(Features::OfflineGracePeriod);
        grace.AddDuration(0);
    }
};

struct OfflineDurationUpdateSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (!game.isOfflineError()) return;
        // Relies on the init system having run, as the result is dereferenced without a null test.
        GameEntity& grace = *game.GetEntityWithFeature(Features::OfflineGracePeriod);
        SetOfflineDuration(grace, grace.duration() + host::clock().delta());
    }
};

/// Being back online isn't enough: the times offline add up until server time has arrived.
struct ResetOfflineGracePeriodSystem final : GameReaction {
    explicit ResetOfflineGracePeriodSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ServerTimeStatus()))
    {}
    bool Accepts(const GameEntity&) const override { return IsServerTimeInSyncAndReliable(game); }
    void Execute(GameEntities) override
    {
        SetOfflineDuration(*game.GetEntityWithFeature(Features::OfflineGracePeriod), 0);
    }
};

} // namespace

bool IsOnlineOrWithinGracePeriod(const GameContext& game)
{
    const GameEntity* grace = game.GetEntityWithFeature(Features::OfflineGracePeriod);
    // Without the entity nothing is counted, which passes as within the period.
    return !grace || !grace->isMaxed() || game.isBattleSession();
}

LeaveEventGracePeriodFeature::LeaveEventGracePeriodFeature(Contexts& contexts)
{
    Add<OfflineGracePeriodInitSystem>(contexts);
    Add<OfflineDurationUpdateSystem>(contexts);
    Add<ResetOfflineGracePeriodSystem>(contexts);
}
