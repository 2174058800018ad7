/*
 * Builds a tree of nodes for every stat and keeps their totals in line with the sources that raise
 * them. The build system makes all nodes once at setup, and the calculation relies on finding
 * them. When a source or a base value changes, reactive systems hand the changed entities to one
 * shared calculator, which finds the root stats concerned and walks down from each, passing the
 * parent's total to its children. The walk writes the results into the nodes, where the lookup
 * functions read them, and a changed total of the player's side is also reported as a `StatUpdate`
 * entity.
 */
#include "stats/stat_tree.h"

#include "app/barriers.h"
#include "ecs/bases.h"
#include "host/log.h"

namespace {

constexpr int32_t kUnits = 3; // of each side

/// Chances have a base value from the start; other stats that need one get it from their feature.
bool StartsWithValue(StatType type)
{
    return type == StatType::BlockChance || type == StatType::CriticalChance || type == StatType::ExtraGoldChance ||
           type == StatType::FoodOnDeathChance;
}

// Stats with a node for each unit. For the others, apart from the two speeds, the id of a unit has
// no node, so a lookup logs an error.
bool HasUnitNodes(StatType type)
{
    switch (type) {
    case StatType::UnitDamageMultiplier:
    case StatType::UnitHealthMultiplier:
    case StatType::CriticalChance:
    case StatType::CriticalDamage:
    case StatType::BlockChance:
    case StatType::LifeSteal:
    case StatType::AttackRange:
        return true;
    default:
        return false;
    }
}

/// A node whose value is known; otherwise nullptr, with an error in the log.
const GameEntity* FindValue(const GameContext& game, const StatId& id)
{
    const GameEntity* node = GetStatNode(game, id);
    // A node gets its value from a base value, so one without a base value may exist and still
    // have none.
    if (node && node->hasStatValue()) return node;
    host::log().Error("NO STATVALUE FOUND FOR: " + std::string(host::EnumName(id.StatType)));
    return nullptr;
}

} // namespace

GameEntity* GetStatNode(const GameContext& game, const StatId& id)
{
    return game.contexts().UniqueStatNodesByStatId.Find(id);
}

double GetTotalMultiplier(const GameContext& game, const StatId& id)
{
    if (const GameEntity* node = GetStatNode(game, id)) return node->totalMultiplier();
    host::log().Error("No stat node found for: " + id.text());
    return 1;
}

// A missing node gives 0, as its total counts as 1.
double GetStatChance(const GameContext& game, const StatId& id) { return GetTotalMultiplier(game, id) - 1; }

double GetStatValue(const GameContext& game, const StatId& id)
{
    const GameEntity* node = FindValue(game, id);
    return node ? node->statValue() : 0;
}

double GetStatBaseValue(const GameContext& game, const StatId& id)
{
    const GameEntity* node = FindValue(game, id);
    return node ? node->baseValue() : 0;
}

StatId OfUnit(StatType type, int32_t unitIdx, bool isPlayer)
{
    // Both sides share one layer: the player's units are 0 to 2 and the enemy's 3 to 5, so enemy
    // unit 1 has index 4. `BuildStatTreeSystem` numbers its nodes in the same way.
    return {type, StatLayerType::Units, isPlayer ? unitIdx : unitIdx + kUnits};
}

StatId OfUnit(StatType type, const GameEntity& fighter)
{
    const int32_t side = fighter.isPlayer() ? 0 : 1;
    // Tested before the unit index, so a companion that also has an index still uses the companion
    // layer.
    if (fighter.isUnit() && fighter.isCompanionUnit()) return {type, StatLayerType::Companions, side};
    if (fighter.isUnit() && fighter.hasUnitIdx()) return OfUnit(type, fighter.unitIdx(), fighter.isPlayer());
    return {type, StatLayerType::All, side};
}

bool IsBattleSpeedChild(StatType type) { return type == StatType::AttackSpeed || type == StatType::MovementSpeed; }

bool IsIncreaseFactor(StatType type) { return StartsWithValue(type) || type == StatType::CriticalDamage; }

namespace {

struct BuildStatTreeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const host::EnumEntry& entry : EnumEntries(StatType{})) {
            const auto type = StatType(entry.value);
            // These two get no root of their own; they are added below the player's battle speed
            // further down.
            if (IsBattleSpeedChild(type)) continue;
            GameEntity& player = CreateStatNode({type, StatLayerType::All, 0});
            GameEntity& enemy = CreateStatNode({type, StatLayerType::All, 1});
            if (HasUnitNodes(type)) {
                AddUnits(player, 0, kUnits);
                AddChild(player, {type, StatLayerType::Companions, 0});
                AddUnits(enemy, kUnits, 2 * kUnits);
            }
            if (type != StatType::BattleSpeed) continue;
            for (const StatType speed : {StatType::AttackSpeed, StatType::MovementSpeed}) {
                GameEntity& all = AddChild(player, {speed, StatLayerType::All, 0});
                // All six units, so that the player's battle speed reaches the enemy's units too.
                // The enemy's own battle speed node has no children.
                AddUnits(all, 0, 2 * kUnits);
                AddChild(all, {speed, StatLayerType::Companions, 0});
            }
        }
    }
    GameEntity& CreateStatNode(const StatId& id)
    {
        GameEntity& node = game.CreateEntity();
        node.AddStatId(id);
        node.isStatNode(true);
        // 1 is neutral for both ways of combining, so a node without sources changes nothing.
        node.AddTotalMultiplier(1);
        node.AddLocalMultiplier(1);
        node.AddChildRefs({});
        // With a base of 1 the value equals the total: a chance of 8% is stored as 1.08. It is set
        // here so that it can be read before the first calculation.
        if (StartsWithValue(id.StatType)) {
            node.AddBaseValue(1);
            node.AddStatValue(1);
        }
        return node;
    }
    GameEntity& AddChild(GameEntity& parent, const StatId& id)
    {
        GameEntity& child = CreateStatNode(id);
        parent.EditChildRefs().emplace_back(child);
        return child;
    }
    void AddUnits(GameEntity& parent, int32_t first, int32_t end)
    {
        // `end` itself is excluded.
        for (int32_t i = first; i < end; ++i) AddChild(parent, {parent.statId().StatType, StatLayerType::Units, i});
    }
};

/// Smaller steps aren't worth an event. They add up against the stored value until they are large enough.
bool HasChange(double a, double b) { return std::abs(a - b) > 0.001; }

class StatCalculator {
public:
    explicit StatCalculator(GameContext& game)
        : game_(game),
          multiplySources_(game.GetGroup(Sources(GameMatcher::Multiplier()))),
          increaseSources_(game.GetGroup(Sources(GameMatcher::IncreaseFactor())))
    {}

    /// Updates all stats that these entities affect.
    void UpdateStatTree(GameEntities changed)
    {
        statTypesToUpdate_.clear();
        for (const GameEntity* entity : changed) {
            const StatType type = entity->statId().StatType;
            // A speed is calculated from the battle speed down, because its total depends on that
            // of its parent.
            const StatType root = IsBattleSpeedChild(type) ? StatType::BattleSpeed : type;
            // Several changed sources of one stat lead to a single walk and at most one
            // `StatUpdate`.
            if (std::ranges::find(statTypesToUpdate_, root) == statTypesToUpdate_.end())
                statTypesToUpdate_.push_back(root);
        }
        for (const StatType type : statTypesToUpdate_) {
            const double before = GetTotalMultiplier(game_, {type});
            UpdateNodesInTree(GetStatNode(game_, {type}), 1);
            const double now = GetTotalMultiplier(game_, {type});
            // Compares only the total of the player's whole side. A source on a single unit
            // changes that unit's node but is not reported, and neither is a change on the enemy's
            // side.
            if (HasChange(before, now)) game_.CreateEntity().AddStatUpdate(type, now, now - before);
            UpdateNodesInTree(GetStatNode(game_, {type, StatLayerType::All, 1}), 1);
        }
    }

private:
    static ecs::Matcher Sources(const ecs::Matcher& factor)
    {
        // A source that is flagged `Destroyed` or loses `Apply` drops out of the group, so the
        // next walk leaves it out.
        return ecs::AllOf(GameMatcher::StatId(), factor, GameMatcher::Apply()).NoneOf(GameMatcher::Destroyed());
    }
    // Combines the sources of exactly this node; those of its parents come in through the total.
    // Increases are summed first, then multiplied: increases of 0.2 and 0.3 with multipliers of
    // 1.2 and 1.5 give 1.5 * 1.8 = 2.7. Without sources it is 1.
    double LocalMultiplier(const StatId& id)
    {
        double increase = 0;
        for (const GameEntity& source : increaseSources_)
            if (source.statId() == id) increase += source.increaseFactor();
        double product = 1;
        for (const GameEntity& source : multiplySources_)
            if (source.statId() == id) product *= source.multiplier();
        return (1 + increase) * product;
    }
    void UpdateNodesInTree(GameEntity* node, double parent)
    {
        if (!node) {
            host::log().Error("Stat node is null");
            return;
        }
        const StatId& id = node->statId();
        const double local = LocalMultiplier(id);
        if (HasChange(node->localMultiplier(), local)) node->ReplaceLocalMultiplier(local);
        // Both numbers contain the neutral 1, so adding takes one away: a parent of 1.05 and a
        // local 1.03 give 1.08. Other stats multiply: 1.2 and 1.5 give 1.8.
        const double total = IsIncreaseFactor(id.StatType) ? parent - 1 + local : local * parent;
        if (HasChange(node->totalMultiplier(), total)) node->ReplaceTotalMultiplier(total);
        if (node->hasBaseValue()) {
            const double value = total * node->baseValue();
            // The first value is written however small the difference, so that a node with a base
            // value has one after its first walk.
            if (!node->hasStatValue() || HasChange(node->statValue(), value)) node->ReplaceStatValue(value);
        }
        // Goes on even if this total is unchanged, since the changed source may belong to a child.
        // It passes the exact total, not the stored one, which can lag behind by up to 0.001.
        for (const GameEntityRef& child : node->childRefs()) UpdateNodesInTree(child.get(), total);
    }

    GameContext& game_;
    ecs::Group<GameEntity>& multiplySources_;
    ecs::Group<GameEntity>& increaseSources_;
    std::vector<StatType> statTypesToUpdate_;
};

struct CalculateStatMultiplierSystem final : GameReaction {
    CalculateStatMultiplierSystem(Contexts& all, std::shared_ptr<StatCalculator> calculator)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Apply()), AddedOrRemoved(GameMatcher::BaseValue()),
                       AddedOrRemoved(GameMatcher::Multiplier()), AddedOrRemoved(GameMatcher::IncreaseFactor()),
                       Added(GameMatcher::StatNode())),
          calculator_(std::move(calculator))
    {}
    // The triggers also fire for entities that have no stat, and `UpdateStatTree` reads the id of
    // each entity it gets.
    bool Accepts(const GameEntity& entity) const override { return entity.hasStatId(); }
    void Execute(GameEntities entities) override
    {
        calculator_->UpdateStatTree(entities);
        // Requested on each run, even if no total has moved.
        app.isCloudSavegameWrite(true);
    }
    const std::shared_ptr<StatCalculator> calculator_;
};

/// A source still counts in the frame in which it is flagged `Destroyed`.
struct CalculateStatMultiplierOnDestroySystem final : GameReaction {
    CalculateStatMultiplierOnDestroySystem(Contexts& all, std::shared_ptr<StatCalculator> calculator)
        : GameReaction(all, Added(GameMatcher::Destroyed())),
          calculator_(std::move(calculator))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasStatId(); }
    void Execute(GameEntities entities) override { calculator_->UpdateStatTree(entities); }
    const std::shared_ptr<StatCalculator> calculator_;
};

} // namespace

StatTreeFeature::StatTreeFeature(Contexts& contexts) { Add<BuildStatTreeSystem>(contexts); }

StatsCalculateFeature::StatsCalculateFeature(Contexts& contexts)
{
    const auto calculator = std::make_shared<StatCalculator>(contexts.game);
    Add<CalculateStatMultiplierSystem>(contexts, calculator);
    Barrier& afterGame = *contexts.app.afterGameBarrier();
    // The same calculation again, at the barrier. If nothing has changed since the first run, it
    // finds equal totals and reports nothing.
    afterGame.Add<CalculateStatMultiplierSystem>(contexts, calculator);
    afterGame.Add<CalculateStatMultiplierOnDestroySystem>(contexts, calculator);
}
