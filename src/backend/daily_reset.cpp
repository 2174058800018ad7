#include "backend/daily_reset.h"

#include "app/date_time_provider.h"
#include "app/time_text.h"
#include "backend/server_time.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"

#include <unordered_set>

namespace {

class ResetDailyFeatureInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit ResetDailyFeatureInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& feature = game_.CreateEntity();
        feature.isResetDailyFeature(true);
        feature.isLocalTime(true); // its end is the player's midnight
    }
    GameContext& game_;
};

class ResetDailyLocalTimeSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ResetDailyLocalTimeSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ResetDaily()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isResetDaily(); }
    void Execute(std::span<GameEntity* const> entities) override
    {
        for (GameEntity* entity : entities) entity->isLocalTime(true);
    }
};

class ResetDailySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ResetDailySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ResetDaily()),
                         ecs::Added(GameMatcher::ServerTimeStatus())),
          game_(contexts.game),
          daily_(contexts.game.GetGroup(GameMatcher::ResetDaily()))
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        if (!IsServerTimeInSyncAndReliable(game_)) return;
        const host::DateTime today = DateTimeProvider::Now().date();
        host::DateTime& lastReset = game_.gameSavegame()->ResetDailySavegame.LastResetUtc;
        if (lastReset.date() < today) {
            lastReset = today;
            served_.clear();
            hasDayBegun_ = true;
        }
        for (GameEntity& entity : daily_) {
            entity.ReplaceEndDate(GetStartOfNextDayLocal());
            if (hasDayBegun_ && served_.insert(entity).second) entity.isNewDay(true);
        }
    }

    GameContext& game_;
    ecs::Group<GameEntity>& daily_;
    bool hasDayBegun_ = false; ///< in this run; from then on those who come late get their new day too
    std::unordered_set<GameEntityRef> served_;
};

class ResetDailyTimerSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ResetDailyTimerSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ServerTimeStatus())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.hasServerTimeStatus(); }
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity& feature = *game_.resetDailyFeatureEntity();
        if (IsServerTimeInSyncAndReliable(game_))
            feature.ReplaceEndDate(GetStartOfNextDayLocal());
        else if (feature.hasEndDate())
            feature.RemoveEndDate();
    }
    GameContext& game_;
};

/// Midnight has come: by the servers' clock, too?
class RequestServerTimeOnTimerSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit RequestServerTimeOnTimerSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isResetDailyFeature() && !entity.hasTimer(); }
    void Execute(std::span<GameEntity* const>) override { game_.serverTimeFeatureEntity()->isReset(true); }
    GameContext& game_;
};

} // namespace

ResetDailyFeature::ResetDailyFeature(Contexts& contexts)
{
    Add<ResetDailyFeatureInitializeSystem>(contexts);
    Add<ResetDailyLocalTimeSystem>(contexts);
    Add<ResetDailySystem>(contexts);
    Add<ResetDailyTimerSystem>(contexts);
    Add<RequestServerTimeOnTimerSystem>(contexts);
}
