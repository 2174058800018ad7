#include "backend/server_time.h"

#include "app/date_time_provider.h"
#include "backend/backend_config.h"
#include "backend/daily_reset.h"
#include "backend/date_timers.h"
#include "backend/service_helper.h"
#include "ecs/bases.h"
#include "host/clock.h"
#include "host/errors.h"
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

bool IsClockWrong(const GameContext& game)
{
    const GameEntity& feature = *game.serverTimeFeatureEntity();
    return feature.hasServerTimeStatus() && !feature.serverTimeStatus().IsInSync;
}

host::Task<DateTime> ServerTimeService::GetServerTimeUtcAsync()
{
    const ModuleLogger logger = GetServerTimeLogger(contexts_.service);
    try {
        const std::string url = ServiceHelper::BackendBaseUrl(contexts_) + "/ServerTime/";
        auto answer = ServiceHelper::TrySendRequestAsync(contexts_, host::HttpVerb::Get, url);
        const host::HttpResponse& response = co_await answer;
        if (response.status == 400) ServiceHelper::ThrowIfError(contexts_, response); // the game may be outdated
        const std::string text = ServiceHelper::PlainText(response);
        logger.Trace("Server time call result: {0}", text);
        const std::optional<DateTime> time = DateTime::Parse(text);
        if (!time) throw host::DataError("\"" + text + "\" is no time");
        co_return time->kind() == DateTime::Kind::None ? time->WithKind(DateTime::Kind::Utc) : time->toUtc();
    } catch (const ClientOutDatedException&) { // its flags are set
        throw;
    } catch (const std::exception& error) {
        const auto* refusal = dynamic_cast<const AppSpecificBadRequestException*>(&error);
        if (refusal && refusal->AppSpecificError == "UpdateRequiredToJoinLeaderboard")
            contexts_.game.isClientUpdatedRequiredForLeaderboards(true);
        else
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

struct ServerTimeFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature = game.CreateEntity();
        feature.isServerTimeFeature(true);
        feature.isDisabled(true);
        feature.isPending(true);
        feature.isReset(true);
        GetServerTimeLogger(contexts.service).Trace("Server time feature initialized!");
    }
};

struct ServerTimeServiceInitializeSystem final : AppReaction {
    explicit ServerTimeServiceInitializeSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::CloudProviderInit()))
    {}
    bool Accepts(const AppEntity&) const override { return app.isCloudProviderInit(); }
    void Execute(AppEntities) override
    {
        const ModuleLogger logger = GetServerTimeLogger(contexts.service);
        logger.Debug("Setting up server time service");
        contexts.service.ReplaceServerTimeService(std::make_shared<ServerTimeService>(contexts));
        game.serverTimeFeatureEntity()->isDisabled(false);
    }
};

struct ServerTimeResetOnTimerExpiredSystem final : GameReaction {
    explicit ServerTimeResetOnTimerExpiredSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isServerTimeFeature(); }
    void Execute(GameEntities feature) override
    {
        GetServerTimeLogger(contexts.service)
            .Trace("Server time feature retry-timer expired, triggering server time reset");
        feature.front()->isReset(true);
    }
};

/// Until the answer comes, nothing may rely on the clock.
void AskAnew(GameEntity& feature)
{
    feature.isReset(true);
    feature.isPending(true);
}

/// The player may have changed the clock during the pause. The kind of a pause is set at the end of the last frame
/// before it, so this runs in the first frame after it.
struct ServerTimeResetOnUserAppPauseSystem final : AppReaction {
    explicit ServerTimeResetOnUserAppPauseSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::AppPauseType()))
    {}
    bool Accepts(const AppEntity& entity) const override
    {
        return !entity.isAppPaused() && entity.appPauseType() == AppPauseType::User &&
               !game.serverTimeFeatureEntity()->isReset();
    }
    void Execute(AppEntities) override { AskAnew(*game.serverTimeFeatureEntity()); }
};

/// The clock or its zone was set while the game ran, summer time has begun or ended, or the device has slept. Where the
/// screen is dark, frames are so few that the game falls behind bit by bit.
struct ServerTimeResetOnClockChangeSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        const DateTime now = host::clock().now(), before = std::exchange(lastFrame_, now);
        behind_ += (now - before).totalSeconds() - host::clock().unscaledDelta();
        if (std::abs(behind_) <= game.serverTimeConfig()->MaxSystemClockDriftSeconds) return;
        behind_ = 0;
        AskAnew(*game.serverTimeFeatureEntity());
    }
    DateTime lastFrame_ = host::clock().now();
    double behind_ = 0; // the seconds that the game has missed
};

struct ServerTimeUpdateOnResetSystem final : GameReaction, ecs::TearDownSystem {
    explicit ServerTimeUpdateOnResetSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Reset()), Removed(GameMatcher::Disabled()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return entity.isServerTimeFeature() && !entity.isDisabled();
    }
    void Execute(GameEntities feature) override
    {
        RemoveStaleStatus(*feature.front());
        lastFetch_.Cancel();
        lastFetch_ = host::Cancellation();
        contexts.service.serverTimeService()->GetServerTimeUtcAsync().Then(
            [&contexts = contexts, fetch = lastFetch_](const host::Task<DateTime>& answer) {
                OnAnswer(contexts, fetch, answer);
            });
    }
    void TearDown() override { lastFetch_.Cancel(); }

    void RemoveStaleStatus(GameEntity& feature) const
    {
        if (!feature.hasServerTimeStatus()) return;
        const TimeSpan age = DateTimeProvider::UtcNow() - feature.serverTimeStatus().LastServerTimeFetchTimeUtc;
        if (std::abs(age.totalSeconds()) < game.serverTimeConfig()->HardRefreshIntervalSeconds) return;
        GetServerTimeLogger(contexts.service).Warning("Server time is stale, removing status!");
        feature.RemoveServerTimeStatus();
    }

    static void OnAnswer(Contexts& contexts, const host::Cancellation& fetch, const host::Task<DateTime>& answer)
    {
        GameContext& game = contexts.game;
        GameEntity& feature = *game.serverTimeFeatureEntity();
        const ModuleLogger logger = GetServerTimeLogger(contexts.service);
        if (fetch.isCancelled()) { // a newer request still waits for its answer
            logger.Debug("Server time fetch cancelled!");
            return;
        }
        feature.isPending(false);
        if (answer.isDone()) {
            ApplyServerTime(contexts, feature, answer.result());
        } else {
            logger.Warning(answer.error(), "Error fetching server time!");
            feature.ReplaceTimer(game.serverTimeConfig()->FetchRetryDelaySeconds);
        }
        game.ReplacePlayerOnline(answer.isDone());
        game.isOfflineError(!answer.isDone());
    }

    host::Cancellation lastFetch_;
};

struct ServerTimeTimerResetOnActiveEventEndSystem final : GameReaction {
    explicit ServerTimeTimerResetOnActiveEventEndSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::ActiveEvent()))
    {}
    void Execute(GameEntities) override
    {
        GetServerTimeLogger(contexts.service).Debug("Active event ended, queueing early timer reset.");
        game.serverTimeFeatureEntity()->ReplaceTimer(game.serverTimeConfig()->ActiveEventChangedFetchDelaySeconds);
    }
};

struct ElapsedTimeUpdateSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        if (app.hasAppPauseType()) return;
        for (GameEntity& entity : counting_)
            entity.ReplaceElapsedTime(entity.elapsedTime() + host::clock().unscaledDelta());
    }
    ecs::Group<GameEntity>& counting_ = game.GetGroup(GameMatcher::ElapsedTime());
};

struct CloseTimeNotSyncNoticeErrorPopupSystem final : GameReaction {
    explicit CloseTimeNotSyncNoticeErrorPopupSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::ServerTimeStatus()))
    {}
    bool Accepts(const GameEntity&) const override { return IsServerTimeInSyncAndReliable(game); }
    void Execute(GameEntities) override { TryCloseUniqueView(ui, "ServerTimeErrorNoticePopup"); }
};

/// Also for dates that the daily reset has just moved.
struct UpdateTimerOnServerTime final : GameReaction {
    explicit UpdateTimerOnServerTime(Contexts& all) : GameReaction(all, Added(GameMatcher::ServerTimeStatus())) {}
    bool Accepts(const GameEntity&) const override { return IsServerTimeInSyncAndReliable(game); }
    void Execute(GameEntities) override
    {
        for (GameEntity& entity : dateTimers_) entity.ReplaceTimer(std::max(0., TimeLeft(entity).totalSeconds()));
    }
    ecs::Group<GameEntity>& dateTimers_ = game.GetGroup(ecs::AllOf(GameMatcher::Timer(), GameMatcher::EndDate()));
};

} // namespace

ServerTimeFeature::ServerTimeFeature(Contexts& contexts)
{
    Add<ServerTimeFeatureInitializeSystem>(contexts);
    Add<ServerTimeServiceInitializeSystem>(contexts);
    Add<ServerTimeResetOnTimerExpiredSystem>(contexts);
    Add<ServerTimeResetOnUserAppPauseSystem>(contexts);
    Add<ServerTimeResetOnClockChangeSystem>(contexts);
    Add<ServerTimeUpdateOnResetSystem>(contexts);
    Add<ServerTimeTimerResetOnActiveEventEndSystem>(contexts);
    Add<ElapsedTimeUpdateSystem>(contexts);
    Add<CloseTimeNotSyncNoticeErrorPopupSystem>(contexts);
    Add<ResetDailyFeature>(contexts);
    Add<UpdateTimerOnServerTime>(contexts);
}
