// Unit skills configuration: the skills that relics give the player's units.
#pragma once

#include "app/text_key.h"
#include "config/effects.h"

inline constexpr double kWeakenStep = 0.2; ///< the part of its damage and hit points that a unit loses with each stack

/// The targets of a skill, relative to the unit that has it.
struct TargetSelector {
    enum class Kind {
        Self,
        PickClosestTarget,
        PickFurthestTarget,
        PickRandomTarget,
        PickInRangeTarget,
        PickCurrentTarget,
        PickAroundTarget ///< the present target and the units near it
    };
    Kind Pick = Kind::Self;
    float Range = 0;
    bool PickAllies = false;

    void Describe(host::Fields& f);
};

class UnitSkillConfig {
public:
    std::string Id;
    TextKey StatString;
    TextKey DescriptionString;
    std::string InlineSprite;
    bool MustHaveTarget = false;
    bool CustomTargetSelector = false;                      ///< unused
    std::shared_ptr<const ::TargetSelector> TargetSelector; ///< none: the unit's own target
    bool HasTriggerChance = false;                          ///< the relic's value is the chance of the skill
    bool HasTriggerLimit = false;
    int32_t TriggerCount = 0; ///< the limit
    Trigger TriggerType{};    ///< several may be set
    float TriggerIntervalSeconds = 0;

    /// The effect with the strength that a relic gives it.
    std::shared_ptr<IEffect> CreateComponent(double balancingValue) const;
    ecs::ComponentId component() const { return data_->component(); }
    /// The asset's own values, for the numbers in its description.
    const IEffect& data() const { return *data_; }

    // With the strength that a relic gives it.
    std::string GetStatString(double balancingValue) const;
    std::string GetDescriptionString(double balancingValue) const;
    std::string GetInlineSprite() const;

    void Describe(host::Fields& f);

private:
    size_t kind_ = 0; // an index into the table in the source
    std::shared_ptr<IEffect> data_;
};

struct UnitSkillsConfig {
    std::vector<UnitSkillConfig> UnitSkills;

    const UnitSkillConfig& GetUnitSkillConfig(std::string_view id) const;
    void Describe(host::Fields& f);
};
