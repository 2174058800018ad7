/*
 * Checks the tree that turns stat sources into totals. Sources are entities bound to a node by
 * their StatId; after each Run a node's total holds its own sources and those of the nodes above
 * it, down to single units and companions. Multipliers are multiplied and chances added, and a
 * rise that concerns a whole side is also reported as a StatUpdate. Changes made to a source count
 * only after the next Run.
 */
#include "stats/stat_tree.h"

#include "app/barriers.h"
#include "support/app_test.h"

namespace {

class StatTree : public AppTest {
protected:
    // The tree comes before the calculation that needs its nodes, and the barrier runs last. The
    // first Run leaves everything built before a test adds sources.
    StatTree()
    {
        contexts.app.SetAfterGameBarrier(std::make_shared<Barrier>());
        systems.Add<StatTreeFeature>(contexts);
        systems.Add<StatsCalculateFeature>(contexts);
        systems.Add(contexts.app.afterGameBarrier());
        systems.Initialize();
        Run(0);
    }
    // Zero means that the part is left out, so a source can have a multiplier, an increase or
    // both.
    GameEntity& Source(const StatId& id, double multiplier, double increase = 0)
    {
        GameEntity& source = game.CreateEntity();
        source.AddStatId(id);
        if (multiplier != 0) source.AddMultiplier(multiplier);
        if (increase != 0) source.AddIncreaseFactor(increase);
        source.isApply(true);
        return source;
    }
    double Total(const StatId& id) { return GetTotalMultiplier(game, id); }
    double Unit(StatType type, int32_t slot, bool isPlayer = true) { return Total(OfUnit(type, slot, isPlayer)); }
    /// The increases that were reported since the last call.
    std::vector<double> TakeUpdates()
    {
        std::vector<double> increases;
        for (GameEntity& update : game.GetGroup(GameMatcher::StatUpdate())) {
            increases.push_back(update.statUpdate().IncreaseAmount);
            // Without the removal the next call would report the same increase again.
            update.RemoveStatUpdate();
        }
        return increases;
    }
    std::string Children(const StatId& id)
    {
        std::string names;
        for (const GameEntityRef& child : GetStatNode(game, id)->childRefs()) names += child->statId().text() + ' ';
        return names;
    }

    GameContext& game = contexts.game;
};

TEST_F(StatTree, HasANodeForEachStatAndUnit)
{
    // These errors are provoked below, so they are announced first.
    ExpectError("NO STATVALUE FOUND FOR: FoodProduction");
    ExpectError("No stat node found for: AttackSpeed");
    EXPECT_EQ(game.GetGroup(GameMatcher::StatNode()).size(), 93);
    // Slots 0 to 2 are the player's units and 3 to 5 the enemy's; companions exist only on the
    // player's side.
    EXPECT_EQ(Children({StatType::UnitDamageMultiplier}), "Units-0 Units-1 Units-2 Companions-0 ");
    EXPECT_EQ(Children({StatType::UnitDamageMultiplier, StatLayerType::All, 1}), "Units-3 Units-4 Units-5 ");
    EXPECT_EQ(Children({StatType::BattleSpeed}), "AttackSpeed MovementSpeed ");
    // Attack speed has one node for both sides, below the battle speed. That is why the lookup for
    // side 1 further down finds no node, logs an error and falls back to 1.
    EXPECT_EQ(Children({StatType::AttackSpeed}), "Units-0 Units-1 Units-2 Units-3 Units-4 Units-5 Companions-0 ");

    EXPECT_EQ(GetStatValue(game, {StatType::BlockChance}), 1);
    EXPECT_TRUE(Logged("No").empty());
    EXPECT_EQ(GetStatValue(game, {StatType::FoodProduction}), 0);
    EXPECT_EQ(Logged("NO STATVALUE FOUND FOR: FoodProduction").size(), 1u);
    EXPECT_EQ(Total({StatType::AttackSpeed, StatLayerType::All, 1}), 1);
    EXPECT_EQ(Logged("No stat node found for: AttackSpeed").size(), 1u);
}

TEST_F(StatTree, KnowsTheNodeOfEachFighter)
{
    GameEntity& fighter = game.CreateEntity();
    // A fighter that isn't a unit gets the node of its whole side, here the enemy's. An enemy
    // unit's slot is its index plus 3, so 2 becomes 5, and being a companion takes precedence over
    // the index.
    EXPECT_EQ(OfUnit(StatType::BlockChance, fighter), (StatId{StatType::BlockChance, StatLayerType::All, 1}));
    fighter.isUnit(true);
    fighter.AddUnitIdx(2);
    EXPECT_EQ(OfUnit(StatType::BlockChance, fighter), (StatId{StatType::BlockChance, StatLayerType::Units, 5}));
    fighter.isPlayer(true);
    EXPECT_EQ(OfUnit(StatType::BlockChance, fighter), (StatId{StatType::BlockChance, StatLayerType::Units, 2}));
    fighter.isCompanionUnit(true);
    EXPECT_EQ(OfUnit(StatType::BlockChance, fighter), (StatId{StatType::BlockChance, StatLayerType::Companions, 0}));
}

TEST_F(StatTree, MultipliesDownToEachUnit)
{
    Source({StatType::UnitDamageMultiplier}, 1.2);
    Source({StatType::UnitDamageMultiplier}, 1.5);
    // An increase of 0.1 multiplies what comes from above by 1.1: 1.2 * 1.5 * 1.1 = 1.98 for this
    // unit alone.
    Source(OfUnit(StatType::UnitDamageMultiplier, 1, true), 0, 0.1);
    Run(0);
    EXPECT_DOUBLE_EQ(Total({StatType::UnitDamageMultiplier}), 1.8);
    EXPECT_DOUBLE_EQ(Unit(StatType::UnitDamageMultiplier, 0), 1.8);
    EXPECT_DOUBLE_EQ(Unit(StatType::UnitDamageMultiplier, 1), 1.98);
    EXPECT_DOUBLE_EQ(Total({StatType::UnitDamageMultiplier, StatLayerType::Companions, 0}), 1.8);
    EXPECT_EQ(Unit(StatType::UnitDamageMultiplier, 1, false), 1);
}

TEST_F(StatTree, AddsChances)
{
    Source({StatType::CriticalChance}, 0, 0.05);
    Source({StatType::CriticalChance}, 0, 0.03);
    Source(OfUnit(StatType::CriticalChance, 0, true), 0, 0.1);
    Run(0);
    // 0.05 + 0.03 = 0.08, and the unit's own 0.1 makes it 0.18; multiplying would give 1.08 * 1.1
    // = 1.188. The value of a chance is 1 plus the chance.
    EXPECT_NEAR(GetStatChance(game, {StatType::CriticalChance}), 0.08, 1e-12);
    EXPECT_NEAR(GetStatChance(game, OfUnit(StatType::CriticalChance, 0, true)), 0.18, 1e-12);
    EXPECT_NEAR(GetStatValue(game, OfUnit(StatType::CriticalChance, 0, true)), 1.18, 1e-12);
}

TEST_F(StatTree, BattleSpeedCountsForAllUnits)
{
    Source({StatType::BattleSpeed}, 2);
    Source(OfUnit(StatType::AttackSpeed, 1, false), 1.5);
    Run(0);
    // One report of 2 - 1 = 1, although many nodes below have changed too.
    EXPECT_EQ(TakeUpdates(), std::vector{1.0});
    EXPECT_EQ(Unit(StatType::MovementSpeed, 0), 2);
    EXPECT_EQ(Unit(StatType::AttackSpeed, 0, false), 2);
    // The speed of 2 from above times the unit's own 1.5.
    EXPECT_EQ(Unit(StatType::AttackSpeed, 1, false), 3);
}

TEST_F(StatTree, FollowsItsSourcesAndReportsOnlyRealChanges)
{
    const StatId health{StatType::UnitHealthMultiplier};
    GameEntity& source = Source(health, 1.5);
    // A source that isn't applied stays in the game but counts for nothing, so the first Run
    // changes and reports nothing.
    source.isApply(false);
    Run(0);
    EXPECT_EQ(Total(health), 1);
    source.isApply(true);
    Run(0);
    EXPECT_EQ(Total(health), 1.5);
    EXPECT_EQ(TakeUpdates(), std::vector{0.5});

    // A change of 0.0005 is too small and leaves the total at 1.5. The next one is measured from
    // that 1.5 and not from 1.5005, hence the reported 0.002.
    source.ReplaceMultiplier(1.5005);
    Run(0);
    EXPECT_EQ(Total(health), 1.5);
    source.ReplaceMultiplier(1.502);
    Run(0);
    EXPECT_EQ(Total(health), 1.502);
    const std::vector<double> updates = TakeUpdates();
    ASSERT_EQ(updates.size(), 1u);
    EXPECT_NEAR(updates[0], 0.002, 1e-12);

    Source(OfUnit(StatType::UnitHealthMultiplier, 0, true), 0, 0.5);
    Run(0);
    EXPECT_TRUE(TakeUpdates().empty()) << "only stats of the whole side are reported";

    source.isDestroyed(true);
    Run(0);
    EXPECT_EQ(Total(health), 1);
    // The unit keeps its own increase when the source above it is gone: 1 * 1.5.
    EXPECT_EQ(Unit(StatType::UnitHealthMultiplier, 0), 1.5);
}

TEST_F(StatTree, MultipliesBaseValues)
{
    const StatId food{StatType::FoodProduction};
    // A base value turns the stat into a quantity: the result is the base times the total, 0.2 *
    // 1.5 = 0.3, and the base itself stays as it was set.
    GetStatNode(game, food)->AddBaseValue(1);
    Run(0);
    EXPECT_EQ(GetStatValue(game, food), 1) << "even without a multiplier";
    Source(food, 1.5);
    GetStatNode(game, food)->ReplaceBaseValue(0.2);
    Run(0);
    EXPECT_DOUBLE_EQ(GetStatValue(game, food), 0.3);
    EXPECT_EQ(GetStatBaseValue(game, food), 0.2);
}

} // namespace
