/*
 * Shows what an item or relic gives, and what its next level would give. ItemDetailsUiView watches
 * the item's level and rebuilds the rows in its container; its two subclasses decide which rows
 * there are. For ordinary items a row pairs the present multiplier with the one that
 * FactorOfNextLevel reads from the configuration of that kind of item, and a factor of 0 hides the
 * second half of the row. For relics a row shows one effect, greyed while it is locked, with an
 * optional explanation in a bubble.
 */
#include "stats/stat_details.h"

#include "app/game_mode.h"
#include "app/numbers.h"
#include "app/strings.h"
#include "app/translate.h"
#include "config/active_skills_config.h"
#include "config/card_collection_config.h"
#include "config/companions_config.h"
#include "config/relic_collection_config.h"
#include "config/unit_skills_config.h"
#include "host/scene/template.h"
#include "stats/stat_texts.h"
#include "ui/popup.h"
#include "ui/view.h"

void StatDetailsUiView::SetStat(double previous, double next, std::string_view effect, bool usePercentage,
                                bool showCurrentOnly)
{
    // A gain below 0.01 would vanish in the short format, so both values get more digits: from
    // 1.08 to 1.085 the step is 0.005 and counts as small. A next value of 0, meaning no next
    // level, gives a negative difference and so takes the finer format too.
    const bool isSmallStep = next - previous < (usePercentage ? double(0.01f) : 0.01);
    const auto text = [&](double value) {
        if (usePercentage) return "+" + FormatMultiplierPercentage(value, isSmallStep ? 3 : 0);
        return "x" + (isSmallStep ? FormatMultiplier(value, 4) : FormatMultiplier3(value));
    };
    // The comparison is strict, so an equal value is hidden like the 0 of an item without a next
    // level. The label gets its text in any case; just its object and the arrow are switched off.
    const bool showNext = previous < next && !showCurrentOnly;
    stat_->SetText(effect);
    previous_->SetText(text(previous));
    next_->SetText(text(next));
    next_->object().SetActive(showNext);
    arrow_->SetActive(showNext);
}

namespace {

/// The factor of the item's next level; 0 when there is none.
double FactorOfNextLevel(const GameContext& game, const GameEntity& item, StatType stat)
{
    // Comes before the lookups, so no table is asked for a level beyond the last one.
    if (item.isMaxed()) return 0;
    const int32_t level = item.level() + 1;
    if (item.isCard()) return game.cardCollectionConfig()->CardUpgradeConfig.GetFactor(stat, item.rarity(), level);
    // Skills depend on their ascension as well as their level; one that has no ascension level yet
    // counts as 0. The other kinds go by rarity.
    if (item.hasActiveSkillProxy())
        return game.activeSkillsConfig()->PassiveSkillUpgradeConfig.GetPassiveMultiplier(stat, item.ascensionLevelOr(0),
                                                                                         level);
    if (item.isCompanionItem())
        return game.companionsConfig()->CompanionUpgradeConfig.GetFactor(stat, item.rarity(), level);
    if (item.isRelic()) return game.relicCollectionConfig()->RelicUpgradeConfig.GetFactor(stat, item.rarity(), level);
    return 0;
}

/// Fills a container with a row for each thing that an item gives, and again at each of its levels.
class ItemDetailsUiView : public UiPrismView {
protected:
    void Setup() override
    {
        // Without an item nothing is watched, and the container stays as the scene has it.
        if (GameEntity* item = entity().gameEntityRef().get())
            Watch<ILevelListener>(*item, [this, item] { Refresh(*item); });
    }
    // Called with an empty container and hasRows_ already reset. An implementation that wants to
    // know whether it added anything must set hasRows_ itself, because AddRow doesn't.
    virtual void AddRows(const GameEntity& item) = 0;

    // The new object is placed in the container. The result of get is dereferenced at once, so the
    // template has to carry a Row.
    template <class Row>
    Row& AddRow(std::string_view templateId)
    {
        return *host::Instantiate(*host::FindTemplate(templateId), container_.get()).template get<Row>();
    }
    host::Child<host::Object> container_{*this, "StatsContainer"};
    bool hasRows_ = false;

private:
    void Refresh(const GameEntity& item)
    {
        // The old rows go first; otherwise each new level would add a second set below them.
        container_->DestroyChildren();
        hasRows_ = false;
        AddRows(item);
    }
};

class StatDetailsListUiView final : public ItemDetailsUiView {
    void Describe(host::Fields& f) override
    {
        f("ShowCurrentStatOnly", showCurrentStatOnly_)("DisableContainerIfEmpty", disableContainerIfEmpty_);
    }
    void AddRows(const GameEntity& item) override
    {
        // A stat on the item itself takes precedence, and the children are then not looked at.
        // References whose entity is gone are skipped.
        if (item.hasStatId())
            AddStat(item, item);
        else if (item.hasChildRefs())
            for (const GameEntityRef& child : item.childRefs())
                if (const GameEntity* stat = child.get()) AddStat(item, *stat);
        if (disableContainerIfEmpty_) container_->SetActive(hasRows_);
    }
    void AddStat(const GameEntity& item, const GameEntity& stat)
    {
        // A multiplier of 1 changes nothing and gets no row. The limit lies a hair above 1 to
        // absorb rounding.
        if (!stat.hasStatId() || !stat.hasMultiplier() || stat.multiplier() < 1.00000001) return;
        const GameContext& game = contexts().game;
        const StatId& id = stat.statId();
        // The item raises the normal food and coins, not those of an event.
        const bool countsNow =
            !IsGameMode(game, GameMode::EventStory) ||
            (id.StatType != StatType::FoodProduction && id.StatType != StatType::GoldGainedMultiplier);
        auto& row = AddRow<StatDetailsUiView>("StatDetailsUiView");
        // The present value comes from the stat, but the next one is looked up with the item,
        // since it has the level and rarity while the stat may be a child. During an event, food
        // and coin rows ask for the normal wording and are then shown as locked.
        row.SetStat(stat.multiplier(), FactorOfNextLevel(game, item, id.StatType),
                    GetEffectText(game, id, true, !countsNow), false, showCurrentStatOnly_);
        if (!countsNow) row.ShowLocked();
        hasRows_ = true;
    }

    bool showCurrentStatOnly_ = false;
    bool disableContainerIfEmpty_ = false;
};

/// One effect of a relic. It may need a certain level of the relic, and some have an explanation in a bubble.
class LockableStatDetailEntryUiView final : public host::Behaviour {
public:
    // To be called once for a new row, as each call adds another click listener. The context must
    // be set before ShowStat, which reads it, and the texts must be filled before the info button
    // is switched, because an empty info_ hides it.
    void Init(Contexts& contexts, const GameEntity& effect, float textSize)
    {
        contexts_ = &contexts;
        stat_->SetMaxSize(textSize);
        infoButton_->AddClickListener([this] { OpenInfo(); });
        if (effect.hasStatId())
            ShowStat(effect);
        else if (effect.hasUnitSkillId())
            ShowSkill(contexts.game.unitSkillsConfig()->GetUnitSkillConfig(effect.unitSkillId()),
                      effect.increaseFactor());
        infoButton_->object().SetActive(!info_.empty());
        if (effect.isLocked()) lockedLevel_ = effect.level();
        locked_->SetActive(effect.isLocked());
        icon_->object().SetActive(!effect.isLocked());
        level_->SetText(lockedLevel_);
        stat_->color = effect.isLocked() ? host::Color{0.6f, 0.6f, 0.6f, 1} : host::kWhite;
    }

private:
    void ShowStat(const GameEntity& effect)
    {
        const GameContext& game = contexts_->game;
        icon_->SetText(GetEffectIcon(game, effect.statId()));
        const std::string factor = FormatIncreaseFactorPercentage(effect.increaseFactor(), 2);
        stat_->SetText("+" + factor + " " + GetEffectText(game, effect.statId(), false));
        // The other stats leave info_ empty and therefore have no info button.
        if (effect.statId().StatType == StatType::LifeSteal) info_ = Translate("Relics", "LifeStealInfo", factor);
    }
    void ShowSkill(const UnitSkillConfig& skill, double factor)
    {
        icon_->SetText(skill.GetInlineSprite());
        stat_->SetText(skill.GetStatString(factor));
        info_ = skill.GetDescriptionString(factor);
    }
    void OpenInfo()
    {
        // Works on a copy, so info_ keeps its plain text for the next click. For a locked effect
        // the required level comes first and the explanation follows in grey; lockedLevel_ stays 0
        // for an unlocked one, which then shows the explanation alone.
        std::string text = info_;
        if (lockedLevel_ > 0)
            text = Translate("General", "UnlocksAtLevelX", lockedLevel_) +
                   "\n<line-height=-25%><br></line-height>\n<line-height=90%>" +
                   Colorize(info_, host::Color::Hex(0x888484));
        OpenSpeechBubble(*contexts_, "<size=38>" + text, infoButton_->object().worldPosition());
    }

    host::Child<host::Text> icon_{*this, "StatIconLabel"};
    host::Child<host::Text> stat_{*this, "StatLabel"};
    host::Child<host::Text> level_{*this, "LockedLevelLabel"};
    host::Child<host::Object> locked_{*this, "Locked"};
    host::Child<PrismButton> infoButton_{*this, "InfoButton"};
    Contexts* contexts_ = nullptr;
    std::string info_;
    int32_t lockedLevel_ = 0;
};

class LockableStatDetailListUiView final : public ItemDetailsUiView {
    void Describe(host::Fields& f) override { f("TextSize", textSize_); }
    void AddRows(const GameEntity& relic) override
    {
        // Locked effects get a row as well. The references are read without asking whether there
        // are any, so the item must have child references.
        for (const GameEntityRef& child : relic.childRefs())
            if (const GameEntity* effect = child.get())
                AddRow<LockableStatDetailEntryUiView>("LockableStatDetailEntryUiView")
                    .Init(contexts(), *effect, textSize_);
    }

    float textSize_ = 36;
};

HOST_BEHAVIOUR(StatDetailsListUiView);
HOST_BEHAVIOUR(LockableStatDetailEntryUiView);
HOST_BEHAVIOUR(LockableStatDetailListUiView);

} // namespace

HOST_BEHAVIOUR(StatDetailsUiView);
