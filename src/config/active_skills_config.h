// Active skills configuration: the skills that a player can use in battle.
#pragma once

#include "config/gacha_config.h"

struct ActiveSkillConfig : GachaItemData {
    ActiveSkill SkillId{};
    std::string Effect; ///< one that lasts is a template; a blast is a recipe, or none
    StatType PassiveStatType{};
    void Describe(host::Fields& f);
};

struct SkillUpgradeConfig : GachaUpgradeConfig {
    std::vector<int32_t> AscensionCosts;   ///< by ascension level, in skill potions
    std::vector<ActiveSkill> SeededSkills; ///< a new player gets these first

    /// The value of the skill at this level: a factor, seconds or a count, depending on the skill.
    double GetSkillValue(ActiveSkill skill, int32_t level) const;
    /// The copies that were spent on a skill of this level.
    int32_t GetTotalCardsInvestedEstimate(int32_t level, int32_t ascensionLevel) const
    {
        return GetTotalCountForUpgrade(ascensionLevel > 0 ? GetMaxLevel() : level);
    }
    void Describe(host::Fields& f);

private:
    std::map<ActiveSkill, std::vector<float>> values_;
};

class PassiveSkillUpgradeConfig {
public:
    double GetPassiveMultiplier(StatType stat, int32_t ascensionLevel, int32_t level) const;
    /// Fails unless the stat has a multiplier for each level of each ascension.
    void CheckMultipliers(const host::Fields& f, StatType stat, const SkillUpgradeConfig& upgrades) const;
    void Describe(host::Fields& f);

private:
    std::map<std::tuple<StatType, int32_t, int32_t>, double> multipliers_;
};

struct ActiveSkillsConfig {
    std::vector<ActiveSkillConfig> ActiveSkills;
    ::SkillUpgradeConfig SkillUpgradeConfig;
    ::PassiveSkillUpgradeConfig PassiveSkillUpgradeConfig;
    /// After so many summons a new skill is certain, by the number of skills owned.
    std::vector<int32_t> SkillNetUnlocks;

    void Describe(host::Fields& f);
};
