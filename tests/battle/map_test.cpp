/*
 * Checks the map as a preview behind the home screen, as two strongholds in battle and as a road
 * that holds its units. The fixture opens the game in its constructor, so a test begins with
 * previews and without strongholds until StartBattle exchanges them. Changes are made on the
 * entities, and even a Run of 0 seconds carries them out.
 */
#include "battle/field/map.h"

#include "support/battlefield.h"

namespace {

class Map : public Battlefield {
protected:
    Map() { Open(); }
    int previews() { return game.GetGroup(GameMatcher::MapPreview()).size(); }
};

TEST_F(Map, IsShownOnceBehindTheHomeScreen)
{
    EXPECT_EQ(previews(), 3) << "two strongholds and a field";
    EXPECT_FALSE(TryGetBase(game, true));
    game.ReplaceCurrentBattle(1);
    Run(0);
    EXPECT_EQ(previews(), 3);

    StartBattle();
    EXPECT_EQ(previews(), 0);
    EXPECT_TRUE(game.isMap());
    game.battleSessionEntity()->isDestroyed(true);
    game.ReplaceCurrentBattle(2);
    Run(0);
    Run(0);
    EXPECT_EQ(previews(), 3);
}

TEST_F(Map, HasAStrongholdAtEachEnd)
{
    StartBattle();
    GameEntity &own = *TryGetBase(game, true), &enemys = *TryGetBase(game, false);
    EXPECT_EQ(own.spawnPoint(), (host::Vec2{-10, 0}));
    EXPECT_EQ(enemys.hp(), 500);
    for (const GameEntity* base : {&own, &enemys}) {
        float front = 10;
        // The corner nearest to the middle of the field marks the front, whichever side the
        // stronghold is on.
        for (const host::Vec2 corner : base->polygon()) front = std::min(front, std::abs(corner.x));
        EXPECT_NEAR(front, 8.55f, 1e-5f) << "the fronts face each other";
    }
    // No step follows: a stronghold marked dead is no longer found at once.
    own.isDead(true);
    EXPECT_FALSE(TryGetBase(game, true));
    EXPECT_EQ(TryGetBase(game, false), &enemys);
}

TEST_F(Map, KeepsUnitsOnTheRoad)
{
    StartBattle();
    const GameEntity& unit = Spawn(true, {-9, 1.5f}, {.MoveOffset = 1.5f});
    unit.rigidbody()->SetVelocity({0, 60});
    Run(0.5f);
    EXPECT_LT(PlaceOf(unit).y, 2.2f);
}

} // namespace
