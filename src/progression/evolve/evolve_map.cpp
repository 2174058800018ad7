// EvolveMapUiView: the map with the road through all ages of a timeline.

#include "ages/age_picture.h"
#include "ages/ages.h"
#include "ages/parade.h"
#include "ages/unit_picture.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/translate.h"
#include "config/age_config.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "host/draw/painter.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/graphic.h"
#include "host/widgets/scroll_view.h"
#include "host/widgets/text.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/confetti.h"
#include "ui/view.h"

namespace {

/// Chevrons that show the direction.
class RoadOfChevrons final : public host::Graphic {
public:
    void Draw(host::Painter& painter) override
    {
        // A chevron starts every 46 units from the left edge, at the sprite's own size. A road 100
        // wide gets three, at 0, 46 and 92; a road of width 0 gets none, so the pattern grows as
        // the road fills.
        constexpr float kStep = 46;
        const host::Rect rect = object().rect();
        const host::Vec2 size = sprite_.size();
        for (float x = rect.x; x < rect.right(); x += kStep)
            painter.Draw(sprite_, {x, rect.center().y - size.y / 2, size.x, size.y}, color);
    }
    void Describe(host::Fields& f) override
    {
        Graphic::Describe(f);
        f("Sprite", sprite_);
    }

private:
    host::Sprite sprite_;
};

/// One age on the map.
class EvolveMapEntry final : public host::Behaviour {
public:
    /// From one age to the next. An entry is twice as wide, or the road to it would appear too late.
    static constexpr float kRoad = 736;

    // The present age counts as known. The picture for the burst is filled here too, and just for
    // known ages, so `IconBurst` should follow only on an entry that was known at this point.
    void Init(const GameContext& game, int32_t index, const AgeConfig& age)
    {
        const bool isKnown = index <= game.currentAge();
        iconImage_->object().SetActive(isKnown);
        unit_->object().SetActive(isKnown);
        unknown_->object().SetActive(!isKnown);
        if (isKnown) {
            iconImage_->Show(age);
            effectIconImage_->Show(age);
            // The first unit stands for the age until `Welcome` brings out the others, so an age
            // needs at least one unit.
            unit_->Show(*age.Units.front(), true);
            nameText_->SetText(age.Name.Text());
            descriptionText_->SetText(age.Description.Text());
            timeText_->SetText(age.TimeText.Text());
        } else {
            timeText_->SetText(Translate("Timelines", "Unknown"));
        }
        timeText_->object().SetActive(!IsGameMode(game, GameMode::EventStory));
        timelinePoint_->SetActive(isKnown);
        // No road leads to the first age, so entry 0 shows neither the empty road nor its filling.
        timeLineBackground_->SetActive(index > 0);
        timeline_->SetActive(index > 0 && isKnown);
    }

    /// Draws the road up to this age.
    host::Tween TimelineFill()
    {
        // Done when the tween is made, not when it plays. Otherwise the road would show full
        // during the wait at the start of `Animate`, and then jump back to empty.
        SetRoad(0);
        timelinePoint_->SetScale(0);
        return host::Sequence(object())
            .Append(host::Change(object(), 0, 1, 0.8f, [this](float part) { SetRoad(part); }))
            .Append(host::ScaleTo(*timelinePoint_, 1, 0.1f));
    }
    host::Tween IconBurst()
    {
        // The picture and the point grow to 1.5 while their common group fades out, all within 0.2
        // seconds. Scale and alpha aren't set back, so this is meant to play once for each entry.
        return host::Sequence(object())
            .Call([this] {
                effects_->object().SetActive(true);
                AudioHelper::PlayHaptic(HapticFeedback::LightImpact);
            })
            .Append(host::ScaleTo(effectIconImage_->object(), 1.5f, 0.2f))
            .Join(host::ScaleTo(*effectTimelinePoint_, 1.5f, 0.2f))
            .Join(host::FadeTo(*effects_, 0, 0.2f))
            .Call([this] { effects_->object().SetActive(false); });
    }

    /// Its units come out and cheer.
    void Welcome(const AgeConfig& age)
    {
        constexpr float kNameSize = 116, kPunch = 1.3f, kPunchSeconds = 0.35f;
        // The single unit makes room for the whole army, which stands in the same window.
        unit_->object().SetActive(false);
        army_->object().SetActive(true);
        army_->March(age, 0);
        nameText_->SetMaxSize(kNameSize);
        // The name starts too large and settles at 1. `OutBack` runs a little past its target, so
        // the name dips just below 1 before it rests.
        nameText_->object().SetScale(kPunch);
        host::ScaleTo(nameText_->object(), 1, kPunchSeconds).With(host::Ease::OutBack);
    }

    /// `distance` from the middle of the screen, in entries. Only the entry there is lit.
    void SetDistance(float distance)
    {
        // From one entry away onwards all look the same; the sign doesn't matter. At 0.5, halfway
        // between two entries, the scale is 0.91 and the group for unknown ages has an alpha of
        // 0.8.
        const float away = std::min(1.f, std::abs(distance));
        const host::Color light = host::Lerp(host::kWhite, {0.5f, 0.5f, 0.55f, 1}, away);
        window_->SetActive(std::abs(distance) < 2); // an invisible entry needs no pictures
        window_->SetScale(host::Lerp(1, 0.82f, away));
        iconImage_->color = unit_->color = frame_->color = light;
        unknown_->alpha = host::Lerp(1, 0.6f, away);
        // Fades twice as fast as the rest and is gone at a distance of 0.5. Two neighbours are 1
        // apart, so their texts can't both be visible at once.
        texts_->alpha = std::max(0.f, 1 - 2 * away);
    }

private:
    // `part` runs from 0 to 1: 0.5 gives a width of 368. The height stays as it is.
    void SetRoad(float part) { timeline_->SetSize({kRoad * part, timeline_->size().y}); }

    // The road, its point and the texts aren't below the window. `SetDistance` can hide or shrink
    // the window without touching them, and without undoing what `Init` chose for the children
    // inside.
    host::Child<host::Object> window_{*this, "Window"};
    host::Child<AgePicture> iconImage_{*this, "Window/IconImage"};
    host::Child<UnitPicture> unit_{*this, "Window/Unit"};
    host::Child<Parade> army_{*this, "Window/Army"};
    host::Child<host::CanvasGroup> unknown_{*this, "Window/Unknown"};
    host::Child<host::Graphic> frame_{*this, "Window/Frame"};
    host::Child<host::CanvasGroup> effects_{*this, "Effects"};
    host::Child<AgePicture> effectIconImage_{*this, "Effects/EffectIconImage"};
    host::Child<host::Object> effectTimelinePoint_{*this, "Effects/EffectTimelinePoint"};
    host::Child<host::Object> timeLineBackground_{*this, "TimeLineBackground"};
    host::Child<host::Object> timeline_{*this, "Timeline"};
    host::Child<host::Object> timelinePoint_{*this, "TimelinePoint"};
    host::Child<host::CanvasGroup> texts_{*this, "Texts"};
    host::Child<host::Text> nameText_{*this, "Texts/NameText"};
    host::Child<host::Text> timeText_{*this, "Texts/TimeText"};
    host::Child<host::Text> descriptionText_{*this, "Texts/DescriptionText"};
};

/// The map of ages. After an evolution it shows the way to the new age, and then opens the screen from which the player
/// came.
class EvolveMapUiView final : public UiPrismView, public host::ILateFrame {
    void Describe(host::Fields& f) override { f("UnlockAnimDelay", unlockAnimDelay_); }

    void Setup() override
    {
        Listen<IOpenRemovedListener>([this] { Leave(); });
        // Has to come before `Animate` and `ShowAt`, which both work on `entries_`.
        MakeEntries();
        if (entity().hasEvolveMapAnimation()) {
            const EvolveMapAnimationComponent& way = entity().evolveMapAnimation();
            Animate(way.PreviousAge, way.NextAge);
            continueButton_->AddClickListener([this] { Continue(); });
        } else {
            ShowAt(float(contexts().game.currentAge()));
            continueLabel_->SetKey("General/Close"); // "Continue" would seem to lead to the next age
            continueButton_->AddClickListener([this] { entity().isOpen(false); });
        }
        ComeUp(object());
        OnLateFrame(); // now, for the first picture
    }
    // Both click handlers only take `Open` away and so end up here. Touches stop at once, but the
    // entity is marked as destroyed only after the fade, so that the map stays visible until then.
    void Leave()
    {
        group_->blocksTouches = false;
        GameContext& game = contexts().game;
        const double potions = GetCurrencyAmountOwned(game, CurrencyType::SkillPotions);
        AddAmountDisplayed(game, CurrencyType::SkillPotions, potions).isParticlesSpawn(true);
        host::FadeTo(*group_, 0, 0.2f).OnComplete([&map = entity()] { map.isDestroyed(true); });
    }

    // Spreads the entries evenly around the middle of the content. With 5 ages the way is 2944,
    // and they stand at -1472, -736, 0, 736 and 1472. The timeline must have at least one age, as
    // the size is unsigned and 1 is taken from it.
    void MakeEntries()
    {
        const GameContext& game = contexts().game;
        const auto& ages = GetCurrentTimeLineConfig(game).Ages;
        const float way = EvolveMapEntry::kRoad * float(ages.size() - 1);
        entries_.resize(ages.size());
        scroll_->content().SetSizeDelta({way, 0}); // wider than the screen
        // From right to left, so that each entry covers the road that leads to the next one.
        for (size_t i = ages.size(); i-- > 0;) {
            host::Object& entry = host::Instantiate(*host::FindTemplate("EvolveMapEntry"), &scroll_->content());
            entry.SetAnchoredPosition({EvolveMapEntry::kRoad * float(i) - way / 2, 0});
            // Made from the last to the first, but still stored by age, since the other methods
            // use the age as index.
            entries_[i] = entry.get<EvolveMapEntry>();
            entries_[i]->Init(game, int32_t(i), *ages[i]);
        }
    }

    /// Fractions lie between two entries.
    void ShowAt(float entry)
    {
        // With 5 ages, 1.5 becomes 1.5 / 4 = 0.375. A timeline with a single age has nowhere to
        // scroll, and the test avoids a division by zero.
        const float last = float(entries_.size() - 1);
        scroll_->SetNormalizedPosition({last > 0 ? entry / last : 0, 1});
    }
    void OnLateFrame() override
    {
        // The reverse of `ShowAt`: 0.375 gives 1.5 again, so entry 1 gets -0.5 and entry 2 gets
        // 0.5. Reading the scroll position itself lights the entries alike whether a finger or a
        // tween moves them.
        const float middle = scroll_->normalizedPosition().x * float(entries_.size() - 1);
        for (size_t i = 0; i < entries_.size(); ++i) entries_[i]->SetDistance(float(i) - middle);
    }

    void Animate(int32_t previousAge, int32_t nextAge)
    {
        // Dragging would fight with the tween that scrolls, and leaving early would cut off the
        // celebration. Both stay locked until the burst is over.
        dragBackground_->catchesTouches = false;
        buttonCanvasGroup_->alpha = 0;
        continueButton_->SetInteractable(false);
        ShowAt(float(previousAge));
        host::Sequence unlock(object());
        unlock.Wait(unlockAnimDelay_);
        // Each age passed gets its own step: from 1 to 3, first the road to 2 and then the road to
        // 3. The scroll takes 1 second and the road with its point 0.9, so the point appears just
        // before its entry reaches the middle.
        for (int32_t age = previousAge + 1; age <= nextAge; ++age) {
            unlock.Append(entries_[size_t(age)]->TimelineFill());
            unlock.Join(host::Change(object(), float(age - 1), float(age), 1, [this](float entry) { ShowAt(entry); }));
        }
        unlock.Call([this, nextAge] { Celebrate(nextAge); });
        unlock.Append(entries_[size_t(nextAge)]->IconBurst());
        // The button works before it starts to fade in, so a quick tap already counts.
        unlock.Call([this] {
            continueButton_->SetInteractable(true);
            dragBackground_->catchesTouches = true;
        });
        unlock.Append(host::FadeTo(*buttonCanvasGroup_, 1, 0.3f));
        unlock_ = unlock;
    }

    // These tweens aren't part of the sequence in `Animate`, so they run on while it goes ahead
    // with the burst.
    void Celebrate(int32_t age)
    {
        constexpr float kFlashSeconds = 0.15f, kGlorySeconds = 0.4f;
        const GameContext& game = contexts().game;
        entries_[size_t(age)]->Welcome(*GetCurrentTimeLineConfig(game).Ages[size_t(age)]);
        flash_->color.a = 0.9f;
        host::FadeTo(*flash_, 0, kFlashSeconds).With(host::Ease::InQuad);
        host::FadeTo(*glory_, 1, kGlorySeconds);
        confetti_->Burst();
        AudioHelper::PlaySfx(game.audioConfig()->SfxConfig.WinBattle);
    }

    // The base value is 1 if the evolution was opened from home and 0 if from its tab. Without a
    // value the player lands on the upgrades. The feature's entity must exist, as it isn't tested.
    void Continue()
    {
        entity().isOpen(false);
        if (contexts().game.GetEntityWithFeature(Features::EvolveOnHome)->baseValueOr(0) > 0)
            OpenMainScreen(contexts().ui, MainScreenType::Home);
        else
            OpenUpgradeTab(contexts().ui, UpgradeTabType::Upgrades);
        object().SetLastSibling(); // it fades above the screen that it has opened
    }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::ScrollView> scroll_{*this, "ScrollRect"};
    host::Child<host::Graphic> dragBackground_{*this, "ScrollRect/DragBackground"};
    host::Child<host::CanvasGroup> buttonCanvasGroup_{*this, "ButtonCanvasGroup"};
    host::Child<PrismButton> continueButton_{*this, "ButtonCanvasGroup/ContinueButton"};
    host::Child<host::Text> continueLabel_{*this, "ButtonCanvasGroup/ContinueButton/Label"};
    host::Child<host::CanvasGroup> glory_{*this, "Glory"};
    host::Child<host::Graphic> flash_{*this, "Flash"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
    // Seconds of rest on the previous age before the road begins to fill.
    float unlockAnimDelay_ = 1.5f;
    std::vector<EvolveMapEntry*> entries_;
    Motion unlock_;
};

HOST_BEHAVIOUR(RoadOfChevrons);
HOST_BEHAVIOUR(EvolveMapEntry);
HOST_BEHAVIOUR(EvolveMapUiView);

} // namespace
