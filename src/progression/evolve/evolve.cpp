/*
 * Decides what the next evolution costs, and runs the tab, the marks, the ad and the tracking
 * around it. `EvolveSetupSystem` creates the feature entity that the other systems share, and
 * `UpdateEvolveCosts` puts the price or the free state on it whenever age, mode, battle or remote
 * configuration changes. Stories have their own rule, applied when the highest battle changes. The
 * claim itself is not carried out here; this code only asks for an ad in response.
 */
#include "progression/evolve/evolve.h"

#include "ads/ad_feature.h"
#include "ages/ages.h"
#include "ages/balancing.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/main_battle.h"
#include "config/evolve_config.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "ui/unique_views.h"
#include "unlocks/tabs.h"
#include "unlocks/unlocks.h"

namespace {

GameEntity* GetEvolveFeature(const GameContext& game) { return game.GetEntityWithFeature(Features::Evolve); }

// Price and sink are set together, so they must also go together.
void RemovePrice(GameEntity& evolve)
{
    evolve.TryRemovePrice();
    evolve.TryRemoveCurrencySink();
}

} // namespace

// There are four cases: no next age, a story, a price, or free. Does nothing until the feature
// exists.
void UpdateEvolveCosts(GameContext& game)
{
    GameEntity* evolve = GetEvolveFeature(game);
    if (!evolve) return;
    evolve->isMaxed(!HasNextAge(game));
    if (evolve->isMaxed()) evolve->isAffordable(false); // the last one may have been free
    // In a story only the price is removed. Whether the player may evolve is left to
    // `EventStoryEvolveNotificationSystem`.
    if (evolve->isMaxed() || IsGameMode(game, GameMode::EventStory)) {
        // The highest battle passes the age once the battle of that age is won. In age 3 a highest
        // battle of 3 means paying, and 4 means free.
        RemovePrice(*evolve);
    } else if (game.currentAge() >= game.maxBattle()) {
        const double cost = game.evolveConfig()->GetEvolveCost(game.currentAge(), game.currentTimeLine());
        evolve->ReplacePrice(RoundToNearestFive(cost));
        evolve->ReplaceCurrencySink(CurrencySinks::CoinSinks::Evolution);
    } else { // free, also for a player who has gone back to older battles since the victory
        RemovePrice(*evolve);
        // Without a price there is nothing to compare with the player's coins, so the flag is set
        // directly.
        evolve->isAffordable(true);
    }
}

// A map that is still open is destroyed first, so that the new one starts with the animation
// between these two ages.
void OpenEvolveMap(Contexts& contexts, int32_t previousAge, int32_t nextAge)
{
    TryDestroyUniqueView(contexts.ui, "EvolveMapUiView");
    OpenUniqueView(contexts.ui, "EvolveMapUiView",
                   [&](UiEntity& map) { map.AddEvolveMapAnimation(previousAge, nextAge); });
}

namespace {

class EvolveTabFeature final : public ecs::Feature {
public:
    explicit EvolveTabFeature(Contexts& contexts)
    {
        AddNamed<TabInitializeSystem>("EvolveTabInitializeSystem", contexts, Features::EvolveTab);
        // The tab's notification heeds both evolving and timelines, while its unlocking below
        // depends on evolving alone.
        AddNamed<TabNotificationSystem>("EvolveTabNotificationSystem", contexts, Features::EvolveTab,
                                        std::vector<std::string>{Features::Evolve, Features::TimeLine});
        AddNamed<TabUnlockSystem>("EvolveTabUnlockSystem", contexts, Features::EvolveTab, Features::Evolve);
    }
};

// Two stages: the entity is created at start with its unlock condition, and gets its currency and
// price once there is an age.
struct EvolveSetupSystem final : GameReaction, ecs::InitializeSystem {
    explicit EvolveSetupSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::CurrentAge())) {}
    void Initialize() override
    {
        CreateFeature(game, Features::Evolve, &GameEntity::AddBattleCountUnlock, BattleCountUnlocks::Evolution);
    }
    void Execute(GameEntities) override
    {
        GameEntity* evolve = GetEvolveFeature(game);
        if (!evolve) return;
        evolve->ReplaceCurrencyType(CurrencyType::Coins);
        UpdateEvolveCosts(game);
    }
};

struct EvolveVisibleSystem final : UiReaction {
    explicit EvolveVisibleSystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& entity) const override { return IsUniqueView(entity, "EvolveUiView"); }
    // If several changes arrive together, the last view decides. The feature must exist by now, as
    // it is used without a test.
    void Execute(UiEntities views) override { GetEvolveFeature(game)->isVisible(views.back()->isOpen()); }
};

// Opening the evolution tab marks as seen only what is available at that moment. If evolving is
// not affordable yet, the mark is cleared, so it counts as new when it becomes so.
struct EvolveDiscoverSystem final : UiReaction {
    explicit EvolveDiscoverSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& entity) const override { return entity.hasUpgradeTabType(UpgradeTabType::Evolution); }
    void Execute(UiEntities) override
    {
        GameEntity& evolve = *GetEvolveFeature(game);
        GameEntity& timeline = *game.currentTimeLineEntity();
        evolve.isDiscovered(evolve.isAffordable());
        timeline.isDiscovered(timeline.isComplete());
    }
};

// The price depends on mode, age and highest battle. The end of a battle session stands for the
// last of these, so a victory shows its effect once the battle is over.
struct UpdateEvolveCostsSystem final : GameReaction {
    explicit UpdateEvolveCostsSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::GameMode()), Added(GameMatcher::CurrentAge()),
                       Removed(GameMatcher::BattleSession()), Added(GameMatcher::RemoteConfigActivated()))
    {}
    void Execute(GameEntities) override { UpdateEvolveCosts(game); }
};

/// Stories have no prices: a player who has won far enough may evolve.
struct EventStoryEvolveNotificationSystem final : GameReaction {
    explicit EventStoryEvolveNotificationSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::MaxBattle())) {}
    bool Accepts(const GameEntity&) const override { return IsGameMode(game, GameMode::EventStory); }
    // In age 1 a highest battle of 2 allows evolving; after the step to age 2 the same number no
    // longer does.
    void Execute(GameEntities) override { GetEvolveFeature(game)->isAffordable(game.currentAge() < game.maxBattle()); }
};

// Moving to another timeline counts as well as evolving. Claims that arrive together lead to one
// request.
struct InterstitialOnEvolutionSystem final : GameReaction {
    explicit InterstitialOnEvolutionSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::TimeLine) || IsFeature(entity, Features::Evolve);
    }
    void Execute(GameEntities) override { RequestForcedInterstitial(contexts); }
};

// Tracks the moment when evolving becomes possible; `EvolveClaimSystem` makes the same call when
// the step is taken.
struct TrackReadyToEvolveSystem final : GameReaction {
    explicit TrackReadyToEvolveSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Affordable())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Evolve); }
    void Execute(GameEntities) override { TrackBattleAttemptsBeforeEvolve(contexts); }
};

} // namespace

EvolveFeature::EvolveFeature(Contexts& contexts)
{
    Add<EvolveTabFeature>(contexts);
    // Comes before the systems that use the feature entity without testing it.
    Add<EvolveSetupSystem>(contexts);
    Add<EvolveVisibleSystem>(contexts);
    Add<EvolveDiscoverSystem>(contexts);
    Add<UpdateEvolveCostsSystem>(contexts);
    Add<EventStoryEvolveNotificationSystem>(contexts);
    Add<InterstitialOnEvolutionSystem>(contexts);
    Add<TrackReadyToEvolveSystem>(contexts);
}
