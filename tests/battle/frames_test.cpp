// Neither the frame rate, nor the battle speed, nor the shape of the window changes the outcome of a battle.

#include "battle/flow/battle_speed.h"
#include "config/unit_config.h"
#include "host/data/record.h"
#include "host/world/physics.h"
#include "support/running_game.h"

namespace {

class Frames : public RunningGame {
protected:
    /// Runs some seconds of the battle's own time at this frame rate.
    void Fight(float seconds, int framesPerSecond, const std::function<void()>& eachFrame = {})
    {
        // Dividing by the speed keeps the battle time equal under all conditions: 15 seconds at 60
        // frames/s and x2 are 450 frames, or 7.5 real seconds.
        const auto frames = int(std::lround(seconds * float(framesPerSecond) / float(GetBattleSpeed(game()))));
        for (int i = 0; i < frames; ++i) {
            // The callback runs before the step, so what it requests is handled in the same frame.
            if (eachFrame) eachFrame();
            Step(1 / float(framesPerSecond));
        }
    }
    void Begin(double speed)
    {
        SetBattlesCompleted(0); // so that nothing opens between two battles
        // The multiplier is set and stepped before the start, so the battle runs at this speed
        // from its first frame.
        game().battleSpeedEntity()->ReplaceMultiplier(speed);
        Step();
        StartBattle();
    }
};

struct Condition {
    int framesPerSecond;
    double speed;
};
// The first entry, 60 frames/s at normal speed, comes first on purpose: the test of the shots
// takes its result as the measure for the others.
constexpr Condition kConditions[]{{60, 1}, {20, 1}, {144, 1}, {60, 2}, {20, 2}, {144, 2}};

std::ostream& operator<<(std::ostream& out, Condition condition)
{
    return out << condition.framesPerSecond << " frames/s, x" << condition.speed;
}

TEST_F(Frames, FoodComesAsFastAsTheBarSays)
{
    constexpr float kSeconds = 15;
    Do("timeline 94");
    Do("boost FoodProduction 55"); // as after six weeks
    // The strongholds must outlast the whole measurement, since the end of the fight would stop
    // the food.
    Do("boost StrongholdHealth 1000000");
    for (const Condition& condition : kConditions) {
        Begin(condition.speed);
        const double promised = kSeconds * std::stod(TextOf("FoodBar/RateLabel"));
        // With more than 9 pieces per second of battle time, a frame at 20 frames/s and x2 brings
        // about one. Any remainder lost between frames would soon exceed the tolerance of 3%.
        ASSERT_GT(promised, 9 * kSeconds);
        // Starting below zero by the food already there makes the final sum count only what was
        // produced. With 5 at first, 30 spent and 7 left, it is -5 + 30 + 7 = 32.
        int32_t eaten = -game().food();
        GameEntity& soldier = *game().GetEntityWithUnitSpawnProxy(0);
        Fight(kSeconds, condition.framesPerSecond, [&] {
            if (!soldier.isEnoughFood()) return;
            soldier.isTrySpawn(true);
            eaten += soldier.foodCost();
        });
        EXPECT_NEAR(eaten + game().food(), promised, 0.03 * promised) << condition;
        Fell(true);
        GoHome();
    }
}

TEST_F(Frames, ShotsHitAsOftenAtAnyFrameRateAndSpeed)
{
    constexpr float kSeconds = 20;
    // Nobody can die with this much health, and each hit takes 1, so the health lost is the number
    // of hits.
    constexpr double kHp = 1e9;
    const std::shared_ptr<const UnitConfig> kinds[]{host::LoadConfig<UnitConfig>("bronze-1"),  // arrows
                                                    host::LoadConfig<UnitConfig>("powder-1")}; // bullets
    double usual = 0;
    for (const Condition& condition : kConditions) {
        Begin(condition.speed);
        const auto speed = float(condition.speed);
        std::vector<GameEntity*> archers;
        for (const float side : {-1.f, 1.f})
            for (const int line : {0, 1, 2, 3}) {
                const UnitConfig& kind = *kinds[line % 2];
                const float y = float(line) - 1.5f;
                const UnitStrength strength{.Hp = kHp,
                                            .Damage = 1,
                                            .MoveSpeed = speed * kind.MoveSpeed,
                                            .MoveOffset = y,
                                            .AttackSpeedMulti = speed};
                archers.push_back(&SpawnUnit(contexts(), {side * 5, y}, kind, strength, side < 0));
            }
        Fight(kSeconds, condition.framesPerSecond);
        double hits = 0;
        for (const GameEntity* archer : archers) hits += kHp - archer->hp();
        if (usual == 0) usual = hits;
        // Only fewer hits count as a failure, and up to a tenth fewer is accepted.
        EXPECT_GE(hits, 0.9 * usual) << condition;
        Fell(true);
        GoHome();
    }
}

TEST_F(Frames, SpeedChangeReachesUnitsSpawnedInItsFrame)
{
    Begin(1);
    GameEntity& offer = *game().GetEntityWithUnitSpawnProxy(0);
    ecs::Group<GameEntity>& soldiers = game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Player()));
    // The sequence covers no change, a rise, no change again and a fall. The purchase and the new
    // speed always meet in one Step, and the soldiers bought earlier are checked along with the
    // new one.
    for (const double speed : {1., 2., 2., 1.}) {
        game().ReplaceFood(offer.foodCost());
        offer.isTrySpawn(true);
        game().battleSpeedEntity()->ReplaceMultiplier(speed);
        Step();
        for (const GameEntity& soldier : soldiers) {
            EXPECT_FLOAT_EQ(soldier.moveSpeed(), float(speed) * offer.unitConfig()->MoveSpeed);
            EXPECT_FLOAT_EQ(soldier.attackSpeedMultiplier(), float(speed));
        }
    }
    EXPECT_EQ(soldiers.size(), 4);
}

/// Where everybody stands after some seconds of a crowded fight.
std::vector<host::Vec2> PlacesInWindow(int width, int height)
{
    // The seed is the same for each call, so the size of the window is the only difference between
    // two games.
    host::Options options = HeadlessGame::Seeded(3);
    options.width = width;
    options.height = height;
    HeadlessGame game(options);
    game.RunToHomeScreen();
    EXPECT_TRUE(TryStartABattle(game.contexts(), GameMode::Normal));
    game.Run(1);
    game.Do("units player 0 8");
    game.Do("units enemy 0 8");
    game.Run(4);
    std::vector<host::Vec2> places;
    for (const GameEntity& unit : game.game().GetGroup(GameMatcher::Unit()))
        places.push_back(unit.rigidbody()->position());
    return places;
}

TEST(Window, ItsShapeChangesNoBattle)
{
    const std::vector<host::Vec2> places = PlacesInWindow(540, 960);
    EXPECT_GT(places.size(), 3u);
    // The positions are compared exactly and in order, without a tolerance, so even a tiny
    // influence of the window shows.
    EXPECT_TRUE(places == PlacesInWindow(810, 1080)) << "the same seed, another battle";
}

} // namespace
