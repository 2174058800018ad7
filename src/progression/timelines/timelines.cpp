/*
 * Moves the player from one timeline to the next and pays for the journey. One entity, created at
 * the start from the savegame, carries the timeline index and the flags through which views and
 * systems talk. An accepted skip becomes Skip and then Claim, the page sets Claim directly, and
 * the claim systems pay, advance the index and open the travel view. Other systems keep up whether
 * a skip may be offered and whether the timeline is complete. Skill potions and trophies are
 * reckoned from the present age, so they have to be paid before the timeline changes.
 */
#include "progression/timelines/timelines.h"

#include "app/barriers.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/main_battle.h"
#include "calendar/events.h"
#include "config/event_configs.h"
#include "config/evolve_config.h"
#include "currency/currencies.h"
#include "events/leagues/league_board.h"
#include "home/screens.h"
#include "quests/quests.h"
#include "savegame/records/savegame.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

/// Rewards count these, however many ages a timeline has.
constexpr int32_t kRewardedAges = 6;

} // namespace

double GetTimelineRedPotionAmount(const GameContext& game) { return IsGameMode(game, GameMode::Normal) ? 1 : 0; }

double GetTimelineBluePotionAmount(const GameContext& game)
{
    if (!IsGameMode(game, GameMode::Normal) || !IsFeatureUnlocked(game, Features::BluePotionEvolveReward)) return 0;
    // Pays for the present age and each rewarded one after it. With 10 potions for one evolution,
    // age 0 gives 10 * 6 = 60 and age 5 gives 10.
    return double(game.evolveConfig()->SkillPotionsOnEvolve) * (kRewardedAges - game.currentAge());
}

double GetTimelineTrophyAmount(Contexts& contexts)
{
    const GameContext& game = contexts.game;
    if (!IsFeatureUnlocked(game, Features::VanguardLeagues) || !CanEarnTrophies(contexts)) return 0;
    const EventVanguardLeaguesConfig& league = game.eventConfigs()->EventVanguardLeaguesConfig;
    // The last step is the journey itself and has its own amount, so one normal evolution fewer is
    // counted. With 20 for the journey and 5 for an evolution, age 0 gives 20 + 5 * 5 = 45 and age
    // 5 gives 20.
    return league.TrophiesForTimelineEvolve +
           double(league.TrophiesForNormalEvolve) * (kRewardedAges - 1 - game.currentAge());
}

namespace {

struct TimeLineInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // The systems and views of timelines use this entity without asking whether it exists, so
        // it has to be created before they run.
        GameEntity& timeline = game.CreateEntity();
        timeline.AddFeature(Features::TimeLine);
        timeline.AddCurrentTimeLine(game.gameSavegame()->AgesSavegame.CurrentAge.TimelineId);
    }
};

/// With the right rune, a player who wins without having bought anything may skip the rest of the timeline.
struct TimelineSkipPossibleSystem final : GameReaction {
    explicit TimelineSkipPossibleSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::CurrentBattle()),
                       Added(GameMatcher::Level()), Removed(GameMatcher::Locked()),
                       AddedOrRemoved(GameMatcher::Apply()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Level, Locked and Apply may change on other entities too; these tests let through the
        // upgrades, units and runes that can alter the answer.
        return entity.hasCurrentAge() || entity.hasCurrentBattle() || entity.hasUpgradeStat() ||
               entity.hasUnitProxy() || entity.isRune();
    }
    void Execute(GameEntities) override
    {
        // Worked out afresh from the whole state, whichever entity caused the run. One unlocked
        // unit is allowed, a second rules the skip out. The battle reached must not lag behind the
        // age: at age 2, battle 1 is too early and battle 2 will do.
        game.isTimeLineSkipPossible(IsRuneApplied(game, RuneType::TimelineSkip) && game.hasCurrentBattle() &&
                                    game.currentBattle() >= game.currentAge() && units_.size() < 2 && !hasUpgrades());
    }
    bool hasUpgrades() const
    {
        for (const GameEntity& upgrade : upgrades_)
            if (upgrade.level() > 0) return true;
        return false;
    }

    ecs::Group<GameEntity>& units_ = game.GetGroup(ecs::AllOf(GameMatcher::UnitProxy()).NoneOf(GameMatcher::Locked()));
    ecs::Group<GameEntity>& upgrades_ = game.GetGroup(ecs::AllOf(GameMatcher::UpgradeStat(), GameMatcher::Level()));
};

struct TimeLineSkipSystem final : GameReaction {
    explicit TimeLineSkipSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Skip())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasCurrentTimeLine(); }
    void Execute(GameEntities timelines) override
    {
        // Claim starts the same path as the button on the page. Skip is cleared because this
        // system reacts to gaining it: left on, the next skip would go unnoticed.
        timelines.front()->isClaim(true);
        timelines.front()->isSkip(false);
    }
};

/// Before the journey changes the age by which it pays.
struct VanguardLeaguesTimelineClaimSystem final : GameReaction {
    explicit VanguardLeaguesTimelineClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasCurrentTimeLine(); }
    void Execute(GameEntities) override
    {
        AddTrophiesToVanguardLeagues(game, int32_t(GetTimelineTrophyAmount(contexts)));
    }
};

struct TimeLineClaimSystem final : GameReaction {
    explicit TimeLineClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasCurrentTimeLine(); }
    void Execute(GameEntities timelines) override
    {
        GameEntity& timeline = *timelines.front();
        timeline.isDisabled(false); // another skip may be offered
        // The reward comes first, as its amounts depend on the age the player leaves. The travel
        // view opens last, as it takes the index for the destination and index - 1 for the
        // timeline left behind.
        if (IsGameMode(game, GameMode::Normal)) GiveReward();
        ChangeCurrentTimeLine(contexts, timeline.currentTimeLine() + 1);
        OpenUniqueView(ui, Screens::TimeTravel);
    }
    void GiveReward()
    {
        const double runePotions = GetTimelineRedPotionAmount(game);
        AddAmountOwned(game, CurrencyType::RunePotions, runePotions, CurrencySources::SharedSources::TimelineEvolution);
        if (IsFeatureUnlocked(game, Features::RedPotionEvolveReward)) {
            GameEntity& particles = game.CreateEntity();
            particles.AddCount(int32_t(runePotions));
            particles.AddParticleSpawn(ParticleType::RunePotion);
        }
        AddAmountUnseen(game, CurrencyType::SkillPotions, GetTimelineBluePotionAmount(game),
                        CurrencySources::SharedSources::TimelineEvolution); // shown after the journey
        EvolveQuestOnTimelineSkip(game, kRewardedAges - game.currentAge());
    }
};

struct TimeLineCompleteSystem final : GameReaction {
    explicit TimeLineCompleteSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Maxed()), Gained(GameMatcher::GameMode()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // In a story nothing is accepted, so Complete keeps the value it had before; gaining
        // another mode brings it up to date again.
        return (entity.hasCurrentBattle() || entity.hasGameMode()) && !IsGameMode(game, GameMode::EventStory);
    }
    void Execute(GameEntities) override
    {
        GameEntity& timeline = *game.currentTimeLineEntity();
        timeline.isComplete(game.currentBattleEntity()->isMaxed());
        timeline.isAffordable(timeline.isComplete());
    }
};

struct TimeLineSkipViewOpenSystem final : GameReaction {
    explicit TimeLineSkipViewOpenSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Destroyed())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // The offer waits for the end of the battle session. isBattleWon() has to be asked before
        // battleWonEntity() is used, so the order of these tests matters.
        return entity.isBattleSession() && game.isTimeLineSkipPossible() && game.isBattleWon() &&
               game.battleWonEntity()->isMainGameBattle() &&
               (IsGameMode(game, GameMode::Normal) || IsGameMode(game, GameMode::EventRace));
    }
    void Execute(GameEntities) override
    {
        if (!game.currentTimeLineEntity()->isDisabled()) AwaitTurn(OpenUniqueView(ui, "TimeLineSkipUiView"));
    }
};

struct TimeLineVisibleSystem final : UiReaction {
    explicit TimeLineVisibleSystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& entity) const override { return IsUniqueView(entity, "TimeLineUiView"); }
    void Execute(UiEntities views) override { game.currentTimeLineEntity()->isVisible(views.back()->isOpen()); }
};

} // namespace

TimeLineFeature::TimeLineFeature(Contexts& contexts)
{
    // The order matters: the entity is created first, a skip becomes a claim ahead of the claim
    // systems, and trophies are paid before TimeLineClaimSystem moves on.
    Add<TimeLineInitializeSystem>(contexts);
    Add<TimelineSkipPossibleSystem>(contexts);
    Add<TimeLineSkipSystem>(contexts);
    Add<VanguardLeaguesTimelineClaimSystem>(contexts);
    Add<TimeLineClaimSystem>(contexts);
    Add<TimeLineCompleteSystem>(contexts);
    Barrier& afterGame = *contexts.app.afterGameBarrier();
    afterGame.Add<TimeLineSkipViewOpenSystem>(contexts);
    afterGame.Add<TimeLineVisibleSystem>(contexts);
}
