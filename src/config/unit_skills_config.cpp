/*
 * Reads the skills of units from assets and turns them into effects and texts. The table kKinds
 * ties a skill's name in the asset to the effect it makes and to the way a relic's value changes
 * it. UnitSkillConfig::Describe picks a row, makes an empty effect and lets that read its own
 * fields. CreateComponent later strengthens a clone of it, while the texts combine the relic's
 * value with the numbers that stayed in the asset's effect.
 */
#include "config/unit_skills_config.h"

#include "app/numbers.h"
#include "app/time_text.h"
#include "config/unit_config.h"
#include "host/errors.h"

#include <array>

namespace {

using L = GameComponentsLookup;

// The effects below follow one pattern: the last template argument is the type of `value`, and
// Describe names the asset's fields that fill it. The component id is what OwnNumbers later uses
// to tell them apart.
struct RushEffect final : EffectOf<RushEffect, L::Rush, double> {
    void Describe(host::Fields& f) override { f("ExtraDamagePercent", value); }
};
struct MultiAttackEffect final : EffectOf<MultiAttackEffect, L::MultiAttack, MultiAttackComponent> {
    void Describe(host::Fields& f) override
    {
        f("AttackSpeedMultiplier", value.AttackSpeedMultiplier);
        f("MaxNumberOfSuccessiveAttacks", value.MaxNumberOfSuccessiveAttacks);
    }
};
struct FireProjectileEffect final
    : EffectOf<FireProjectileEffect, L::FireProjectile, std::shared_ptr<const BallisticProjectileData>> {
    void Describe(host::Fields& f) override { f("BallisticProjectileData", value); }
};
struct InstaKillEffect final : EffectOf<InstaKillEffect, L::InstaKillUnitSkill, double> {
    void Describe(host::Fields& f) override { f("HealthThreshold", value); }
};
struct PushEffect final : EffectOf<PushEffect, L::Push, float> {
    void Describe(host::Fields& f) override { f("PushForce", value); }
};
struct DamageRecoilEffect final : EffectOf<DamageRecoilEffect, L::DamageRecoilUnitSkill, double> {
    void Describe(host::Fields& f) override { f("Factor", value); }
};
struct BattleCryEffect final : EffectOf<BattleCryEffect, L::BattleCry, BattleCryComponent> {
    void Describe(host::Fields& f) override
    {
        f("MoveSpeedIncrease", value.MoveSpeedIncrease)("Duration", value.Duration);
    }
};
struct BuffEffect final : EffectOf<BuffEffect, L::BuffUnitSkill, BuffUnitSkillComponent> {
    void Describe(host::Fields& f) override
    {
        f("HpIncrease", value.HpIncrease)("DamageIncrease", value.DamageIncrease);
    }
};
struct BerserkEffect final : EffectOf<BerserkEffect, L::BerserkUnitSkill, BerserkUnitSkillComponent> {
    void Describe(host::Fields& f) override
    {
        f("HpThreshold", value.HpThreshold)("DamageIncrease", value.DamageIncrease);
    }
};
struct CritComboEffect final : EffectOf<CritComboEffect, L::CritComboUnitSkill, double> {
    void Describe(host::Fields& f) override { f("ChanceIncrease", value); }
};
// Has no strength of its own, so it only sets a flag on the entity and a new object will do as a
// clone. The number shown for it is the constant kWeakenStep.
struct WeakenEffect final : IEffect {
    ecs::ComponentId component() const override { return L::WeakenUnitSkill; }
    void AddTo(GameEntity& entity) const override { entity.isWeakenUnitSkill(true); }
    std::shared_ptr<IEffect> Clone() const override { return std::make_shared<WeakenEffect>(); }
    void Describe(host::Fields&) override {}
};
struct HealEffect final : EffectOf<HealEffect, L::Heal, double> {
    void Describe(host::Fields& f) override { f("HealPercent", value); }
};
struct SpawnEffect final : EffectOf<SpawnEffect, L::SpawnUnitSkill, SpawnUnitSkillComponent> {
    void Describe(host::Fields& f) override
    {
        f("UnitConfig", unit_)("HpMultiplier", value.HpMultiplier)("DamageMultiplier", value.DamageMultiplier);
        f("Count", value.Count);
        // Has to follow the reading of unit_. `value` takes a bare pointer, so the config must be
        // kept alive by unit_ or another owner for as long as the pointer is used.
        value.UnitConfig = unit_.get();
    }
    std::shared_ptr<const UnitConfig> unit_;
};
struct UndeadEffect final : EffectOf<UndeadEffect, L::UndeadUnitSkill, UndeadUnitSkillComponent> {
    void Describe(host::Fields& f) override
    {
        f("HpMultiplier", value.HpMultiplier)("DamageMultiplier", value.DamageMultiplier);
    }
};

/// A kind of skill that an asset can have.
struct SkillKind {
    std::string_view name;
    // Makes an effect with default values, which Describe then fills.
    std::shared_ptr<IEffect> (*make)();
    void (*strengthen)(IEffect& effect, double value, const UnitSkillConfig& config); ///< by the value of a relic
};

/// The relic's value is only the chance of the skill.
constexpr auto kUnchanged = [](auto&, double, const UnitSkillConfig&) {};
/// The relic's value is what the effect holds.
constexpr auto kWhole = [](auto& effect, double value, const UnitSkillConfig&) { effect.value = value; };

// The lambdas capture nothing, so they turn into plain function pointers and the table can be
// constexpr. The cast to E holds because `make` in the same row builds an E; calling `strengthen`
// with an effect from another row would be undefined behaviour.
template <class E, auto kStrengthen = kUnchanged>
constexpr SkillKind KindOf(std::string_view name)
{
    return {name, []() -> std::shared_ptr<IEffect> { return std::make_shared<E>(); },
            [](IEffect& effect, double value, const UnitSkillConfig& config) {
                kStrengthen(static_cast<E&>(effect), value, config);
            }};
}

// UnitSkillConfig::kind_ is an index into this table, and the names given to Fields::Kind are
// taken from it in the same order. A kind without a second argument keeps the asset's values
// whatever the relic's value is.
constexpr SkillKind kKinds[] = {
    KindOf<RushEffect, kWhole>("RushUnitSkillConfig"),
    KindOf<MultiAttackEffect>("MultiAttackUnitSkillConfig"),
    KindOf<FireProjectileEffect,
           [](FireProjectileEffect& effect, double value, const UnitSkillConfig&) {
               // The shot's data is shared and const, and a clone may point to the same object as
               // the asset's effect. So the damage goes into a copy, which then replaces the
               // pointer in this effect alone.
               auto shot = std::make_shared<BallisticProjectileData>(*effect.value);
               shot->ProjectileDamage = value;
               effect.value = std::move(shot);
           }>("FireProjectileUnitSkillConfig"),
    KindOf<InstaKillEffect>("InstaKillUnitSkillConfig"),
    KindOf<PushEffect>("PushUnitSkillConfig"),
    KindOf<DamageRecoilEffect, kWhole>("DamageRecoilUnitSkillConfig"),
    KindOf<BattleCryEffect, [](BattleCryEffect& effect, double value,
                               const UnitSkillConfig&) { effect.value.MoveSpeedIncrease = float(value); }>(
        "BattleCryUnitSkillConfig"),
    KindOf<BuffEffect>("BuffUnitSkillConfig"),
    KindOf<BerserkEffect,
           [](BerserkEffect& effect, double value, const UnitSkillConfig&) { effect.value.DamageIncrease = value; }>(
        "BerserkUnitSkillConfig"),
    KindOf<CritComboEffect, kWhole>("CritComboUnitSkillConfig"),
    KindOf<WeakenEffect>("WeakenUnitSkillConfig"),
    KindOf<HealEffect,
           [](HealEffect& effect, double value, const UnitSkillConfig& config) {
               // With a trigger chance the relic's value is that chance, and the healing stays as
               // the asset has it. Without one, a value of 0.05 becomes the healing itself.
               // OwnNumbers makes the same distinction.
               if (!config.HasTriggerChance) effect.value = value;
           }>("HealUnitSkillConfig"),
    KindOf<SpawnEffect>("SpawnUnitSkillConfig"),
    KindOf<UndeadEffect>("UndeadUnitSkillConfig"),
    KindOf<ExplodeEffect>("ExplodeUnitSkillConfig"),
    KindOf<FreezeEffect>("FreezeUnitSkillConfig"),
    KindOf<BurnEffect>("TickingDamageUnitSkillConfig"),
};

} // namespace

void TargetSelector::Describe(host::Fields& f)
{
    // In the order of TargetSelector::Kind, since the position of a name stands for the
    // enumerator: "PickRandomTarget" is at 3, as in the enum. A new kind has to go to the same
    // place in both.
    static constexpr std::string_view kNames[] = {"Self",
                                                  "PickClosestTarget",
                                                  "PickFurthestTarget",
                                                  "PickRandomTarget",
                                                  "PickInRangeTarget",
                                                  "PickCurrentTarget",
                                                  "PickAroundTarget"};
    f.Kind(Pick, kNames);
    // Pick must be known by now, as it decides which fields exist. PickAllies belongs to
    // PickInRangeTarget alone; for the other kinds it isn't read and keeps its default, false,
    // with which FindTargets searches the opposite side.
    if (Pick == Kind::PickInRangeTarget || Pick == Kind::PickAroundTarget) f("Range", Range);
    if (Pick == Kind::PickInRangeTarget) f("PickAllies", PickAllies);
}

std::shared_ptr<IEffect> UnitSkillConfig::CreateComponent(double balancingValue) const
{
    // The relic's value goes into a clone. Writing it into data_ would change the asset for later
    // calls and for the numbers that OwnNumbers takes from it.
    std::shared_ptr<IEffect> effect = data_->Clone();
    kKinds[kind_].strengthen(*effect, balancingValue, *this);
    return effect;
}

namespace {

std::string Percentage(double fraction) { return FormatIncreaseFactorPercentage(fraction, 0); }
std::string GetTime(double seconds) { return Format(host::TimeSpan::Seconds(seconds), 2); }

/// What a relic gives. For a recoil, that is a part of the hit and no increase.
std::string RelicNumber(const UnitSkillConfig& skill, double value)
{
    return (skill.component() == L::DamageRecoilUnitSkill ? "" : "+") + Percentage(value);
}

/// The numbers in a description that don't come from the relic.
std::array<std::string, 2> OwnNumbers(const UnitSkillConfig& skill)
{
    // The effect as the asset has it, not one strengthened by CreateComponent.
    const IEffect& data = skill.data();
    // The component id takes the place of a type check before the static_cast, so a case must cast
    // to the effect that reports this id. A case that gives one string leaves the second empty.
    switch (skill.component()) {
    case L::InstaKillUnitSkill:
        return {Percentage(static_cast<const InstaKillEffect&>(data).value)};
    case L::BattleCry:
        return {GetTime(static_cast<const BattleCryEffect&>(data).value.Duration)};
    case L::BuffUnitSkill:
        return {"+" + Percentage(static_cast<const BuffEffect&>(data).value.HpIncrease)};
    case L::BerserkUnitSkill:
        return {Percentage(static_cast<const BerserkEffect&>(data).value.HpThreshold)};
    case L::WeakenUnitSkill:
        return {Percentage(kWeakenStep)};
    case L::Heal:
        // Without a trigger chance the healing is the relic's value, which RelicNumber already
        // shows, so there is nothing to add.
        if (!skill.HasTriggerChance) return {};
        return {"+" + Percentage(static_cast<const HealEffect&>(data).value)};
    case L::Explode:
        return {"+" + Percentage(static_cast<const ExplodeEffect&>(data).value.ExplosionDamagePercent)};
    case L::Freeze:
        return {GetTime(static_cast<const FreezeEffect&>(data).value)};
    case L::Burn: {
        const BurnComponent& burn = static_cast<const BurnEffect&>(data).value;
        // The one kind that fills both places: the damage first, then the time between two ticks.
        return {Percentage(burn.DamagePercent), GetTime(burn.TickInterval)};
    }
    default:
        return {};
    }
}

} // namespace

std::string UnitSkillConfig::GetStatString(double balancingValue) const
{
    return StatString.Text(RelicNumber(*this, balancingValue));
}

std::string UnitSkillConfig::GetDescriptionString(double balancingValue) const
{
    const std::array<std::string, 2> own = OwnNumbers(*this);
    // The order is fixed for the texts: the relic's number, the two own numbers, the interval.
    // Numbers that a skill lacks are passed as empty strings, so those after them keep their
    // places.
    return DescriptionString.Text(RelicNumber(*this, balancingValue), own[0], own[1], TriggerIntervalSeconds);
}

// The name goes in as it stands, without quotes added around it.
std::string UnitSkillConfig::GetInlineSprite() const { return "<sprite=\"RelicStatIcons\" name=" + InlineSprite + ">"; }

void UnitSkillConfig::Describe(host::Fields& f)
{
    // Built once, at the first call. The views point to string literals, so they stay valid for
    // the whole run.
    static const std::vector<std::string_view> names = [] {
        std::vector<std::string_view> all;
        for (const SkillKind& kind : kKinds) all.push_back(kind.name);
        return all;
    }();
    f.Kind(kind_, names);
    // Must come after the kind and before "_data", which is read into this object. When not
    // reading, data_ already holds the values, and a new effect would replace them with defaults.
    if (f.isReading()) data_ = kKinds[kind_].make();

    f("Id", Id)("_statString", StatString)("_descriptionString", DescriptionString)("_inlineSprite", InlineSprite);
    f("MustHaveTarget", MustHaveTarget)("CustomTargetSelector", CustomTargetSelector);
    f.OrNull("TargetSelector", TargetSelector);
    f("HasTriggerChance", HasTriggerChance)("HasTriggerLimit", HasTriggerLimit)("TriggerCount", TriggerCount);
    f("TriggerType", TriggerType)("TriggerIntervalSeconds", TriggerIntervalSeconds);
    f.In("_data", [&] { data_->Describe(f); });

    // The effects that are refused without a target of their own choosing, by component id. Add a
    // new effect here if it has to act on somebody.
    constexpr ecs::ComponentId kNeedTargets[] = {L::Rush,
                                                 L::FireProjectile,
                                                 L::DamageRecoilUnitSkill,
                                                 L::Heal,
                                                 L::BattleCry,
                                                 L::CritComboUnitSkill,
                                                 L::WeakenUnitSkill,
                                                 L::UndeadUnitSkill,
                                                 L::Freeze,
                                                 L::Burn};
    // Both are needed: MustHaveTarget with a null TargetSelector fails just like a selector
    // without MustHaveTarget. The check stands at the end because it needs the effect and the
    // fields above.
    if (std::ranges::count(kNeedTargets, component()) > 0 && !(MustHaveTarget && TargetSelector))
        f.Fail(Id + " meets nobody without MustHaveTarget and a TargetSelector");
}

// Searches from the front and throws for an unknown id. The reference points into UnitSkills, so
// it is valid only until that vector changes.
const UnitSkillConfig& UnitSkillsConfig::GetUnitSkillConfig(std::string_view id) const
{
    const auto found = std::ranges::find(UnitSkills, id, &UnitSkillConfig::Id);
    if (found == UnitSkills.end()) throw host::ArgumentOutOfRangeError("There is no unit skill " + std::string(id));
    return *found;
}

void UnitSkillsConfig::Describe(host::Fields& f)
{
    f.In("UnitSkillsCollection", [&] { f("_unitSkills", UnitSkills); });
    // The views point into the Ids of UnitSkills, which must not change while the set is in use. A
    // repeated id is an error because GetUnitSkillConfig would find the first of the two and the
    // other could not be reached by its id.
    std::set<std::string_view> ids;
    for (const UnitSkillConfig& skill : UnitSkills)
        if (!ids.insert(skill.Id).second) f.Fail("the skill " + skill.Id + " stands there twice");
}
