// Stat views: lists of what makes the player stronger.

#include "app/game_mode.h"
#include "app/numbers.h"
#include "currency/inline_sprites.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "stats/boost_data.h"
#include "stats/stat_texts.h"
#include "stats/total_boosts.h"
#include "ui/button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

// Opens the list of all boosts by its unique view name.
class OpenTotalMultiplierInfoUiView final : public UiPrismView {
    void Setup() override
    {
        openButton_->AddClickListener([this] { OpenUniqueView(contexts().ui, "TotalMultiplierInfoUiView"); });
    }
    host::Child<PrismButton> openButton_{*this, "OpenButton"};
};

/// Above all other boosts it shows the sources of damage and health, since the bar that opens it shows their totals.
class TotalMultiplierInfoUiView final : public TotalBoostsUiView {
    void ShowSections() override { object().GetChild("TotalBoosts").SetLastSibling(); }
};

/// The total of one stat.
class TrackStatView final : public UiPrismView {
    void Describe(host::Fields& f) override { f("StatType", statType_); }
    void Setup() override
    {
        // An id with only a type means the player's whole side. Without such a node nothing is
        // watched and the text stays as it is in the template.
        if (GameEntity* node = GetStatNode(contexts().game, {statType_}))
            Watch<ITotalMultiplierListener>(*node, [this, node] { stat_->SetText(GetTotalMultiplierText(*node)); });
    }

    host::Child<host::Text> stat_{*this, "StatText"};
    StatType statType_ = StatType::UnitDamageMultiplier;
};

/// Where one stat comes from. Hidden while nothing raises it.
class StatBreakdownInfoUiView final : public UiPrismView {
    // The template can choose the stat, so one class serves several; damage is the default.
    void Describe(host::Fields& f) override { f("StatType", statType_); }
    void Setup() override
    {
        // Runs for an update of any stat, not just its own, and builds the whole text again each
        // time.
        Watch<IAnyStatUpdateListener>([this] {
            const std::string lines = GetStatBoostBreakdownText(contexts().game, {statType_});
            // Tests the bare lines, because the text with its line height tag in front is never
            // empty.
            object().SetActive(!lines.empty());
            total_->SetText("<line-height=150%>" + lines);
        });
    }

    host::Child<host::Text> total_{*this, "TotalText"};
    StatType statType_ = StatType::UnitDamageMultiplier;
};

/// The permanent boosts from rewards.
class ExtraBoostsMultiplierInfoUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        std::string lines;
        // While there is an event entity of a game mode, the list stays empty and the section is
        // given an empty text.
        if (!TryGetGameModeEventEntity(game))
            for (const GameEntity& boost :
                 game.GetGroup(ecs::AllOf(GameMatcher::RewardType(), GameMatcher::Multiplier(), GameMatcher::StatId(),
                                          GameMatcher::Apply())))
                lines += FormattedTotalMultiplierText(InlineSprites::GetInlineSprite(game, boost.statId().StatType) +
                                                          " " + GetRewardTypeEffectText(game, boost.rewardType()),
                                                      "x" + FormatMultiplier3(boost.multiplier())) +
                         "\n";
        ShowBoostsSection(object(), lines);
    }
};

/// A node of the tree, for developers who balance the game.
class StatTypeEntryView final : public host::Behaviour {
public:
    // Called by `StatTypeView` right after it creates the entry, with the node to show. The texts
    // are set once and don't follow later changes.
    void Setup(const GameEntity& node)
    {
        const StatId& id = node.statId();
        statType_->SetText(id.text());
        total_->SetText(FormatMultiplierPercentage(node.totalMultiplier(), 0));
        local_->SetText(FormatMultiplierPercentage(node.localMultiplier(), 0));
        // The layer's number serves as the depth, so the indent depends on the order of that enum.
        // The two speeds are one step deeper, as their top node is itself a child of the battle
        // speed.
        const int depth = int(id.LayerType) + IsBattleSpeedChild(id.StatType);
        // Each level makes the content 70 narrower: at depth 2 it is 1020 - 140 = 880 wide.
        content_->SetSize({1020 - 70 * float(depth), content_->size().y});
        baseValueObjects_->SetActive(node.hasBaseValue());
        if (!node.hasBaseValue()) return;
        baseValue_->SetText(FormatMultiplier(node.baseValue(), 2));
        // A base value can be there before the first calculation has made a value from it; 0 is
        // shown until then.
        value_->SetText(FormatMultiplier(node.statValueOr(0), 2));
    }

private:
    host::Child<host::Text> statType_{*this, "StatType"};
    host::Child<host::Text> total_{*this, "TotalMultiplier"};
    host::Child<host::Text> local_{*this, "LocalMultiplier"};
    host::Child<host::Object> content_{*this, "Content"};
    host::Child<host::Object> baseValueObjects_{*this, "BaseValueObjects"};
    host::Child<host::Text> baseValue_{*this, "BaseValue"};
    host::Child<host::Text> value_{*this, "Value"};
};

// Lists the player's trees from their roots down, then sums up two sets of boosts. It needs the
// stat tree to be built already, as it uses the roots without checking them for nullptr.
class StatTypeView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        std::vector<const GameEntity*> roots;
        // The two speeds have no root; their nodes appear below the battle speed.
        for (const host::EnumEntry& type : EnumEntries(StatType{}))
            if (!IsBattleSpeedChild(StatType(type.value))) roots.push_back(GetStatNode(game, {StatType(type.value)}));
        // Counts direct children only: stats with a single node come first, then the battle speed
        // with its two, then those with three units and a companion node. Being stable, the sort
        // keeps the order of the enum among equals.
        std::ranges::stable_sort(roots, {}, [](const GameEntity* root) { return root->childRefs().size(); });
        for (const GameEntity* root : roots) AddTree(*root);

        const BoostData all = GetBoostData(game);
        cloudSave_->SetText("Cloudsave - Damage: " + FormatMultiplierPercentage(all.AllUnitDamage, 0) +
                            " | Health: " + FormatMultiplierPercentage(all.AllUnitHealth, 0));
        const BoostData race = GetRaceEventBoostData(game);
        // Power is the mean of both totals: damage 1.5 and health 1.2 give 1.35.
        raceEvent_->SetText(
            "RaceEvent - Power: " + FormatMultiplier((race.AllUnitDamage + race.AllUnitHealth) * 0.5, 2) +
            " (dmg:" + FormatMultiplierPercentage(race.AllUnitDamage, 0) +
            " + hp:" + FormatMultiplierPercentage(race.AllUnitHealth, 0) + ")/2");
    }
    // Adds the node before its children, so that each entry stands directly above its own subtree.
    void AddTree(const GameEntity& node)
    {
        host::Instantiate(*host::FindTemplate("StatTypeEntryView"), parent_.get())
            .get<StatTypeEntryView>()
            ->Setup(node);
        for (const GameEntityRef& child : node.childRefs()) AddTree(*child.get());
    }

    host::Child<host::Object> parent_{*this, "Entries/Content"};
    host::Child<host::Text> cloudSave_{*this, "CloudSaveBoostText"};
    host::Child<host::Text> raceEvent_{*this, "RaceEventBoostText"};
};

HOST_BEHAVIOUR(StatTypeEntryView);
HOST_BEHAVIOUR(StatTypeView);
HOST_BEHAVIOUR(OpenTotalMultiplierInfoUiView);
HOST_BEHAVIOUR(TotalMultiplierInfoUiView);
HOST_BEHAVIOUR(TrackStatView);
HOST_BEHAVIOUR(StatBreakdownInfoUiView);
HOST_BEHAVIOUR(ExtraBoostsMultiplierInfoUiView);

} // namespace
