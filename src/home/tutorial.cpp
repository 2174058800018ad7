/*
 * Decides when a pointing arrow shows a new player what to press, and animates it. The tutorial
 * views watch entities for changes, work out the whole condition again from the game's state, and
 * switch their indicator on or off, so no step of the tutorial is stored here. UnitBuyTutorialView
 * works differently: its owner binds it to a unit through Init, and it stops listening once its
 * lesson is over.
 */
#include "home/tutorial.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "home/navigation.h"
#include "host/scene/tween.h"
#include "savegame/records/savegame.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

int32_t BattlesCompleted(const GameContext& game)
{
    return game.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted;
}

/// Where the player learns to play.
bool IsInFirstAge(const GameContext& game)
{
    const AgeSavegame& age = game.gameSavegame()->AgesSavegame.CurrentAge;
    return age.TimelineId == 0 && age.AgeId == 0;
}

// Level 0 means never bought. The entity of the food production has to exist, since the lookup
// isn't checked.
bool HasFoodUpgrade(const GameContext& game)
{
    return game.GetEntityWithUpgradeStat(StatType::FoodProduction)->level() > 0;
}

/// The first upgrade that a player learns to buy is that of the food production.
bool IsPastFoodUpgrade(const GameContext& game) { return !IsInFirstAge(game) || HasFoodUpgrade(game); }

/// Drops in from far away and then bobs up and down.
class TutorialIndicatorView final : public host::Behaviour {
public:
    void OnWake() override
    {
        // The resting place is read once, before an animation has moved the arrow. Read in
        // OnEnable, it would be wherever the last animation was cut off.
        low_ = arrow_->anchoredPosition();
        high_ = low_ + host::Vec2{0, 50};
    }
    void OnEnable() override
    {
        constexpr float kFar = 8;
        object().SetLastSibling();
        // The start is a multiple of the upper position, measured from the anchor. An arrow that
        // rests at (0, 100) has its upper point at (0, 150) and drops in from (0, 1200), at eight
        // times its size.
        arrow_->SetAnchoredPosition(high_ * kFar);
        arrow_->SetScale(kFar);
        movement_ = host::Sequence(object())
                        .Append(host::ScaleTo(*arrow_, 1, 0.2f))
                        .Join(host::SlideTo(*arrow_, low_, 0.2f))
                        .Call([this] { Bounce(); });
    }
    // The bouncing repeats without end, so it has to be stopped here. The next OnEnable sets
    // position and scale afresh.
    void OnDisable() override { movement_.Kill(); }

private:
    // Starts where the drop ended and returns there, at the low point with scale 1, so that the
    // rounds join without a jump. One round takes 0.7 seconds: 0.5 up, 0.2 down.
    void Bounce()
    {
        movement_ = host::Sequence(object())
                        .Append(host::SlideTo(*arrow_, high_, 0.5f))
                        .Join(host::ScaleTo(*arrow_, host::Vec2{1.1f, 0.9f}, 0.5f))
                        .Append(host::SlideTo(*arrow_, low_, 0.2f))
                        .Join(host::ScaleTo(*arrow_, 1, 0.2f))
                        .Repeat(host::kEndless);
    }

    host::Child<host::Object> arrow_{*this, "Arrow"};
    host::Vec2 low_, high_;
    Motion movement_;
};

class TutorialView : public UiPrismView {
protected:
    void Show(bool visible) { tutorialIndicator_->SetActive(visible); }

private:
    host::Child<host::Object> tutorialIndicator_{*this, "TutorialIndicator"};
};

/// For features that decide by themselves when to be shown.
class FeatureTutorialView final : public TutorialView {
    void Setup() override
    {
        GameEntity* feature = contexts().game.GetEntityWithFeature(feature_);
        // Without an entity there is nothing to watch, so the indicator stays hidden.
        if (!feature) return Show(false);
        Watch<ITutorialListener, ITutorialRemovedListener>(*feature, [this, feature] { Show(feature->isTutorial()); });
    }
    void Describe(host::Fields& fields) override { fields("Feature", feature_); }

    std::string feature_;
};

/// In the first age, once there is something to do.
class EvolveTabTutorialUiView final : public TutorialView {
    void Setup() override
    {
        GameEntity& tab = *contexts().game.GetEntityWithFeature(Features::EvolveTab);
        Watch<ILockedRemovedListener, INotificationListener, INotificationRemovedListener>(
            tab, [this, &tab] { Update(tab); });
    }
    // Runs on changes to the tab's lock and notification. The age, the battle count and the mode
    // are only read at that moment; a change in them alone doesn't lead here.
    void Update(const GameEntity& tab)
    {
        const GameContext& game = contexts().game;
        Show(tab.isNotification() && game.currentAge() == 0 && game.currentTimeLine() == 0 &&
             BattlesCompleted(game) >= BattleCountUnlocks::Evolution && IsGameMode(game, GameMode::Normal));
    }
};

class FoodUpgradeTutorialUiView final : public TutorialView {
    void Setup() override
    {
        Watch<ILevelListener>(*contexts().game.GetEntityWithUpgradeStat(StatType::FoodProduction),
                              [this] { Update(); });
    }
    void Update()
    {
        const GameContext& game = contexts().game;
        // Past the first age the upgrade counts as learnt whatever its level, so a level of 0 in a
        // later age doesn't bring the indicator back.
        Show(!IsPastFoodUpgrade(game) && IsGameMode(game, GameMode::Normal));
    }
};

/// Leads to the first upgrade, to the first new age, out of the first timeline, and later to the relics.
class UpgradesTabTutorialUiView final : public TutorialView {
    void Setup() override
    {
        // Hidden before the check of the mode: in an event nothing is watched, so nothing would
        // hide it later.
        Show(false);
        const GameContext& game = contexts().game;
        if (!IsGameMode(game, GameMode::Normal)) return;
        const int32_t battles = BattlesCompleted(game);
        // Decided once, for as long as this view lives. With exactly the unlocking number of
        // battles it is true even if the food upgrade was bought; one battle later it is true only
        // if that is still missing.
        teachesUpgrades_ = battles == BattleCountUnlocks::Upgrades ||
                           (battles > BattleCountUnlocks::Upgrades && !IsPastFoodUpgrade(game));
        const auto update = [this] { Update(); };
        Watch<INotificationListener, INotificationRemovedListener>(Feature(Features::UpgradeTab), update);
        Watch<IAffordableListener, IAffordableRemovedListener, ILockedRemovedListener>(Feature(Features::Evolve),
                                                                                       update);
        Watch<ICompleteListener>(*game.currentTimeLineEntity(), update);
        Watch<ITutorialListener, ITutorialRemovedListener>(Feature(Features::Relics), update);
        // Opening a screen changes the answer too: the indicator goes when the upgrade screen
        // opens and can return when another does. OpenMainScreen sets the type before the open
        // flag, so Update already sees the new screen.
        Watch<IAnyOpenListener>(update);
    }
    void Update()
    {
        const GameContext& game = contexts().game;
        const GameEntity& evolve = Feature(Features::Evolve);
        const bool toUpgrades =
            teachesUpgrades_ && (Feature(Features::UpgradeTab).isNotification() || !IsPastFoodUpgrade(game));
        const bool toNewAge = IsInFirstAge(game) && evolve.isAffordable();
        const bool toNewTimeline = game.currentTimeLine() == 0 && AllMainGameBattlesWon(game);
        // The lock of Evolve holds back only the way to a new age or timeline. If evolving is
        // affordable but locked, the indicator can still show for the upgrades or the relics.
        Show(!IsMainScreenTypeOpen(contexts().ui, MainScreenType::UpgradeTab) &&
             (toUpgrades || ((toNewAge || toNewTimeline) && !evolve.isLocked()) ||
              Feature(Features::Relics).isTutorial()));
    }
    // The name has to belong to an existing feature, since the result is used unchecked.
    GameEntity& Feature(const char* name) const { return *contexts().game.GetEntityWithFeature(name); }

    bool teachesUpgrades_ = false;
};

HOST_BEHAVIOUR(TutorialIndicatorView);
HOST_BEHAVIOUR(FeatureTutorialView);
HOST_BEHAVIOUR(EvolveTabTutorialUiView);
HOST_BEHAVIOUR(FoodUpgradeTutorialUiView);
HOST_BEHAVIOUR(UnitBuyTutorialView);
HOST_BEHAVIOUR(UpgradesTabTutorialUiView);

} // namespace

void UnitBuyTutorialView::Init(Contexts& contexts, GameEntity& unit, int32_t unitIdx)
{
    // Init can be called again for another unit; the listeners of the earlier one must not go on
    // switching the indicator.
    subscriptions_.End();
    const bool teaches =
        unitIdx == 0 && BattlesCompleted(contexts.game) == 0 && IsGameMode(contexts.game, GameMode::Normal);
    // Food that is already there is shown at once, without waiting for the listener below.
    tutorialIndicator_->SetActive(teaches && unit.isEnoughFood());
    if (!teaches) return;
    // In the next frame, since an auto battle may have bought the unit by then.
    subscriptions_.Listen<IEnoughFoodListener>(
        unit, [this] { showing_ = host::DelayedCall(object(), 0, [this] { tutorialIndicator_->SetActive(true); }); });
    subscriptions_.Listen<IEnoughFoodRemovedListener>(unit, [this] {
        // Food can arrive and be spent within one frame. Without this, the delayed call would
        // still show the indicator, with no listener left to hide it.
        showing_.Kill();
        tutorialIndicator_->SetActive(false);
        // Food that falls short again counts as the purchase, so the lesson ends here and later
        // food doesn't bring the indicator back.
        subscriptions_.End();
    });
}
