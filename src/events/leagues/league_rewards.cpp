/*
 * Works out the league's rewards and opens the results that show them. During a week, one entity
 * per board holds the snapshots; the oldest unclaimed one becomes a new result entity, and its
 * gems are noted in the record, from which they are paid later. After a week, a result that waits
 * to be claimed opens on the home screen. Both paths get their gems from the same helper, which
 * first tests the player's score against what the progress allows. The last functions turn a
 * finished week's rank into the next league.
 */
#include "events/leagues/league_rewards.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/lists.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "events/boards/boards.h"
#include "events/boards/results.h"
#include "events/panels.h"
#include "home/navigation.h"
#include "savegame/records/savegame.h"
#include "ui/popup.h"

namespace {

/// The latest first.
std::vector<const PastEventSavegame*> WeeksWithScores(const GameContext& game)
{
    auto weeks = GetAllPastSavegamesForEvent(game, EventNames::VanguardLeagues);
    // IsPlayerScoreValid takes the board's record and the first of its final scores without a test
    // and relies on this filter.
    std::erase_if(weeks, [](const PastEventSavegame* week) {
        return !week->LeaderBoardSavegame || week->LeaderBoardSavegame->FinalScores.empty();
    });
    std::ranges::stable_sort(weeks, std::greater(), &PastEventSavegame::EndDateUtc);
    return weeks;
}

int64_t StoriesFinished(const GameContext& game, host::DateTime from, host::DateTime to)
{
    const auto isWithin = [&](host::DateTime date) { return from <= date && date <= to; };
    return std::ranges::count_if(game.gameSavegame()->EventsSavegame.PastEvents, [&](const auto& past) {
        return EventNames::IsEventStory(past->EventName) &&
               (isWithin(past->StartDateUtc) || isWithin(past->EndDateUtc)) && past->EventStoryCompletionSavegame &&
               past->EventStoryCompletionSavegame->EventCompletionDateUtc;
    });
}

void AddVanguardLeaguesLeaderboardRewardsToEntity(const GameContext& game, GameEntity& result, LeagueReward kind)
{
    constexpr int32_t kImplausible = -1; // for the support, behind the score
    const ScoreRows& rows = result.leaderboardScores();
    const LeaderboardScore* own = FindOwnRow(rows);
    if (!own) return;
    // A score that fails the test ends without rewards. The mark goes behind the score, so later
    // tests still read the score from the front.
    if (!own->Scores.empty() && !IsPlayerScoreValid(game)) {
        if (const PastEventSavegame* week = TryGetPastEventWithDivisionId(game, result.divisionId()))
            week->LeaderBoardSavegame->FinalScores = {own->Score(0), kImplausible};
        return;
    }
    AddLeaderboardRewardsToEntity(
        result, GetVanguardLeaguesEventRewardGems(game, result.leagueType(), kind, own->Rank, rows.size()),
        kind == LeagueReward::Final ? GetBadgeTier(own->Rank) : 0);
}

GameEntity* GetDailyRewardEntity(GameContext& game, const std::string& divisionId)
{
    // A destroyed entity can still be in the group. It is skipped, so that the caller does not go
    // on with one that is about to vanish.
    for (GameEntity& daily : game.GetGroup(GameMatcher::DailyReward()))
        if (daily.divisionId() == divisionId && !daily.isDestroyed()) return &daily;
    return nullptr;
}

const LeaderboardSnapshot* GetOldestUnclaimedSnapshot(const GameEntity& daily, const LeaderBoardSavegame& board)
{
    const auto& paidUntil = board.LastClaimedDailyRewardUtc;
    const LeaderboardSnapshot* oldest = nullptr;
    // The oldest comes first because a single date marks what is paid: paid until day 2, with days
    // 2, 3 and 4 present, day 3 is next. Offering day 4 first would pass over day 3. Without a
    // date nothing is offered.
    for (const auto& snapshot : daily.leaderboardSnapshots())
        if (paidUntil && snapshot->Timestamp > *paidUntil && (!oldest || snapshot->Timestamp < oldest->Timestamp))
            oldest = snapshot.get();
    return oldest;
}

/// `daily`: nullptr for the final result, which opens by itself. A day's result opens when the player asks for it.
void OpenLeagueResult(UiContext& ui, GameEntity& result, GameEntity* daily)
{
    // A panel that is still closing can hold the unique mark, so it is taken away before the next
    // one opens under the same name.
    if (UiEntity* closing = GetUniqueView(ui, EventPanels::LeagueResult)) closing->isUniqueView(false);
    UiEntity& opened = OpenUniqueView(ui, EventPanels::LeagueResult, [&](UiEntity& panel) {
        panel.AddEventRef(result);
        if (daily) panel.AddGameEntityRef(daily);
    });
    if (!daily) AwaitTurn(opened);
}

} // namespace

float GetLeagueFillFactor(size_t rows) { return GetBoardFillFactor(rows, 0.2f); }

int32_t GetVanguardLeaguesEventRewardGems(const GameContext& game, LeagueType league, LeagueReward kind, int32_t rank,
                                          size_t rows)
{
    const EventVanguardLeaguesConfig& config = game.eventConfigs()->EventVanguardLeaguesConfig;
    const int32_t gems = GetEventRewardGems(
        kind == LeagueReward::Final ? config.FinalBaseTrophiesByRank : config.DailyBaseTrophiesByRank, rank);
    // Rounded once, at the end: 40 gems, a multiplier of 1.5 and a fill factor of 0.5 give 30.
    return RoundToInt(GetLeagueFillFactor(rows) * (GetLeagueConfig(game, league).RewardsMultiplier * float(gems)));
}

// Adds up the trophies that the player's progress could have brought and subtracts the scores of
// the latest two weeks; below zero, the answer is no. The weeks share one allowance, so each can
// pass alone while both together fail.
bool IsPlayerScoreValid(const GameContext& game)
{
    constexpr size_t kWeeks = 2;
    constexpr int64_t kSlack = 100, kEvolvesInTimeline = 5, kEvolvesInStory = 3;
    const EventVanguardLeaguesConfig& config = game.eventConfigs()->EventVanguardLeaguesConfig;
    auto weeks = WeeksWithScores(game);
    weeks.resize(std::min(weeks.size(), kWeeks));

    // The timeline of the main game, also for a reward that is opened inside a story.
    const int64_t timelines = game.gameSavegame()->AgesSavegame.CurrentAge.TimelineId + 1;
    // With 10 trophies for a timeline, 2 for a normal evolve and timeline 3, this is (10 + 2 * 5)
    // * 3 + 100 = 160.
    int64_t left =
        (config.TrophiesForTimelineEvolve + config.TrophiesForNormalEvolve * kEvolvesInTimeline) * timelines + kSlack;
    // The list runs from the latest to the oldest, so the span starts at `back()` and ends at
    // `front()`. Going on with 4 trophies for a story evolve, two weeks and one finished story: 4
    // * 3 * (2 + 1) = 36, which makes 196.
    if (!weeks.empty())
        left += config.TrophiesForStoryEventEvolve * kEvolvesInStory *
                (int64_t(weeks.size()) + StoriesFinished(game, weeks.back()->StartDateUtc, weeks.front()->EndDateUtc));
    // From 196, scores of 120 and 70 leave 6 and pass; 120 and 80 leave -4 and fail.
    for (const PastEventSavegame* week : weeks) left -= week->LeaderBoardSavegame->FinalScores.front();
    return left >= 0;
}

void CheckUnclaimedVanguardLeaguesDailyRewards(GameContext& game)
{
    const GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
    const EventSavegame* record = league ? GetEventSavegame(*league) : nullptr;
    if (!record || !HasLeaderboard(*record)) return;
    GameEntity* daily = GetDailyRewardEntity(game, record->LeaderBoardSavegame->LeaderboardId);
    // One entity per board: a repeated check finds it again, renews its record and asks for a
    // refresh.
    if (!daily) {
        daily = &game.CreateEntity();
        daily->AddDivisionId(record->LeaderBoardSavegame->LeaderboardId);
        daily->AddEventName(record->EventName);
    }
    daily->ReplaceDailyReward(record->LeaderBoardSavegame);
    daily->isRefresh(true);
}

bool TryProcessDailyLeagueRewardSnapshots(Contexts& contexts)
{
    GameContext& game = contexts.game;
    const GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
    GameEntity* daily = league && league->hasDivisionId() ? GetDailyRewardEntity(game, league->divisionId()) : nullptr;
    if (!daily || !daily->hasLeaderboardSnapshots() || FindOpenView(contexts.ui, EventPanels::LeagueResult))
        return false;
    // The record that a claim writes to: after a log-out and a new join, the entity has another.
    const EventSavegame* week = TryGetLeaderboardEventSavegame(game, daily->divisionId());
    const LeaderboardSnapshot* day = week ? GetOldestUnclaimedSnapshot(*daily, *week->LeaderBoardSavegame) : nullptr;
    // No day is left to claim, or the record is gone, so the entity and the notification go
    // together.
    if (!day) {
        daily->isDestroyed(true);
        game.GetEntityWithFeature(Features::VanguardLeagues)->isNotification(false);
        return false;
    }
    GameEntity& result = game.CreateEntity();
    result.AddEventName(league->eventName());
    result.AddDivisionId(league->divisionId());
    result.AddLeagueType(league->leagueType());
    result.AddLeaderboardScores(day->Scores);
    result.AddStartTimeRef(league->startTimeRef().StartTimeUtc, GameEntityRef());
    result.AddEndTimeRef(day->Timestamp.utc(), GameEntityRef());
    // Reads the scores, the division and the league type of the result, so these are added before.
    AddVanguardLeaguesLeaderboardRewardsToEntity(game, result, LeagueReward::Daily);
    // Noted in the record, where PayPromisedDay finds it. Without rewards 0 is written, which also
    // wipes an older promise.
    week->LeaderBoardSavegame->PromisedGems =
        result.hasRewards() ? int32_t(result.rewards().front()->rewardAmount()) : 0;
    OpenLeagueResult(contexts.ui, result, daily);
    return true;
}

void CleanupAllUnclaimedDailyRewardsBecauseEventEnded(GameContext& game)
{
    for (GameEntity& daily : game.GetGroup(GameMatcher::DailyReward())) daily.isDestroyed(true);
    if (GameEntity* league = game.GetEntityWithFeature(Features::VanguardLeagues)) league->isNotification(false);
}

void PayPromisedDay(GameContext& game, LeaderBoardSavegame& board)
{
    // The promise is emptied before the gems are added, so a second call pays nothing.
    if (const int32_t gems = std::exchange(board.PromisedGems, 0); gems > 0)
        AddAmountOwned(game, CurrencyType::Gems, gems, CurrencySources::GemSources::VanguardLeagueReward)
            .isParticlesSpawn(true);
}

void TryOpenFinalVanguardLeaguesRewards(Contexts& contexts)
{
    GameContext& game = contexts.game;
    UiContext& ui = contexts.ui;
    if (game.isBattleSession() || !IsGameMode(game, GameMode::Normal) ||
        !IsMainScreenTypeOpen(ui, MainScreenType::Home) || FindOpenView(ui, EventPanels::LeagueResult))
        return;
    for (GameEntity& result : game.GetGroup(ecs::AllOf(GameMatcher::TryClaim(), GameMatcher::LeaderboardScores()))) {
        if (!IsEvent(result, EventNames::VanguardLeagues) || result.isDestroyed()) continue;
        AddVanguardLeaguesLeaderboardRewardsToEntity(game, result, LeagueReward::Final);
        // One result at a time: while the panel opened here is up, the test above turns further
        // calls away.
        return OpenLeagueResult(ui, result, nullptr);
    }
}

const PastEventSavegame* TryGetLastLeaguesPastEventSavegame(const GameContext& game)
{
    // The list starts with the latest week, so the first match is the latest.
    for (const PastEventSavegame* week : WeeksWithScores(game))
        if (week->EventVanguardLeaguesPastSavegame && week->EndDateUtc <= DateTimeProvider::UtcNow()) return week;
    return nullptr;
}

int32_t GetFinalLeaguesRank(const PastEventSavegame& week)
{
    constexpr int32_t kWorstWithBadge = 10; // a week whose board was lost is shown only for its badge
    return week.LeaderBoardSavegame ? week.LeaderBoardSavegame->FinalRank : kWorstWithBadge;
}

int32_t GetLeagueChangeValue(const LeagueConfig& league, int32_t rank)
{
    // Rank 0 would pass the test for promotion below, so it is caught first and changes nothing.
    if (rank == 0) return 0;
    if (rank < league.PromotionZoneThresholdRank) return 1;
    return rank > league.DemotionZoneThresholdRank ? -1 : 0;
}

LeagueType GetLeagueAfter(const GameContext& game, const PastEventSavegame& week)
{
    // Needs a week with league data, which TryGetLastLeaguesPastEventSavegame makes sure of.
    const LeagueType played = week.EventVanguardLeaguesPastSavegame->LeagueType;
    return StepEnum(played, GetLeagueChangeValue(GetLeagueConfig(game, played), GetFinalLeaguesRank(week)));
}
