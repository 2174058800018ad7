/*
 * Ties two reactions to one dungeon type: a level gained by its proxy entity yields a gem reward,
 * and a battle start creates the dungeon base and logs where the player stands. They meet in the
 * proxy entity, whose level both read. The feature adds them between two general UI systems that
 * take the type as an argument.
 */
#include "dungeons/zombie_rush.h"

#include "battle/dungeons/fight.h"
#include "config/dungeons_config.h"
#include "dungeons/entry.h"
#include "host/log.h"

namespace {

struct ZombieRushRewardSystem final : GameReaction {
    explicit ZombieRushRewardSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(DungeonType::ZombieRush); }
    void Execute(GameEntities dungeons) override
    {
        constexpr float kFirst = 50, kPerLevel = 0.5f, kMost = 450, kParticlesDelay = 0.7f;
        for (GameEntity* dungeon : dungeons) {
            // Level 1 gives 50 gems and each further level half a gem more, so level 101 gives
            // 100; the cap of 450 is reached at level 801.
            const float gems = std::min(float(dungeon->level() - 1) * kPerLevel + kFirst, kMost);
            GameEntity& reward = CreateDungeonReward(game, CurrencyType::Gems, gems);
            reward.isParticlesSpawn(true);
            reward.AddDelay(kParticlesDelay);
            ReplaceDungeonRewards(*dungeon, {reward});
        }
    }
};

struct ZombieRushStartSystem final : GameReaction {
    explicit ZombieRushStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.hasDungeonType(DungeonType::ZombieRush); }
    void Execute(GameEntities) override
    {
        CreateDungeonBase(game, DungeonType::ZombieRush);
        // Counted from 0, so that division splits the ages evenly: level kLevelsPerAge still has
        // index 0, and the next level starts index 1 with remainder 0.
        const int32_t level = game.GetEntityWithDungeonProxy(DungeonType::ZombieRush)->level() - 1;
        host::log().Info("Dungeong Level: " + std::to_string(level % kLevelsPerAge));
        host::log().Info("Dungeon Index: " + std::to_string(level / kLevelsPerAge));
    }
};

} // namespace

ZombieRushFeature::ZombieRushFeature(Contexts& contexts)
{
    constexpr DungeonType kType = DungeonType::ZombieRush;
    AddNamed<DungeonEnterUiViewCreateSystem>("ZombieRushEnterUiViewCreateSystem", contexts, kType);
    Add<ZombieRushRewardSystem>(contexts);
    Add<ZombieRushStartSystem>(contexts);
    AddNamed<DungeonCountUiCreateSystem>("ZombieRushCountUiCreateSystem", contexts, kType);
}
