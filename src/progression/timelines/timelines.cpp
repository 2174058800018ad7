#include "progression/timelines/timelines.h"

#include "app/barriers.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/battle.h"
#include "currency/currencies.h"
#include "events/event_configs.h"
#include "events/events.h"
#include "pilot/pilot.h"
#include "progression/evolve/evolve.h"
#include "progression/evolve/evolve_config.h"
#include "progression/unlocks/unlocks.h"
#include "quests/quests.h"
#include "relics/runes/runes.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"

namespace {

/// Rewards count these, however many ages a timeline has.
constexpr int32_t kRewardedAges = 6;

} // namespace

double GetTimelineRedPotionAmount(const GameContext& game) { return IsGameMode(game, GameMode::Normal) ? 1 : 0; }

double GetTimelineBluePotionAmount(const GameContext& game)
{
    if (!IsGameMode(game, GameMode::Normal) || !IsFeatureUnlocked(game, Features::BluePotionEvolveReward)) return 0;
    return double(game.evolveConfig()->SkillPotionsOnEvolve) * (kRewardedAges - game.currentAge());
}

double GetTimelineTrophyAmount(Contexts& contexts)
{
    const GameContext& game = contexts.game;
    if (!IsFeatureUnlocked(game, Features::VanguardLeagues) || !CanEarnTrophies(contexts)) return 0;
    const EventVanguardLeaguesConfig& league = game.eventConfigs()->EventVanguardLeaguesConfig;
    return league.TrophiesForTimelineEvolve +
           double(league.TrophiesForNormalEvolve) * (kRewardedAges - 1 - game.currentAge());
}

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
    TrackBattleAttemptsBeforeEvolve(contexts);
    AgeSavegame& age = game.gameSavegame()->AgesSavegame.CurrentAge;
    age.BattlesPlayedInPlayerAge = 0;
    age.BattlesPlayedInEnemyAge = 0;
}

namespace {

class TimeLineInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit TimeLineInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& timeline = game_.CreateEntity();
        timeline.AddFeature(Features::TimeLine);
        timeline.AddCurrentTimeLine(game_.gameSavegame()->AgesSavegame.CurrentAge.TimelineId);
    }
    GameContext& game_;
};

/// With the right rune, whoever wins without having needed anything may leave the rest of the timeline out.
class TimelineSkipPossibleSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TimelineSkipPossibleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::CurrentAge()), ecs::Added(GameMatcher::CurrentBattle()),
                         ecs::Added(GameMatcher::Level()), ecs::Removed(GameMatcher::Locked()),
                         ecs::AddedOrRemoved(GameMatcher::Apply())),
          game_(contexts.game),
          units_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::UnitProxy()).NoneOf(GameMatcher::Locked()))),
          upgrades_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::UpgradeStat(), GameMatcher::Level())))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasCurrentAge() || entity.hasCurrentBattle() || entity.hasUpgradeStat() ||
               entity.hasUnitProxy() || entity.isRune();
    }
    void Execute(std::span<GameEntity* const>) override
    {
        game_.isTimeLineSkipPossible(IsRuneApplied(game_, RuneType::TimelineSkip) && game_.hasCurrentBattle() &&
                                     game_.currentBattle() >= game_.currentAge() && units_.size() < 2 &&
                                     !hasUpgrades());
    }
    bool hasUpgrades() const
    {
        for (const GameEntity& upgrade : upgrades_)
            if (upgrade.level() > 0) return true;
        return false;
    }

    GameContext& game_;
    ecs::Group<GameEntity>& units_;
    ecs::Group<GameEntity>& upgrades_;
};

class TimeLineSkipSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TimeLineSkipSystem(Contexts& contexts) : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Skip())) {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isSkip() && entity.hasCurrentTimeLine(); }
    void Execute(std::span<GameEntity* const> timelines) override
    {
        timelines.front()->isClaim(true);
        timelines.front()->isSkip(false);
    }
};

class TimeLineClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TimeLineClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isClaim() && entity.hasCurrentTimeLine(); }
    void Execute(std::span<GameEntity* const> timelines) override
    {
        GameEntity& timeline = *timelines.front();
        timeline.isDisabled(false); // another skip may be offered
        if (IsGameMode(contexts_.game, GameMode::Normal)) GiveReward();
        ChangeCurrentTimeLine(contexts_, timeline.currentTimeLine() + 1);
        OpenUniqueView(contexts_.ui, "TimeLineAnimationUiView");
    }
    void GiveReward()
    {
        GameContext& game = contexts_.game;
        const double runePotions = GetTimelineRedPotionAmount(game);
        AddAmountOwned(game, CurrencyType::RunePotions, runePotions, CurrencySources::SharedSources::TimelineEvolution);
        if (IsFeatureUnlocked(game, Features::RedPotionEvolveReward)) {
            GameEntity& particles = game.CreateEntity();
            particles.AddCount(int32_t(runePotions));
            particles.AddParticleSpawn(ParticleType::RunePotion);
        }
        const double skillPotions = GetTimelineBluePotionAmount(game);
        if (skillPotions > 0) {
            GameEntity& reward = game.CreateEntity();
            reward.AddRewardType(RewardType::Currency);
            reward.AddRewardAmount(skillPotions);
            reward.AddCurrencyType(CurrencyType::SkillPotions);
            reward.AddCurrencySource(CurrencySources::SharedSources::TimelineEvolution);
            reward.isParticlesSpawn(true);
            reward.AddDelay(4.7f); // the journey is over then
            reward.isClaim(true);
        }
        EvolveQuestOnTimelineSkip(game, kRewardedAges - game.currentAge());
    }
    Contexts& contexts_;
};

class TimeLineCompleteSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TimeLineCompleteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Maxed())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasCurrentBattle() && !IsGameMode(game_, GameMode::EventStory);
    }
    void Execute(std::span<GameEntity* const> battles) override
    {
        GameEntity& timeline = *game_.currentTimeLineEntity();
        timeline.isComplete(battles.front()->isMaxed());
        timeline.isAffordable(timeline.isComplete());
    }
    GameContext& game_;
};

class TimeLineSkipViewOpenSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TimeLineSkipViewOpenSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Destroyed())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        const GameContext& game = contexts_.game;
        return entity.isBattleSession() && game.isTimeLineSkipPossible() && game.isBattleWon() &&
               game.battleWonEntity()->isMainGameBattle() &&
               (IsGameMode(game, GameMode::Normal) || IsGameMode(game, GameMode::EventRace));
    }
    void Execute(std::span<GameEntity* const>) override
    {
        if (!contexts_.game.currentTimeLineEntity()->isDisabled()) OpenUniqueView(contexts_.ui, "TimeLineSkipUiView");
    }
    Contexts& contexts_;
};

class TimeLineVisibleSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit TimeLineVisibleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::AddedOrRemoved(UiMatcher::Open())),
          game_(contexts.game)
    {}

private:
    bool Filter(const UiEntity& entity) const override { return IsUniqueView(entity, "TimeLineUiView"); }
    void Execute(std::span<UiEntity* const> views) override
    {
        game_.currentTimeLineEntity()->isVisible(views.back()->isOpen());
    }
    GameContext& game_;
};

const PilotCommand timeline{"timeline N", [](Contexts& contexts, const PilotCommand::Words& words) {
                                ChangeCurrentTimeLine(contexts, std::stoi(words[0]));
                            }};

} // namespace

TimeLineFeature::TimeLineFeature(Contexts& contexts)
{
    Add<TimeLineInitializeSystem>(contexts);
    Add<TimelineSkipPossibleSystem>(contexts);
    Add<TimeLineSkipSystem>(contexts);
    Add<TimeLineClaimSystem>(contexts);
    Add<TimeLineCompleteSystem>(contexts);
    Barrier& afterGame = *contexts.app.afterGameBarrier();
    afterGame.Add<TimeLineSkipViewOpenSystem>(contexts);
    afterGame.Add<TimeLineVisibleSystem>(contexts);
}
