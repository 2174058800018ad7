// Views of companions: the hero's page, the list of all, and the button in battle.

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/numbers.h"
#include "app/translate.h"
#include "collections/companions/companions.h"
#include "config/age_config.h"
#include "config/companions_config.h"
#include "currency/price_button.h"
#include "gacha/item_view.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "ui/landscape.h"
#include "unlocks/unlocks.h"

namespace {

// Shows the current age's landscape with either the equipped companion or the empty picture in
// front of it, and follows the slot while the page is open.
class CompanionsFeatureUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        landscape_->SetMap(GetCurrentPlayerAgeConfig(game).MapPrefab);
        empty_->sprite = game.companionsConfig()->EmptyCompanionSprite;
        // The slot is dereferenced unchecked: CompanionUnitSlotCreateSystem must have created it,
        // with the same index 0.
        GameEntity& slot = *TryGetSlot(game, GachaType::Companion, 0);
        Watch<IItemInSlotListener, IItemInSlotRemovedListener>(slot, [this, &slot] {
            const GameEntity* companion = ItemIn(slot);
            // The two pictures are switched from the same pointer, so exactly one of them is on.
            empty_->object().SetActive(!companion);
            picture_->SetActive(companion);
            if (companion) ShowPicture(*picture_, *companion);
        });
    }
    host::Child<Landscape> landscape_{*this, "Landscape"};
    host::Child<host::Object> picture_{*this, "CompanionImage"};
    host::Child<host::Image> empty_{*this, "NoCompanion"};
};

/// Its badge calls while another companion can be summoned.
class OpenCompanionCollectionUiView final : public UiPrismView {
    void Setup() override
    {
        // This is the entity that CompanionUnitSummonInitializeSystem creates. It carries the
        // price, and CompanionUnitSummonMaxSystem marks it as maxed.
        GameEntity& summon = *contexts().game.GetEntityWithFeature(Features::CompanionSummon);
        button_->AddClickListener([this, &summon] { OpenDetails(contexts().ui, Screens::Companions, summon); });
        // Potions may still suffice when every companion is owned, so being affordable isn't
        // enough for the badge. The removed event is needed to turn it off once the potions are
        // spent.
        Watch<IAffordableListener, IAffordableRemovedListener, IMaxedListener>(
            summon, [this, &summon] { badge_->SetActive(summon.isAffordable() && !summon.isMaxed()); });
    }
    host::Child<PrismButton> button_{*this, "CompanionsButton"};
    host::Child<host::Object> badge_{*this, "CompanionsButton/Badge"};
};

// `item()` is the summon entity here. Its price button gives way to the label as soon as no
// companion is left to summon.
class SummonCompanionButtonUiView final : public GachaItemView {
    void Setup() override
    {
        price_->Init(item(), contexts());
        Watch<IMaxedListener>(item(), [this] {
            price_->object().SetActive(!item().isMaxed());
            maxed_->SetActive(item().isMaxed());
        });
    }
    host::Child<PriceButtonView> price_{*this, "PriceButton"};
    host::Child<host::Object> maxed_{*this, "Maxed"};
};

class CompanionDetailsView final : public GachaItemView {
    void Setup() override
    {
        // These are the factors by which SpawnCompanion multiplies the strength of the battle's
        // first unit. Bonuses from stats aren't part of the numbers shown.
        const CompanionUnitConfig& config = *item().companionConfig();
        const auto share = [](double multiplier) { return FormatIncreaseFactorPercentage(multiplier, 0); };
        name_->SetText(ItemName(item()));
        health_->SetText(Translate("Companions", "CompanionHealth", share(config.StartingUnitHealthMultiplier)));
        damage_->SetText(Translate("Companions", "CompanionDamage", share(config.StartingUnitDamageMultiplier)));
    }
    host::Child<host::Text> name_{*this, "Title"};
    host::Child<host::Text> health_{*this, "HpText"};
    host::Child<host::Text> damage_{*this, "DamageText"};
};

// Being equipped and being on a mission are separate states with a label each; either one is
// enough to dim the entry.
class CompanionMissionStatusAndEquipView final : public GachaItemView {
    void Setup() override
    {
        // Both states can begin and end while the list is open, hence the four events.
        Watch<IAssignedMissionListener, IAssignedMissionRemovedListener, IEquippedListener, IEquippedRemovedListener>(
            item(), [this] {
                equipped_->SetActive(item().isEquipped());
                mission_->SetActive(item().hasAssignedMission());
                dimmed_->alpha = item().isEquipped() || item().hasAssignedMission() ? 0.5f : 1;
            });
    }
    host::Child<host::CanvasGroup> dimmed_{*this, "Dimmed"};
    host::Child<host::Object> mission_{*this, "MissionLabel"};
    host::Child<host::Object> equipped_{*this, "EquippedLabel"};
};

/// Works once in a battle.
class CompanionSpawnUiView final : public UiPrismView {
    void Describe(host::Fields& fields) override { fields("UsedColor", usedColor_); }
    void Setup() override
    {
        // Nothing here turns the button on again. CreateCompanionInBattleSystem marks the view for
        // cleanup after the battle and asks for one at the next start.
        button_->AddClickListener([this] {
            // Must come first: a tap outside an active battle would otherwise use up the button
            // without calling anyone.
            if (!contexts().game.isActiveBattle()) return;
            // Switched off before the spawn, so that a second tap can't call the companion again.
            button_->SetInteractable(false);
            background_->color = face_->color = usedColor_;
            picture_->alpha = 0.3f;
            SpawnCompanion(contexts());
        });
    }
    host::Child<PrismButton> button_{*this, "ActivateButton"};
    host::Child<host::Image> face_{*this, "Face"};
    host::Child<host::Image> background_{*this, "BackgroundImage"};
    host::Child<host::CanvasGroup> picture_{*this, "Picture"};
    host::Color usedColor_;
};

/// What the companion is worth in hard battles, as they were measured. A shooter stays behind and lives longer.
double StrengthOf(const GameEntity* companion)
{
    constexpr double kShooter = 1.45;
    const CompanionUnitConfig& config = *companion->companionConfig();
    // Health and items don't enter. A ranged companion with a damage multiplier of 2 counts as 2.9
    // and so ranks above a melee one with 2.5.
    return config.StartingUnitDamageMultiplier * (config.UnitConfig->UnitType == UnitType::Ranged ? kShooter : 1);
}

// The equipped companion is among them too, unless it is on a mission.
ecs::Group<GameEntity>& CompanionsAtHome(GameContext& game)
{
    return game.GetGroup(GameMatcher::Companion().NoneOf(GameMatcher::AssignedMission()));
}

// Has a name because GetCompanionTip compares with it: this is the one case in which it gives no
// tip.
constexpr std::string_view kAllOnMissions = "AllOnMissions";

/// The text for a player who has nobody at his side.
std::string_view WhyNobodyIsThere(GameContext& game)
{
    // A companion at home comes before a finished mission, as it can be equipped at once.
    if (!CompanionsAtHome(game).isEmpty()) return "NoCompanion";
    const bool isMissionDone = !game.GetGroup(ecs::AllOf(GameMatcher::Mission(), GameMatcher::Complete())).isEmpty();
    return isMissionDone ? "MissionDone" : kAllOnMissions;
}

/// On the hero's page. No event tells that a companion has left for a mission or come back, so it looks in each frame.
class NobodyThereUiView final : public UiPrismView, public host::IFrame {
    // Fills in the text during setup, so the label needn't wait for the first frame.
    void Setup() override { OnFrame(0); }
    void OnFrame(float) override
    {
        const std::string_view why = WhyNobodyIsThere(contexts().game);
        // Spares a translation and a new text in every frame. The first call always gets past
        // this, since `shown_` starts empty and a reason never is.
        if (why == shown_) return;
        // Keeping just a view is enough, because the reasons are string literals.
        shown_ = why;
        text_->SetText(Translate("Companions", why));
    }
    host::Child<host::Text> text_{*this, "Label"};
    std::string_view shown_;
};

} // namespace

// Goes from the plainest advice to the finest: take somebody along, call the one you have, take a
// stronger one. The first that applies is returned, and an empty tip means there is nothing to
// advise.
CompanionTip GetCompanionTip(GameContext& game)
{
    // Events have no page to choose one.
    if (!IsGameMode(game, GameMode::Normal) || !IsFeatureUnlocked(game, Features::Companions)) return {};
    const GameEntity* chosen = TryGetEquippedCompanion(game);
    if (!chosen) {
        const std::string_view why = WhyNobodyIsThere(game);
        return {why == kAllOnMissions ? "" : Translate("Companions", why)};
    }
    // CreateCompanionInBattleSystem clears this flag at the start of a battle and SpawnCompanion
    // sets it, so it tells about the latest battle until the next one begins.
    if (!chosen->isUsed()) return {Translate("Companions", "NotCalled", ItemName(*chosen)), chosen};

    // The other must be clearly better. Against a melee companion with a damage multiplier of 2 it
    // needs 2.8: a ranged one with 2 gets there with 2.9, a melee one with 2.5 doesn't.
    constexpr double kWinsLostBattles = 1.4;
    const std::vector<GameEntity*> atHome = CompanionsAtHome(game).entities();
    const auto strongest = std::ranges::max_element(atHome, {}, StrengthOf);
    // The check for the end must stay first, as there may be nobody at home. If the chosen one is
    // itself the strongest, it can't reach 1.4 times its own positive strength, so no tip comes
    // out.
    if (strongest == atHome.end() || StrengthOf(*strongest) < kWinsLostBattles * StrengthOf(chosen)) return {};
    return {Translate("Companions", "StrongerCompanion", ItemName(**strongest), ItemName(*chosen)), *strongest};
}

namespace {

/// After a defeat, this tip takes the place of the usual one. So in the template, it stands after BattleRewardsUiView,
/// which writes that.
class CompanionTipUiView final : public UiPrismView {
    void Setup() override
    {
        const CompanionTip tip = GetCompanionTip(contexts().game);
        // Returns before touching anything, which leaves the usual tip standing.
        if (tip.text.empty()) return;
        text_->SetText(tip.text);
        icon_->sprite = host::Sprite::Find("ui/parts/icon-companions");
        // The icon and the portrait exclude each other: a tip without a companion gets the icon.
        icon_->object().SetActive(!tip.companion);
        portrait_->SetActive(tip.companion);
        if (tip.companion) ShowPicture(*portrait_, *tip.companion);
    }
    host::Child<host::Image> icon_{*this, "Tip/Icon"};
    host::Child<host::Object> portrait_{*this, "Tip/Companion"};
    host::Child<host::Text> text_{*this, "Tip/Text"};
};

HOST_BEHAVIOUR(CompanionsFeatureUiView);
HOST_BEHAVIOUR(OpenCompanionCollectionUiView);
HOST_BEHAVIOUR(SummonCompanionButtonUiView);
HOST_BEHAVIOUR(CompanionDetailsView);
HOST_BEHAVIOUR(CompanionMissionStatusAndEquipView);
HOST_BEHAVIOUR(CompanionSpawnUiView);
HOST_BEHAVIOUR(NobodyThereUiView);
HOST_BEHAVIOUR(CompanionTipUiView);

} // namespace
