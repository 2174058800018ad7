/*
 * Joins the running league's board and counts the trophies that are sent to it as the score.
 * Joining waits for an unlocked and enabled league with a record and no unclaimed past week. It
 * settles the league type first, since the bracket that groups the players is built from it. Later
 * scores are made from the same trophy amount in the event's record.
 */
#include "events/leagues/league_board.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "events/boards/boards.h"
#include "events/boards/results.h"
#include "savegame/records/savegame.h"
#include "unlocks/unlocks.h"

namespace {

/// The league in which the player takes part; nullptr without one.
GameEntity* PlayedLeague(GameContext& game)
{
    GameEntity* league = TryGetVanguardLeaguesActiveAndEnabledEntity(game);
    return league && IsFeatureUnlocked(game, Features::VanguardLeagues) ? league : nullptr;
}

} // namespace

std::string GetLeagueBracket(const GameContext& game, LeagueType league)
{
    const int32_t timeline = game.gameSavegame()->AgesSavegame.CurrentAge.TimelineId + 1;
    // Counts the thresholds up to and including the timeline: with 1, 5 and 10, a `TimelineId` of
    // 5 gives timeline 6, two thresholds and a name that ends in "_2".
    const auto passed = std::ranges::count_if(GetLeagueConfig(game, league).LeagueTimelineBracketThresholds,
                                              [&](int32_t threshold) { return threshold <= timeline; });
    return host::Format("{0}_{1}", host::EnumName(league), passed);
}

void TryJoinVanguardLeaguesLeaderboard(Contexts& contexts)
{
    GameContext& game = contexts.game;
    GameEntity* league = PlayedLeague(game);
    if (!league || !GetEventSavegame(*league) || HasUnclaimedVanguardLeaguesPastEvents(game)) return;
    if (!league->hasLeagueType()) // the week before was lost, or is too old to be claimed
        league->AddLeagueType(game.gameSavegame()->EventsSavegame.ActiveLeagueType);

    const BoardRules rules{GetLeagueBracket(game, league->leagueType()), {{"Trophy"}}, host::TimeSpan::Hours(24)};
    TryJoinEventBoard(contexts, *league, rules, [&contexts](EventSavegame& record) {
        // Days up to the moment of joining count as paid, because GetOldestUnclaimedSnapshot
        // offers only snapshots later than this date.
        record.LeaderBoardSavegame->LastClaimedDailyRewardUtc = DateTimeProvider::UtcNow();
        QueueBoardScore(contexts, record, CreatePlayerScore(contexts.game, {GetLeaguesTrophyAmount(&record)}));
    });
}

std::optional<ScoreData> GetVanguardLeaguesPlayerScoreData(GameContext& game, const GameEntity& league)
{
    if (!league.isActiveEvent()) return std::nullopt;
    const EventSavegame* record = GetEventSavegame(league);
    return record ? std::optional(CreatePlayerScore(game, {GetLeaguesTrophyAmount(record)})) : std::nullopt;
}

void AddTrophiesToVanguardLeagues(GameContext& game, int32_t trophies)
{
    const GameEntity* league = PlayedLeague(game);
    // A gain of 0 or less returns before any particles are made.
    if (!league || trophies <= 0 || IsGameMode(game, GameMode::EventRace)) return;
    const int32_t before = GetLeaguesTrophyAmount(GetEventSavegameUntilStopped(*league));
    // Sets the new total instead of adding to it, which is why the old one is read first.
    ReplaceCurrencyAmount(game, CurrencyType::Trophy, before + trophies);
    GameEntity& particles = game.CreateEntity();
    particles.AddCount(trophies);
    particles.AddParticleSpawn(ParticleType::Trophy);
}
