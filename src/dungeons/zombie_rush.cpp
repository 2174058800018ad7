#include "dungeons/zombie_rush.h"

#include "dungeons/dungeons_config.h"
#include "dungeons/entry.h"
#include "dungeons/fight.h"
#include "host/log.h"

namespace {

class ZombieRushRewardSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ZombieRushRewardSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Level())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasLevel() && entity.hasDungeonProxy() && entity.dungeonProxy() == DungeonType::ZombieRush;
    }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        constexpr float kFirst = 50, kPerLevel = 0.5f, kMost = 450, kParticlesDelay = 0.7f;
        for (GameEntity* dungeon : dungeons) {
            const float gems = std::min(float(dungeon->level() - 1) * kPerLevel + kFirst, kMost);
            GameEntity& reward = CreateCurrencyReward(game_, CurrencyType::Gems, gems);
            reward.isParticlesSpawn(true);
            reward.AddDelay(kParticlesDelay);
            ReplaceDungeonRewards(*dungeon, {reward});
        }
    }
    GameContext& game_;
};

class ZombieRushStartSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit ZombieRushStartSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& start) const override
    {
        return start.isStartBattle() && start.hasDungeonType() && start.dungeonType() == DungeonType::ZombieRush;
    }
    void Execute(std::span<GameEntity* const>) override
    {
        CreateDungeonBase(game_, DungeonType::ZombieRush);
        const int32_t level = game_.GetEntityWithDungeonProxy(DungeonType::ZombieRush)->level() - 1;
        host::log().Info("Dungeong Level: " + std::to_string(level % kLevelsPerAge));
        host::log().Info("Dungeon Index: " + std::to_string(level / kLevelsPerAge));
    }
    GameContext& game_;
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
