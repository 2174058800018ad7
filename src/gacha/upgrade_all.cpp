// UpgradeAllUiView: one button that levels everything on a screen. It appears once the player has levelled something of
// that collection by hand.

#include "gacha/gacha.h"
#include "host/widgets/layout.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

// Level and count changes only set a stale flag; the next late frame scans the collection once and
// decides whether the button shows. A click marks the items on screen with isUpgradeAll and hides
// the button; the levelling itself isn't done here. The type chooses the collection, and the tab
// or gacha kind on the view's entity narrows it to what the screen displays.
class UpgradeAllUiView final : public UiPrismView, public host::ILateFrame {
    void Describe(host::Fields& fields) override
    {
        fields("Type", type_)("Grid", gridName_)("PaddingBottomWhenActive", paddingBottomWhenActive_);
    }
    void Setup() override
    {
        button_->AddClickListener([this] {
            for (GameEntity& item : collection())
                if (IsOnScreen(item)) item.isUpgradeAll(true);
            Show(false);
        });
        Watch<IAnyLevelListener, IAnyCountListener>([this] { isStale_ = true; });
    }
    /// Once a frame, for all its changes.
    void OnLateFrame() override
    {
        // The order of the two tests matters: while the view isn't linked the flag stays set, so
        // the scan is made up for later. The flag is cleared before the scan, so a change reported
        // during it counts for the next frame.
        if (!isLinked() || !std::exchange(isStale_, false)) return;
        bool knowsUpgrades = false, canUpgrade = false;
        for (const GameEntity& item : collection()) {
            // One levelled item is enough, even one that isn't on screen; the line below looks
            // only at items on screen.
            knowsUpgrades |= item.level() > 1 || item.ascensionLevelOr(0) > 0;
            canUpgrade |= IsOnScreen(item) && CanUpgrade(item);
        }
        Show(knowsUpgrades && canUpgrade);
    }

    ecs::Group<GameEntity>& collection() const
    {
        const ecs::Matcher kind = type_ == GachaType::Cards    ? GameMatcher::Card()
                                  : type_ == GachaType::Skills ? GameMatcher::ActiveSkillProxy()
                                  : type_ == GachaType::Relics ? GameMatcher::Relic()
                                                               : GameMatcher::CompanionItem();
        return contexts().game.GetGroup(ecs::AllOf(GameMatcher::GachaItem(), kind));
    }
    // Relics are split by tab and AnyItem by gacha kind. For Cards and Skills the second return is
    // true for the whole collection.
    bool IsOnScreen(const GameEntity& item) const
    {
        if (type_ == GachaType::Relics) return item.unitIdx() == int32_t(entity().relicTabType());
        return type_ != GachaType::AnyItem || item.gachaType() == entity().gachaType();
    }

    /// The list gets room to scroll out from under the button.
    void Show(bool isShown)
    {
        host::Object& button = button_->object();
        // The padding below is changed by a difference, so a repeated call must stop here. With a
        // bottom of 20, a second Show(true) would otherwise give 320 instead of 170.
        if (button.isActive() == isShown) return;
        button.SetActive(isShown);
        button.SetScale(0.5f);
        pop_ = host::ScaleTo(button, 1, 0.25f).With(host::Ease::OutBack);
        host::Grid& grid = object().GetChild<host::Grid>(gridName_);
        host::Edges padding = grid.padding();
        padding.bottom += isShown ? paddingBottomWhenActive_ : -paddingBottomWhenActive_;
        grid.SetPadding(padding);
    }

    host::Child<PrismButton> button_{*this, "UpgradeAllButton"};
    GachaType type_ = GachaType::Cards; // AnyItem: the companion items of the screen's kind
    std::string gridName_;
    float paddingBottomWhenActive_ = 150;
    bool isStale_ = true;
    Motion pop_;
};

HOST_BEHAVIOUR(UpgradeAllUiView);

} // namespace
