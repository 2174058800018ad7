/*
 * Draws skills one at a time and books each before the next draw, so that later draws see what
 * earlier ones gave. GetRandomSkill chooses between a skill that is still unowned and an owned one
 * that wants copies. IncrementOrCreateSkill then adds a copy, or creates the savegame record, the
 * entity and, on an open page, the view. SummonSkillType leaves out the choice.
 */
#include "skills/collection/skill_draws.h"

#include "analytics/tracking_service.h"
#include "config/active_skills_config.h"
#include "config/reward_conversion_config.h"
#include "gacha/gacha.h"
#include "gacha/screens.h"
#include "host/language/format.h"
#include "host/log.h"
#include "quests/quests.h"
#include "savegame/records/savegame.h"
#include "skills/active/active_skills.h"
#include "skills/collection/skill_collection.h"
#include "ui/unique_views.h"

namespace {

constexpr float kNewSkillChance = 0.1f;

bool IsNewSkillGuaranteed(const ActiveSkillsConfig& config, const std::vector<GameEntity*>& owned)
{
    // SkillNetUnlocks is indexed by the number of owned skills: with 3 owned, entry 3 holds the
    // copies needed for the fourth. Past its end nothing is guaranteed, but the chance remains.
    if (owned.size() >= config.SkillNetUnlocks.size()) return false;
    int32_t invested = 0;
    // The 1 stands for the draw that unlocked the skill: it created the record and didn't go
    // through AddCopy.
    for (const GameEntity* skill : owned)
        invested += config.SkillUpgradeConfig.GetTotalCardsInvestedEstimate(skill->level(), skill->ascensionLevel()) +
                    skill->count() + 1;
    const int32_t needed = config.SkillNetUnlocks[owned.size()];
    host::log().Info(host::Format("TOTAL COUNT: {0} / count to next: {1}", invested, needed));
    if (invested >= needed) host::log().Info("New Skill Guaranteed");
    return invested >= needed;
}

std::optional<ActiveSkill> GetRandomSkill(GameContext& game)
{
    const ActiveSkillsConfig& config = *game.activeSkillsConfig();
    const std::vector<GameEntity*> owned = game.GetGroup(GameMatcher::ActiveSkillProxy()).entities();
    const bool isLucky = host::random().Uniform01() < kNewSkillChance;
    const bool wantsNew = IsNewSkillGuaranteed(config, owned) || isLucky;

    std::vector<ActiveSkill> unowned, wanting;
    for (const ActiveSkillConfig& skill : config.ActiveSkills)
        if (!game.GetEntityWithActiveSkillProxy(skill.SkillId)) unowned.push_back(skill.SkillId);
    for (const GameEntity* skill : owned)
        if (!skill->isPotentialToMax()) wanting.push_back(skill->activeSkillProxy());

    // A wish for a new skill gives way when none is left. In turn, a draw without luck still gives
    // a new skill if no owned one wants copies, as in the very first draw.
    if (!wanting.empty() && (!wantsNew || unowned.empty())) return GetRandomElement(wanting);
    for (const ActiveSkill seeded : config.SkillUpgradeConfig.SeededSkills)
        if (!game.GetEntityWithActiveSkillProxy(seeded)) return seeded;
    if (!unowned.empty()) return GetRandomElement(unowned);
    host::log().Error("ALL MAXED");
    return std::nullopt;
}

SummonAnimationData IncrementOrCreateSkill(GameContext& game, ActiveSkill type)
{
    if (GameEntity* owned = game.GetEntityWithActiveSkillProxy(type)) {
        AddCopy(*owned);
        return {owned};
    }
    auto& records = game.gameSavegame()->SkillCollectionSavegame.ActiveSkills;
    records.push_back(std::make_shared<ActiveSkillSavegame>());
    // Must be set before the entity is created, since CreateActiveSkillProxy learns the type from
    // the record.
    records.back()->ActiveSkill = type;
    GameEntity& skill = CreateActiveSkillProxy(game, records.back());
    if (UiEntity* screen = FindOpenView(game.contexts().ui, Screens::Skills)) CreateSkillProxyView(*screen, skill);
    // The record is already in the list, so the first skill is tracked as number 1.
    game.contexts().service.trackingService()->TrackNewSkillDiscovered(type, int32_t(records.size()));
    return {skill, true};
}

} // namespace

SummonResults SummonSkills(GameContext& game, int32_t amount)
{
    AddProgressToQuests(game, QuestType::GetSkills, amount);
    SummonResults results;
    // A draw that finds nothing to give adds no entry, so the results can be fewer than `amount`.
    for (int32_t i = 0; i < amount; ++i)
        if (const std::optional<ActiveSkill> skill = GetRandomSkill(game))
            results.push_back(IncrementOrCreateSkill(game, *skill));
    return results;
}

SummonResults SummonSkillType(GameContext& game, ActiveSkill skill, int32_t amount)
{
    AddProgressToQuests(game, QuestType::GetSkills, amount);
    GameEntity* owned = game.GetEntityWithActiveSkillProxy(skill);
    SummonResults results;
    for (int32_t i = 0; i < amount; ++i) {
        if (owned && owned->isPotentialToMax())
            results.push_back(
                {.GachaItem = owned, .ConversionAmount = game.rewardConversionConfig()->SkillConversionValue});
        else
            results.push_back(IncrementOrCreateSkill(game, skill));
    }
    return results;
}

// With 50 copies a round and 3 ascension costs, each skill takes 1 + 150 = 151. One at ascension 1
// with 4 spare copies and 10 spent on its level has gained 1 + 4 + 10 + 50 = 65, so 86 remain.
// Without ascensions it is 51 - 15 = 36.
int32_t RemainingSkillsToSummon(GameContext& game, bool excludeAscension)
{
    const ActiveSkillsConfig& config = *game.activeSkillsConfig();
    const SkillUpgradeConfig& upgrades = config.SkillUpgradeConfig;
    const int32_t rounds = excludeAscension ? 1 : int32_t(upgrades.AscensionCosts.size());
    const int32_t perRound = upgrades.GetCountForAllUpgrades();
    int32_t remaining = 0;
    for (const ActiveSkillConfig& row : config.ActiveSkills) {
        int32_t gained = 0;
        if (const GameEntity* skill = game.GetEntityWithActiveSkillProxy(row.SkillId))
            gained = 1 + skill->count() + upgrades.GetTotalCountForUpgrade(skill->level()) +
                     (excludeAscension ? 0 : skill->ascensionLevel() * perRound);
        // An unowned skill counts in full. The floor of 0 keeps surplus copies of one skill from
        // hiding what another still needs.
        remaining += std::max(0, 1 + rounds * perRound - gained);
    }
    return remaining;
}
