/*
 * Takes a battle from the player's wish to its interface, and sweeps up after it. TryStartABattle
 * leaves a request in the interface's context, TryStartBattleSystem checks it and makes a
 * `StartBattle` entity, and the systems that react to that open the session, play the sound and
 * show the interface. The kind of battle is copied from the start entity to the session's entity,
 * where questions such as IsMainGameBattle look it up. When the fight or the session ends, a
 * BattleSweepSystem marks what was made for it as destroyed.
 */
#include "battle/flow/battle.h"

#include "ages/ages.h"
#include "analytics/content_tracking.h"
#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/outcome.h"
#include "calendar/events.h"
#include "home/navigation.h"
#include "host/log.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/popup.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

struct TryStartBattleSystem final : UiReaction {
    explicit TryStartBattleSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::TryStartBattle())) {}
    void Execute(UiEntities requests) override
    {
        // Further requests of the same frame are dropped with the first, so two quick taps begin
        // one battle.
        const TryStartBattleComponent& request = requests.front()->tryStartBattle();
        if (!game.isBattleSession() && IsPlaying(request.GameModeToStart)) {
            if (!leftovers_.isEmpty()) return Postpone(requests);
            Start(request);
        }
        // A request that was refused is used up as well; the player has to ask again.
        for (UiEntity* done : requests) {
            done->RemoveTryStartBattle();
            done->isDestroyed(true);
        }
    }
    /// False when the player's event stops, perhaps after a pause: then the home screen comes later in this frame.
    bool IsPlaying(GameMode mode) const
    {
        // The mode may have changed since the request was made, and then it lapses. With no event
        // entity, the mode alone decides.
        const GameEntity* event = TryGetGameModeEventEntity(game);
        return IsGameMode(game, mode) && !(event && MustEventStop(*event));
    }
    /// What is left of the last session is destroyed in this frame, and the new session's things would be, too.
    void Postpone(UiEntities requests)
    {
        for (GameEntity& leftover : leftovers_) leftover.isDestroyed(true);
        for (UiEntity* request : requests) {
            // A copy, since the component it comes from is being replaced. Setting the same values
            // again makes the request count as new, so Execute gets it once more when the
            // leftovers are gone.
            const TryStartBattleComponent wish = request->tryStartBattle();
            request->ReplaceTryStartBattle(wish.GameModeToStart, wish.DungeonType);
        }
    }
    void Start(const TryStartBattleComponent& request)
    {
        GameEntity& start = game.CreateEntity();
        start.isStartBattle(true);
        switch (request.GameModeToStart) {
        // In the normal mode the dungeon's type decides: with one it is a dungeon's battle,
        // without one a main battle. The other modes ignore the type.
        case GameMode::Normal:
            if (request.DungeonType)
                start.AddDungeonType(*request.DungeonType);
            else
                start.isMainGameBattle(true);
            break;
        case GameMode::EventStory:
            start.isEventStoryBattle(true);
            break;
        case GameMode::EventRace:
            // A race is a main battle too, so whatever asks IsMainGameBattle treats it as one; the
            // second mark tells it apart.
            start.isMainGameBattle(true);
            start.isEventRaceBattle(true);
            break;
        }
    }
    ecs::Group<GameEntity>& leftovers_ = game.GetGroup(GameMatcher::CleanupAfterBattleSession());
};

/// Refuses to evolve or travel in time during a battle. The request ends before anything is paid for it.
struct RefuseNewAgeInBattleSystem final : GameReaction {
    explicit RefuseNewAgeInBattleSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::TryBuy()), Gained(GameMatcher::Claim()), Gained(GameMatcher::Skip()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Right after a request was granted there is a `StartBattle` entity but no session yet, so
        // both are checked. Otherwise an age could be bought in the frame in which the battle
        // begins.
        return (IsFeature(entity, Features::Evolve) || entity.hasCurrentTimeLine()) &&
               (game.isBattleSession() || !starts_.isEmpty());
    }
    void Execute(GameEntities) override { RefuseNewAge(game); }
    ecs::Group<GameEntity>& starts_ = game.GetGroup(GameMatcher::StartBattle());
};

} // namespace

bool TryStartABattle(Contexts& contexts, GameMode gameMode, std::optional<DungeonType> dungeonType)
{
    // True means that the request was made, not that a battle comes: TryStartBattleSystem may
    // still refuse it, for instance when the event has to stop.
    if (contexts.game.isBattleSession() || IsPopupOpen(contexts.ui)) return false;
    contexts.ui.CreateEntity().AddTryStartBattle(gameMode, dungeonType);
    return true;
}

bool IsMainGameBattle(const GameContext& game)
{
    // The session is checked first, because without one there is no entity to ask.
    return game.isBattleSession() && game.battleSessionEntity()->isMainGameBattle();
}

bool IsEventStoryBattle(const GameContext& game)
{
    return game.isBattleSession() && game.battleSessionEntity()->isEventStoryBattle();
}

bool IsNumberedBattle(const GameContext& game) { return IsMainGameBattle(game) || IsEventStoryBattle(game); }

bool IsDungeonBattle(const GameContext& game, std::optional<DungeonType> type)
{
    if (!game.isBattleSession() || !game.battleSessionEntity()->hasDungeonType()) return false;
    return !type || game.battleSessionEntity()->dungeonType() == *type;
}

std::optional<DungeonType> DungeonOfBattle(const GameContext& game)
{
    return IsDungeonBattle(game) ? std::optional(game.battleSessionEntity()->dungeonType()) : std::nullopt;
}

GameEntity& CreateBattleSessionEntity(GameContext& game)
{
    GameEntity& entity = game.CreateEntity();
    // With this mark the sweep at the end of the session finds the entity, so the caller needn't
    // destroy it.
    entity.isCleanupAfterBattleSession(true);
    return entity;
}

UiInputResolverFeature::UiInputResolverFeature(Contexts& contexts)
{
    Add<TryStartBattleSystem>(contexts);
    // Comes after the system above, so that it already sees a `StartBattle` entity made in the
    // same pass.
    Add<RefuseNewAgeInBattleSystem>(contexts);
}

// ---- The session

namespace {

/// Opens the fight (`ActiveBattle`) and the session around it (`BattleSession`), which lasts until the home screen is
/// back.
struct StartBattleSystem final : GameReaction {
    explicit StartBattleSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::StartBattle())) {}
    void Execute(GameEntities starts) override
    {
        const GameEntity& start = *starts.front();
        const int32_t battle = game.currentBattle();
        game.isActiveBattle(true);
        game.isBattleSession(true);
        GameEntity& session = *game.battleSessionEntity();
        // The start entity is there for one frame, so everything about the kind that is asked
        // later has to be on the session.
        session.isMainGameBattle(start.isMainGameBattle());
        if (start.hasDungeonType()) session.AddDungeonType(start.dungeonType());
        session.isEventStoryBattle(start.isEventStoryBattle());
        session.isEventRaceBattle(start.isEventRaceBattle());
        host::log().Info("Start battle " + std::to_string(battle));
        // The last outcome stays until here. If it remained, BattleEndSystem would take it for
        // that of this fight.
        game.isBattleLost(false);
        game.isBattleWon(false);
        // With a negative number there is no content id and no tracking, but the fight and the
        // session have begun by then.
        if (battle < 0) return;

        session.AddContentId(ConstructBattleContentId(game, session));
        session.isStartContent(true);
        session.isAutoTickContent(true);
        contexts.service.trackingService()->TrackBattleStart(GetBattlePlace(game), DungeonOfBattle(game));
    }
};

struct StartBattleSfxSystem final : GameReaction {
    explicit StartBattleSfxSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::StartBattle())) {}
    void Execute(GameEntities) override
    {
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.StartBattle);
        AudioHelper::PlayHaptic(HapticFeedback::LightImpact);
    }
};

/// Destroys everything that was made for the fight, or for the session.
struct BattleSweepSystem final : GameReaction {
    BattleSweepSystem(Contexts& all, const ecs::Matcher& ended, const ecs::Matcher& things, const ecs::Matcher& views)
        : GameReaction(all, Removed(ended)),
          things_(game.GetGroup(things)),
          views_(ui.GetGroup(views))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& entity : things_) entity.isDestroyed(true);
        for (UiEntity& entity : views_) entity.isDestroyed(true);
    }
    ecs::Group<GameEntity>& things_;
    ecs::Group<UiEntity>& views_;
};

struct CreateBattleUiSystem final : GameReaction {
    explicit CreateBattleUiSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::StartBattle())) {}
    // It goes with the session and not with the fight, since it still has to bring up the outcome
    // when the fight is over.
    void Execute(GameEntities) override { GetOrCreateUniqueView(ui, "BattleUiView").isCleanupAfterBattleSession(true); }
};

/// The battle's interface. It rises into its place, and fades as soon as the fight is over, and the outcome takes its
/// place.
class BattleUiView final : public UiPrismView {
    void Setup() override
    {
        constexpr float kRise = 150;
        Listen<IAnyActiveBattleRemovedListener>([this] { MakeWay(); });
        const host::Vec2 place = object().anchoredPosition();
        object().SetAnchoredPosition({place.x, place.y - kRise});
        host::SlideYTo(object(), place.y, kSeconds).With(host::Ease::OutBack);
    }
    void MakeWay()
    {
        // Players tap on, and buttons that have faded away would still react.
        host::FadeTo(*object().get<host::CanvasGroup>(), 0, kSeconds).OnComplete([this] { object().SetActive(false); });
        ShowBattleOutcome(contexts());
    }

    static constexpr float kSeconds = 0.3f; // until it is there, and until it is gone
};

HOST_BEHAVIOUR(BattleUiView);

} // namespace

void AddBattleStartSystems(ecs::Feature& battle, Contexts& contexts)
{
    battle.Add<StartBattleSystem>(contexts);
    battle.Add<StartBattleSfxSystem>(contexts);
}

void AddBattleSessionSystems(ecs::Feature& battle, Contexts& contexts)
{
    // The end of the fight sets off the first sweep. What belongs to the session stays, rewards
    // for instance, until the second.
    battle.AddNamed<BattleSweepSystem>("BattleCleanupSystem", contexts, GameMatcher::ActiveBattle(),
                                       GameMatcher::CleanupAfterBattle(), UiMatcher::CleanupAfterBattle());
    battle.AddNamed<BattleSweepSystem>("BattleSessionCleanupSystem", contexts, GameMatcher::BattleSession(),
                                       GameMatcher::CleanupAfterBattleSession(),
                                       UiMatcher::CleanupAfterBattleSession());
    contexts.app.afterGameBarrier()->Add<CreateBattleUiSystem>(contexts);
}
