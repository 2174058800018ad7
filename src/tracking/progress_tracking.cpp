/*
 * Gathers how far the player has come and reports it when the age or the furthest battle changes,
 * and separately when a claim moves the player on. Both systems stay silent outside the normal
 * game mode. ProgressTracking takes the progress at once but the multipliers later, through a task
 * on the main thread, unless the app is paused.
 */
#include "tracking/progress_tracking.h"

#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/threads.h"
#include "ecs/bases.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "unlocks/unlocks.h"

namespace {

constexpr size_t kLongestParameter = 99;

/// The level of each kind, in the order of the enumeration.
template <class Kind>
std::string GetLevels(ecs::Group<GameEntity>& owned, Kind (*kindOf)(const GameEntity&))
{
    // The first entity of the kind gives the level; a kind without an entity gives 0.
    const auto level = [&](Kind kind) {
        for (const GameEntity& entity : owned)
            if (kindOf(entity) == kind) return entity.level();
        return 0;
    };
    std::string text;
    // Walks the enumeration, not the group, so each kind keeps its position whatever the player
    // owns: the third number belongs to the third entry.
    for (const host::EnumEntry& entry : EnumEntries(Kind{}))
        text += (text.empty() ? "" : ",") + std::to_string(level(Kind(entry.value)));
    return text;
}

struct ProgressTracking final : GameReaction {
    explicit ProgressTracking(Contexts& all)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::MaxBattle())),
          cards_(game.GetGroup(ecs::AllOf(GameMatcher::Card(), GameMatcher::CardType(), GameMatcher::Level())))
    {}
    // Progress reads these components without asking, so all three must be there first.
    bool Accepts(const GameEntity&) const override
    {
        return game.hasCurrentAge() && game.hasMaxBattle() && game.hasCurrentTimeLine() &&
               IsGameMode(game, GameMode::Normal);
    }

    void Execute(GameEntities changed) override
    {
        app.isCloudSavegameWrite(true);
        // The progress is copied into the task now, while the multipliers are filled in when it
        // runs. Of the changed entities only their number is kept, as the task needs no more.
        auto report = [this, progress = Progress(), times = changed.size()]() mutable {
            progress.DamageMultiplier = GetTotalMultiplier(game, {StatType::UnitDamageMultiplier});
            progress.HpMultiplier = GetTotalMultiplier(game, {StatType::UnitHealthMultiplier});
            for (size_t i = 0; i < times; ++i) // twice when both have changed
                contexts.service.trackingService()->TrackProgression(progress);
        };
        // A start, or the end of an event, changes the stats later in this frame. All else may change before the next.
        if (app.isAppPaused())
            report(); // the player may close the game without coming back to it
        else
            app.mainThreadDispatcher()->Enqueue(std::move(report));
    }

    /// Without the multipliers.
    ProgressEventData Progress() const
    {
        const InstallSavegame& install = *app.savegame()->Data.InstallSavegame;
        ProgressEventData progress;
        progress.InstallVersion = install.InstallVersion;
        progress.FirstOpenUtc = install.FirstOpenUtc.GetText("yyyy-MM-dd-HH-mm");
        progress.Age = game.currentAge();
        progress.Timeline = game.currentTimeLine();
        progress.Battle = game.maxBattle();
        progress.MaxBattleInTimeline = game.maxBattleInTimeline();
        progress.CardProgress = GetLevels<CardType>(cards_, [](const GameEntity& e) { return e.cardType(); });
        progress.SkillProgress =
            GetLevels<ActiveSkill>(skills_, [](const GameEntity& e) { return e.activeSkillProxy(); });
        progress.DungeonProgress =
            GetLevels<DungeonType>(dungeons_, [](const GameEntity& e) { return e.dungeonProxy(); });
        // Only a warning: the text goes out uncut. 50 kinds with levels of one digit take 50 + 49
        // commas = 99 characters, which still fits.
        if (progress.CardProgress.size() > kLongestParameter)
            host::log().Warning("DOESNT FIT IN 100 CHARS FOR FIREBASE");
        return progress;
    }

    ecs::Group<GameEntity>& cards_;
    ecs::Group<GameEntity>& skills_ = game.GetGroup(ecs::AllOf(GameMatcher::ActiveSkillProxy(), GameMatcher::Level()));
    ecs::Group<GameEntity>& dungeons_ = game.GetGroup(ecs::AllOf(GameMatcher::DungeonProxy(), GameMatcher::Level()));
};

/// Reports the step to the next age or timeline. Its claim was carried out earlier in this frame.
struct EvolveTracking final : GameReaction {
    explicit EvolveTracking(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& claimed) const override
    {
        const bool isEvolve = IsFeature(claimed, Features::Evolve);
        // A claim counts when it carries a timeline or belongs to the evolve feature.
        return (claimed.hasCurrentTimeLine() || isEvolve) && game.hasCurrentAge() && game.hasCurrentTimeLine() &&
               IsGameMode(game, GameMode::Normal);
    }

    void Execute(GameEntities) override
    {
        // Reads the game after the claim, so these are the timeline and age that the player has
        // reached, not those left behind.
        contexts.service.trackingService()->TrackEvolve(game.currentTimeLine(), game.currentAge());
    }
};

} // namespace

ProgressTrackingFeature::ProgressTrackingFeature(Contexts& contexts)
{
    Add<ProgressTracking>(contexts);
    Add<EvolveTracking>(contexts);
}
