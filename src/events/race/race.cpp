/*
 * Connects the race event with its leaderboard, from joining to the rewards. Entering the race,
 * coming online and logging in all lead to TryJoinRaceLeaderboard, which joins a board and marks
 * the race for a refresh; that mark makes another system load the scores and hand over the
 * player's own. While the race is played, progress in timeline, age or food production queues a
 * new score. When the scores of a result that can be claimed arrive, the rewards are attached to
 * it and its panel opens.
 */
#include "events/race/race.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/numbers.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "ecs/bases.h"
#include "events/boards/boards.h"
#include "events/boards/results.h"
#include "events/panels.h"
#include "savegame/records/savegame.h"
#include "stats/boost_data.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

// True for the running race and for the result of an earlier one, as both carry the event's name.
bool IsRaceBoard(const GameEntity& board) { return board.hasEventName() && EventNames::IsRaceEvent(board.eventName()); }

std::optional<ScoreData> GetPlayerScoreData(GameContext& game, const GameEntity& race)
{
    // A result isn't an active event and gets no score, so loading its table doesn't send the
    // progress of the present race.
    const EventSavegame* record = race.isActiveEvent() ? GetEventSavegame(race) : nullptr;
    if (!record || !record->EventRaceSavegame) return std::nullopt;
    const AgeSavegame& age = record->EventRaceSavegame->AgesSavegame.CurrentAge;
    const auto& upgrades = age.UpgradeSavegame.Upgrades;
    // An upgrade that isn't in the record counts as level 0: timeline 1 and age 3 without it give
    // the values 1, 3 and 0. Their order must match the column names in TryJoinRaceLeaderboard.
    const auto food = std::ranges::find(upgrades, StatType::FoodProduction, &StatUpgradeSavegame::Type);
    return CreatePlayerScore(game, {age.TimelineId, age.AgeId, food == upgrades.end() ? 0 : food->Level});
}

struct RaceEventFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature = game.CreateEntity();
        feature.AddFeature(Features::Race);
        feature.AddTimeLineUnlock(TimeLineCountUnlocks::Race);
        // When this lock is lifted, StartEventOnUnlockSystem refreshes the events, which can start
        // a race that is already due.
        feature.isLocked(true);
    }
};

struct JoinEventRaceLeaderboardOnEventEnterSystem final : GameReaction {
    explicit JoinEventRaceLeaderboardOnEventEnterSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::EnterEvent()))
    {}
    bool Accepts(const GameEntity& event) const override { return IsEventActive(event, EventNames::Race); }
    void Execute(GameEntities races) override { TryJoinRaceLeaderboard(contexts, *races.front()); }
};

/// Also on the home screen, once the player has entered the race: there may have been no connection then.
void JoinEnteredRace(Contexts& contexts)
{
    GameEntity* race = TryGetActiveEventEntity(contexts.game, EventNames::Race);
    const EventSavegame* record = race ? GetEventSavegame(*race) : nullptr;
    // The second record serves as the sign that the player has been inside. Without it a mere
    // connection would put players on a board who haven't entered the race.
    if (record && GetPastEventSavegame(contexts.game, *record)) TryJoinRaceLeaderboard(contexts, *race);
}

struct JoinEventRaceLeaderboardOnConnectionSystem final : GameReaction {
    explicit JoinEventRaceLeaderboardOnConnectionSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::PlayerOnline()))
    {}
    // The component holds a value, so a change to offline can trigger the reaction as well and
    // must be turned away.
    bool Accepts(const GameEntity& player) const override { return player.playerOnline(); }
    void Execute(GameEntities) override { JoinEnteredRace(contexts); }
};

/// The board of the last account was left when that signed out.
struct JoinEventRaceLeaderboardOnLoginSystem final : AppReaction {
    explicit JoinEventRaceLeaderboardOnLoginSystem(Contexts& all) : AppReaction(all, Gained(AppMatcher::LoggedIn())) {}
    void Execute(AppEntities) override { JoinEnteredRace(contexts); }
};

struct LoadEventRaceLeaderboardScoresOnRefreshSystem final : GameReaction {
    // Reacts once both components are there, whichever came first. A refresh asked for before the
    // division is known therefore takes effect when the division arrives, provided the mark is
    // still set.
    explicit LoadEventRaceLeaderboardScoresOnRefreshSystem(Contexts& all)
        : GameReaction(all, Gained(ecs::AllOf(GameMatcher::Refresh(), GameMatcher::DivisionId())))
    {}
    bool Accepts(const GameEntity& board) const override { return IsRaceBoard(board); }
    void Execute(GameEntities boards) override
    {
        for (GameEntity* board : boards) LoadBoardScores(contexts, *board, GetPlayerScoreData(game, *board));
    }
};

/// Runs in the frame after a change, when the race's record has it.
struct EventRaceProgressUploadSystem final : GameReaction {
    explicit EventRaceProgressUploadSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CurrentAge()), Gained(GameMatcher::CurrentTimeLine()),
                       Gained(ecs::AllOf(GameMatcher::Level(), GameMatcher::UpgradeStat())))
    {}
    bool Accepts(const GameEntity& changed) const override
    {
        // A changed age or timeline has no upgrade type and passes. Among the upgrades only food
        // production is part of the score.
        return !changed.hasUpgradeStat() || changed.upgradeStat() == StatType::FoodProduction;
    }
    void Execute(GameEntities) override
    {
        // The same components change in the normal game too, and that progress must not reach the
        // race's board.
        const GameEntity* race = TryGetGameModeEventEntity(game, GameMode::EventRace);
        // A score exists only if the race's record was found, which is why the record can be used
        // in the next line without another check.
        if (std::optional<ScoreData> score = race ? GetPlayerScoreData(game, *race) : std::nullopt)
            QueueBoardScore(contexts, *GetEventSavegame(*race), std::move(*score));
    }
};

struct OpenRaceRewardsPanelSystem final : GameReaction {
    explicit OpenRaceRewardsPanelSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::LeaderboardScores())) {}
    bool Accepts(const GameEntity& result) const override { return result.isTryClaim() && IsRaceBoard(result); }
    void Execute(GameEntities results) override
    {
        GameEntity& result = *results.front();
        const ScoreRows& rows = result.leaderboardScores();
        // A player who isn't in the table gets no rewards, but the panel still opens. The gems
        // depend on the rank and on the number of rows.
        if (const LeaderboardScore* own = FindOwnRow(rows))
            AddLeaderboardRewardsToEntity(result, GetRaceEventRewardGems(game, own->Rank, rows.size()),
                                          GetBadgeTier(own->Rank));
        UiEntity* const before = GetUniqueView(ui, EventPanels::RaceResult);
        // Giving up its unique place spares the fading panel from the call below, which would
        // otherwise cut its fading short. One that isn't fading is destroyed to make room for the
        // new result.
        if (before && IsFadingOut(*before)) before->isUniqueView(false); // it ends by itself
        TryDestroyUniqueView(ui, EventPanels::RaceResult);
        AwaitTurn(OpenUniqueView(ui, EventPanels::RaceResult, [&](UiEntity& panel) { panel.AddEventRef(result); }));
    }
};

} // namespace

int32_t GetRaceBracket(GameContext& game)
{
    const BoostData boost = GetRaceEventBoostData(game);
    const std::vector<int32_t>& brackets = game.eventConfigs()->EventRaceConfig.PowerBrackets;
    // The mean of both boosts is compared with the limits, and the bracket is the number of limits
    // below it. With limits 10, 20 and 50, damage 30 and health 20 give 25 and so bracket 2. A
    // mean of exactly 20 gives bracket 1, and an empty list gives 0.
    const double power = (boost.AllUnitDamage + boost.AllUnitHealth) / 2;
    return int32_t(std::ranges::count_if(brackets, [&](int32_t most) { return most < power; }));
}

void TryJoinRaceLeaderboard(Contexts& contexts, GameEntity& race)
{
    // The bracket is worked out anew at each call and passed on as text.
    TryJoinEventBoard(contexts, race,
                      {std::to_string(GetRaceBracket(contexts.game)), {{"Timeline"}, {"Age"}, {"Food Production"}}});
    race.isRefresh(true); // sends the player's progress to the board, and fills an open table
}

float GetRaceFillFactor(size_t rows) { return GetBoardFillFactor(rows, 0.25f); }

int32_t GetRaceEventRewardGems(const GameContext& game, int32_t rank, size_t rows)
{
    const int32_t gems = GetEventRewardGems(game.eventConfigs()->EventRaceConfig.GemsForFirstPlaces, rank);
    // Rounds once, after scaling: 100 gems for a rank and a factor of 0.5 give 50. The same rank
    // can thus earn less on a board with fewer rows.
    return RoundToInt(float(gems) * GetRaceFillFactor(rows));
}

EventRaceFeature::EventRaceFeature(Contexts& contexts)
{
    Add<RaceEventFeatureInitializeSystem>(contexts);
    Add<JoinEventRaceLeaderboardOnEventEnterSystem>(contexts);
    Add<JoinEventRaceLeaderboardOnConnectionSystem>(contexts);
    Add<JoinEventRaceLeaderboardOnLoginSystem>(contexts);
    Add<LoadEventRaceLeaderboardScoresOnRefreshSystem>(contexts);
    Add<EventRaceProgressUploadSystem>(contexts);
    Add<OpenRaceRewardsPanelSystem>(contexts);
}
