// A battle without waves, in which units stand where they are put.
#pragma once

#include "app/feature_names.h"
#include "battle/combat/hit_points.h"
#include "battle/flow/battle_speed.h"
#include "config/unit_config.h"
#include "host/world/physics.h"
#include "skills/active/active_skills.h"
#include "support/running_game.h"

class SkillBattle : public RunningGame {
protected:
    void Begin(double speed = 1)
    {
        game().battleSpeedEntity()->ReplaceMultiplier(speed);
        Run(0.1f);
        StartBattle();
        ASSERT_NEAR(GetBattleSpeed(game()), speed, 1e-6);
        game().GetEntityWithFeature(Features::Waves)->isPausedTimer(true);
        Run(1); // until the screen takes touches
    }

    /// Spawns the first unit: it attacks only what is close, and doesn't walk unless it is given a speed.
    GameEntity& Put(bool isPlayer, host::Vec2 place, UnitStrength strength = {.Hp = 1000, .MoveSpeed = 0})
    {
        strength.MoveOffset = place.y;
        return SpawnUnit(contexts(), place, *game().GetEntityWithUnitProxy(0)->unitConfig(), strength, isPlayer);
    }
    GameEntity& Friend(float x, double hp = 1000, double damage = 10, int32_t food = 0)
    {
        return Put(true, {x, 0}, {.Hp = hp, .Damage = damage, .MoveSpeed = 0, .FoodCost = food});
    }
    GameEntity& Foe(float x, double hp = 1000, double damage = 0)
    {
        return Put(false, {x, 0}, {.Hp = hp, .Damage = damage, .MoveSpeed = 0});
    }

    std::vector<GameEntity*> All(const ecs::Matcher& matcher) { return game().GetGroup(matcher).entities(); }
    static host::Vec2 At(const GameEntity& unit) { return unit.rigidbody()->position(); }
    static double Lost(const GameEntity& unit) { return unit.maxHp() - unit.hp(); }
    /// Runs until the condition holds; the test fails when it doesn't within a quarter of a minute.
    double SecondsUntil(const std::function<bool()>& condition)
    {
        int frames = 0;
        for (; frames < 900 && !condition(); ++frames) Step();
        EXPECT_TRUE(condition());
        return frames / 60.0;
    }
};
