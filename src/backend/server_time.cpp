#include "backend/server_time.h"

#include "app/date_time_provider.h"
#include "backend/backend_config.h"
#include "backend/daily_reset.h"
#include "backend/date_timers.h"
#include "ecs/contexts.h"
#include "host/clock.h"
#include "host/errors.h"
#include "host/outside/outside.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"

using host::DateTime;
using host::TimeSpan;

bool IsServerTimeInSyncAndReliable(const GameContext& game)
{
    if (game.isOfflineError() || !game.isServerTimeFeature()) return false;
    const GameEntity& feature = *game.serverTimeFeatureEntity();
    return !feature.isPending() && feature.hasServerTimeStatus() && feature.serverTimeStatus().IsInSync;
}

host::Task<DateTime> ServerTimeService::GetServerTimeUtcAsync()
{
    const ModuleLogger logger = logger_; // this service may be gone when the answer comes
    try {
        auto answer = host::outside().timeServer.Ask();
        const std::string text = co_await answer;
        logger.Trace("Server time call result: {0}", text);
        const std::optional<DateTime> time = DateTime::parse(text);
        if (!time) throw host::DataError("\"" + text + "\" is no time");
        co_return time->kind() == DateTime::Kind::None ? time->withKind(DateTime::Kind::Utc) : time->toUtc();
    } catch (...) {
        logger.Warning(std::current_exception(), "Failed to get server time");
        throw;
    }
}

namespace {

constexpr double kRefreshBeforeStale = 0.8;

/// Corrects the game's clock, and judges that of the device.
void ApplyServerTime(Contexts& contexts, GameEntity& feature, const DateTime& serverTime)
{
    const ModuleLogger logger = GetServerTimeLogger(contexts.service);
    const ServerTimeConfig& config = *contexts.game.serverTimeConfig();
    TimeSavegame& record = contexts.game.gameSavegame()->TimeSavegame;

    const DateTime local = DateTimeProvider::UtcNowRaw();
    const DateTime adjusted = DateTimeProvider::ApplyUtcTransformation(serverTime);
    logger.Info("Server time fetched successfully: {0}", serverTime.text());
    logger.Trace("Local time: {0}", local.text());
    logger.Trace("Adjusted server time: {0}", adjusted.text());
    record.LastServerTimeUtc = serverTime;

    constexpr double kMost = std::numeric_limits<int32_t>::max();
    const TimeSpan offset = local - adjusted;
    const int32_t drift = int32_t(std::clamp(offset.totalSeconds(), -kMost, kMost));
    DateTimeProvider::SetTimeDrift(drift);

    const bool isInSync = std::abs(drift) <= config.MaxSystemClockDriftSeconds;
    if (isInSync)
        logger.Info("Local clock is in sync with server time.");
    else
        logger.Warning("Local clock is unacceptably out of sync with server time!");

    const int64_t change = int64_t(drift) - std::exchange(record.LocalFromServerTimeDriftSeconds, drift);
    const bool isDrastic = std::abs(change) > config.MaxDriftChangeThresholdSeconds;
    if (isDrastic) logger.Warning("Detected drastic change in time drift!");

    feature.ReplaceElapsedTime(0);
    feature.ReplaceTimer(config.HardRefreshIntervalSeconds * kRefreshBeforeStale);
    feature.ReplaceServerTimeStatus(adjusted, local, offset, isInSync,
                                    isDrastic ? TimeSpan::Seconds(double(change)) : TimeSpan(), isDrastic);
}

class ServerTimeFeatureInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit ServerTimeFeatureInitializeSystem(Contexts& contexts) : contexts_(contexts) {}

private:
    void Initialize() override
    {
        GameEntity& feature = contexts_.game.CreateEntity();
        feature.isServerTimeFeature(true);
        feature.isDisabled(true);
        feature.isPending(true);
        feature.isReset(true);
        GetServerTimeLogger(contexts_.service).Trace("Server time feature initialized!");
    }
    Contexts& contexts_;
};

class ServerTimeServiceInitializeSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit ServerTimeServiceInitializeSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::FirebaseInit())),
          contexts_(contexts)
    {}

private:
    bool Filter(const AppEntity&) const override { return contexts_.app.isFirebaseInit(); }
    void Execute(std::span<AppEntity* const>) override
    {
        const ModuleLogger logger = GetServerTimeLogger(contexts_.service);
        logger.Debug("Setting up server time service");
        contexts_.service.ReplaceServerTimeService(std::make_shared<ServerTimeService>(logger));
        contexts_.game.serverTimeFeatureEntity()->isDisabled(false);
    }
    Contexts& contexts_;
};

class ServerTimeResetOnTimerExpiredSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ServerTimeResetOnTimerExpiredSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isServerTimeFeature() && !entity.hasTimer(); }
    void Execute(std::span<GameEntity* const> feature) override
    {
        GetServerTimeLogger(contexts_.service)
            .Trace("Server time feature retry-timer expired, triggering server time reset");
        feature.front()->isReset(true);
    }
    Contexts& contexts_;
};

/// The player may have changed the clock while he was away. The kind of a pause is noted at the end of the last frame
/// before it: this runs in the first one after.
class ServerTimeResetOnUserAppPauseSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit ServerTimeResetOnUserAppPauseSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AppPauseType())),
          game_(contexts.game)
    {}

private:
    bool Filter(const AppEntity& entity) const override
    {
        return !entity.isAppPaused() && entity.hasAppPauseType() && entity.appPauseType() == AppPauseType::User &&
               !game_.serverTimeFeatureEntity()->isReset();
    }
    void Execute(std::span<AppEntity* const>) override
    {
        GameEntity& feature = *game_.serverTimeFeatureEntity();
        feature.isReset(true);
        feature.isPending(true);
    }
    GameContext& game_;
};

class ServerTimeUpdateOnResetSystem final : public ecs::ReactiveSystem<GameEntity>, public ecs::TearDownSystem {
public:
    explicit ServerTimeUpdateOnResetSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Reset()), ecs::Removed(GameMatcher::Disabled())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isServerTimeFeature() && !entity.isDisabled();
    }
    void Execute(std::span<GameEntity* const> feature) override
    {
        RemoveStaleStatus(*feature.front());
        lastFetch_.Cancel();
        lastFetch_ = host::Cancellation();
        contexts_.service.serverTimeService()->GetServerTimeUtcAsync().Then(
            [&contexts = contexts_, fetch = lastFetch_](const host::Task<DateTime>& answer) {
                OnAnswer(contexts, fetch, answer);
            });
    }
    void TearDown() override { lastFetch_.Cancel(); }

    void RemoveStaleStatus(GameEntity& feature) const
    {
        if (!feature.hasServerTimeStatus()) return;
        const TimeSpan age = DateTimeProvider::UtcNow() - feature.serverTimeStatus().LastServerTimeFetchTimeUtc;
        if (std::abs(age.totalSeconds()) < contexts_.game.serverTimeConfig()->HardRefreshIntervalSeconds) return;
        GetServerTimeLogger(contexts_.service).Warning("Server time is stale, removing status!");
        feature.RemoveServerTimeStatus();
    }

    static void OnAnswer(Contexts& contexts, const host::Cancellation& fetch, const host::Task<DateTime>& answer)
    {
        GameContext& game = contexts.game;
        GameEntity& feature = *game.serverTimeFeatureEntity();
        const ModuleLogger logger = GetServerTimeLogger(contexts.service);
        feature.isPending(false);
        if (fetch.isCancelled()) {
            logger.Debug("Server time fetch cancelled!");
            return;
        }
        if (answer.isDone()) {
            ApplyServerTime(contexts, feature, answer.result());
        } else {
            logger.Warning(answer.error(), "Error fetching server time!");
            feature.ReplaceTimer(game.serverTimeConfig()->FetchRetryDelaySeconds);
        }
        game.ReplacePlayerOnline(answer.isDone());
        game.isOfflineError(!answer.isDone());
    }

    Contexts& contexts_;
    host::Cancellation lastFetch_;
};

class ServerTimeTimerResetOnActiveEventEndSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ServerTimeTimerResetOnActiveEventEndSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::ActiveEvent())),
          contexts_(contexts)
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        GetServerTimeLogger(contexts_.service).Debug("Active event ended, queueing early timer reset.");
        contexts_.game.serverTimeFeatureEntity()->ReplaceTimer(
            contexts_.game.serverTimeConfig()->ActiveEventChangedFetchDelaySeconds);
    }
    Contexts& contexts_;
};

class ElapsedTimeUpdateSystem final : public ecs::System, public ecs::ExecuteSystem {
public:
    explicit ElapsedTimeUpdateSystem(Contexts& contexts)
        : app_(contexts.app),
          counting_(contexts.game.GetGroup(GameMatcher::ElapsedTime()))
    {}

private:
    void Execute() override
    {
        if (app_.hasAppPauseType()) return;
        for (GameEntity& entity : counting_)
            entity.ReplaceElapsedTime(entity.elapsedTime() + host::clock().unscaledDelta());
    }
    AppContext& app_;
    ecs::Group<GameEntity>& counting_;
};

class CloseTimeNotSyncNoticeErrorPopupSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CloseTimeNotSyncNoticeErrorPopupSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::ServerTimeStatus())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity&) const override { return IsServerTimeInSyncAndReliable(contexts_.game); }
    void Execute(std::span<GameEntity* const>) override
    {
        UiEntity* notice = GetUniqueView(contexts_.ui, "ServerTimeErrorNoticePopup");
        if (notice && notice->isOpen()) notice->isOpen(false);
    }
    Contexts& contexts_;
};

/// Also for dates that the daily reset has just moved.
class UpdateTimerOnServerTime final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpdateTimerOnServerTime(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ServerTimeStatus())),
          game_(contexts.game),
          dateTimers_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::Timer(), GameMatcher::EndDate())))
    {}

private:
    bool Filter(const GameEntity&) const override { return IsServerTimeInSyncAndReliable(game_); }
    void Execute(std::span<GameEntity* const>) override
    {
        for (GameEntity& entity : dateTimers_) entity.ReplaceTimer(std::max(0., timeLeft(entity).totalSeconds()));
    }
    GameContext& game_;
    ecs::Group<GameEntity>& dateTimers_;
};

} // namespace

ServerTimeFeature::ServerTimeFeature(Contexts& contexts)
{
    Add<ServerTimeFeatureInitializeSystem>(contexts);
    Add<ServerTimeServiceInitializeSystem>(contexts);
    Add<ServerTimeResetOnTimerExpiredSystem>(contexts);
    Add<ServerTimeResetOnUserAppPauseSystem>(contexts);
    Add<ServerTimeUpdateOnResetSystem>(contexts);
    Add<ServerTimeTimerResetOnActiveEventEndSystem>(contexts);
    Add<ElapsedTimeUpdateSystem>(contexts);
    Add<CloseTimeNotSyncNoticeErrorPopupSystem>(contexts);
    Add<ResetDailyFeature>(contexts);
    Add<UpdateTimerOnServerTime>(contexts);
}
