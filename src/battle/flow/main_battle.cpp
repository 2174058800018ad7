/*
 * Carries the player's progress through the numbered battles between the savegame and the game
 * context. At setup the saved progress is read, clamped and set on the context. From then on
 * reactions write a changed MaxBattle or MaxBattleInTimeline back, so code that moves the player
 * on changes the context and leaves the record to them. The counts of battles played have no such
 * copy: the end of a session raises them in the savegame itself, and a change of timeline zeroes
 * them there.
 */
#include "battle/flow/main_battle.h"

#include "ages/ages.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "config/age_config.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "savegame/records/savegame.h"

// Age, battle and coins all start again from 0. The two maxima reach the savegame through the
// reactions below, the one for the timeline in normal mode only, while the played battles are
// zeroed in the record directly.
void ChangeCurrentTimeLine(Contexts& contexts, int32_t timeline)
{
    GameContext& game = contexts.game;
    game.ReplaceCurrentTimeLine(timeline);
    game.ReplaceCurrentAge(0);
    game.ReplaceCurrentBattle(0);
    game.ReplaceMaxBattle(0);
    game.ReplaceMaxBattleInTimeline(0);
    ReplaceCurrencyAmount(game, CurrencyType::Coins, 0);
    game.currentBattleEntity()->isMaxed(false);
    // Must come before the counters are zeroed, because it reports BattlesPlayedInPlayerAge.
    TrackBattleAttemptsBeforeEvolve(contexts);
    AgeSavegame& age = GetCurrentAgeSavegame(game);
    age.BattlesPlayedInPlayerAge = 0;
    age.BattlesPlayedInEnemyAge = 0;
}

void TrackBattleAttemptsBeforeEvolve(Contexts& contexts)
{
    const GameContext& game = contexts.game;
    if (!IsGameMode(game, GameMode::Normal)) return;
    // This may be null, and then the step is reported as not free.
    const GameEntity* evolve = game.GetEntityWithFeature(Features::Evolve);
    // A price that was paid in this frame is gone already; its sink isn't.
    const bool isFree = evolve && !evolve->hasCurrencySink();
    contexts.service.trackingService()->TrackReadyToEvolve(GetCurrentAgeSavegame(game).BattlesPlayedInPlayerAge,
                                                           game.battlesCompletedCount(), isFree);
}

namespace {

struct CurrentBattleInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        AgesSavegame& ages = game.gameSavegame()->AgesSavegame;
        game.SetMaxBattleInTimeline(ages.MaxBattleInCurrentTimeline);
        AgeSavegame& record = ages.CurrentAge;
        const int32_t last = int32_t(GetCurrentTimeLineConfig(game).Ages.size()) - 1;
        // The number of ages bounds the battle: with six ages last is 5, so a saved 8 becomes 5
        // and -1 becomes 0. The record is a reference, so the savegame is corrected too. The
        // timeline needs at least one age, as std::clamp requires a lower bound that doesn't
        // exceed the upper.
        record.MaxBattle = std::clamp(record.MaxBattle, 0, last);
        game.SetMaxBattle(record.MaxBattle);
        GameEntity& battle = game.SetCurrentBattle(record.MaxBattle);
        // Having no next battle isn't enough, since the last one can be reached but not yet won.
        battle.isMaxed(!HasNextBattle(game) && record.AllBattlesWon);
    }
};

struct CurrentBattleTitleSystem final : GameReaction {
    explicit CurrentBattleTitleSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::CurrentBattle()), Added(GameMatcher::CurrentAge()),
                       AddedOrRemoved(GameMatcher::Complete()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Complete can change on other entities too; those without a current battle, age or
        // timeline are ignored.
        return (entity.hasCurrentBattle() || entity.hasCurrentAge() || entity.hasCurrentTimeLine()) &&
               IsMainScreenTypeOpen(ui, MainScreenType::Home);
    }
    void Execute(GameEntities) override { SetBattleTitle(ui); }
};

struct BattleCountInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        game.SetBattlesCompletedCount(game.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted);
    }
};

struct MaxBattleSavegameSystem final : GameReaction {
    explicit MaxBattleSavegameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::MaxBattle())) {}
    // Takes the value from the context, not from the entities, so several changes before a run end
    // in one write of the latest.
    void Execute(GameEntities) override { GetCurrentAgeSavegame(game).MaxBattle = game.maxBattle(); }
};

struct MaxBattleInTimelineSavegameSystem final : GameReaction {
    explicit MaxBattleInTimelineSavegameSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::MaxBattleInTimeline()))
    {}
    bool Accepts(const GameEntity&) const override { return IsGameMode(game, GameMode::Normal); }
    void Execute(GameEntities) override
    {
        game.gameSavegame()->AgesSavegame.MaxBattleInCurrentTimeline = game.maxBattleInTimeline();
    }
};

// A battle counts when its session is destroyed, whether it was won, lost or given up.
struct BattlesPlayedInAgeSavegameSystem final : GameReaction {
    explicit BattlesPlayedInAgeSavegameSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A race battle carries the main battle mark as well, so it is counted here.
        return entity.isBattleSession() && entity.isMainGameBattle();
    }
    void Execute(GameEntities) override
    {
        AgeSavegame& age = GetCurrentAgeSavegame(game);
        ++age.BattlesPlayedInPlayerAge;
        ++age.BattlesPlayedInEnemyAge;
    }
};

} // namespace

MainBattleFeature::MainBattleFeature(Contexts& contexts)
{
    Add<CurrentBattleInitializeSystem>(contexts);
    Add<CurrentBattleTitleSystem>(contexts);
    Add<BattleCountInitSystem>(contexts);
    Add<MaxBattleSavegameSystem>(contexts);
    Add<MaxBattleInTimelineSavegameSystem>(contexts);
    Add<BattlesPlayedInAgeSavegameSystem>(contexts);
}
