// Views of a collected skill: what it does, its passive bonus, and its ascension.

#include "app/numbers.h"
#include "app/strings.h"
#include "config/active_skills_config.h"
#include "currency/price_button.h"
#include "gacha/item_view.h"
#include "gacha/screens.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_details.h"
#include "stats/total_boosts.h"
#include "ui/button.h"
#include "ui/confetti.h"

namespace {

/// The configuration of an owned skill or of a preview.
const ActiveSkillConfig& ConfigOf(const GameEntity& skill)
{
    // The cast is unchecked, so only items of the skill collection may reach these views.
    return static_cast<const ActiveSkillConfig&>(*skill.gachaItemData());
}

/// `isStep`: what the next level adds.
std::string FormatSkillValue(ActiveSkill skill, double value, bool isStep)
{
    // The unit depends on the skill: seconds for the first group, a whole number for Necromancy, a
    // percentage for the rest.
    switch (skill) {
    case ActiveSkill::Freeze:
    case ActiveSkill::Heal:
    case ActiveSkill::Possess:
    case ActiveSkill::Vengeance:
        return FormatMultiplier(value, 2) + "s";
    case ActiveSkill::Necromancy:
        return std::to_string(RoundToInt(value));
    case ActiveSkill::Morale:
    case ActiveSkill::Buff:
    case ActiveSkill::Medusa:
        // These skills store a whole multiplier, the default ones only the part above 1. From 1.5
        // to 1.7 the step is 0.2 and needs the 1 to become the multiplier 1.2; the value 1.5 is
        // one already. A default value of 0.5 becomes 1.5, and its steps are treated alike.
        return FormatMultiplierPercentage(isStep ? value + 1 : value, 0);
    default:
        return FormatMultiplierPercentage(value + 1, 0);
    }
}

// The description with the current value filled in, followed in green by the gain of the next
// level when an upgrade is possible.
class SkillTextUiView final : public GachaItemView {
    void Describe(host::Fields& fields) override { fields("OnlyShowCurrentStats", onlyShowCurrentStats_); }
    void Setup() override
    {
        Watch<ILevelListener, IUpgradePossibleListener, IUpgradePossibleRemovedListener>(
            item(), [this] { description_->SetText(ConfigOf(item()).Description.Text(value())); });
    }
    std::string value() const
    {
        const SkillUpgradeConfig& upgrades = contexts().game.activeSkillsConfig()->SkillUpgradeConfig;
        const ActiveSkill skill = ConfigOf(item()).SkillId;
        // The fallback of 0 serves items without an ascension level, which then count as not
        // ascended.
        const bool hasAscended = item().ascensionLevelOr(0) > 0;
        // An ascended skill keeps the value of its last level: with 10 levels, it shows that of
        // level 10 even when it is back at level 1.
        const double current = upgrades.GetSkillValue(skill, hasAscended ? item().maxLevel() : item().level());
        const std::string text = FormatSkillValue(skill, current, false);
        // After an ascension further levels don't change this value, so there is no gain to show.
        // The test for isMaxed also keeps the lookup below from going past the last level.
        if (hasAscended || onlyShowCurrentStats_ || item().isMaxed() || !item().isUpgradePossible()) return text;
        const double step = upgrades.GetSkillValue(skill, item().level() + 1) - current;
        return text + Colorize(" (+" + FormatSkillValue(skill, step, true) + ")", DefaultColors::Green);
    }
    host::Child<host::Text> description_{*this, "SkillDescription"};
    bool onlyShowCurrentStats_ = false;
};

// The stat bonus of an ascended skill. It is read from what UpdatePassive has put on the entity,
// and only the gain of the next level is worked out here.
class SkillPassiveUiView final : public GachaItemView {
    void Setup() override
    {
        Watch<IAscensionLevelListener, ILevelListener, IUpgradePossibleListener>(item(), [this] { Show(); });
    }
    void Show()
    {
        const GameContext& game = contexts().game;
        const GameEntity& skill = item();
        // isApply is off until the first ascension. The row is then hidden, and the multiplier and
        // stat aren't read.
        row_->SetActive(skill.isApply());
        if (!skill.isApply()) return;
        std::string bonus = "+" + FormatMultiplierPercentage(skill.multiplier(), 2);
        if (skill.isUpgradePossible() && !skill.isMaxed()) {
            const double next = game.activeSkillsConfig()->PassiveSkillUpgradeConfig.GetPassiveMultiplier(
                skill.statId().StatType, skill.ascensionLevel(), skill.level() + 1);
            // The difference is turned into a multiplier again before it is formatted: from 1.10
            // to 1.15 it is 1.15 + 1 - 1.10 = 1.05.
            bonus += Colorize(" (+" + FormatMultiplierPercentage(next + 1 - skill.multiplier(), 1) + ")",
                              DefaultColors::Green);
        }
        bonus_->SetText(bonus);
        effect_->SetText(GetEffectText(game, skill.statId(), true));
    }
    host::Child<host::Object> row_{*this, "Passive"};
    host::Child<host::Text> bonus_{*this, "PassiveBonus"};
    host::Child<host::Text> effect_{*this, "PassiveEffect"};
};

/// On the skill's details: opens the popup that sells the ascension. The details stay under it, and celebrate.
class SkillAscendedUiView final : public GachaItemView {
    void Setup() override
    {
        button_->AddClickListener([this] {
            // Hands its own item to the popup, so both listen to the same entity: one purchase
            // closes the popup and sets off the confetti here.
            if (item().isAscensionPossible()) OpenDetails(contexts().ui, "SkillAscendUiView", item());
        });
        Listen<IAscensionLevelListener>(item(), [this] {
            AudioHelper::PlaySfx(&SfxConfig::CardSummon);
            AudioHelper::PlayHaptic(HapticFeedback::Success);
            confetti_->Burst();
        });
    }
    host::Child<PrismButton> button_{*this, "UpgradeButton"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
};

/// The passive bonus now, and after the ascension.
class SkillAscendStatDetailsUiView final : public GachaItemView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const int32_t ascension = item().ascensionLevel();
        const StatType stat = ConfigOf(item()).PassiveStatType;
        // Level 1, because an ascension starts the levels again. The comparison is thus between
        // the bonus at the present level and the first one of the next ascension.
        const double next =
            game.activeSkillsConfig()->PassiveSkillUpgradeConfig.GetPassiveMultiplier(stat, ascension + 1, 1);
        stat_->SetStat(item().multiplier(), next, GetEffectText(game, {stat}, true), false, false);
    }
    host::Child<StatDetailsUiView> stat_{*this, "Stat"};
};

/// Only the purchase ascends the skill; the popup closes when that has happened.
class SkillAscendUiView final : public GachaItemView {
    void Setup() override
    {
        // The first ascension has a text of its own; all later ones share the second.
        description_->SetKey(item().ascensionLevel() == 0 ? "Boosts/AscendDescription1" : "Boosts/AscendDescription2");
        price_->Init(item(), contexts());
        // entity() is the popup and item() the skill: the skill's ascension closes the popup.
        Listen<IAscensionLevelListener>(item(), [this] { entity().isOpen(false); });
        // The wings start at 60% of their width and full height. OutBack carries them a little
        // past full size before they settle.
        wings_->SetScale({0.6f, 1});
        host::ScaleTo(*wings_, 1, 0.35f).With(host::Ease::OutBack);
    }

    host::Child<PriceButtonView> price_{*this, "PriceButton"};
    host::Child<host::Text> description_{*this, "Description"};
    host::Child<host::Object> wings_{*this, "Wings"};
};

class SkillTotalMultiplierInfoUiView final : public TotalBoostsUiView {
    void ShowSections() override
    {
        // Only entities with an ActiveSkillProxy are sources here, so the section covers what
        // skills add and no other collection.
        ShowSection("FeatureBoosts",
                    GetTotalMultipliersString(contexts().game, Sources(GameMatcher::ActiveSkillProxy()), false));
    }
};

HOST_BEHAVIOUR(SkillTextUiView);
HOST_BEHAVIOUR(SkillPassiveUiView);
HOST_BEHAVIOUR(SkillAscendedUiView);
HOST_BEHAVIOUR(SkillAscendStatDetailsUiView);
HOST_BEHAVIOUR(SkillAscendUiView);
HOST_BEHAVIOUR(SkillTotalMultiplierInfoUiView);

} // namespace
