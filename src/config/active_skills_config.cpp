/*
 * Describes and checks the active skills, their values by level and the passive multipliers that
 * come with them. The two upgrade records keep maps for lookup but are described as lists of rows,
 * so their Describe methods turn the map into rows, hand these to the fields and build the map
 * anew. ActiveSkillsConfig describes both records before it checks the passive stat of each skill,
 * since that check needs the ascension costs of one and the multipliers of the other.
 */
#include "config/active_skills_config.h"

#include "config/unit_config.h"
#include "host/scene/template.h"
#include "host/world/rig.h"

namespace {

struct ActiveSkillData {
    ActiveSkill SkillId{};
    std::vector<float> Values; ///< from level 1
    void Describe(host::Fields& f) { f("SkillId", SkillId)("Values", Values); }
};

struct PassiveSkillData {
    ::StatType StatType{};
    int32_t AscensionLevel = 0;
    int32_t Level = 0;
    double Multiplier = 0;
    void Describe(host::Fields& f)
    {
        f("StatType", StatType)("AscensionLevel", AscensionLevel)("Level", Level)("Multiplier", Multiplier);
    }
};

} // namespace

void ActiveSkillConfig::Describe(host::Fields& f)
{
    using enum ActiveSkill;
    constexpr ActiveSkill kLasting[]{Freeze, Morale, Medusa, Heal, Possess, Vengeance, BlackHole, Champion};
    f("SkillId", SkillId)("Name", Name)("Description", Description)("Icon", Icon)("Effect", Effect);
    f("SummonEntryAnimationView", AnimationView)("PassiveStatType", PassiveStatType);
    // A lasting skill has its Effect looked up even when it is empty; for the other skills an
    // empty Effect skips the check.
    if (std::ranges::count(kLasting, SkillId)) {
        if (!host::FindTemplate(Effect)) f.Fail("no template \"" + Effect + '"');
    } else if (!Effect.empty()) {
        CheckRig(f, [&](const host::Rig& rig) { rig.Effect(Effect); });
    }
}

double SkillUpgradeConfig::GetSkillValue(ActiveSkill skill, int32_t level) const
{
    // Level 1 is index 0. Level 0 wraps to the largest size_t, so at() throws std::out_of_range
    // for it just as for a level past the end or a skill without values.
    return values_.at(skill).at(size_t(level) - 1);
}

void SkillUpgradeConfig::Describe(host::Fields& f)
{
    f("AscensionCosts", AscensionCosts)("SeededSkills", SeededSkills);
    f.In("_upgradeCountConfig", [&] { DescribeCounts(f); });

    std::vector<ActiveSkillData> rows;
    for (const auto& [skill, values] : values_) rows.push_back({skill, values});
    f("SkillData", rows);
    values_.clear();
    // The map was emptied above, so try_emplace fails only for a skill that came earlier in this
    // list; the earlier row is the one that stays.
    for (ActiveSkillData& row : rows)
        if (!values_.try_emplace(row.SkillId, std::move(row.Values)).second) f.Fail("SkillData has a skill twice");
    // The operator [] gives a skill without a row an empty list, so a missing skill is caught by
    // the same test as a short one. With a maximum level of 5, four values fail and five pass.
    for (const host::EnumEntry& skill : EnumEntries(ActiveSkill{}))
        if (values_[ActiveSkill(skill.value)].size() < size_t(GetMaxLevel()))
            f.Fail("SkillData lacks a level of " + std::string(skill.name));
}

double PassiveSkillUpgradeConfig::GetPassiveMultiplier(StatType stat, int32_t ascensionLevel, int32_t level) const
{
    return multipliers_.at({stat, ascensionLevel, level});
}

void PassiveSkillUpgradeConfig::CheckMultipliers(const host::Fields& f, StatType stat,
                                                 const SkillUpgradeConfig& upgrades) const
{
    // Both ranges start at 1 and include their end: with two ascension costs and a maximum level
    // of 3, a stat needs six rows.
    for (int32_t ascension = 1; ascension <= std::ssize(upgrades.AscensionCosts); ++ascension)
        for (int32_t level = 1; level <= upgrades.GetMaxLevel(); ++level)
            if (!multipliers_.contains({stat, ascension, level}))
                f.Fail(host::Format("PassiveSkillList has no row for {0}, ascension {1}, level {2}",
                                    host::EnumName(stat), ascension, level));
}

void PassiveSkillUpgradeConfig::Describe(host::Fields& f)
{
    std::vector<PassiveSkillData> rows;
    for (const auto& [key, multiplier] : multipliers_)
        rows.push_back({std::get<0>(key), std::get<1>(key), std::get<2>(key), multiplier});
    f("PassiveSkillList", rows);
    multipliers_.clear();
    for (const PassiveSkillData& row : rows)
        if (!multipliers_.try_emplace({row.StatType, row.AscensionLevel, row.Level}, row.Multiplier).second)
            f.Fail("PassiveSkillList has a row twice");
}

void ActiveSkillsConfig::Describe(host::Fields& f)
{
    f.OneOfEach("ActiveSkills", ActiveSkills, &ActiveSkillConfig::SkillId)("SkillUpgradeConfig", SkillUpgradeConfig);
    f("PassiveSkillUpgradeConfig", PassiveSkillUpgradeConfig);
    f.In("SkillSummonNetConfig", [&] { f("SkillNetUnlocks", SkillNetUnlocks); });
    if (SkillNetUnlocks.size() != ActiveSkills.size()) f.Fail("SkillNetUnlocks needs a number for each skill");
    for (const ActiveSkillConfig& skill : ActiveSkills)
        PassiveSkillUpgradeConfig.CheckMultipliers(f, skill.PassiveStatType, SkillUpgradeConfig);
}
