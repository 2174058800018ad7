/*
 * Takes a battle from the request to start it to the clearing of what it leaves behind.
 * TryStartABattle puts a request into the UI context, and TryStartBattleSystem turns it into a
 * StartBattle entity in the game context. Several systems react to that entity: one opens the
 * fight and its session, others add sound and interface. Collecting the coin reward later fades
 * the screen out, destroys the session and opens the home screen. The marks copied to the session
 * tell other code which kind of battle is running.
 */
#include "battle/flow/session.h"

#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "battle/flow/battle.h"
#include "home/navigation.h"
#include "host/log.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/view.h"

namespace {

constexpr float kInterfaceFadeSeconds = 0.3f;

class TryStartBattleSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit TryStartBattleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::TryStartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const UiEntity& entity) const override { return entity.hasTryStartBattle(); }
    void Execute(std::span<UiEntity* const> requests) override
    {
        // Only the first request is served, but the loop at the end clears them all, so that no
        // second battle comes from the others.
        const TryStartBattleComponent& request = requests.front()->tryStartBattle();
        GameEntity& start = game_.CreateEntity();
        start.isStartBattle(true);
        switch (request.GameModeToStart) {
        case GameMode::Normal:
            if (request.DungeonType)
                start.AddDungeonType(*request.DungeonType);
            else
                start.isMainGameBattle(true);
            break;
        case GameMode::EventStory:
            start.isEventStoryBattle(true);
            break;
        // A race is a main battle with an extra mark, so IsMainGameBattle is true for it too.
        case GameMode::EventRace:
            start.isMainGameBattle(true);
            start.isEventRaceBattle(true);
            break;
        }
        for (UiEntity* done : requests) {
            done->RemoveTryStartBattle();
            done->isDestroyed(true);
        }
    }
    GameContext& game_;
};

/// The battle's interface; it fades as soon as the fight is over.
class BattleUiView final : public UiPrismView, IAnyActiveBattleRemovedListener {
    void Setup() override { Listen<IAnyActiveBattleRemovedListener>(*this); }
    void OnAnyActiveBattleRemoved(GameEntity&) override
    {
        host::FadeTo(*object().get<host::CanvasGroup>(), 0, kInterfaceFadeSeconds);
    }
};

HOST_BEHAVIOUR(BattleUiView);

} // namespace

// Refuses while a session exists, which includes the time between the end of the fight and the
// home screen. True means only that a request was made: the session opens later, so two calls
// before that both return true, and one of the requests is dropped.
bool TryStartABattle(Contexts& contexts, GameMode gameMode, std::optional<DungeonType> dungeonType)
{
    if (contexts.game.isBattleSession()) return false;
    contexts.ui.CreateEntity().AddTryStartBattle(gameMode, dungeonType);
    return true;
}

bool IsMainGameBattle(const GameContext& game)
{
    return game.isBattleSession() && game.battleSessionEntity()->isMainGameBattle();
}

bool IsEventStoryBattle(const GameContext& game)
{
    return game.isBattleSession() && game.battleSessionEntity()->isEventStoryBattle();
}

// Without a type this accepts any dungeon. During a Bosses battle it is true for no type and for
// Bosses, but false for Stories.
bool IsDungeonBattle(const GameContext& game, std::optional<DungeonType> type)
{
    if (!game.isBattleSession() || !game.battleSessionEntity()->hasDungeonType()) return false;
    return !type || game.battleSessionEntity()->dungeonType() == *type;
}

// For things that belong to one battle, such as the food stock; the mark makes them go with the
// session.
GameEntity& CreateBattleSessionEntity(GameContext& game)
{
    GameEntity& entity = game.CreateEntity();
    entity.isCleanupAfterBattleSession(true);
    return entity;
}

UiInputResolverFeature::UiInputResolverFeature(Contexts& contexts) { Add<TryStartBattleSystem>(contexts); }

StartBattleSystem::StartBattleSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
      contexts_(contexts)
{}

void StartBattleSystem::Execute(std::span<GameEntity* const> starts)
{
    GameContext& game = contexts_.game;
    const GameEntity& start = *starts.front();
    const int32_t battle = game.currentBattle();
    game.isActiveBattle(true);
    // Setting the flag provides the unique entity that the next line fetches.
    game.isBattleSession(true);
    GameEntity& session = *game.battleSessionEntity();
    // The marks move to the session because later questions about the kind of battle are answered
    // from there, long after the start.
    session.isMainGameBattle(start.isMainGameBattle());
    if (start.hasDungeonType()) session.AddDungeonType(start.dungeonType());
    session.isEventStoryBattle(start.isEventStoryBattle());
    session.isEventRaceBattle(start.isEventRaceBattle());
    host::log().Info("Start battle " + std::to_string(battle));
    // The last battle's result stays on the context until here. It is cleared before the early
    // return, so that a battle with a negative number starts without it too.
    game.isBattleLost(false);
    game.isBattleWon(false);
    // A negative number still gives a fight and a session, but no content id and no tracking.
    if (battle < 0) return;

    // The id is built from the session, so the marks for the kind of battle must have been copied
    // before.
    session.AddContentId(ConstructBattleContentId(game, session));
    session.isStartContent(true);
    session.isAutoTickContent(true);
    const std::optional<DungeonType> dungeon =
        session.hasDungeonType() ? std::optional(session.dungeonType()) : std::nullopt;
    contexts_.service.trackingService()->TrackBattleStart(game.currentTimeLine(), game.currentAge(), battle,
                                                          game.gameMode(), dungeon);
}

StartBattleSfxSystem::StartBattleSfxSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
      contexts_(contexts)
{}

void StartBattleSfxSystem::Execute(std::span<GameEntity* const>)
{
    AudioHelper::PlaySfx(contexts_.game.audioConfig()->SfxConfig.StartBattle);
    contexts_.audio.CreateEntity().AddHapticFeedback(HapticFeedback::LightImpact);
}

CreateBattleUiSystem::CreateBattleUiSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
      contexts_(contexts)
{}

void CreateBattleUiSystem::Execute(std::span<GameEntity* const>)
{
    // Tied to the session and not to the fight, so the view is still there to fade when the fight
    // ends.
    GetOrCreateUniqueView(contexts_.ui, "BattleUiView").isCleanupAfterBattleSession(true);
}

BattleSessionEndSystem::BattleSessionEndSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Collect())),
      contexts_(contexts)
{}

bool BattleSessionEndSystem::Filter(const GameEntity& entity) const
{
    // A battle may pay several rewards; only the coins end the session, and only while they still
    // bear the mark of an active reward.
    return entity.isCollect() && entity.isActiveBattleReward() && entity.hasCurrencyType() &&
           entity.currencyType() == CurrencyType::Coins;
}

void BattleSessionEndSystem::Execute(std::span<GameEntity* const> rewards)
{
    // Without the mark these rewards can't pass the filter again and start a second fade.
    for (GameEntity* reward : rewards) reward->isActiveBattleReward(false);
    TryDestroyUniqueView(contexts_.ui, "BattleRewardUiView");
    // The lambda captures the contexts and not this system. The session is looked up when the
    // lambda runs, since it may be gone by then; the home screen opens either way.
    FadeToBlack(contexts_.ui, [&contexts = contexts_] {
        if (GameEntity* session = contexts.game.battleSessionEntity()) session->isDestroyed(true);
        OpenMainScreen(contexts.ui, MainScreenType::Home);
    });
}

// The first matcher names the component whose removal sets off the sweep; the other two choose
// what is swept in each context.
BattleSweepSystem::BattleSweepSystem(Contexts& contexts, const ecs::Matcher& ended, const ecs::Matcher& game,
                                     const ecs::Matcher& ui)
    : ReactiveSystem(contexts.game, ecs::Removed(ended)),
      game_(contexts.game.GetGroup(game)),
      ui_(contexts.ui.GetGroup(ui))
{}

// The entities are only marked here, so systems that react to Destroyed can still read their
// components.
void BattleSweepSystem::Execute(std::span<GameEntity* const>)
{
    for (GameEntity& entity : game_) entity.isDestroyed(true);
    for (UiEntity& entity : ui_) entity.isDestroyed(true);
}
