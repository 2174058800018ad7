// Fortune wheel views: its screen, and its button on the home screen.
#include "ads/ad_info.h"
#include "ads/ad_service.h"
#include "app/feature_names.h"
#include "app/time_text.h"
#include "app/translate.h"
#include "config/fortune_wheel_config.h"
#include "currency/flying_coins.h"
#include "currency/inline_sprites.h"
#include "host/clock.h"
#include "host/random.h"
#include "host/scene/input.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "rewards/reward_look.h"
#include "shop/wheel/fortune_wheel.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/button.h"
#include "ui/confetti.h"
#include "ui/notifications.h"
#include "ui/unique_views.h"
#include "ui/view.h"

namespace {

// One field of the disc. The screen fills it with Show and calls Celebrate when the wheel has
// stopped there.
class FortuneWheelSlotView final : public host::Behaviour {
public:
    void Show(const GameEntity& slot)
    {
        static constexpr float kIconScales[] = {0.78f, 0.9f, 1}; // by RewardSize
        const FortuneWheelReward& data = *slot.fortuneWheelRewardData();
        const RewardLook look = LookOf(slot);
        // A slot that ExchangeMaxedSlots has turned into gems no longer has the type of its
        // configured reward, so it takes the general icon instead of the config's.
        icon_->sprite = slot.rewardType() == data.Reward->type() ? data.RewardSprite : look.icon;
        icon_->object().SetScale(kIconScales[size_t(data.RewardSize)]);
        amount_->SetText(look.amount);
    }
    void Celebrate()
    {
        glow_->color.a = 1;
        motion_.Complete();
        motion_ = host::Sequence(object())
                      .Append(host::ScaleTo(*prize_, 1.45f, 0.25f).With(host::Ease::OutBack))
                      .Wait(0.6f)
                      .Append(host::ScaleTo(*prize_, 1, 0.3f))
                      .Join(host::FadeTo(*glow_, 0, 0.6f));
    }

private:
    host::Child<host::Object> prize_{*this, "Prize"};
    host::Child<host::Image> glow_{*this, "Glow"};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Text> amount_{*this, "Amount"};
    Motion motion_;
};

// The wheel's screen, which follows the wheel entity: Pending set leads to Spin, Pending removed
// to Land, and changed counts redraw the button through ShowSpins. A tap just asks for a spin; the
// systems draw the slot, and the disc is turned to fit.
class FortuneWheelUiView final : public UiPrismView, public host::IFrame {
    void Setup() override
    {
        GameEntity* wheel = TryGetCurrentWheel(contexts().game);
        if (!wheel) return void(entity().isDestroyed(true));
        wheel_ = wheel;
        slotDegrees_ = 360 / float(wheel->rewards().size());
        for (const GameEntityRef& slot : wheel->rewards()) {
            host::Object& field = host::Instantiate(*host::FindTemplate("shop/wheel_slot"), disc_.get());
            // With 8 slots, slot 2 sits at -90 degrees, so turning the disc to +90 brings it under
            // the pointer. The views are pushed in the order of the slots' indexes, which lets
            // index() look them up later.
            field.SetRotation(-slotDegrees_ * float(slot->index()));
            slots_.push_back(field.get<FortuneWheelSlotView>());
        }
        spin_->AddClickListener([this] {
            if (wheel_) wheel_->isActivate(true);
        });
        // Who taps on while the wheel turns hasn't seen that the next spin takes a video. After a second, he has.
        spin_->SetClickCondition([this] {
            // There are three ways through: the button shows no video, the present run of taps
            // began no earlier than the last landing, or a second has passed since.
            return !video_->isActive() || host::input().tappingSince() >= lastLanding_ ||
                   host::clock().unscaledTime() - lastLanding_ >= 1;
        });
        Watch<IPendingListener, IPendingRemovedListener>(*wheel,
                                                         [=, this] { wheel->isPending() ? Spin(*wheel) : Land(); });
        Watch<IFreeSpinsLeftListener, IAdSpinsLeftListener, IRemainingSecondsListener>(*wheel, [this] { ShowSpins(); });
        Watch<IAnyAdStateListener>([this] { ShowSpins(); });
    }
    void OnStart() override
    {
        if (!wheel_) return;
        for (const GameEntityRef& slot : wheel_->rewards()) slots_[size_t(slot->index())]->Show(*slot.get());
    }

    void ShowSpins()
    {
        const GameEntity* wheel = wheel_.get();
        if (!wheel) return;
        const WheelConfig& config = WheelConfigOf(*wheel);
        spinsLeft_->SetText(
            Translate("FortuneWheel", "SpinsLeft", SpinsLeft(*wheel), config.DailyFreeSpins + config.DailyAdSpins));
        next_->SetActive(wheel->hasRemainingSeconds() && wheel->adSpinsLeft() < config.DailyAdSpins);
        // Shows at least one second, so the text doesn't read zero while the next spin is being
        // given back.
        const host::TimeSpan wait = host::TimeSpan::Seconds(double(std::max<int64_t>(wheel->remainingSecondsOr(0), 1)));
        nextText_->SetText(Translate("FortuneWheel", "AdditionalSpinsInTime", "+1", Format(wait, 2)));

        // The same order as in FortuneWheelSpinSystem, so the button shows what a tap will use up.
        const bool isFree = wheel->freeSpinsLeft() > 0;
        const bool isForVideo = !isFree && wheel->adSpinsLeft() > 0;
        const bool canSpin =
            !wheel->isPending() && (isFree || (isForVideo && IsAdReady(contexts().game, AdPlacements::FortuneWheel)));
        freeSpinHint_->SetActive(isFree);
        video_->SetActive(isForVideo);
        spin_->SetInteractable(canSpin);
        spinFace_->color = !canSpin ? offColor_ : isFree ? freeColor_ : videoColor_;
    }

    /// Turns back a little, then five times round, and stops at a random place inside the chosen slot.
    void Spin(const GameEntity& wheel)
    {
        constexpr float kPullSeconds = 0.25f;
        ShowSpins();
        const auto chosen = std::ranges::find_if(wheel.rewards(), [](auto& slot) { return slot->isChosenReward(); });
        if (chosen == wheel.rewards().end()) return; // its event ended in this frame, and the prize is paid
        // Kept until Land, because the slot has lost its ChosenReward flag by then.
        chosen_ = *chosen;
        BurstFrom(*chosen_.get(), *prizePlace_);
        const float from = std::fmod(disc_->rotation(), 360.f);
        // With 45 degrees a slot, index 2 and an offset of 0.2, this is 99 - 2160 = -2061. Offsets
        // up to 0.36 stay inside the slot, whose edges are at 0.5; the whole turns taken off don't
        // change which slot it is.
        const float to = slotDegrees_ * (float(chosen_->index()) + host::looksRandom().Range(-0.36f, 0.36f)) - 6 * 360;
        disc_->SetRotation(from);
        // Read after the disc has been set to the reduced angle, or OnFrame would take that jump
        // for a passing peg.
        field_ = fieldAtPointer();
        // Uses what is left of the slot's timer, so that the disc stops about when the prize is
        // claimed: 4 seconds leave 3.75 after the pull.
        const float seconds = std::max(float(chosen_->timerOr(0)) - kPullSeconds, 0.1f);
        turning_ = host::Sequence(object())
                       .Append(host::TurnTo(*disc_, from + 9, kPullSeconds))
                       .Append(host::Change(object(), 0, 1, seconds, [=, this](float part) {
                                   // Runs from the pulled angle at part 0 to the goal at part 1.
                                   // Halfway in time, 0.5 to the power of 2.6 is about 0.165, so
                                   // some 83 percent of the way is done. The easing is linear
                                   // because the power already slows the disc.
                                   disc_->SetRotation(std::lerp(to, from + 9, std::pow(1 - part, 2.6f)));
                               }).With(host::Ease::Linear));
    }
    void Land()
    {
        // Emptied at once, so that a call without a running spin does nothing and OnFrame stops
        // ticking.
        const GameEntity* slot = std::exchange(chosen_, {}).get();
        if (!slot) return;
        lastLanding_ = host::clock().unscaledTime();
        // If the spin was ended early, this puts the disc on its final angle at once.
        turning_.Complete();
        ShowSpins();
        slots_[size_t(slot->index())]->Celebrate();
        const bool isLarge = slot->fortuneWheelRewardData()->RewardSize == RewardSize::Large;
        if (isLarge) confetti_->Burst();
        AudioHelper::PlaySfx(isLarge ? sounds().WheelJackpot : sounds().WheelWin);
    }

    // Rounds to the nearest field, so the number changes at the edge between two: at 45 degrees a
    // slot, 22 gives 0 and 23 gives 1. The rotation isn't reduced, so the result can be negative
    // or beyond the number of slots.
    int fieldAtPointer() const { return int(std::lround(disc_->rotation() / slotDegrees_)); }
    /// Each peg that passes knocks the pointer aside.
    void OnFrame(float) override
    {
        if (!chosen_ || std::exchange(field_, fieldAtPointer()) == fieldAtPointer()) return;
        pointer_->SetRotation(22);
        flick_ = host::TurnTo(*pointer_, 0, 0.22f).With(host::Ease::OutBack);
        // Different sounds in turn: the second of two equal ones wouldn't be heard so soon after the first.
        const std::vector<host::AudioClip>& ticks = sounds().WheelTick;
        // Neighbouring numbers pick different clips if there are at least two. The abs is needed
        // because the disc turns to negative angles.
        AudioHelper::PlaySfx(ticks[size_t(std::abs(field_)) % ticks.size()], 0.7f);
    }
    const SfxConfig& sounds() const { return contexts().game.audioConfig()->SfxConfig; }
    void Describe(host::Fields& fields) override
    {
        fields("FreeColor", freeColor_)("VideoColor", videoColor_)("OffColor", offColor_);
    }

    host::Child<host::Object> disc_{*this, "Disc"};
    host::Child<host::Object> pointer_{*this, "Pointer"};
    host::Child<host::Object> prizePlace_{*this, "PrizePlace"};
    host::Child<host::Text> spinsLeft_{*this, "SpinsLeft/Label"};
    host::Child<host::Object> freeSpinHint_{*this, "FreeSpinHint"};
    host::Child<host::Object> next_{*this, "NextSpin"};
    host::Child<host::Text> nextText_{*this, "NextSpin/Label"};
    host::Child<PrismButton> spin_{*this, "Spin"};
    host::Child<host::Image> spinFace_{*this, "Spin/Face"};
    host::Child<host::Object> video_{*this, "Spin/Video"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
    host::Color freeColor_, videoColor_, offColor_;

    GameEntityRef wheel_;
    GameEntityRef chosen_; // while it turns
    std::vector<FortuneWheelSlotView*> slots_;
    double lastLanding_ = 0; // in the clock's unscaled time
    float slotDegrees_ = 0;
    int field_ = 0;
    Motion turning_;
    Motion flick_;
};

class FortuneWheelButtonUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity* wheel = TryGetCurrentWheel(contexts().game);
        if (!wheel) return object().SetActive(false);
        GameEntity& feature = *contexts().game.GetEntityWithFeature(Features::FortuneWheel);
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, kFortuneWheelView); });
        badge_->Init(*wheel);
        Watch<ILockedRemovedListener>(feature, [&] { object().SetActive(!feature.isLocked()); });
        Watch<IFreeSpinsLeftListener, IAdSpinsLeftListener>(*wheel, [this] { ShowSpins(); });
        // The tag is put together in code, so it must be written again when the texts change.
        host::texts().changed().Listen(object(), [this] { ShowSpins(); });
    }
    /// Only the first spin of a day is free.
    void ShowSpins()
    {
        // The texts can change while the view isn't linked to an entity; then there is nothing to
        // show.
        const GameEntity* wheel = isLinked() ? TryGetCurrentWheel(contexts().game) : nullptr;
        if (!wheel) return;
        tag_->SetText(wheel->freeSpinsLeft() > 0 ? Translate("General/Free")
                                                 : host::Format("{0} {1}", InlineSprites::Video, wheel->adSpinsLeft()));
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Text> tag_{*this, "Tag/Label"};
    host::Child<NotificationView> badge_{*this, "Badge"};
};

HOST_BEHAVIOUR(FortuneWheelSlotView);
HOST_BEHAVIOUR(FortuneWheelUiView);
HOST_BEHAVIOUR(FortuneWheelButtonUiView);

} // namespace
