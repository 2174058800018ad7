// Unlocks: most parts of the game open step by step. Each is an entity named by `Feature`, with one condition of the
// kinds below, and `Locked` until the player has come that far:
//     CreateFeature(game, Features::Cards, &GameEntity::AddBattleCountUnlock, BattleCountUnlocks::Cards);
#pragma once

#include "ecs/bases.h"

/// Main battles that must be over: won, lost or left.
namespace BattleCountUnlocks {
inline constexpr int32_t Upgrades = 1;
inline constexpr int32_t FoodBoostAd = 2;
inline constexpr int32_t BattleRewardView = 2;
inline constexpr int32_t Evolution = 3;
inline constexpr int32_t Tasks = 5;
inline constexpr int32_t Shop = 6;
inline constexpr int32_t Cards = 6;
} // namespace BattleCountUnlocks

/// The first timeline is 0.
namespace TimeLineCountUnlocks {
inline constexpr int32_t DungeonZombieRush = 1;
inline constexpr int32_t EventUnlock = 1; ///< the button that says when story events open
inline constexpr int32_t Event = 2;       ///< story events
inline constexpr int32_t Race = 2;
inline constexpr int32_t SlayerSeason = 1;
inline constexpr int32_t BluePotionsEvolveReward = 0;
inline constexpr int32_t RedPotionsEvolveReward = 6;
inline constexpr int32_t Skills = 1;
inline constexpr int32_t SecondSkillUnlock = 4;
inline constexpr int32_t ThirdSkillUnlock = 9;
inline constexpr int32_t Runes = 6;
inline constexpr int32_t DungeonStories = 6; ///< its enemies are as strong as those of this timeline
inline constexpr int32_t DungeonBosses = 14; ///< so are these
inline constexpr int32_t Companions = 14;
inline constexpr int32_t Missions = 15;
inline constexpr int32_t HeadSlot = 19;
inline constexpr int32_t NecklaceSlot = 24;
inline constexpr int32_t RingSlot = 29;
inline constexpr int32_t SwordSlot2 = 34;
inline constexpr int32_t BattleSpeed = 1;
inline constexpr int32_t BaseHealthUpgrade = 1;
} // namespace TimeLineCountUnlocks

/// The highest battle that the player has reached in the timeline; the first is 0.
namespace MaxBattleUnlocks {
inline constexpr int32_t DungeonFeature = 1;
inline constexpr int32_t Pause = 1;
inline constexpr int32_t FortuneWheel = 2;
/// Lower for players from versions in which relics opened earlier.
int32_t GetRelicsUnlock(const Contexts& contexts);
int32_t GetRelicsRevealUnlock(const Contexts& contexts);
bool IsOldUserForRelics(const Contexts& contexts);
} // namespace MaxBattleUnlocks

/// Ages of the first timeline.
namespace AgeCountUnlocks {
inline constexpr int32_t BluePotionsEvolveReward = 5;
inline constexpr int32_t VanguardLeaguesEvent = 1;
inline constexpr int32_t VanguardFund = 1;
} // namespace AgeCountUnlocks

namespace Unlocks {
/// Whether the player has come far enough for what the entity stands for. Everything that is counted in battles is open
/// after the first timeline.
bool ShouldBeUnlocked(const GameEntity& entity);
/// "Timeline 7", or nothing when it isn't a timeline that opens it.
std::string GetTimeLineUnlockText(const GameEntity& entity);
/// "Battle 3", or nothing when it isn't a battle that opens it.
std::string GetBattleUnlockText(const GameEntity& entity);
} // namespace Unlocks

/// The function that adds the condition: AddTimeLineUnlock, AddMaxBattleUnlock or AddBattleCountUnlock.
using AddUnlock = void (GameEntity::*)(int32_t);
GameEntity& CreateFeature(GameContext& game, const char* name, AddUnlock condition, int32_t at);

/// For a feature that is no more than its name and its condition.
struct FeatureInitializeSystem final : SetupSystem {
    FeatureInitializeSystem(Contexts& all, const char* name, AddUnlock condition, int32_t at);
    void Initialize() override;
    const char* const name_;
    const AddUnlock condition_;
    const int32_t at_;
};

/// For filters of systems that watch a feature.
bool IsFeature(const GameEntity& entity, std::string_view feature);
/// Whether there is such a feature, and it is open.
bool IsFeatureUnlocked(const GameContext& game, std::string_view feature);
/// The player has the rune, and it is in force in the present game mode.
bool IsRuneApplied(GameContext& game, RuneType type);

class UnlocksFeature final : public ecs::Feature {
public:
    explicit UnlocksFeature(Contexts& contexts);
};
