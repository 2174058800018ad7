/*
 * Restores the player's age at start, carries out the step to the next age when it is claimed, and
 * gives the new age a fresh record. The claim changes age, battles and coins in the game context;
 * the change of age then wakes the `AgeSavegameSystem` of the current mode, which rewrites the
 * saved record. The systems are therefore added in the order restore, claim, record.
 */
#include "progression/evolve/age_feature.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/main_battle.h"
#include "config/evolve_config.h"
#include "currency/currencies.h"
#include "ecs/bases.h"
#include "progression/evolve/evolve.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "unlocks/unlocks.h"

namespace {

struct AgeInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        const int32_t age = game.gameSavegame()->AgesSavegame.CurrentAge.AgeId;
        // The bound comes from the current timeline, which must already be set and have at least
        // one age. With five ages, a saved 6 becomes 4.
        game.SetCurrentAge(std::clamp(age, 0, CurrentAgeCount(game) - 1));
    }
};

/// The step itself. It runs here, so that the new age has its record in the same frame.
struct EvolveClaimSystem final : GameReaction {
    explicit EvolveClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // A claim in the last age does nothing, so `age + 1` below is a valid index.
        return IsFeature(entity, Features::Evolve) && HasNextAge(game);
    }
    void Execute(GameEntities) override
    {
        // Kept from before the change, because the map at the end needs the old age as well as the
        // new one.
        const int32_t age = game.currentAge();
        game.currentTimeLineEntity()->isDisabled(false); // another timeline skip may be offered
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.Evolve, 0.8f);
        game.ReplaceCurrentAge(age + 1);
        // With this rune the player keeps both the current and the highest battle; otherwise both
        // begin again at zero.
        if (!IsRuneApplied(game, RuneType::NoBattleReset)) {
            game.ReplaceCurrentBattle(0);
            game.ReplaceMaxBattle(0);
        }
        ReplaceCurrencyAmount(game, CurrencyType::Coins, 0);
        TrackBattleAttemptsBeforeEvolve(contexts);
        // Cleared only after the tracking call above. The record here is still that of the age
        // being left, as `AgeSavegameSystem` runs later.
        GetCurrentAgeSavegame(game).BattlesPlayedInPlayerAge = 0;

        // Potions are given only in the normal game, so evolving in an event earns none.
        if (IsFeatureUnlocked(game, Features::BluePotionEvolveReward) && IsGameMode(game, GameMode::Normal))
            AddAmountUnseen(game, CurrencyType::SkillPotions, game.evolveConfig()->SkillPotionsOnEvolve,
                            CurrencySources::SkillPotionSources::AgeEvolution); // shown after the map
        OpenEvolveMap(contexts, age, age + 1);
    }
};

/// A new age has its own coins, upgrades and unlocked units: they begin from nothing, and the old ones are dropped.
struct AgeSavegameSystem final : GameReaction {
    // The mode fixes which record is written: the main game's, or that of the event being played.
    AgeSavegameSystem(Contexts& all, GameMode mode)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::CurrentTimeLine())),
          mode_(mode)
    {}
    bool Accepts(const GameEntity&) const override
    {
        return game.hasCurrentAge() && game.hasCurrentTimeLine() && game.hasMaxBattle() && IsGameMode(game, mode_);
    }
    void Execute(GameEntities) override
    {
        AgeSavegame* record =
            mode_ == GameMode::Normal ? &game.gameSavegame()->AgesSavegame.CurrentAge : EventAgeSavegame(game);
        const int32_t age = game.currentAge();
        const int32_t timeline = game.currentTimeLine();
        // Leaves a fitting record alone, as after a restart, when the age is set again to its
        // saved value. Without an event record there is nothing to renew.
        if (!record || (record->AgeId == age && record->TimelineId == timeline)) return;
        *record = CreateAgeSavegame(record->WorldId, timeline, age);
        // Follows what the claim left: zero after a normal evolution, or the kept number with the
        // `NoBattleReset` rune. In a story the value from `CreateAgeSavegame` stays.
        if (mode_ != GameMode::EventStory) record->MaxBattle = game.maxBattle();
    }

    const GameMode mode_;
};

} // namespace

AgeFeature::AgeFeature(Contexts& contexts)
{
    Add<AgeInitializeSystem>(contexts);
    Add<EvolveClaimSystem>(contexts);
    Add<AgeSavegameSystem>(contexts, GameMode::Normal);
    // The names keep the two event instances apart from the one for the normal game.
    AddNamed<AgeSavegameSystem>("EventStoryAgeSavegameSystem", contexts, GameMode::EventStory);
    AddNamed<AgeSavegameSystem>("EventRaceAgeSavegameSystem", contexts, GameMode::EventRace);
}
