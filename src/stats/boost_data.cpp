#include "stats/boost_data.h"

#include "app/feature_names.h"
#include "ecs/contexts.h"
#include "savegame/records/savegame.h"
#include "stats/stat_texts.h"

namespace {

BoostData SumOf(GameContext& game, const ecs::Matcher& collected, const GameEntity* badges = nullptr)
{
    StatSources sources;
    for (const GameEntity& source : game.GetGroup(collected)) sources.push_back(&source);
    if (badges) sources.push_back(badges);
    const Multipliers sums = GetTotalMultipliers(sources, false);
    return {sums.GetMultiplier(StatType::UnitDamageMultiplier), sums.GetMultiplier(StatType::UnitHealthMultiplier)};
}

} // namespace

BoostData GetBoostData(GameContext& game)
{
    return SumOf(game,
                 ecs::AnyOf(GameMatcher::Card(), GameMatcher::Rune(), GameMatcher::CompanionItem(),
                            GameMatcher::ActiveSkillProxy()),
                 game.GetEntityWithFeature(Features::Badges));
}

BoostData GetRaceEventBoostData(GameContext& game)
{
    const RunesSavegame& runes = game.gameSavegame()->RunesSavegame;
    const BoostData collected = SumOf(game, ecs::AnyOf(GameMatcher::CompanionItem(), GameMatcher::ActiveSkillProxy()));
    return {collected.AllUnitDamage * runes.MaxUnitDamage, collected.AllUnitHealth * runes.MaxUnitHealth};
}
