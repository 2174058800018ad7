/*
 * Pins the balancing formulas to known numbers, so that a changed constant, rounding step or
 * argument order shows up as a failed case. The functions are called directly; only the
 * multipliers need a game context, as they depend on the game mode.
 */
#include "ages/balancing.h"

#include <gtest/gtest.h>

TEST(Balancing, FoodCostsOfAllUnits)
{
    // Rows are ages and columns are units, while the function takes the unit first. The third
    // argument is 0 for this table and 10 for the next one.
    const int first[6][3]{{3, 5, 7}, {5, 8, 12}, {7, 12, 16}, {8, 13, 19}, {9, 15, 21}, {10, 17, 23}};
    const int tenth[6][3]{{4, 6, 9}, {6, 11, 15}, {9, 15, 21}, {10, 17, 24}, {12, 19, 27}, {13, 22, 30}};
    for (int age = 0; age < 6; ++age)
        for (int unit = 0; unit < 3; ++unit) {
            EXPECT_EQ(Balancing::UnitFoodCost(unit, age, 0), first[age][unit]);
            EXPECT_EQ(Balancing::UnitFoodCost(unit, age, 10), tenth[age][unit]);
        }
    EXPECT_EQ(Balancing::UnitFoodCost(0, 5, 45), 24) << "23 if it were calculated with doubles";
    // Valid units are 0 to 2 and valid ages 0 to 5; the first index past either end must throw.
    EXPECT_THROW(Balancing::UnitFoodCost(3, 0, 0), std::exception);
    EXPECT_THROW(Balancing::UnitFoodCost(0, 6, 0), std::exception);
}

TEST(Balancing, PricesAndStrengths)
{
    const std::pair<double, double> cases[]{{Balancing::UnitUnlockCost(1, 0, 0), 200},
                                            {Balancing::UnitUnlockCost(2, 0, 1), 530},
                                            {Balancing::UnitUnlockCost(2, 1, 0), 4200},
                                            {Balancing::GetCoinsPerKill(1, 2), 1024},
                                            {Balancing::EnemyStrongholdBaseHp(5, 1), 121500},
                                            {Balancing::EnemyStrongholdBaseHp(0, 3), 720},
                                            {Balancing::PlayerStrongholdHp(15, 0), 17},
                                            {Balancing::PlayerStrongholdHp(0, 1), 6},
                                            {Balancing::FoodProduction(41), 1},
                                            {Balancing::FoodProductionUpgradeCost(1), 11.89},
                                            {Balancing::StrongholdHpUpgradeCost(1, 0), 48},
                                            {Balancing::StrongholdHpUpgradeCost(0, 1), 320}};
    // The tolerance grows with the expected value: 121500 may be off by about 0.12, but 6 only by
    // 0.000006.
    for (const auto& [value, expected] : cases) EXPECT_NEAR(value, expected, 1e-6 * expected);
}

TEST(Balancing, OnlyTheVeryFirstAgeHasItsOwnFactor)
{
    Contexts contexts;
    GameContext& game = contexts.game;
    // The factor is a float widened to double, and EXPECT_EQ compares exactly, so a plain 1.1
    // would not match.
    EXPECT_EQ(Balancing::UnitHpMultiplier(game, 0, 0, true, 0), double(1.1f));
    EXPECT_EQ(Balancing::UnitDamageMultiplier(game, 0, 0, false, 1), double(1.1f));
    EXPECT_EQ(Balancing::UnitHpMultiplier(game, 0, 1, true, 0), 1);
    game.SetGameMode(GameMode::EventStory);
    EXPECT_EQ(Balancing::UnitHpMultiplier(game, 0, 0, true, 0), 1);
}
