/*
 * Counts the timers of game and app entities down and starts the looping ones again. TimerSystem
 * takes the frame's time off each timer and removes one that has run out. The removal wakes
 * ResetTimerSystem, which adds the timer again from the cooldown. AddCooldownSystem stored that
 * cooldown when the timer first started, so a loop needs its LoopCount or Endless by the time that
 * system reacts.
 */
#include "app/timers.h"

#include "ecs/bases.h"
#include "host/clock.h"

namespace {

template <class E>
bool IsLooping(const E& entity)
{
    return entity.hasLoopCount() || entity.isEndless();
}

/// A looping timer remembers how long it was at first.
template <class E, class M>
struct AddCooldownSystem final : ecs::ReactiveSystem<E> {
    explicit AddCooldownSystem(ecs::ContextOf<E>& context) : ecs::ReactiveSystem<E>(context, ecs::Added(M::Timer())) {}
    bool Accepts(const E& entity) const override
    {
        // A cooldown that is already there is kept, so a first run can differ in length from the
        // later ones.
        return !entity.hasCooldown() && entity.hasTimer() && IsLooping(entity);
    }
    void Execute(std::span<E* const> entities) override
    {
        for (E* entity : entities) entity->AddCooldown(entity->timer());
    }
};

template <class E, class M>
struct ResetTimerSystem final : ecs::ReactiveSystem<E> {
    explicit ResetTimerSystem(ecs::ContextOf<E>& context) : ecs::ReactiveSystem<E>(context, ecs::Removed(M::Timer())) {}
    bool Accepts(const E& entity) const override
    {
        // Checked again because the timer may have been set anew since its removal; adding a
        // second one would clash.
        return !entity.hasTimer() && entity.hasCooldown() && IsLooping(entity);
    }
    void Execute(std::span<E* const> entities) override
    {
        for (E* entity : entities) {
            entity->AddTimer(entity->cooldown());
            if (!entity->hasLoopCount()) continue;
            // The timer was added before this count. With 3, the first end leaves 1 and starts run
            // two; the second end gives -1 and starts run three, the last.
            const int32_t left = entity->loopCount() - 2; // the lasting areas of bosses are balanced with this
            if (left > 0) {
                entity->ReplaceLoopCount(left);
            } else {
                // Without count and cooldown, the run just started ends like a single timer,
                // unless the entity is also Endless.
                entity->RemoveLoopCount();
                entity->RemoveCooldown();
            }
        }
    }
};

struct TimerSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        const float seconds = host::clock().delta();
        for (GameEntity& entity : gameTimers_) CountDown(entity, seconds);
        for (AppEntity& entity : appTimers_) CountDown(entity, seconds);
    }

    template <class E>
    static void CountDown(E& entity, float seconds)
    {
        // Time beyond the end is dropped: a one-second loop that ends 0.02 seconds late starts
        // again with a full second.
        const double left = entity.timer() - seconds;
        if (left > 0)
            entity.EditTimer() = left;
        else
            entity.RemoveTimer();
    }

    // Paused timers leave the group, so they keep their value until the pause ends.
    ecs::Group<GameEntity>& gameTimers_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Timer()).NoneOf(GameMatcher::PausedTimer()));
    ecs::Group<AppEntity>& appTimers_ = app.GetGroup(ecs::AllOf(AppMatcher::Timer()).NoneOf(AppMatcher::PausedTimer()));
};

} // namespace

TimerFeature::TimerFeature(Contexts& contexts)
{
    AddNamed<AddCooldownSystem<AppEntity, AppMatcher>>("AddCooldownAppSystem", contexts.app);
    AddNamed<AddCooldownSystem<GameEntity, GameMatcher>>("AddCooldownGameSystem", contexts.game);
    AddNamed<ResetTimerSystem<AppEntity, AppMatcher>>("ResetTimerAppSystem", contexts.app);
    AddNamed<ResetTimerSystem<GameEntity, GameMatcher>>("ResetTimerGameSystem", contexts.game);
    Add<TimerSystem>(contexts);
}
