// Unit stat views: the player's units in the upgrades panel, and compared with those of the enemy.

#include "ages/balancing.h"
#include "ages/unit_picture.h"
#include "app/game_mode.h"
#include "app/numbers.h"
#include "app/translate.h"
#include "config/unit_config.h"
#include "currency/inline_sprites.h"
#include "currency/price_button.h"
#include "home/screens.h"
#include "host/language/texts.h"
#include "host/world/puppet.h"
#include "stats/unit_stats.h"
#include "ui/colors.h"
#include "ui/confetti.h"
#include "ui/step_button.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

/// Damage or health of a unit. A value that has grown since the player last looked counts up.
class UnitStatMiniUiView final : public host::Behaviour {
public:
    // Compares the multiplier with the one that the player saw last and animates when it is
    // higher. It only reads that memory; UnitUnlockView::Compare renews it.
    void Init(GameContext& game, int32_t slot)
    {
        const ShownUnit unit{slot, isPlayer_};
        const StatId id = OfUnit(statType_, slot, isPlayer_);
        const double value = unit.Value(game, statType_);
        const double multiplier = GetTotalMultiplier(game, id);
        // There is no memory for the enemy: its multiplier counts as grown when it is above 1.
        const double last = isPlayer_ ? GetDisplayedUnitStat(game, id) : 1;
        // A sequence still running from an earlier Init would go on changing the alphas and scales
        // that Show sets below.
        animation_.Kill();
        newValue_->SetText(FormatMultiplier3(value));
        Show(1, 1);
        if (multiplier <= last) return;
        // Rebuilds the old value by exchanging the multiplier: a value of 12 at 1.5, last seen at
        // 1.2, was 12 / 1.5 * 1.2 = 9.6. This takes it that nothing else in the value has changed.
        oldValue_->SetText(FormatMultiplier3(value / multiplier * last));
        Animate();
    }
    void Describe(host::Fields& f) override { f("IsPlayer", isPlayer_)("StatType", statType_); }
    // The resting height, taken before an animation moves the arrow. Animate starts from it, so an
    // interrupted run leaves no offset for the next.
    void OnWake() override { arrowY_ = upgradeIcon_->object().position().y; }

private:
    // The resting state with (1, 1), or the start of the animation with (0, 2): the old value is
    // visible as far as the new one isn't.
    void Show(float newAlpha, float newScale)
    {
        icon_->color.a = 1;
        newValue_->color.a = newAlpha;
        newValue_->object().SetScale(newScale);
        oldValue_->color.a = 1 - newAlpha;
        upgradeIcon_->color.a = 0;
    }
    // Takes two seconds in four steps of 0.5: a pause, the icon giving way to an arrow that moves
    // 10 units into place, a pause, then the new value shrinking from double size while the old
    // one fades.
    void Animate()
    {
        host::Object& arrow = upgradeIcon_->object();
        Show(0, 2);
        arrow.SetScale({1, 0.3f});
        arrow.SetPosition({arrow.position().x, arrowY_ - 10});
        animation_ = host::Sequence(object())
                         .Wait(0.5f)
                         .Append(host::FadeTo(*icon_, 0, 0.5f))
                         .Join(host::FadeTo(*upgradeIcon_, 1, 0.5f))
                         .Join(host::ScaleTo(arrow, {1, 1}, 0.5f))
                         .Join(host::MoveYTo(arrow, arrowY_, 0.5f))
                         .Wait(0.5f)
                         .Append(host::FadeTo(*newValue_, 1, 0.5f))
                         .Join(host::ScaleTo(newValue_->object(), 1, 0.5f))
                         .Join(host::FadeTo(*oldValue_, 0, 0.5f))
                         .Join(host::FadeTo(*icon_, 1, 0.5f))
                         .Join(host::FadeTo(*upgradeIcon_, 0, 0.5f));
    }

    host::Child<host::Text> oldValue_{*this, "OldValueLabel"};
    host::Child<host::Text> newValue_{*this, "NewValueLabel"};
    host::Child<host::Graphic> icon_{*this, "Icon"};
    host::Child<host::Graphic> upgradeIcon_{*this, "UpgradeIcon"};
    // Named in Describe, like the stat, so that damage and health can share this class.
    bool isPlayer_ = true;
    StatType statType_ = StatType::UnitDamageMultiplier;
    float arrowY_ = 0;
    Motion animation_;
};

/// A unit of the player's age: locked with its price, or unlocked with its strength.
class UnitUnlockView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& unit = *entity().gameEntityRef().get();
        const UiColorConfig& colors = GetCurrentColorConfig(contexts().game);
        // The locked frame tells whether this view still shows the lock. Update hides it, so a
        // repeated notice doesn't celebrate twice. Update must run first: it hides the lock that
        // Celebrate brings back for the burst.
        Listen<ILockedRemovedListener>(unit, [this] {
            if (!lockedFrame_->isActive()) return;
            Update();
            Celebrate();
        });
        // Relics that were equipped or removed there change the values at once.
        Listen<IAnyOpenRemovedListener>([this](const UiEntity& closed) {
            if (IsUniqueView(closed, Screens::Relics)) Compare();
        });
        label_->SetText(unit.unitConfig()->UnitName.Text());
        icon_->Show(*unit.unitConfig(), true);
        priceButton_->Init(unit, contexts());
        priceButton_->SetColors(colors.ButtonActive, colors.UiBackground);
        statsButton_->AddClickListener([this] { OpenComparison(); });
        InitStats();
        Update();
    }
    // InitStats reads the remembered multipliers and UpdateDisplayedUnitStat overwrites them, so
    // the order matters: the other way round nothing would count up.
    void Compare()
    {
        const GameEntity* unit = entity().gameEntityRef().get();
        // By the time the relics close, the unit may be gone or no longer hold a slot, and
        // InitStats needs both.
        if (!unit || !unit->hasUnitProxy()) return;
        InitStats();
        UpdateDisplayedUnitStat(contexts().game, unit->unitProxy());
    }

    void InitStats()
    {
        const int32_t slot = entity().gameEntityRef()->unitProxy();
        damage_->Init(contexts().game, slot);
        health_->Init(contexts().game, slot);
    }
    // Sets the locked or unlocked look from isLocked alone, so it can be called again. A locked
    // unit is tinted black, which leaves its outline.
    void Update()
    {
        const bool locked = entity().gameEntityRef()->isLocked();
        lockedFrame_->SetActive(locked);
        unlockedFrame_->SetActive(!locked);
        lock_->object().SetActive(locked);
        icon_->color = host::Color::Hex(locked ? 0x000000 : 0xFFFFFF);
        light_->SetActive(!locked);
        const UiColorConfig& colors = GetCurrentColorConfig(contexts().game);
        background_->color =
            locked ? host::Lerp(colors.UiBackground, host::Color{0, 0, 0}, 0.12f) : colors.UiBackgroundHighlight;
        label_->color = locked ? host::Color::Hex(0xC2CCF8) : host::kWhite;
    }
    /// The lock bursts, and the unit jumps out in front of the rays.
    void Celebrate()
    {
        constexpr float kBurstSeconds = 0.25f, kSpawnSeconds = 0.4f, kCheerSeconds = 1.6f, kFadeSeconds = 0.5f;
        // The callback below keeps this reference until 1.85 seconds after the start (0.25 burst +
        // 1.6 cheer), so the puppet must live that long.
        host::Puppet& puppet = icon_->ComeToLife();
        puppet.Play("spawn", kSpawnSeconds);
        puppet.Rest("cheer");
        lock_->object().SetActive(true);
        rays_->color.a = 1;
        confetti_->Burst();
        host::PunchScale(object(), 0.08f, kSpawnSeconds, 5);
        host::Sequence(object())
            .Append(host::ScaleTo(*padlock_, 2.4f, kBurstSeconds))
            .Join(host::TurnTo(*padlock_, -30, kBurstSeconds))
            .Join(host::FadeTo(*lock_, 0, kBurstSeconds).With(host::Ease::InQuad))
            .Wait(kCheerSeconds)
            .Call([this, &puppet] {
                // By now the lock has been transparent for 1.6 seconds; switching it off restores
                // the state that Update had set.
                lock_->object().SetActive(false);
                puppet.Rest("idle");
            })
            .Append(host::FadeTo(*rays_, 0, kFadeSeconds));
    }
    void OpenComparison()
    {
        UiContext& ui = contexts().ui;
        TryDestroyUniqueView(ui, "UnitStatsCompareUiView"); // it may still be closing
        // The comparison gets the same unit entity, which its Setup selects first.
        OpenUniqueView(ui, "UnitStatsCompareUiView",
                       [this](UiEntity& view) { view.AddGameEntityRef(entity().gameEntityRef()); });
    }

    host::Child<host::Object> lockedFrame_{*this, "LockedFrame"};
    host::Child<host::Object> unlockedFrame_{*this, "UnlockedFrame"};
    host::Child<host::CanvasGroup> lock_{*this, "Lock"};
    host::Child<host::Object> padlock_{*this, "Lock/Padlock"};
    host::Child<host::Graphic> rays_{*this, "Light/Rays"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
    host::Child<host::Object> light_{*this, "Light"};
    host::Child<host::Graphic> background_{*this, "."};
    host::Child<UnitPicture> icon_{*this, "Icon"};
    host::Child<host::Text> label_{*this, "Label"};
    host::Child<PriceButtonView> priceButton_{*this, "PriceButton"};
    host::Child<PrismButton> statsButton_{*this, "StatsButton"};
    host::Child<UnitStatMiniUiView> damage_{*this, "Damage"};
    host::Child<UnitStatMiniUiView> health_{*this, "Health"};
};

class UnitsUnlockUiView final : public UiPrismView {
    void Setup() override
    {
        GameContext& game = contexts().game;
        // Slots must follow each other from 0: the first one without a unit ends the list.
        for (int32_t slot = 0; GameEntity* unit = game.GetEntityWithUnitProxy(slot); ++slot) {
            UiEntity& view = contexts().ui.CreateEntity();
            // UnitUnlockView::Setup dereferences this reference, so it is added before the prefab.
            view.AddGameEntityRef(unit);
            AddPrefab(view, "UnitUnlockView", parent_.get());
            AttachSubUi(entity(), view);
        }
    }
    host::Child<host::Object> parent_{*this, "Units"};
};

/// One of the two units that are compared.
class UnitStatsUiView final : public host::Behaviour {
public:
    void Set(const GameContext& game, const ShownUnit& unit)
    {
        owner_->SetText(Translate("General", unit.IsPlayer ? "You" : "Enemy"));
        timeline_->object().SetActive(!unit.IsPlayer);
        // Battles and timelines count from 0 but are shown from 1: currentBattle 2 reads as battle
        // 3. The label is filled for the player as well, though hidden.
        if (IsGameMode(game, GameMode::EventStory))
            timeline_->SetText(Translate("General", "BattleX", game.currentBattle() + 1));
        else
            timeline_->SetText(Translate("Timelines", "TimelineX", game.currentTimeLine() + 1));
        picture_->Show(unit.Config(game), unit.IsPlayer);
        damage_->SetText(Text(game, unit, InlineSprites::UnitDamage, StatType::UnitDamageMultiplier));
        health_->SetText(Text(game, unit, InlineSprites::UnitHealth, StatType::UnitHealthMultiplier));
    }

private:
    /// "8.4 (x1.2)": the factor is everything except the strength of its age.
    static std::string Text(const GameContext& game, const ShownUnit& unit, std::string_view icon, StatType stat)
    {
        // The stat tree's multiplier times the balancing, with the strength of the age divided
        // out: 1.5 * 8 / 10 gives x1.2. The value shown before it still contains that strength.
        const double factor = GetTotalMultiplier(game, OfUnit(stat, unit.Slot, unit.IsPlayer)) *
                              unit.Balancing(game, stat) / Balancing::GetAgeMultiplier(unit.Age(game));
        return std::string(icon) + " " + FormatMultiplier3(unit.Value(game, stat)) + " <color=#C7C7C7>(x" +
               FormatMultiplier3(factor) + ")";
    }

    host::Child<host::Text> owner_{*this, "OwnerLabel"};
    host::Child<host::Text> timeline_{*this, "TimelineLabel"};
    host::Child<UnitPicture> picture_{*this, "UnitRender"};
    host::Child<host::Text> damage_{*this, "DamageLabel"};
    host::Child<host::Text> health_{*this, "HealthLabel"};
};

/// The player's unit beside the enemy's unit of the same slot.
class UnitStatsCompareUiView final : public UiPrismView {
    void Setup() override
    {
        previous_->AddClickListener([this] { Select(Neighbour(-1)); });
        next_->AddClickListener([this] { Select(Neighbour(1)); });
        // The cells are in slot order. A cell without a unit stays as the template has it and gets
        // no listener.
        for (size_t slot = 0; slot < units_->children().size(); ++slot) {
            const GameEntity* unit = contexts().game.GetEntityWithUnitProxy(int32_t(slot));
            if (!unit) continue;
            host::Object& cell = *units_->children()[slot];
            cell.find<UnitPicture>()->Show(*unit->unitConfig(), true);
            cell.find<UnitPicture>()->color = host::Color::Hex(unit->isLocked() ? 0x000000 : 0xFFFFFF);
            cell.get<PrismButton>()->SetInteractable(!unit->isLocked());
            // Captures the slot rather than the unit and looks it up at the click, so a unit that
            // has gone gives nullptr, which Select ignores.
            cell.get<PrismButton>()->AddClickListener(
                [this, slot] { Select(contexts().game.GetEntityWithUnitProxy(int32_t(slot))); });
        }
        // Without a unit nothing is selected: the labels stay as they are, and slot_ keeps 0.
        Select(entity().gameEntityRef().get());
    }
    // Shows the same slot for both sides. The enemy's unit is found by slot alone, with the age
    // that ShownUnit gives it: the current battle.
    void Select(const GameEntity* unit)
    {
        if (!unit) return;
        const GameContext& game = contexts().game;
        // Neighbour and the highlight below work from slot_, so it changes before them.
        slot_ = unit->unitProxy();
        name_->SetText(unit->unitConfig()->UnitName.Text());
        player_->Set(game, {slot_, true});
        enemy_->Set(game, {slot_, false});
        previous_.SetUsable(Neighbour(-1));
        next_.SetUsable(Neighbour(1));
        for (size_t slot = 0; slot < units_->children().size(); ++slot)
            units_->children()[slot]->get<host::Image>()->color =
                host::Color::Hex(int32_t(slot) == slot_ ? 0xFFC144 : 0x4A5596);
    }
    /// The next unlocked unit in this direction; nullptr at the end.
    const GameEntity* Neighbour(int32_t step) const
    {
        // Skips locked units: with slot 1 locked, a step of 1 from 0 gives 2. From there the
        // search asks for slot 3, which has no unit, and ends with nullptr. A step of 0 would loop
        // forever on a locked unit.
        for (int32_t slot = slot_ + step;; slot += step) {
            const GameEntity* unit = contexts().game.GetEntityWithUnitProxy(slot);
            if (!unit || !unit->isLocked()) return unit;
        }
    }

    host::Child<host::Text> name_{*this, "Title"};
    StepButton previous_{*this, "PrevUnitButton"};
    StepButton next_{*this, "NextUnitButton"};
    host::Child<UnitStatsUiView> player_{*this, "PlayerUnitStats"};
    host::Child<UnitStatsUiView> enemy_{*this, "EnemyUnitStats"};
    host::Child<host::Object> units_{*this, "Units"};
    int32_t slot_ = 0;
};

HOST_BEHAVIOUR(UnitStatMiniUiView);
HOST_BEHAVIOUR(UnitUnlockView);
HOST_BEHAVIOUR(UnitsUnlockUiView);
HOST_BEHAVIOUR(UnitStatsUiView);
HOST_BEHAVIOUR(UnitStatsCompareUiView);

} // namespace
