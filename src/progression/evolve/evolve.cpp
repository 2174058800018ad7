#include "progression/evolve/evolve.h"

#include "ads/ad_info.h"
#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/balancing.h"
#include "currency/currencies.h"
#include "progression/ages/ages.h"
#include "progression/evolve/evolve_config.h"
#include "progression/unlocks/unlocks.h"
#include "relics/runes/runes.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/unique_views.h"

namespace {

GameEntity* evolveFeature(const GameContext& game) { return game.GetEntityWithFeature(Features::Evolve); }

void RemovePrice(GameEntity& evolve)
{
    if (evolve.hasPrice()) evolve.RemovePrice();
    if (evolve.hasCurrencySink()) evolve.RemoveCurrencySink();
}

} // namespace

double EvolveConfig::GetEvolveCost(int32_t currentAge, int32_t currentTimeLine) const
{
    const size_t next = std::min(EvolveCosts.size() - 1, size_t(currentAge) + 1);
    return EvolveCosts[next] * std::pow(1.01f, float(currentTimeLine));
}

void UpdateEvolveCosts(GameContext& game)
{
    GameEntity* evolve = evolveFeature(game);
    if (!evolve) return;
    evolve->isMaxed(!HasNextAge(game));
    if (evolve->isMaxed() || IsGameMode(game, GameMode::EventStory)) {
        RemovePrice(*evolve);
    } else if (game.currentAge() >= game.maxBattle()) {
        const double cost = game.evolveConfig()->GetEvolveCost(game.currentAge(), game.currentTimeLine());
        evolve->ReplacePrice(RoundToNearestFive(cost));
        evolve->ReplaceCurrencySink(CurrencySinks::CoinSinks::Evolution);
    } else if (evolve->hasPrice()) {
        RemovePrice(*evolve);
        evolve->isAffordable(true);
    }
}

void TrackBattleAttemptsBeforeEvolve(Contexts& contexts)
{
    const GameContext& game = contexts.game;
    if (!IsGameMode(game, GameMode::Normal)) return;
    const GameEntity* evolve = evolveFeature(game);
    contexts.service.trackingService()->TrackReadyToEvolve(GetCurrentAgeSavegame(game).BattlesPlayedInPlayerAge,
                                                           game.battlesCompletedCount(), evolve && !evolve->hasPrice());
}

void OpenEvolveMap(Contexts& contexts, int32_t previousAge, int32_t nextAge)
{
    TryDestroyUniqueView(contexts.ui, "EvolveMapUiView");
    OpenUniqueView(contexts.ui, "EvolveMapUiView",
                   [&](UiEntity& map) { map.AddEvolveMapAnimation(previousAge, nextAge); });
}

EvolveClaimSystem::EvolveClaimSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
      contexts_(contexts)
{}

bool EvolveClaimSystem::Filter(const GameEntity& entity) const
{
    return entity.isClaim() && IsFeature(entity, Features::Evolve) && HasNextAge(contexts_.game);
}

void EvolveClaimSystem::Execute(std::span<GameEntity* const>)
{
    GameContext& game = contexts_.game;
    const int32_t age = game.currentAge();
    game.currentTimeLineEntity()->isDisabled(false); // another timeline skip may be offered
    AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.Evolve, 0.8f);
    game.ReplaceCurrentAge(age + 1);
    if (!IsRuneApplied(game, RuneType::NoBattleReset)) {
        game.ReplaceCurrentBattle(0);
        game.ReplaceMaxBattle(0);
    }
    ReplaceCurrencyAmount(game, CurrencyType::Coins, 0);
    TrackBattleAttemptsBeforeEvolve(contexts_);
    game.gameSavegame()->AgesSavegame.CurrentAge.BattlesPlayedInPlayerAge = 0;

    if (IsFeatureUnlocked(game, Features::BluePotionEvolveReward) && IsGameMode(game, GameMode::Normal)) {
        GameEntity& reward = game.CreateEntity();
        reward.AddRewardType(RewardType::Currency);
        reward.AddRewardAmount(game.evolveConfig()->SkillPotionsOnEvolve);
        reward.AddCurrencyType(CurrencyType::SkillPotions);
        reward.AddCurrencySource(CurrencySources::SkillPotionSources::AgeEvolution);
        reward.isParticlesSpawn(true);
        reward.AddDelay(0.2f);
        reward.isClaim(true);
    }
    OpenEvolveMap(contexts_, age, age + 1);
}

namespace {

class EvolveTabInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit EvolveTabInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& tab = game_.CreateEntity();
        tab.AddFeature(Features::EvolveTab);
        tab.isLocked(true);
    }
    GameContext& game_;
};

class EvolveTabNotificationSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit EvolveTabNotificationSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Notification())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Evolve) || IsFeature(entity, Features::TimeLine);
    }
    void Execute(std::span<GameEntity* const>) override
    {
        const GameEntity* evolve = evolveFeature(game_);
        game_.GetEntityWithFeature(Features::EvolveTab)
            ->isNotification((evolve && evolve->isNotification()) || game_.currentTimeLineEntity()->isNotification());
    }
    GameContext& game_;
};

class EvolveTabUnlockSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit EvolveTabUnlockSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Locked()),
                         ecs::AddedOrRemoved(GameMatcher::Feature())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return IsFeature(entity, Features::Evolve); }
    void Execute(std::span<GameEntity* const> evolve) override
    {
        game_.GetEntityWithFeature(Features::EvolveTab)->isLocked(evolve.front()->isLocked());
    }
    GameContext& game_;
};

class EvolveTabFeature final : public ecs::Feature {
public:
    explicit EvolveTabFeature(Contexts& contexts)
    {
        Add<EvolveTabInitializeSystem>(contexts);
        Add<EvolveTabNotificationSystem>(contexts);
        Add<EvolveTabUnlockSystem>(contexts);
    }
};

class EvolveSetupSystem final : public ecs::ReactiveSystem<GameEntity>, public ecs::InitializeSystem {
public:
    explicit EvolveSetupSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::CurrentAge())),
          game_(contexts.game)
    {}

private:
    void Initialize() override
    {
        GameEntity& evolve = game_.CreateEntity();
        evolve.AddFeature(Features::Evolve);
        evolve.AddBattleCountUnlock(BattleCountUnlocks::Evolution);
        evolve.isLocked(!Unlocks::ShouldBeUnlocked(evolve));
    }
    bool Filter(const GameEntity& entity) const override { return entity.hasCurrentAge(); }
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity* evolve = evolveFeature(game_);
        if (!evolve) return;
        evolve->ReplaceCurrencyType(CurrencyType::Coins);
        UpdateEvolveCosts(game_);
    }
    GameContext& game_;
};

class EvolveVisibleSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit EvolveVisibleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::AddedOrRemoved(UiMatcher::Open())),
          game_(contexts.game)
    {}

private:
    bool Filter(const UiEntity& entity) const override { return IsUniqueView(entity, "EvolveUiView"); }
    void Execute(std::span<UiEntity* const> views) override { evolveFeature(game_)->isVisible(views.back()->isOpen()); }
    GameContext& game_;
};

class EvolveDiscoverSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit EvolveDiscoverSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::Open())),
          game_(contexts.game)
    {}

private:
    bool Filter(const UiEntity& entity) const override
    {
        return entity.isOpen() && entity.hasUpgradeTabType() && entity.upgradeTabType() == UpgradeTabType::Evolution;
    }
    void Execute(std::span<UiEntity* const>) override
    {
        GameEntity& evolve = *evolveFeature(game_);
        GameEntity& timeline = *game_.currentTimeLineEntity();
        evolve.isDiscovered(evolve.isAffordable());
        timeline.isDiscovered(timeline.isComplete());
    }
    GameContext& game_;
};

class UpdateEvolveCostsSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpdateEvolveCostsSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::GameMode()), ecs::Added(GameMatcher::CurrentAge()),
                         ecs::Removed(GameMatcher::BattleSession()), ecs::Added(GameMatcher::RemoteConfigActivated())),
          game_(contexts.game)
    {}

private:
    void Execute(std::span<GameEntity* const>) override { UpdateEvolveCosts(game_); }
    GameContext& game_;
};

/// Stories have no prices: who has won far enough may go on.
class EventStoryEvolveNotificationSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit EventStoryEvolveNotificationSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::MaxBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasMaxBattle() && IsGameMode(game_, GameMode::EventStory);
    }
    void Execute(std::span<GameEntity* const>) override
    {
        evolveFeature(game_)->isAffordable(game_.currentAge() < game_.maxBattle());
    }
    GameContext& game_;
};

class InterstitialOnEvolutionSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit InterstitialOnEvolutionSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isClaim() && (IsFeature(entity, Features::TimeLine) || IsFeature(entity, Features::Evolve));
    }
    void Execute(std::span<GameEntity* const>) override
    {
        if (!IsExperimentActive(contexts_.app, Experiment::ForcedInterstitialsV2)) return;
        GameEntity& ad = contexts_.game.CreateEntity();
        ad.AddAdPlacement(AdPlacements::ForcedInterstitial);
        ad.isTryGetForcedAd(true);
    }
    Contexts& contexts_;
};

class TrackReadyToEvolveSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit TrackReadyToEvolveSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Affordable())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isAffordable() && IsFeature(entity, Features::Evolve);
    }
    void Execute(std::span<GameEntity* const>) override { TrackBattleAttemptsBeforeEvolve(contexts_); }
    Contexts& contexts_;
};

} // namespace

EvolveFeature::EvolveFeature(Contexts& contexts)
{
    Add<EvolveTabFeature>(contexts);
    Add<EvolveSetupSystem>(contexts);
    Add<EvolveVisibleSystem>(contexts);
    Add<EvolveDiscoverSystem>(contexts);
    Add<UpdateEvolveCostsSystem>(contexts);
    Add<EventStoryEvolveNotificationSystem>(contexts);
    Add<InterstitialOnEvolutionSystem>(contexts);
    Add<TrackReadyToEvolveSystem>(contexts);
}
