/*
 * Plays a card with a countdown in place of a video and answers whether the player waited for its
 * end. Show stops the game's time and hands out a task; OnFrame counts in unscaled time; the end
 * of the countdown or the skip button leads to Close, which completes the task once. Time runs
 * again as soon as the card closes or is destroyed.
 */
#include "ads/stand_in_ad_view.h"

#include "ads/ad_config.h"
#include "host/clock.h"
#include "host/scene/template.h"
#include "host/widgets/text.h"
#include "host/world/puppet.h"
#include "ui/animations.h"
#include "ui/button.h"
#include "ui/motion.h"

namespace {

class StandInAdView final : public host::Behaviour, public host::IFrame {
public:
    host::Task<bool> Show(host::Ads::Kind kind, float seconds)
    {
        const bool isRewarded = kind == host::Ads::Kind::Rewarded;
        seconds_ = seconds;
        speech_->SetKey(isRewarded ? "Shop/StandInRewardedAd" : "Shop/StandInAd");
        noReward_->SetActive(isRewarded);
        skip_->AddClickListener([this] { Close(false); });
        walker_->Rest("walk");
        PopInSequence(*container_, 0.5f, 1, 0.1f, host::Ease::OutQuad).IgnoreTimeScale();
        host::clock().SetTimeScale(0);
        // Fills in the bar and the number now, so that the card doesn't appear with the template's
        // values.
        Count();
        return answer_.task();
    }

private:
    void OnFrame(float) override
    {
        passed_ += host::clock().unscaledDelta();
        // The time scale is 0, so the walker is moved on by the unscaled step.
        walker_->OnClipStep(host::clock().unscaledDelta());
        if (passed_ >= seconds_) return Close(true);
        Count();
    }
    void Count()
    {
        bar_->fillAmount = passed_ / seconds_;
        // Rounded up: with 5 seconds in all, 0.2 passed still shows 5 and 4.2 passed shows 1.
        // OnFrame closes before a 0 could be drawn.
        const int left = int(std::ceil(seconds_ - passed_));
        if (std::exchange(shown_, left) == left) return;
        number_->SetText(left);
        // Brings the last punch to its end first, so that the new one doesn't start from a
        // half-scaled number.
        punch_.Complete();
        punch_ = host::PunchScale(number_->object(), 0.3f, 0.3f, 6).IgnoreTimeScale();
    }
    void Close(bool isWatched)
    {
        constexpr float kFadeOutSeconds = 0.12f;
        // The card lives on while it fades, and OnFrame may call this again in that time. The
        // first answer stands.
        if (!isPlaying_) return;
        Stop();
        group_->blocksTouches = false;
        host::FadeTo(*group_, 0, kFadeOutSeconds).IgnoreTimeScale().OnComplete([this] { object().Destroy(); });
        answer_.Complete(isWatched);
    }
    void Stop()
    {
        // Sets the time scale back just once, so a later OnDestroy can't disturb a scale that
        // something else has set since.
        if (std::exchange(isPlaying_, false)) host::clock().SetTimeScale(1);
    }
    void OnDestroy() override { Stop(); }

    host::Child<host::CanvasGroup> group_{*this, "."};
    host::Child<host::Object> container_{*this, "Container"};
    host::Child<host::Puppet> walker_{*this, "Walker"};
    host::Child<host::Text> speech_{*this, "Speech"};
    host::Child<host::Image> bar_{*this, "Bar/Fill"};
    host::Child<host::Text> number_{*this, "Seconds"};
    host::Child<PrismButton> skip_{*this, "Skip"};
    host::Child<host::Object> noReward_{*this, "NoReward"};
    host::Completion<bool> answer_;
    float seconds_ = 0;
    float passed_ = 0;
    int shown_ = 0;
    bool isPlaying_ = true;
    Motion punch_;
};

class StandInBannerView final : public host::Behaviour {
    void OnWake() override { ground_->color = host::LoadConfig<AdConfig>("AdConfig")->BannerColor; }
    host::Child<host::Image> ground_{*this, "."};
};

HOST_BEHAVIOUR(StandInAdView);
HOST_BEHAVIOUR(StandInBannerView);

} // namespace

host::Task<bool> ShowStandInAd(host::Ads::Kind kind, float seconds)
{
    return host::Instantiate(*host::FindTemplate("StandInAdView"), nullptr).get<StandInAdView>()->Show(kind, seconds);
}
