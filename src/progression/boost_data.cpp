#include "progression/boost_data.h"

#include "app/feature_names.h"
#include "ecs/contexts.h"

namespace {

struct Boost {
    StatId id;
    double multiplier = 1;
    double increase = 0;

    void Add(const GameEntity& source)
    {
        if (!source.hasStatId() || source.statId() != id || !source.isApply()) return;
        if (source.hasMultiplier()) multiplier *= source.multiplier();
        if (source.hasIncreaseFactor()) increase += source.increaseFactor();
    }
    double total() const { return multiplier * (1 + increase); }
};

} // namespace

BoostData GetBoostData(GameContext& game)
{
    Boost damage{{StatType::UnitDamageMultiplier}}, health{{StatType::UnitHealthMultiplier}};
    const auto add = [&](const GameEntity& source) {
        damage.Add(source);
        health.Add(source);
    };
    const auto addWithChildren = [&](const GameEntity& source) {
        add(source);
        if (!source.hasChildRefs() || (source.isCompanionItem() && !source.isEquipped())) return;
        for (const GameEntityRef& child : source.childRefs())
            if (const GameEntity* entity = child.get()) add(*entity);
    };
    for (const GameEntity& source : game.GetGroup(ecs::AnyOf(
             GameMatcher::Card(), GameMatcher::Rune(), GameMatcher::CompanionItem(), GameMatcher::ActiveSkillProxy())))
        addWithChildren(source);
    if (const GameEntity* badges = game.GetEntityWithFeature(Features::Badges)) addWithChildren(*badges);
    return {damage.total(), health.total()};
}
