// Rune views: the tree, which starts at the bottom, a rune's details, and the reset.
#include "app/feature_names.h"
#include "config/rune_config.h"
#include "config/rune_types.h"
#include "currency/price_button.h"
#include "gacha/screens.h"
#include "host/language/format.h"
#include "host/scene/template.h"
#include "host/widgets/image.h"
#include "host/widgets/scroll_view.h"
#include "host/widgets/text.h"
#include "relics/runes/rune_texts.h"
#include "stats/stat_details.h"
#include "stats/stat_texts.h"
#include "stats/total_boosts.h"
#include "ui/button.h"
#include "ui/default_colors.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

/// Measured from the middle of the tree's lower edge.
host::Vec2 PlaceOf(const GameContext& game, const GameEntity& rune)
{
    // Cell x 1 is the middle column: with an XSpacing of 200, x 0, 1 and 2 give -200, 0 and 200.
    // Row 0 stands YBottomPadding above the edge, and each further row one YSpacing higher.
    const RuneTreeVisualConfig& layout = game.runeConfig()->RuneTreeVisualConfig;
    const host::Vec2i cell = rune.gridPosition();
    return {layout.XSpacing * float(cell.x - 1), layout.YBottomPadding + layout.YSpacing * float(cell.y)};
}

// Both anchors sit at the middle of the parent's lower edge, where PlaceOf measures from. Nodes
// and connectors both go through here, which keeps the lines on the runes.
void PutIntoTree(host::Object& object, host::Vec2 place)
{
    object.SetAnchors({0.5f, 0}, {0.5f, 0});
    object.SetAnchoredPosition(place);
}

class RuneTreeConnector final : public host::Behaviour {
public:
    // The line is placed by its middle, made as long as the gap and then turned. From (0, 100) to
    // (100, 200) it lies at (50, 150), about 141 long, at 45 degrees.
    void Setup(host::Vec2 from, host::Vec2 to)
    {
        PutIntoTree(object(), host::Lerp(from, to, 0.5f));
        object().SetSize({host::Distance(from, to), lineThickness_});
        object().SetRotation(std::atan2(to.y - from.y, to.x - from.x) * 180 / host::kPi);
    }
    void Describe(host::Fields& f) override { f("LineThickness", lineThickness_); }

private:
    float lineThickness_ = 0;
};

// Sizes the tree, draws its lines and scrolls to the highest open rune, all once at setup. The
// nodes themselves come from CreateRuneNodeViews in runes.cpp.
class RunesCollectionUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        const RuneTreeVisualConfig& layout = game.runeConfig()->RuneTreeVisualConfig;
        // MaxColumn counts upwards here, since the sheet's columns are the tree's vertical cells.
        // With paddings of 100, a spacing of 200 and a MaxColumn of 5 the content is 1200 high,
        // and a rune in cell 5 at 1100 keeps the top padding.
        const float height = layout.YBottomPadding + layout.YTopPadding +
                             layout.YSpacing * float(game.runeConfig()->RuneTreeDataSheetConfig.MaxColumn);
        scroll_->content().SetSize({scroll_->content().size().x, height});
        // Starting at the lowest row keeps the view at the bottom if no rune is open.
        float highestOpen = layout.YBottomPadding;
        for (const GameEntity& rune : game.GetGroup(GameMatcher::Rune())) {
            if (!rune.isLocked()) highestOpen = std::max(highestOpen, PlaceOf(game, rune).y);
            // One line for each dependency. The lookup has to succeed, so each index must belong
            // to an existing rune.
            for (const int32_t below : rune.runeDependencies())
                host::Instantiate(*host::FindTemplate("RuneTreeConnector"), nodeParent_.get())
                    .get<RuneTreeConnector>()
                    ->Setup(PlaceOf(game, *game.GetEntityWithRuneIdx(below)), PlaceOf(game, rune));
        }
        FocusScrollView(highestOpen - layout.ScrollFocusOffset, height);
    }
    void FocusScrollView(float lowerEdge, float height)
    {
        // The range is how far the content can scroll; at least 1 avoids a division by zero when
        // the tree is no taller than the view. With a height of 3000, a view of 1000 and a lower
        // edge of 500 the position is 0.25.
        const float range = std::max(height - scroll_->object().size().y, 1.f);
        scroll_->SetNormalizedPosition({0, std::clamp(lowerEdge / range, 0.f, 1.f)});
    }

    host::Child<host::ScrollView> scroll_{*this, "Tree"};
    host::Child<host::Object> nodeParent_{*this, "NodeParent"};
};

class RuneUiView : public UiPrismView {
protected:
    // The entity of this view must refer to a living rune, as the reference is followed directly.
    GameEntity& rune() const { return *entity().gameEntityRef().get(); }
};

class RuneNodeEntryGridUiView final : public RuneUiView {
    void Setup() override { PutIntoTree(object(), PlaceOf(contexts().game, rune())); }
};

class RuneIconUiView final : public RuneUiView {
    void Setup() override { icon_->sprite = contexts().game.runeConfig()->GetRuneIcon(rune().runeType()); }

    host::Child<host::Image> icon_{*this, "RuneIcon"};
};

// Remembers the last level and lock it showed, so that it can tell progress from a mere redraw.
class RuneProgressUiView final : public RuneUiView {
    void Setup() override
    {
        // Taken before Watch, so that a first Show with the present state doesn't look like an
        // upgrade.
        shownLevel_ = rune().level();
        wasLocked_ = rune().isLocked();
        Watch<ILevelListener, ILockedListener, ILockedRemovedListener, IMaxedListener, IMaxedRemovedListener>(
            rune(), [this] { Show(rune()); });
    }
    void Show(const GameEntity& rune)
    {
        constexpr float kLockedAlpha = 0.55f;
        const bool isLocked = rune.isLocked();
        face_->color = isLocked         ? DefaultColors::LightGrey
                       : rune.isMaxed() ? DefaultColors::Blue
                                        : DefaultColors::White;
        icon_->grey = isLocked;
        icon_->color.a = isLocked ? kLockedAlpha : 1;
        progress_->SetActive(!isLocked);
        progressText_->SetText(
            host::Format(IsInfinite(rune.runeType()) ? "{0}" : "{0}/{1}", rune.level(), rune.maxLevel()));
        // Only a gain is celebrated: from 4 to 5 or on unlocking, but not from 5 to 0 after a
        // reset.
        if (rune.level() > shownLevel_ || (wasLocked_ && !isLocked)) Punch();
        shownLevel_ = rune.level();
        wasLocked_ = isLocked;
    }
    void Punch()
    {
        // Held purchases can come faster than a punch lasts. Finishing the old one first keeps the
        // new one from starting at a half-changed scale.
        punch_.Complete();
        punch_ = host::PunchScale(face_->object(), 0.18f, 0.3f, 6);
        flash_->color.a = 1;
        flash_->object().SetScale(0.6f);
        flashing_ = host::Sequence(object())
                        .Append(host::ScaleTo(flash_->object(), 1.5f, 0.45f))
                        .Join(host::FadeTo(*flash_, 0, 0.45f).With(host::Ease::InQuad));
    }

    host::Child<host::Image> face_{*this, "RuneFace"};
    host::Child<host::Image> icon_{*this, "RuneIcon"};
    host::Child<host::Image> flash_{*this, "RuneFlash"};
    host::Child<host::Object> progress_{*this, "RuneProgress"};
    host::Child<host::Text> progressText_{*this, "RuneProgress/Label"};
    int32_t shownLevel_ = 0;
    bool wasLocked_ = false;
    Motion punch_;
    Motion flashing_;
};

/// Marks the runes that the player's potions can raise now.
class RuneUpgradeArrowUiView final : public RuneUiView {
    void Setup() override
    {
        // Each of the three flags is watched for being set and for being removed, since either can
        // turn the arrow on or off.
        Watch<IAffordableListener, IAffordableRemovedListener, ILockedListener, ILockedRemovedListener, IMaxedListener,
              IMaxedRemovedListener>(
            rune(), [this] { arrow_->SetActive(rune().isAffordable() && !rune().isLocked() && !rune().isMaxed()); });
    }

    host::Child<host::Object> arrow_{*this, "UpgradeArrow"};
};

class OpenRuneDetailsUiView final : public RuneUiView {
    void Setup() override
    {
        button_->AddClickListener([this] { OpenDetails(contexts().ui, "RunesDetailsUiView", rune()); });
    }

    host::Child<PrismButton> button_{*this, "."};
};

class RuneTextUiView final : public RuneUiView {
    void Setup() override
    {
        // The title uses the base type, the effect the rune's own type. A rune with a stat hides
        // the text, because RuneStatDetailsUiView shows its values instead.
        title_->SetText(GetRuneNameText(GetBaseRuneType(rune().runeType())));
        description_->SetText(GetRuneEffectText(rune().runeType()));
        description_->object().SetActive(!rune().hasStatId());
    }

    host::Child<host::Text> title_{*this, "Ribbon/Title"};
    host::Child<host::Text> description_{*this, "Description"};
};

class RuneStatDetailsUiView final : public RuneUiView {
    void Setup() override
    {
        stat_->object().SetActive(rune().hasStatId());
        if (rune().hasStatId()) Watch<ILevelListener>(rune(), [this] { Show(rune()); });
    }
    void Show(const GameEntity& rune)
    {
        const GameContext& game = contexts().game;
        // An increase factor is kept without its base of 1, a multiplier with it. So a factor of
        // 0.25 is shown as 1.25, while a multiplier of 1.25 is shown as it is.
        const double base = rune.hasIncreaseFactor() ? 1 : 0;
        const double now = base + (rune.hasIncreaseFactor() ? rune.increaseFactor() : rune.multiplier());
        // The next value comes from the table for one level more. At the highest level there is
        // none to look up, and 0 is passed.
        const double next =
            rune.level() < rune.maxLevel()
                ? base + game.runeConfig()->RuneDataSheetConfig.GetRuneValue(rune.runeType(), rune.level() + 1)
                : 0;
        stat_->SetStat(now, next, GetEffectText(game, rune.statId(), true), IsChance(rune.statId().StatType), false);
    }

    host::Child<StatDetailsUiView> stat_{*this, "StatView"};
};

class RuneStateUiView final : public RuneUiView {
    void Setup() override
    {
        Watch<IMaxedListener>(rune(), [this] {
            upgradeButton_->SetActive(!rune().isMaxed() && !rune().isLocked());
            maxedButton_->SetActive(rune().isMaxed());
            lockedNote_->SetActive(rune().isLocked());
        });
    }

    host::Child<host::Object> upgradeButton_{*this, "UpgradeButton"};
    host::Child<host::Object> maxedButton_{*this, "MaxedButton"};
    host::Child<host::Object> lockedNote_{*this, "LockedNote"};
};

/// Holding it buys level after level: an infinite rune has a thousand.
class RuneUpgradeButtonUiView final : public RuneUiView {
    void Setup() override
    {
        price_->Init(rune(), contexts());
        // Muted, as RuneUpgradeSystem plays a sound for each level bought.
        hold_->SetMuted(true);
        // RecreateRunes may destroy the rune during a hold, so the condition keeps a
        // GameEntityRef, which then tests as empty and stops the buying.
        hold_->AddStopCondition([rune = GameEntityRef(rune())] { return !rune || !rune->isAffordable(); });
    }

    host::Child<PriceButtonView> price_{*this, "UpgradeButton"};
    host::Child<ClickHelperView> hold_{*this, "UpgradeButton"};
};

class RuneTotalMultiplierInfoUiView final : public TotalBoostsUiView {
    void ShowSections() override
    {
        const GameContext& game = contexts().game;
        const StatSources runes = Sources(GameMatcher::Rune());
        ShowSection("FeatureBoosts",
                    GetTotalMultipliersString(game, runes, false) + GetTotalIncreaseFactorsString(game, runes, false));
    }
};

class OpenRuneResetUiView final : public UiPrismView {
    void Setup() override
    {
        // RuneResetInitializeSystem must have created this entity before. It isn't part of the
        // tree, so it outlives RecreateRunes, and the lambda can keep referring to it.
        GameEntity& reset = *contexts().game.GetEntityWithFeature(Features::RuneReset);
        Watch<IActiveListener, IActiveRemovedListener>(reset, [&] { button_->object().SetActive(reset.isActive()); });
        // Who takes this for the hero's page wants a mission. The next tap, meant to open one, would pay for the reset.
        button_->AddClickListener(
            [this] { IgnoreFirstTaps(OpenUniqueView(contexts().ui, "RunesResetUiView"), "PriceButton"); });
    }

    host::Child<PrismButton> button_{*this, "ResetButton"};
};

class RuneResetUiView final : public UiPrismView {
    void Setup() override
    {
        price_->Init(*contexts().game.GetEntityWithFeature(Features::RuneReset), contexts());
        button_->AddClickListener([this] {
            price_->Dispose(); // while it closes, it stays as it was, also when the gems are spent
            entity().isOpen(false);
        });
    }

    host::Child<PriceButtonView> price_{*this, "PriceButton"};
    // On the same object as price_, so one tap reaches both the purchase and the listener that
    // closes the popup.
    host::Child<PrismButton> button_{*this, "PriceButton"};
};

HOST_BEHAVIOUR(RuneTreeConnector);
HOST_BEHAVIOUR(RunesCollectionUiView);
HOST_BEHAVIOUR(RuneNodeEntryGridUiView);
HOST_BEHAVIOUR(RuneIconUiView);
HOST_BEHAVIOUR(RuneProgressUiView);
HOST_BEHAVIOUR(RuneUpgradeArrowUiView);
HOST_BEHAVIOUR(OpenRuneDetailsUiView);
HOST_BEHAVIOUR(RuneTextUiView);
HOST_BEHAVIOUR(RuneStatDetailsUiView);
HOST_BEHAVIOUR(RuneStateUiView);
HOST_BEHAVIOUR(RuneUpgradeButtonUiView);
HOST_BEHAVIOUR(RuneTotalMultiplierInfoUiView);
HOST_BEHAVIOUR(OpenRuneResetUiView);
HOST_BEHAVIOUR(RuneResetUiView);

} // namespace
