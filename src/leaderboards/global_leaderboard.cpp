/*
 * A sign-in, or the unlocking of the feature, starts a loop that joins the board, uploads the
 * player's timeline and age and fetches two lists of rows, and that tries again until it succeeds
 * or has no more reason to. Rows and division id are kept on the unique board entity; the id is
 * the sign of membership, so uploads and refreshes check it first. Later progress is queued on the
 * service, and a refresh flag on the entity fetches the rows again. Signing out closes the screen
 * and destroys the entity, so the next sign-in starts from nothing.
 */
#include "leaderboards/global_leaderboard.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "backend/leaderboards/leaderboards_service.h"
#include "ecs/bases.h"
#include "events/boards/boards.h"
#include "host/engine.h"
#include "platform/sign_in.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

constexpr int32_t kUnlockTimeline = 3;
constexpr int32_t kRowsShown = 50; // of the top, and around the player
constexpr double kRetrySeconds = 5;

LeaderboardInfo globalBoardInfo()
{
    // The layers have the same order as the two values in GetMainGameScoreData, and the rows' view
    // reads them by index: 0 is the timeline, 1 the age. Change all three places together. Debug
    // builds have a board of their own.
    return {.Name = host::engine().options().debugBuild ? "emh_dev_global_leaderboard" : "emh_global_leaderboard",
            .ScoreLayers = {{"Timeline"}, {"Age"}},
            .MaxUserCount = std::numeric_limits<int32_t>::max()};
}

/// nullptr while the player has no place on it. Its rows may be there all the same.
GameEntity* JoinedBoard(GameContext& game)
{
    GameEntity* board = game.globalLeaderboardEntity();
    return board && board->hasDivisionId() ? board : nullptr;
}

ScoreData GetMainGameScoreData(GameContext& game)
{
    const AgeSavegame& age = game.gameSavegame()->AgesSavegame.CurrentAge;
    return CreatePlayerScore(game, {age.TimelineId, age.AgeId});
}

/// Rows that come after their player has signed out are dropped.
host::Task<> UpdateGlobalLeaderboard(Contexts& contexts, std::string divisionId)
{
    // The id was taken by value because the coroutine outlives its caller's statement: a reference
    // to the entity's id could dangle when the board is destroyed during a wait.
    LeaderboardsService& service = *contexts.service.leaderboardsService();
    const std::string userId = UserId();
    auto top = service.GetTopLeaderboardScoresAsync(divisionId, userId, kRowsShown, {});
    co_await top; // first: it sends the queued score, which the rows around the player need
    auto around = service.GetLeaderboardScoresAroundUserAsync(divisionId, userId, kRowsShown, {});
    co_await around;
    // Without this check, an answer that comes after a sign-out would bring the destroyed board
    // back with the former player's rows.
    if (UserId() != userId) co_return;
    contexts.game.ReplaceGlobalLeaderboard(std::move(top.result()), std::move(around.result()));
    // The id comes after the rows, because replacing them is what makes the entity on a first
    // join. If a fetch throws, a first join leaves no id behind and still counts as not joined.
    contexts.game.globalLeaderboardEntity()->ReplaceDivisionId(divisionId);
}

host::Task<> JoinGlobalLeaderboardAsync(Contexts& contexts)
{
    LeaderboardsService& service = *contexts.service.leaderboardsService();
    auto joined = service.JoinLeaderboardAsync(UserId(), globalBoardInfo());
    const std::string divisionId = co_await joined;
    // The score goes up before the rows are fetched, so that the player has a place to be found
    // at. An exception in one of the three steps ends the attempt, and the next one starts again
    // with the join.
    auto uploaded = service.UpdateLeaderboardScoreAsync(divisionId, GetMainGameScoreData(contexts.game));
    co_await uploaded;
    auto fetched = UpdateGlobalLeaderboard(contexts, divisionId);
    co_await fetched;
}

host::Task<> TryToCreateGlobalLeaderboard(Contexts& contexts)
{
    GameContext& game = contexts.game;
    // Checked again after each attempt and each wait, so a sign-out, a finished join or a required
    // update of the client ends the loop.
    while (contexts.app.isLoggedIn() && !JoinedBoard(game) && !game.isClientUpdatedRequiredForLeaderboards()) {
        if (game.playerOnline()) {
            auto joined = JoinGlobalLeaderboardAsync(contexts);
            try {
                co_await joined;
                // Normally the board is joined now and the loop ends. If the rows were dropped
                // because another player had signed in meanwhile, the next round joins for that
                // player without the delay.
                continue;
            } catch (...) { // the service has logged it
            }
        }
        // Reached when offline, without a request, and after a failed attempt.
        co_await host::Delay(kRetrySeconds);
    }
}

/// Two systems may ask in one frame; one attempt runs at a time.
void StartTryingToCreateGlobalLeaderboard(Contexts& contexts)
{
    GameEntity& feature = *contexts.game.GetEntityWithFeature(Features::GlobalLeaderboard);
    // A locked feature is tried again when its lock goes. A sign-in that finds a pending loop
    // needs no second one: after a sign-out and a new sign-in within the 5 seconds of a wait, the
    // running loop goes on with the new user's id.
    if (feature.isLocked() || feature.isPending()) return;
    feature.isPending(true);
    TryToCreateGlobalLeaderboard(contexts).Then([&feature](const auto&) { feature.isPending(false); });
}

// Covers a feature that is already unlocked at the sign-in. When the unlocking comes later,
// GlobalLeaderboardGameTryCreateSystem does the same.
struct GlobalLeaderboardAppTryCreateSystem final : AppReaction {
    explicit GlobalLeaderboardAppTryCreateSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::LoggedIn())) {}
    void Execute(AppEntities) override { StartTryingToCreateGlobalLeaderboard(contexts); }
};

struct GlobalLeaderboardDestroyOnLogoutSystem final : AppReaction {
    explicit GlobalLeaderboardDestroyOnLogoutSystem(Contexts& all) : AppReaction(all, Lost(AppMatcher::LoggedIn())) {}
    void Execute(AppEntities) override
    {
        // The view listens to the board entity, so it is closed before the board goes.
        TryDestroyUniqueView(ui, "GlobalLeaderboardUiView");
        if (GameEntity* board = game.globalLeaderboardEntity()) board->isDestroyed(true);
    }
};

struct GlobalLeaderboardGameTryCreateSystem final : GameReaction {
    explicit GlobalLeaderboardGameTryCreateSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Locked())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::GlobalLeaderboard); }
    void Execute(GameEntities) override { StartTryingToCreateGlobalLeaderboard(contexts); }
};

struct GlobalLeaderboardProgressUploadSystem final : GameReaction {
    explicit GlobalLeaderboardProgressUploadSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CurrentAge()), Gained(GameMatcher::CurrentTimeLine()),
                       Gained(GameMatcher::PlayerName()))
    {}
    // Changes made in another game mode don't count for the board. The check for a joined board is
    // also what lets Execute use its result directly.
    bool Accepts(const GameEntity&) const override
    {
        return HasUser() && IsGameMode(game, GameMode::Normal) && JoinedBoard(game);
    }
    void Execute(GameEntities) override
    {
        contexts.service.leaderboardsService()->QueueLeaderboardScoreUpload(JoinedBoard(game)->divisionId(),
                                                                            GetMainGameScoreData(game));
    }
};

struct GlobalLeaderboardRefreshSystem final : GameReaction {
    explicit GlobalLeaderboardRefreshSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Refresh())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasGlobalLeaderboard(); }
    void Execute(GameEntities boards) override
    {
        if (!JoinedBoard(game)) return boards.front()->isRefresh(false); // joining again brings the rows
        // The board may be gone when the answer comes, so the callback holds a reference that can
        // turn out empty, not a plain pointer.
        UpdateGlobalLeaderboard(contexts, boards.front()->divisionId())
            .Then([board = GameEntityRef(*boards.front())](const auto&) {
                if (GameEntity* entity = board.get()) entity->isRefresh(false);
            });
    }
};

} // namespace

void RejoinGlobalLeaderboard(Contexts& contexts, const std::string& lostDivisionId)
{
    GameEntity* board = JoinedBoard(contexts.game);
    if (!board || board->divisionId() != lostDivisionId) return;
    // Without the id JoinedBoard returns nullptr, which the loop needs in order to run at all. It
    // also holds back progress uploads until the new division is known.
    board->RemoveDivisionId();
    StartTryingToCreateGlobalLeaderboard(contexts);
}

GlobalLeaderboardFeature::GlobalLeaderboardFeature(Contexts& contexts)
{
    // Comes first: the systems below look up this feature's entity and its lock.
    AddNamed<FeatureInitializeSystem>("GlobalLeaderboardInitializationSystem", contexts, Features::GlobalLeaderboard,
                                      &GameEntity::AddTimeLineUnlock, kUnlockTimeline);
    Add<GlobalLeaderboardAppTryCreateSystem>(contexts);
    Add<GlobalLeaderboardDestroyOnLogoutSystem>(contexts);
    Add<GlobalLeaderboardGameTryCreateSystem>(contexts);
    Add<GlobalLeaderboardProgressUploadSystem>(contexts);
    Add<GlobalLeaderboardRefreshSystem>(contexts);
}
