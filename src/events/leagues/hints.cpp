/*
 * Runs the bubbles at the league's button through flags on one entity per hint. The setup systems
 * create these entities first, since the reactions look them up by feature and dereference them
 * unchecked. Reactions to login, battles, daily rewards, scores and a joined board raise or drop
 * `Active`; a shared system then picks a single hint, marks it `Visible` and builds its view. An
 * ended timer, the end of the event or the opened board clears the flags. Beside the rank hint, an
 * updater entity holds an end date, and the home screen asks for new scores only while that date
 * is absent.
 */
#include "events/leagues/hints.h"

#include "app/barriers.h"
#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "ecs/bases.h"
#include "events/boards/boards.h"
#include "events/leagues/leagues.h"
#include "events/panels.h"
#include "home/home_screen.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

constexpr float kRankHintSeconds = 6;
constexpr double kRankUpdateMinutes = 10;

ecs::Group<GameEntity>& AllHints(GameContext& game) { return game.GetGroup(GameMatcher::VanguardLeaguesBubble()); }
GameEntity& HintOf(const GameContext& game, const char* feature) { return *game.GetEntityWithFeature(feature); }

// Both flags have to go: with `Active` left up, TryPick could choose the same hint again. Clearing
// does not trigger the pick system, so a hint that waits behind this one is considered when some
// hint next gains `Active` or loses `Pending`.
void ClearBubble(GameEntity& hint)
{
    hint.isActive(false);
    hint.isVisible(false);
    hint.isSkipAnimation(false);
}

/// Its view ends with the league's button. Its time runs from the moment at which it can be seen.
void CreateUiBubble(UiContext& ui, GameEntity& hint)
{
    // Without a button there is nothing to attach to, and the timer below is not started either.
    // The hint stays `Visible`, and VanguardLeaguesBubbleShowOnMainUiSystem calls again once a
    // button appears.
    UiEntity* button = GetUniqueView(ui, kLeagueButtonView);
    if (!button) return;
    // A living view is reused, so a repeated call adds no second bubble. The reference can outlast
    // its view, hence the three tests, in this order.
    if (!hint.hasUiEntityRef() || !hint.uiEntityRef() || hint.uiEntityRef()->isDestroyed()) {
        UiEntity& view = ui.CreateEntity();
        view.AddGameEntityRef(hint);
        AddPrefab(view, hint.prefabId(), button->gameObjectLink().get());
        AttachSubUi(*button, view);
        hint.ReplaceUiEntityRef(view);
    }
    // Only a hint made with seconds has a duration; the others stay until something else clears
    // them. A timer that is already there is kept, so a new button does not start the time afresh.
    if (hint.hasDuration() && !hint.hasTimer()) hint.AddTimer(hint.duration());
}

struct HintInitializeSystem final : SetupSystem {
    struct Hint {
        const char* feature;
        const char* view;
        // While the reward or the rank hint has this flag, TryPick offers only the join hint. A
        // hint that starts with it therefore needs a reaction that lowers it whatever the answer
        // is.
        bool isPending = false;
        float seconds = 0; ///< 0: until the league is opened
    };
    HintInitializeSystem(Contexts& all, const Hint& made) : SetupSystem(all), made_(made) {}
    void Initialize() override
    {
        GameEntity& hint = game.CreateEntity();
        hint.isVanguardLeaguesBubble(true);
        hint.AddFeature(made_.feature);
        hint.AddPrefabId(made_.view);
        hint.isPending(made_.isPending);
        if (made_.seconds > 0) hint.AddDuration(made_.seconds);
    }
    // A copy, because the features pass a temporary that is gone by the time Initialize runs.
    const Hint made_;
};

// ---- Join the league!

struct VanguardLeaguesJoinBubbleDisableOnLoginSystem final : AppReaction {
    explicit VanguardLeaguesJoinBubbleDisableOnLoginSystem(Contexts& all)
        : AppReaction(all, Gained(AppMatcher::LoggedIn()))
    {}
    void Execute(AppEntities) override
    {
        GameEntity& hint = HintOf(game, Features::VanguardLeaguesJoinBubble);
        // The player may sign in before the two battles are over. Dropping the count keeps
        // VanguardLeaguesJoinBubbleActivateOnBattleCountSystem from raising the hint later.
        hint.TryRemoveCount();
        ClearBubble(hint);
    }
};

/// The hint comes two battles after the league was unlocked, a week has begun or the game has started.
struct VanguardLeaguesJoinBubbleSetBattleCountSystem final : GameReaction {
    VanguardLeaguesJoinBubbleSetBattleCountSystem(Contexts& all, const ecs::Trigger& trigger)
        : GameReaction(all, trigger)
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::VanguardLeagues) || IsVanguardLeaguesEventActive(entity);
    }
    void Execute(GameEntities) override
    {
        // With 7 battles completed the count becomes 9, so the hint is raised when the ninth is
        // completed. A later trigger replaces the count and starts the wait again.
        constexpr int32_t kBattles = 2;
        // The unlock and the start of a week can come in either order, so each trigger tests both
        // conditions and the earlier one sets nothing. A player who is signed in gets no count.
        if (!app.isLoggedIn() && IsFeatureUnlocked(game, Features::VanguardLeagues) &&
            TryGetVanguardLeaguesEventEntity(game))
            HintOf(game, Features::VanguardLeaguesJoinBubble).ReplaceCount(game.battlesCompletedCount() + kBattles);
    }
};

struct VanguardLeaguesJoinBubbleActivateOnBattleCountSystem final : GameReaction {
    explicit VanguardLeaguesJoinBubbleActivateOnBattleCountSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::BattlesCompletedCount()))
    {}
    void Execute(GameEntities) override
    {
        GameEntity& hint = HintOf(game, Features::VanguardLeaguesJoinBubble);
        if (!hint.hasCount() || game.battlesCompletedCount() < hint.count()) return;
        // Removed as the hint is raised; otherwise each further battle would raise it again after
        // it was cleared.
        hint.RemoveCount();
        hint.isActive(true);
    }
};

struct VanguardLeaguesJoinBubbleFeature final : ecs::Feature {
    explicit VanguardLeaguesJoinBubbleFeature(Contexts& contexts)
    {
        using SetCount = VanguardLeaguesJoinBubbleSetBattleCountSystem;
        AddNamed<HintInitializeSystem>(
            "VanguardLeaguesJoinBubbleInitializeSystem", contexts,
            HintInitializeSystem::Hint{Features::VanguardLeaguesJoinBubble, "VanguardLeaguesUpdateBubble Join"});
        Add<VanguardLeaguesJoinBubbleDisableOnLoginSystem>(contexts);
        AddNamed<SetCount>("VanguardLeaguesJoinBubbleSetBattleCountOnUnlockSystem", contexts,
                           Lost(GameMatcher::Locked()));
        AddNamed<SetCount>("VanguardLeaguesJoinBubbleSetBattleCountOnActiveEventSystem", contexts,
                           Gained(GameMatcher::ActiveEvent()));
        Add<VanguardLeaguesJoinBubbleActivateOnBattleCountSystem>(contexts);
    }
};

// ---- Your reward is here!

/// Decided once in a run of the game, by the first answer.
struct VanguardLeaguesRewardBubbleActivateSystem final : GameReaction {
    explicit VanguardLeaguesRewardBubbleActivateSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Pending()))
    {}
    bool Accepts(const GameEntity& daily) const override { return daily.hasDailyReward(); }
    void Execute(GameEntities dailies) override
    {
        GameEntity& hint = HintOf(game, Features::VanguardLeaguesRewardBubble);
        if (!hint.isPending()) return;
        // The config has one entry per paid rank: with 50 entries, rank 50 still counts and rank
        // 51 does not.
        const auto paidRanks = std::ssize(game.eventConfigs()->EventVanguardLeaguesConfig.DailyBaseTrophiesByRank);
        const GameEntity& daily = *dailies.front();
        hint.isActive(daily.hasLeaderboardSnapshots() &&
                      std::ranges::any_of(daily.leaderboardSnapshots(), [&](const auto& day) {
                          const LeaderboardScore* own = FindOwnRow(day->Scores);
                          return own && own->Rank <= paidRanks;
                      }));
        // Lowered for a yes and a no alike. Losing `Pending` triggers the pick system, and TryPick
        // offers none of the hints after the join hint until this is done.
        hint.isPending(false);
    }
};

struct VanguardLeaguesRewardBubbleFeature final : ecs::Feature {
    explicit VanguardLeaguesRewardBubbleFeature(Contexts& contexts)
    {
        AddNamed<HintInitializeSystem>("VanguardLeaguesRewardBubbleInitializeSystem", contexts,
                                       HintInitializeSystem::Hint{.feature = Features::VanguardLeaguesRewardBubble,
                                                                  .view = "VanguardLeaguesUpdateBubble Reward",
                                                                  .isPending = true});
        Add<VanguardLeaguesRewardBubbleActivateSystem>(contexts);
    }
};

// ---- Another rank

struct VanguardLeaguesRankBubbleActivateSystem final : GameReaction {
    explicit VanguardLeaguesRankBubbleActivateSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::LeaderboardScores()))
    {}
    bool Accepts(const GameEntity& league) const override
    {
        // Execute reads the division and the league type without a test, so a table that arrives
        // before either is left out here.
        return IsVanguardLeaguesEventActive(league) && league.hasDivisionId() && league.hasLeagueType();
    }
    void Execute(GameEntities leagues) override
    {
        const GameEntity& league = *leagues.front();
        GameEntity& hint = HintOf(game, Features::VanguardLeaguesRankBubble);
        // Comes before the early returns, so a table without the player, or without a change,
        // still frees the hints that wait for this answer.
        hint.isPending(false);
        const LeaderboardScore* own = FindOwnRow(league.leaderboardScores());
        if (!own) return;
        // Stores the new rank and hands back the old one in a single step. It is stored even if no
        // hint follows, so the next table is compared with this one and not with an older one.
        const auto seen = std::exchange(game.gameSavegame()->VanguardLeaguesRankBubbleSavegame,
                                        RankBubbleSavegame{league.divisionId(), own->Rank});
        // Ranks compare only within one division. From a stored 12, a new 8 raises the hint, and
        // so does a fall from 8 to 12; a first table, another division or an equal rank does not.
        if (!seen || seen->DivisionId != league.divisionId() || seen->Rank == own->Rank) return;
        // While the league's panel is up no hint is raised. The rank is stored by then, so this
        // change is not told later either.
        if (GetUniqueView(ui, EventPanels::League)) return;
        hint.ReplaceRankChange(seen->Rank, own->Rank);
        hint.ReplaceLeagueType(league.leagueType());
        hint.isActive(true);
    }
};

/// Sets when the table may be read again. That happens on the way home.
void PutOffRankUpdate(const GameContext& game)
{
    // Replace works both for the first date and after VanguardLeaguesRankUpdaterRemoveTimerSystem
    // has removed it. Scores that arrive at 12:03 move the date to 12:13, whatever it was.
    game.GetEntityWithFeature(Features::VanguardLeaguesRankUpdater)
        ->ReplaceEndDate(DateTimeProvider::UtcNow() + host::TimeSpan::Minutes(kRankUpdateMinutes));
}

struct VanguardLeaguesRankUpdaterInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // The feature goes on first, because PutOffRankUpdate finds the entity by it.
        game.CreateEntity().AddFeature(Features::VanguardLeaguesRankUpdater);
        PutOffRankUpdate(game);
    }
};

struct VanguardLeaguesRankUpdaterResetTimerOnScoresSystem final : GameReaction {
    explicit VanguardLeaguesRankUpdaterResetTimerOnScoresSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::LeaderboardScores()))
    {}
    bool Accepts(const GameEntity& league) const override
    {
        return IsVanguardLeaguesEventActive(league) && !league.isDisabled();
    }
    void Execute(GameEntities) override { PutOffRankUpdate(game); }
};

struct VanguardLeaguesRankUpdaterResetTimerOnPopupSystem final : UiReaction {
    explicit VanguardLeaguesRankUpdaterResetTimerOnPopupSystem(Contexts& all)
        : UiReaction(all, Gained(UiMatcher::Open()))
    {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, EventPanels::League); }
    void Execute(UiEntities) override { PutOffRankUpdate(game); }
};

/// New trophies are likely to change the rank.
struct VanguardLeaguesRankUpdaterRemoveTimerSystem final : GameReaction {
    VanguardLeaguesRankUpdaterRemoveTimerSystem(Contexts& all, const char* feature)
        : GameReaction(all, Gained(GameMatcher::Claim())),
          feature_(feature)
    {}
    bool Accepts(const GameEntity& claimed) const override { return IsFeature(claimed, feature_); }
    void Execute(GameEntities) override
    {
        // Nothing is requested here. Without its end date the updater lets the next reaction to
        // the home screen refresh the league. The timer goes too, so none is left running for a
        // date that is gone.
        GameEntity& updater = *game.GetEntityWithFeature(Features::VanguardLeaguesRankUpdater);
        updater.TryRemoveEndDate();
        updater.TryRemoveTimer();
    }
    const char* const feature_;
};

struct VanguardLeaguesRankUpdaterUpdateOnHomeUiSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
        if (!league || game.GetEntityWithFeature(Features::VanguardLeaguesRankUpdater)->hasEndDate()) return;
        // The date is put off with the request and not with the answer, so a second visit before
        // the scores arrive does not ask again.
        league->isRefresh(true);
        PutOffRankUpdate(game);
    }
};

struct VanguardLeaguesRankBubbleFeature final : ecs::Feature {
    explicit VanguardLeaguesRankBubbleFeature(Contexts& contexts)
    {
        using RemoveTimer = VanguardLeaguesRankUpdaterRemoveTimerSystem;
        AddNamed<HintInitializeSystem>("VanguardLeaguesRankBubbleInitializeSystem", contexts,
                                       HintInitializeSystem::Hint{.feature = Features::VanguardLeaguesRankBubble,
                                                                  .view = "VanguardLeaguesUpdateBubble Rank",
                                                                  .isPending = true,
                                                                  .seconds = kRankHintSeconds});
        Add<VanguardLeaguesRankBubbleActivateSystem>(contexts);
        Add<VanguardLeaguesRankUpdaterInitializeSystem>(contexts);
        Add<VanguardLeaguesRankUpdaterResetTimerOnScoresSystem>(contexts);
        Add<VanguardLeaguesRankUpdaterResetTimerOnPopupSystem>(contexts);
        AddNamed<RemoveTimer>("VanguardLeaguesRankUpdaterRemoveTimerOnEvolveSystem", contexts, Features::Evolve);
        Add<VanguardLeaguesRankUpdaterUpdateOnHomeUiSystem>(contexts);
        contexts.app.afterGameBarrier()->AddNamed<RemoveTimer>(
            "VanguardLeaguesRankUpdaterRemoveTimerOnTimeLineClaimSystem", contexts, Features::TimeLine);
    }
};

// ---- Last day of the league!

/// Reacts when the running league has its board.
struct LeagueJoinedReaction : GameReaction {
    explicit LeagueJoinedReaction(Contexts& all) : GameReaction(all, Gained(GameMatcher::DivisionId())) {}
    bool Accepts(const GameEntity& league) const override { return IsVanguardLeaguesEventActive(league); }
};

struct VanguardLeaguesEndsSoonBubbleActivateSystem final : LeagueJoinedReaction {
    using LeagueJoinedReaction::LeagueJoinedReaction;
    void Execute(GameEntities leagues) override
    {
        // Compares calendar days in UTC: for an end at 20:00, a board joined at 09:00 that day
        // raises the hint, one joined the evening before does not. The question is asked when the
        // division id arrives, not as time passes.
        if (leagues.front()->endTimeRef().EndTimeUtc.date() == DateTimeProvider::UtcNow().date())
            HintOf(game, Features::VanguardLeaguesEndsSoonBubble).isActive(true);
    }
};

struct VanguardLeaguesEndsSoonBubbleFeature final : ecs::Feature {
    explicit VanguardLeaguesEndsSoonBubbleFeature(Contexts& contexts)
    {
        AddNamed<HintInitializeSystem>("VanguardLeaguesEndsSoonBubbleInitializeSystem", contexts,
                                       HintInitializeSystem::Hint{Features::VanguardLeaguesEndsSoonBubble,
                                                                  "VanguardLeaguesUpdateBubble EndsSoon"});
        Add<VanguardLeaguesEndsSoonBubbleActivateSystem>(contexts);
    }
};

// ---- All of them

struct VanguardLeaguesBubbleTimerPauseDuringBattleSystem final : GameReaction {
    explicit VanguardLeaguesBubbleTimerPauseDuringBattleSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::BattleSession()))
    {}
    void Execute(GameEntities) override
    {
        // Written to all hints at the start and the end of a battle, so one that is picked in
        // between already has the right state.
        for (GameEntity& hint : AllHints(game)) hint.isPausedTimer(game.isBattleSession());
    }
};

struct VanguardLeaguesBubbleAssignActiveEventDivisionIdSystem final : LeagueJoinedReaction {
    using LeagueJoinedReaction::LeagueJoinedReaction;
    void Execute(GameEntities leagues) override
    {
        // Lets VanguardLeaguesBubbleClearOnPopupOpenSystem tell the running board from one of an
        // earlier week.
        for (GameEntity& hint : AllHints(game)) hint.ReplaceDivisionId(leagues.front()->divisionId());
    }
};

struct VanguardLeaguesBubblePickVisibleSystem final : GameReaction {
    explicit VanguardLeaguesBubblePickVisibleSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Active()), Lost(GameMatcher::Pending()))
    {}
    bool Accepts(const GameEntity& hint) const override { return hint.isVanguardLeaguesBubble(); }
    void Execute(GameEntities) override
    {
        // At most one hint shows. A visible one is not displaced, even by one that ranks higher;
        // the others keep `Active` and wait.
        for (const GameEntity& hint : AllHints(game))
            if (hint.isVisible()) return;
        GameEntity* picked = TryPick();
        if (!picked) return;
        picked->isVisible(true);
        CreateUiBubble(ui, *picked);
    }
    GameEntity* TryPick() const
    {
        GameEntity& join = HintOf(game, Features::VanguardLeaguesJoinBubble);
        if (join.isActive()) return &join;
        GameEntity& reward = HintOf(game, Features::VanguardLeaguesRewardBubble);
        GameEntity& rank = HintOf(game, Features::VanguardLeaguesRankBubble);
        // Without this wait the last-day hint could take the place before the reward is known, and
        // it would keep it.
        if (reward.isPending() || rank.isPending()) return nullptr;
        // The order is the priority: with a reward and a new rank both active, the reward is
        // picked.
        for (GameEntity* hint : {&reward, &rank, &HintOf(game, Features::VanguardLeaguesEndsSoonBubble)})
            if (hint->isActive()) return hint;
        return nullptr;
    }
};

struct VanguardLeaguesBubbleClearAfterTimerSystem final : GameReaction {
    explicit VanguardLeaguesBubbleClearAfterTimerSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer()))
    {}
    bool Accepts(const GameEntity& hint) const override { return hint.isVanguardLeaguesBubble(); }
    void Execute(GameEntities hints) override
    {
        for (GameEntity* hint : hints) ClearBubble(*hint);
    }
};

struct VanguardLeaguesBubbleClearOnEventEndSystem final : GameReaction {
    explicit VanguardLeaguesBubbleClearOnEventEndSystem(Contexts& all)
        : GameReaction(all, Lost(GameMatcher::ActiveEvent()))
    {}
    // Asked by name, since the entity has just lost `ActiveEvent`.
    bool Accepts(const GameEntity& event) const override { return IsEvent(event, EventNames::VanguardLeagues); }
    void Execute(GameEntities) override
    {
        // Hints that were active but not yet shown go as well, so none of them speaks of a league
        // that is over.
        for (GameEntity& hint : AllHints(game)) ClearBubble(hint);
    }
};

/// Shows the hint again on each new button of the league, which comes a frame after the home screen.
struct VanguardLeaguesBubbleShowOnMainUiSystem final : UiReaction {
    explicit VanguardLeaguesBubbleShowOnMainUiSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::UniqueView()))
    {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kLeagueButtonView); }
    void Execute(UiEntities) override
    {
        // `Visible` outlives the view, so it tells which hint to rebuild.
        for (GameEntity& hint : AllHints(game))
            if (hint.isVisible()) CreateUiBubble(ui, hint);
    }
};

/// A hint ends when the board that it is about is opened.
struct VanguardLeaguesBubbleClearOnPopupOpenSystem final : UiReaction {
    explicit VanguardLeaguesBubbleClearOnPopupOpenSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& panel) const override
    {
        // Execute dereferences the event without a test and relies on this one.
        return panel.hasEventRef() && panel.eventRef() && IsEvent(*panel.eventRef().get(), EventNames::VanguardLeagues);
    }
    void Execute(UiEntities panels) override
    {
        for (const UiEntity* panel : panels) {
            const GameEntity& board = *panel->eventRef().get();
            for (GameEntity& hint : AllHints(game)) {
                // An id missing on either side counts as a match. With a hint for board A, opening
                // the result of an earlier board B leaves it, while opening A ends it.
                const bool isOfAnother =
                    hint.hasDivisionId() && board.hasDivisionId() && hint.divisionId() != board.divisionId();
                if (hint.isVisible() && !isOfAnother) ClearBubble(hint);
            }
        }
    }
};

} // namespace

VanguardLeaguesBubblesFeature::VanguardLeaguesBubblesFeature(Contexts& contexts)
{
    // All four hint features are needed together: TryPick looks up and dereferences their
    // entities. They stand before the pick system, which answers to the flags that they raise.
    Add<VanguardLeaguesJoinBubbleFeature>(contexts);
    Add<VanguardLeaguesRewardBubbleFeature>(contexts);
    Add<VanguardLeaguesRankBubbleFeature>(contexts);
    Add<VanguardLeaguesEndsSoonBubbleFeature>(contexts);
    Add<VanguardLeaguesBubbleTimerPauseDuringBattleSystem>(contexts);
    Add<VanguardLeaguesBubbleAssignActiveEventDivisionIdSystem>(contexts);
    Add<VanguardLeaguesBubblePickVisibleSystem>(contexts);
    Add<VanguardLeaguesBubbleClearAfterTimerSystem>(contexts);
    Add<VanguardLeaguesBubbleClearOnEventEndSystem>(contexts);
    // These two react to views and go into the feature behind the game barrier, so the lines above
    // do not set their place in the run.
    contexts.app.afterGameBarrier()->Add<VanguardLeaguesBubbleShowOnMainUiSystem>(contexts);
    contexts.app.afterGameBarrier()->Add<VanguardLeaguesBubbleClearOnPopupOpenSystem>(contexts);
}
