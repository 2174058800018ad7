/*
 * Finds boards of past events that still owe the player a reward, makes a result entity for the
 * oldest, and pays it when that entity gains `Claim`. One check, started by many triggers, drives
 * this and simply returns while mode, server time or sign-in don't allow it. A paid result gains
 * `Claimed`, which destroys it and also starts the check again, so several unpaid boards are
 * worked off one after another. What has been paid is kept in the savegame records, not in the
 * entities. Daily results of a league take the same claim path, but load their rows here as
 * snapshots.
 */
#include "events/boards/results.h"

#include "app/date_time_provider.h"
#include "app/game_mode.h"
#include "app/threads.h"
#include "backend/leaderboards/leaderboards_service.h"
#include "backend/server_time.h"
#include "calendar/events.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "events/boards/boards.h"
#include "events/leagues/league_rewards.h"
#include "home/home_screen.h"
#include "platform/sign_in.h"
#include "rewards/rewards.h"
#include "savegame/records/savegame.h"

namespace {

/// Oldest first. Events that are never paid are left out, so that they don't block the others, and so is a board that
/// another of its records has paid.
std::vector<const PastEventSavegame*> UnclaimedPastEvents(const GameContext& game)
{
    const auto& all = game.gameSavegame()->EventsSavegame.PastEvents;
    // Searches the whole list, not just the records looked at below, so a payment noted in an
    // older record of the same board still counts.
    const auto isPaid = [&](const std::string& divisionId) {
        return std::ranges::any_of(all, [&](const auto& past) {
            const auto& board = past->LeaderBoardSavegame;
            return board && board->RewardsClaimed && board->LeaderboardId == divisionId;
        });
    };
    std::vector<const PastEventSavegame*> unclaimed;
    // `last` must not be asked for more than there is, hence the minimum: with three records and a
    // limit of ten, say, it takes all three.
    for (const auto& past : std::span(all).last(std::min(all.size(), kEventsAskedFor))) {
        const auto& board = past->LeaderBoardSavegame;
        // The end date matters because `EnterEvent` adds a record here when the player enters,
        // while the event still runs.
        if (board && !board->LeaderboardId.empty() && !isPaid(board->LeaderboardId) &&
            EventNames::HasEventLeaderboardRewards(past->EventName) && past->EndDateUtc <= DateTimeProvider::UtcNow())
            unclaimed.push_back(past.get());
    }
    return unclaimed;
}

// Lets callers loop without asking first: no rewards gives an empty span. The span only borrows
// from the entity, so don't keep it once the rewards change.
std::span<const GameEntityRef> RewardsOf(const GameEntity& result)
{
    if (!result.hasRewards()) return {};
    return result.rewards();
}

bool IsResultShown(UiContext& ui, const GameEntity& result)
{
    for (const UiEntity& panel : ui.GetGroup(ecs::AllOf(UiMatcher::EventRef(), UiMatcher::Open())))
        if (panel.eventRef() == result && !panel.isDestroyed()) return true;
    return false;
}

/// Asks for the result of the oldest unclaimed board; true when it wasn't asked for before. One that failed to load, or
/// whose panel was replaced by another, is offered again.
bool CheckUnclaimedPastEvent(Contexts& contexts)
{
    GameContext& game = contexts.game;
    const auto unclaimed = UnclaimedPastEvents(game);
    if (unclaimed.empty()) return false;
    const PastEventSavegame& past = *unclaimed.front();
    const std::string& divisionId = past.LeaderBoardSavegame->LeaderboardId;

    // Tapped rewards of the season and the fund have `TryClaim`, too.
    for (GameEntity& result : game.GetGroup(ecs::AllOf(GameMatcher::TryClaim(), GameMatcher::DivisionId()))) {
        // A board has one open result at a time. Finding it ends the function, so a repeated check
        // doesn't create a second entity that could be paid as well.
        if (result.divisionId() != divisionId) continue;
        // Without rows, the load is started again. With rows but no open panel, the same rows are
        // set once more, because the replacement itself is what reacting systems notice.
        if (!result.hasLeaderboardScores())
            result.isRefresh(true);
        else if (!IsResultShown(contexts.ui, result))
            result.ReplaceLeaderboardScores(ScoreRows(result.leaderboardScores()));
        // False lets the caller go on to the daily rewards, so a final result that is still
        // waiting doesn't hold them up.
        return false;
    }
    GameEntity& result = game.CreateEntity();
    result.AddEventName(past.EventName);
    result.AddDivisionId(divisionId);
    if (EventNames::IsLeaguesEvent(past.EventName))
        result.AddLeagueType(past.EventVanguardLeaguesPastSavegame.value_or(EventVanguardLeaguesSavegame()).LeagueType);
    result.isTryClaim(true);
    result.isRefresh(true);
    return true;
}

/// Does nothing while nobody is signed in: no row would be the player's, and the result would close without being paid.
void CheckForUnclaimedLeaderboardRewards(Contexts& contexts)
{
    const GameContext& game = contexts.game;
    // Returning early loses nothing: signing in, a new server time status and the home screen each
    // start the check again.
    if (!IsGameMode(game, GameMode::Normal) || !IsServerTimeInSyncAndReliable(game) || !HasUser()) return;
    if (!CheckUnclaimedPastEvent(contexts)) CheckUnclaimedVanguardLeaguesDailyRewards(contexts.game);
}

struct LeaderboardResultClaimSystem final : GameReaction {
    explicit LeaderboardResultClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& result) const override
    {
        // `Claimed` stays on the entity until it is destroyed, so a second `Claim` in between pays
        // nothing.
        return result.hasDivisionId() && result.hasEventName() && !result.isClaimed();
    }
    void Execute(GameEntities results) override
    {
        for (GameEntity* result : results) {
            const int32_t badgeTier = GetResultBadgeTier(*result);
            for (const GameEntityRef& reward : RewardsOf(*result)) EndReward(*reward.get());
            Record(*result, game.gameSavegame()->EventsSavegame.ActiveEvents, badgeTier);
            Record(*result, game.gameSavegame()->EventsSavegame.PastEvents, badgeTier);
            // Only after both calls of `Record`, which tell a final result from a daily one by
            // this flag. It must also be gone before the next check, which takes an entity with
            // `TryClaim` for a result that is still open.
            result->isTryClaim(false);
            result->isClaimed(true);
        }
        // In the next frame the gems are in the savegame too.
        app.mainThreadDispatcher()->Enqueue([&app = app] { app.isSavegameWrite(true); });
    }
    /// Saves it in every record of its board: a record that is left out would be offered, and paid, again and again.
    /// The first one has the badge.
    static void Record(const GameEntity& result, const auto& records, int32_t badgeTier)
    {
        for (const auto& record : records) {
            LeaderBoardSavegame* board = record->LeaderBoardSavegame.get();
            if (!board || board->LeaderboardId != result.divisionId()) continue;
            if (result.isTryClaim()) {
                // With tier 2 and two records of the board in this list, the first gets 2 and the
                // second 0, while both are marked as paid.
                board->RewardsClaimed = true;
                record->BadgeTier = std::exchange(badgeTier, 0);
            } else {
                // The next snapshot request starts from this time, so the day just paid isn't
                // asked for as unclaimed again. Needs the day's end on the result.
                board->LastClaimedDailyRewardUtc = result.endTimeRef().EndTimeUtc;
                board->PromisedGems = 0;
            }
        }
    }
};

struct LoadDailyLeaderboardSnapshotSystem final : GameReaction {
    explicit LoadDailyLeaderboardSnapshotSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Refresh())) {}
    bool Accepts(const GameEntity& daily) const override { return daily.hasDailyReward(); }
    void Execute(GameEntities dailies) override
    {
        for (GameEntity* daily : dailies) {
            // Cleared even if a request is under way, so that setting it later counts as a new
            // gain. `Pending` keeps a second request from running beside the first.
            daily->isRefresh(false);
            if (daily->isPending()) continue;
            daily->isPending(true);
            const LeaderBoardSavegame& board = *daily->dailyReward();
            contexts.service.leaderboardsService()
                ->GetSnapshotLeaderboardScoresAsync(board.LeaderboardId, board.LastClaimedDailyRewardUtc,
                                                    std::numeric_limits<int32_t>::max())
                .Then([ref = GameEntityRef(daily)](const host::Task<ScoreSnapshots>& answer) {
                    // The entity may be gone when the answer comes; the reference then tests false
                    // and the answer is dropped.
                    if (ref) Receive(*ref.get(), answer);
                });
        }
    }
    static void Receive(GameEntity& daily, const host::Task<ScoreSnapshots>& answer)
    {
        // Cleared before the answer is judged, so that after a failure another `Refresh` can ask
        // again. A failed or empty answer leaves the former snapshots in place.
        daily.isPending(false);
        if (!answer.isDone() || answer.result().empty()) return;
        // The first fifty, and the player at any rank.
        for (const auto& snapshot : answer.result()) {
            ScoreRows kept;
            const LeaderboardScore* own = FindOwnRow(snapshot->Scores);
            // A player at rank 73 makes 51 rows, one at rank 12 leaves it at 50. The order is
            // unchanged, and without an own row just the first fifty stay.
            for (const auto& row : snapshot->Scores)
                if (kept.size() < kBoardSize || row.get() == own) kept.push_back(row);
            snapshot->Scores = std::move(kept);
        }
        daily.ReplaceLeaderboardSnapshots(answer.result());
    }
};

// `DivisionId` limits this to board results, as other claimed entities have no part in it.
ecs::Trigger resultClaimed() { return Gained(ecs::AllOf(GameMatcher::Claimed(), GameMatcher::DivisionId())); }

struct DestroyClaimedLeaderboardEntitiesSystem final : GameReaction {
    explicit DestroyClaimedLeaderboardEntitiesSystem(Contexts& all) : GameReaction(all, resultClaimed()) {}
    void Execute(GameEntities results) override
    {
        for (GameEntity* result : results) result->isDestroyed(true);
    }
};

} // namespace

// Ranks count from 1, as the last line tests only the upper end: rank 4 gives 1, rank 11 gives 0.
int32_t GetBadgeTier(int32_t rank)
{
    if (rank == 1) return 3;
    if (rank == 2 || rank == 3) return 2;
    return rank <= 10 ? 1 : 0;
}

int32_t GetEventRewardGems(const std::vector<int32_t>& gemsByRank, int32_t rank)
{
    // With gems {100, 50}, rank 2 reads index 1 and gives 50, rank 3 gives 0. Rank 0 must be
    // caught first, or the index would wrap around.
    return rank >= 1 && size_t(rank) <= gemsByRank.size() ? gemsByRank[size_t(rank - 1)] : 0;
}

float GetBoardFillFactor(size_t rows, float least)
{
    // Multiplying avoids rounded halves. On a board of fifty, 26 rows pay in full, 13 to 25 pay
    // half, and 12 or fewer pay `least`.
    if (rows * 2 > kBoardSize) return 1;
    return rows * 4 > kBoardSize ? 0.5f : least;
}

void AddLeaderboardRewardsToEntity(GameEntity& result, int32_t gems, int32_t badgeTier)
{
    // Makes a repeated call harmless; otherwise new reward entities would be created for the same
    // result.
    if (result.hasRewards()) return;
    GameContext& game = GameOf(result);
    std::vector<GameEntityRef> rewards;
    if (gems > 0) {
        GameEntity& reward = CreateCurrencyReward(game, CurrencyType::Gems, gems,
                                                  CurrencySources::GemSources::VanguardLeagueReward); // the race's too
        reward.isParticlesSpawn(true);
        rewards.emplace_back(reward);
    }
    if (badgeTier > 0) {
        GameEntity& reward = *rewards.emplace_back(game.CreateEntity()).get();
        reward.AddRewardType(RewardType::Badge);
        reward.AddEventBadge(result.eventName());
        // The tier travels as the reward's level, where `GetResultBadgeTier` reads it back at the
        // claim.
        reward.AddLevel(badgeTier);
    }
    if (!rewards.empty()) result.AddRewards(std::move(rewards));
}

int32_t GetResultBadgeTier(const GameEntity& result)
{
    for (const GameEntityRef& reward : RewardsOf(result))
        if (reward->hasEventBadge()) return reward->level();
    return 0;
}

bool HasUnclaimedVanguardLeaguesPastEvents(const GameContext& game)
{
    return std::ranges::count(UnclaimedPastEvents(game), EventNames::VanguardLeagues, &PastEventSavegame::EventName) >
           0;
}

EventLeaderboardsFeature::EventLeaderboardsFeature(Contexts& contexts)
{
    const auto check = CheckForUnclaimedLeaderboardRewards;
    // Comes before the check and the destroying system, since both react to the `Claimed` that it
    // sets.
    Add<LeaderboardResultClaimSystem>(contexts);
    AddNamed<AppCall>("LeaderboardRewardsCheckOnAppPauseSystem", contexts, check, Removed(AppMatcher::AppPaused()));
    AddNamed<AppCall>("LeaderboardRewardsCheckOnLoginSystem", contexts, check, Gained(AppMatcher::LoggedIn()));
    AddNamed<GameCall>("LeaderboardRewardsCheckOnEventEndedSystem", contexts, check,
                       Removed(GameMatcher::ActiveEvent()));
    AddNamed<GameCall>("LeaderboardRewardsCheckOnServerTimeSystem", contexts, check,
                       Gained(GameMatcher::ServerTimeStatus()));
    AddNamed<CallSystem<HomeScreenReaction>>("LeaderboardRewardsCheckOnHomeScreenSystem", contexts, check);
    // The home screen opens a frame before the battle is gone.
    AddNamed<GameCall>("LeaderboardRewardsCheckAfterBattleSystem", contexts, check,
                       Removed(GameMatcher::BattleSession()));
    AddNamed<GameCall>("LeaderboardRewardsCheckOnClaimedSystem", contexts, check, resultClaimed());
    Add<LoadDailyLeaderboardSnapshotSystem>(contexts);
    Add<DestroyClaimedLeaderboardEntitiesSystem>(contexts);
}
