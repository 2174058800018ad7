/*
 * Puts the features of the program into three lists whose order is the order they run in.
 * InitSystems leads to the consent flag, on which SceneRoot builds AppSystems; AppSystems in turn
 * passes on a factory that builds GameSystems. Four barriers, kept in the app context, let a
 * feature place a system at a set point of the frame from wherever it is constructed. They have to
 * exist before the features are added.
 */
#include "game/features.h"

#include "account/account.h"
#include "account/cloud/cloud_save.h"
#include "ads/ad_feature.h"
#include "analytics/content_tracking.h"
#include "analytics/metrics/metric_service.h"
#include "app/barriers.h"
#include "app/camera.h"
#include "app/device.h"
#include "app/game_initialize.h"
#include "app/game_mode.h"
#include "app/logging.h"
#include "app/pause.h"
#include "app/phase_logger.h"
#include "app/threads.h"
#include "app/timers.h"
#include "backend/currency_exchange.h"
#include "backend/daily_reset.h"
#include "backend/date_timers.h"
#include "backend/offline_error.h"
#include "backend/player.h"
#include "backend/server_time.h"
#include "battle/flow/ambience.h"
#include "battle/flow/auto_battle.h"
#include "battle/flow/battle.h"
#include "battle/flow/main_battle.h"
#include "cheats/cheats.h"
#include "collections/card_tab.h"
#include "collections/cards/cards.h"
#include "collections/companions/companions.h"
#include "collections/missions/missions.h"
#include "currency/currencies.h"
#include "dungeons/dungeons.h"
#include "ecs/bases.h"
#include "ecs/systems.h"
#include "events/event_feature.h"
#include "gacha/gacha.h"
#include "game/battle_feature.h"
#include "game/config.h"
#include "home/main_screen.h"
#include "inbox/inbox.h"
#include "inbox/message_popup.h"
#include "leaderboards/global_leaderboard.h"
#include "leaderboards/leaderboards.h"
#include "platform/app_version.h"
#include "platform/cloud_provider.h"
#include "platform/consent.h"
#include "platform/push_notifications.h"
#include "platform/remote_config.h"
#include "progression/evolve/age_feature.h"
#include "progression/evolve/evolve.h"
#include "progression/help/help.h"
#include "progression/tasks/tasks.h"
#include "progression/timelines/timelines.h"
#include "progression/upgrades/upgrade_tab.h"
#include "progression/upgrades/upgrades.h"
#include "relics/runes/runes.h"
#include "rewards/rewards.h"
#include "savegame/saving.h"
#include "season/season_feature.h"
#include "settings/rate_us.h"
#include "shop/fund/vanguard_fund.h"
#include "shop/store/purchases.h"
#include "shop/tab/shop.h"
#include "shop/wheel/fortune_wheel.h"
#include "skills/active/active_skills.h"
#include "sound/audio.h"
#include "stats/stat_toasts.h"
#include "stats/stat_tree.h"
#include "stats/unit_stats.h"
#include "tracking/ab_tests.h"
#include "tracking/progress_tracking.h"
#include "tracking/trackers/attribution.h"
#include "tracking/trackers/social.h"
#include "tracking/tracking.h"
#include "ui/block_screen.h"
#include "ui/destroy.h"
#include "ui/main_canvas.h"
#include "ui/notifications.h"
#include "ui/particles.h"
#include "ui/ui_feature.h"
#include "unlocks/levels.h"
#include "unlocks/unlocks.h"

namespace {

// Turns the end of the consent step into the signal for the hand-over: once GDPRComplete is added,
// the init context is flagged complete. SceneRoot listens for that flag and replaces InitSystems
// with AppSystems.
struct InitCompleteSystem final : InitReaction {
    explicit InitCompleteSystem(Contexts& all)
        : InitReaction(all, Added(InitMatcher::GDPRComplete())),
          init_(contexts.init)
    {}
    // The flag belongs to the context and not to an entity, so the entities that set this off
    // aren't looked at, and several at once give the same result.
    void Execute(InitEntities) override { init_.isInitComplete(true); }
    // A reference into the Contexts passed to the constructor, which must therefore outlive this
    // system.
    InitContext& init_;
};

} // namespace

// What GDPRFeature sets while it runs is seen by InitCompleteSystem in the next pass, since that
// one stands above it.
InitSystems::InitSystems(Contexts& contexts)
{
    Add<LoggingInitializeSystem>(contexts);
    Add<CheatInitSystem>(contexts);
    Add<InitCompleteSystem>(contexts);
    Add<InitEventSystems>(contexts);
    Add<GDPRFeature>(contexts);
    Add<InitAudioFeature>(contexts);
}

// Works in three steps: create the barriers, give each its logger, then add the features in run
// order. Moving a feature changes which others see its results in the same frame and which see
// them one frame later.
AppSystems::AppSystems(Contexts& contexts)
{
    // Other features' constructors add systems to the barriers, so these come first.
    AppContext& app = contexts.app;
    // Creating a barrier doesn't yet give it a place in the frame. That happens further down,
    // where each is added to this feature by name.
    app.SetBeforeGameBarrier(std::make_shared<Barrier>());
    app.SetAfterGameBarrier(std::make_shared<Barrier>());
    app.SetGameBarrier(std::make_shared<Barrier>());
    app.SetFinalBarrier(std::make_shared<Barrier>());
    // Added while the barriers are still empty, so each logger runs ahead of whatever the features
    // put into the same barrier.
    app.beforeGameBarrier()->AddNamed<PhaseLogger>("BeforeGameBarrierStartLogger", "Before Game Barrier Systems Start");
    app.gameBarrier()->AddNamed<PhaseLogger>("GameBarrierStartLogger", "Game Barrier Systems Start");
    app.afterGameBarrier()->AddNamed<PhaseLogger>("AfterGameBarrierStartLogger", "After Game Barrier Systems Start");
    app.finalBarrier()->AddNamed<PhaseLogger>("FinalBarrierStartLogger", "Final Barrier Systems Start");

    Add<UiInputResolverFeature>(contexts);
    Add<ConfigInitializeSystem>(contexts);
    Add<LoggingFeature>(contexts);
    Add<ThreadsFeature>(contexts);
    Add<AttributionFeature>(contexts);
    Add<SocialAdSettingsInitSystem>(contexts);
    // GameSystems is built when this factory is called, not on this line. The lambda keeps a
    // reference to contexts, so they must live for as long as it may be called; SceneRoot owns
    // them and declares them before the systems, so they are destroyed after these.
    Add<GameInitializeFeature>(contexts, [&contexts] { return std::make_shared<GameSystems>(contexts); });
    Add<LoggingDequeueSystem>(contexts);
    Add<CloudProviderFeature>(contexts);
    Add<RemoteConfigServiceInitializeSystem>(contexts);
    Add<TrackActiveExperimentsSystem>(contexts);
    Add<DeviceFeature>(contexts);
    Add<SavegameFeature>(contexts);
    Add<MediationInitSystem>(contexts);
    Add<CloudSaveFeature>(contexts);
    Add<MetricFeature>(contexts);
    Add<MediationUserIdInitSystem>(contexts);
    Add<SpendReportingSystem>(contexts);
    Add<MainCanvasFeature>(contexts);
    Add<SocialFeature>(contexts);
    Add<DateTimerFeature>(contexts);
    Add<TimerFeature>(contexts);
    Add<RemainingSecondsFeature>(contexts);
    Add<OfflineErrorFeature>(contexts);
    Add<ServerTimeFeature>(contexts);
    Add<CurrencyExchangeFeature>(contexts);
    Add<AdFeature>(contexts);
    Add<TrackingFeature>(contexts);
    Add<ContentTrackingFeature>(contexts);
    Add<BlockScreenFeature>(contexts);
    Add<IapFeature>(contexts);
    Add<PlayerPrefsFeature>(contexts);
    // The barriers take their places here. They are shared, so a system that is put into one later
    // still runs at this point: what GameSystems adds to the after-game barrier runs once the game
    // barrier is through.
    Add(app.beforeGameBarrier(), "BeforeGameBarrier");
    Add(app.gameBarrier(), "GameBarrier");
    Add(app.afterGameBarrier(), "AfterGameBarrier");
    // The barriers' own loggers mark only where each starts, so the end of the last of these three
    // needs a logger outside it.
    AddNamed<PhaseLogger>("AfterGameBarrierEndLogger", "After Game Barrier Systems End");
    Add<PushNotificationsFeature>(contexts);
    Add<AudioFeature>(contexts);
    Add<HapticFeedbackFeature>(contexts);
    Add<AppPauseFeature>(contexts);
    // For each context from here on, the event systems stand above the cleanup systems, so changes
    // can be announced before cleanup has its turn. UiFeature comes between game and Ui events:
    // what it sets on Ui entities can still be announced in this frame.
    Add<GameEventSystems>(contexts);
    Add<GameCleanupSystems>(contexts);
    Add<UiFeature>(contexts);
    Add<UiEventSystems>(contexts);
    Add<UiCleanupSystems>(contexts);
    Add<AudioEventSystems>(contexts);
    Add<AudioCleanupSystems>(contexts);
    Add<AppEventSystems>(contexts);
    Add<AppCleanupSystems>(contexts);
    // Runs below all the event systems, so a change made in this barrier is announced in the next
    // frame at the earliest.
    Add(app.finalBarrier(), "FinalBarrier");
    AddNamed<PhaseLogger>("FinalBarrierEndLogger", "Final Barrier Systems End");
    // Below the last barrier, so that the systems above still have their turn with entities marked
    // as destroyed in this frame.
    Add<DestroyFeature>(contexts);
    Add<SanityCheckFeature>(contexts);
}

// Needs the barriers that AppSystems sets, because the features built here may add to them.
// Broadly, the player and progress come first, then stats, then the battle, and after it most of
// the screens.
GameSystems::GameSystems(Contexts& contexts)
{
    Add<PlayerFeature>(contexts);
    Add<AuthFeature>(contexts);
    Add<EventFeature>(contexts);
    Add<GameModeFeature>(contexts);
    Add<CameraSizeSystem>(contexts);
    Add<AutoBattleFeature>(contexts);
    Add<LevelFeature>(contexts);
    Add<TimeLineFeature>(contexts);
    Add<AgeFeature>(contexts);
    // Above the battle features, so the world record has been set again by the time their turn
    // comes.
    Add<WorldFeature>(contexts);
    Add<MainBattleFeature>(contexts);
    Add<UnlocksFeature>(contexts);
    Add<UpgradeTabFeature>(contexts);
    Add<CardTabFeature>(contexts);
    Add<GachaFeature>(contexts);
    Add<UpgradesFeature>(contexts);
    Add<StatTreeFeature>(contexts);
    // Below upgrades and the stat tree and above the battle, so what those two set counts in the
    // same frame's fight. Companions, cards and runes stand further down; what they set while
    // running reaches the stats a frame later.
    Add<StatsCalculateFeature>(contexts);
    Add<StatToastsFeature>(contexts);
    Add<CurrencyFeature>(contexts);
    Add<ActiveSkillsFeature>(contexts);
    Add<DungeonFeature>(contexts);
    // This logger and the one after BattleFeature enclose that feature alone; a feature put
    // between them would be logged as part of the battle.
    AddNamed<PhaseLogger>("BeforeBattleSystemLogger", "Battle Systems Start");
    Add<BattleFeature>(contexts);
    AddNamed<PhaseLogger>("AfterBattleSystemLogger", "Battle Systems End");
    Add<SlayerSeasonFeature>(contexts);
    Add<ParticlesFeature>(contexts);
    Add<CompanionsFeature>(contexts);
    Add<TaskFeature>(contexts);
    Add<CardsFeature>(contexts);
    Add<RunesFeature>(contexts);
    Add<MissionFeature>(contexts);
    Add<FortuneWheelFeature>(contexts);
    Add<InfoMessageFeature>(contexts);
    Add<ShopFeature>(contexts);
    Add<RewardFeature>(contexts);
    Add<EvolveFeature>(contexts);
    Add<HelpUiFeature>(contexts);
    Add<MainScreenFeature>(contexts);
    Add<GameRateUsFeature>(contexts);
    Add<PushNotesFeature>(contexts);
    Add<AppVersionFeature>(contexts);
    Add<ProgressTrackingFeature>(contexts);
    Add<NotificationsFeature>(contexts);
    Add<InboxFeature>(contexts);
    Add<GameAudioFeature>(contexts);
    Add<ShowMigrationSaveGameInfoMessagesSystem>(contexts);
    Add<LeaderboardsFeature>(contexts);
    Add<GlobalLeaderboardFeature>(contexts);
    Add<VanguardFundFeature>(contexts);
    // Goes into the barrier instead of this list, so it runs after the whole game barrier and not
    // at this place between its neighbours.
    contexts.app.afterGameBarrier()->Add<UpdateDisplayedUnitStatOnGameModeSystem>(contexts);
    Add<ABTestsFeature>(contexts);
}
