/*
 * Adds up the damage and health multipliers of everything that boosts units: cards, runes,
 * companion items, active skills and the badges feature. The sources are gathered afresh on each
 * call, and nothing is cached.
 */
#include "progression/boost_data.h"

#include "app/feature_names.h"
#include "ecs/contexts.h"
#include "progression/stat_texts.h"

BoostData GetBoostData(GameContext& game)
{
    StatSources sources;
    for (const GameEntity& source : game.GetGroup(ecs::AnyOf(
             GameMatcher::Card(), GameMatcher::Rune(), GameMatcher::CompanionItem(), GameMatcher::ActiveSkillProxy())))
        sources.push_back(&source);
    // Badges are a feature and not part of the group above, so they are added by hand, if they
    // exist.
    if (const GameEntity* badges = game.GetEntityWithFeature(Features::Badges)) sources.push_back(badges);
    const Multipliers sums = GetTotalMultipliers(sources, false);
    return {sums.GetMultiplier(StatType::UnitDamageMultiplier), sums.GetMultiplier(StatType::UnitHealthMultiplier)};
}
