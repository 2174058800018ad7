// Neither the machine's pace nor the speed that was bought decides a battle.

#include "battle/flow/battle_speed.h"
#include "battle/units/unit_config.h"
#include "host/data/record.h"
#include "progression/stats/stat_tree.h"
#include "support/running_game.h"

namespace {

class Frames : public RunningGame {};

TEST_F(Frames, ShotsHitThoughFramesAreLong)
{
    StepToNextSpeed(game()); // back to normal
    Run(0.1f);
    StartBattle();
    const auto musketeer = host::loadConfig<UnitConfig>("powder-1");
    SpawnUnit(contexts(), {-3, 0}, *musketeer, {.Hp = 1e9, .Damage = 1, .MoveSpeed = 1}, true);
    GameEntity& victim =
        SpawnUnit(contexts(), {-2.2f + musketeer->AttackRange * 0.8f, 0}, *musketeer, {.Hp = 1e9}, false);
    victim.isMovementDisabled(true);
    victim.isAttackDisabled(true);
    victim.ReplaceMass(1000);
    for (int i = 0; i < 120; ++i) Step(0.1f);
    EXPECT_LE(victim.hp(), 1e9 - 5);
}

TEST_F(Frames, FoodComesAsFastAsTheBarSays)
{
    GameEntity& source = game().CreateEntity();
    source.AddStatId({StatType::FoodProduction});
    source.AddMultiplier(50); // as after six weeks
    source.isApply(true);
    Run(0.1f);
    StartBattle();
    const int32_t before = game().food();
    Run(10);
    EXPECT_NEAR(game().food() - before, 10 * battleSpeed(game()) * GetStatValue(game(), {StatType::FoodProduction}), 2);
}

} // namespace
