/*
 * Draws a reward track as rows, each with a free and a paid button, a level bubble and a piece of
 * the progress line. `CreateEntry` builds a row and ties its buttons to their tiers; afterwards
 * listeners on the tier redraw the button. A tap on a claimable tier only sets `TryClaim`, and the
 * button changes once the tier does. `ShowProgress` writes to the rows created so far, so the rows
 * must come first.
 */
#include "rewards/reward_track_views.h"

#include "currency/flying_coins.h"
#include "host/data/record.h"
#include "host/scene/input.h"
#include "host/scene/scene.h"
#include "host/scene/template.h"
#include "rewards/reward_track.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/animations.h"
#include "ui/scrolling.h"

HOST_BEHAVIOUR(RewardTrackButton);
HOST_BEHAVIOUR(RewardTrackLevelBubble);
HOST_BEHAVIOUR(RewardTrackEntry);

void RewardTrackButton::Describe(host::Fields& fields)
{
    fields("AheadColor", aheadColor_)("ReachedColor", reachedColor_);
    fields("ClaimableColor", claimableColor_)("ClaimedColor", claimedColor_);
}

// To be called once for a button, as each call adds another click listener.
void RewardTrackButton::Init(GameEntity& tier, std::function<void(GameEntity&)> openBuyPassView)
{
    tier_ = tier;
    openBuyPassView_ = std::move(openBuyPassView);
    button_->AddClickListener([this] {
        if (GameEntity* tapped = tier_.get()) ClaimReward(*tapped);
    });
    subscriptions_.Watch<IAffordableListener, IAffordableRemovedListener, ILockedRemovedListener, IClaimedListener>(
        tier, [this] { UpdateUi(); });
    subscriptions_.Listen<IClaimedListener>(tier, [this] { Celebrate(); });
}

void RewardTrackButton::UpdateUi()
{
    const GameEntity* tier = tier_.get();
    if (!tier || !tier->reward()) return;
    const bool claimable = IsTierClaimable(*tier);
    // Must come before `IsFeatureEnabled` is asked, which answers for the reward that the cell
    // holds.
    cell_->Show(*tier->reward().get());
    // Shown only when the closed feature is the one thing in the way, so never together with the
    // badge.
    cell_->SetFeatureLockEnabled(tier->isAffordable() && !tier->isLocked() && !tier->isClaimed() &&
                                 !cell_->IsFeatureEnabled());
    cellGroup_->alpha = tier->isClaimed() ? 0.4f : 1;
    tick_->SetActive(tier->isClaimed());
    lock_->SetActive(tier->isLocked());
    badge_->SetActive(claimable);
    // The first match wins: a tier that is reached but still locked isn't claimable and gets
    // `reachedColor_`.
    plate_->color = arrow_->color = tier->isClaimed()      ? claimedColor_
                                    : claimable            ? claimableColor_
                                    : tier->isAffordable() ? reachedColor_
                                                           : aheadColor_;
    PlayClaimableAnimation(claimable);
}

void RewardTrackButton::ClaimReward(GameEntity& tier)
{
    // Tested first, so a locked tier leads to the pass whether it is reached or not.
    if (tier.isLocked()) return openBuyPassView_(tier);
    if (!IsTierClaimable(tier)) {
        if (!host::input().isDoubleClick()) cell_->OpenPreview(); // otherwise the first click has just claimed it
        return;
    }
    BurstFrom(*tier.reward().get(), cell_->object());
    // Only a request: `RewardTrackClaimSystem` tests the tier again before it marks it claimed.
    tier.isTryClaim(true);
}

void RewardTrackButton::PlayClaimableAnimation(bool claimable)
{
    // Stores the new state and compares the old one, so a redraw without a change doesn't restart
    // a running pulse.
    if (std::exchange(isPulsing_, claimable) == claimable) return;
    // The former pulse may have left the body enlarged.
    body_->SetScale(1);
    pulse_ = claimable ? LoopingPulseWithDelaySequence(*body_, 1.04f, 1, 1.2f, 0.14f, host::kEndless) : host::Tween();
}

void RewardTrackButton::Celebrate()
{
    BounceAppearSequence(*tick_, 0, 1, 0.35f);
    pulse_ = host::PunchScale(*body_, 0.12f, 0.35f);
    confetti_->Burst();
    AudioHelper::PlaySfx(GameOf(*tier_.get()).audioConfig()->SfxConfig.RewardClaim);
}

void RewardTrackLevelBubble::Describe(host::Fields& fields)
{
    fields("NormalColor", normalColor_)("CompletedColor", completedColor_);
}

void RewardTrackLevelBubble::Setup(int32_t number, bool completed)
{
    face_->color = completed ? completedColor_ : normalColor_;
    // Number 0 stands for a row without a number: it shows the icon instead, whatever `completed`
    // says.
    completedIcon_->SetActive(number == 0);
    number_->object().SetActive(number != 0);
    number_->SetText(number);
}

void RewardTrackUiView::Describe(host::Fields& fields) { fields("EntryPrefab", entryPrefab_); }

// A null tier hides the button on its side, so a row can have a reward on one track only.
// `entries_` and `numbers_` must grow together, as `ShowProgress` reads both by the same index.
RewardTrackEntry& RewardTrackUiView::CreateEntry(int32_t number, GameEntity* freeTier, GameEntity* paidTier)
{
    host::Object& row = host::Instantiate(*host::FindTemplate(entryPrefab_), &scrollRect_->content());
    row.SetName("Tier" + std::to_string(number));
    RewardTrackEntry& entry = *row.get<RewardTrackEntry>();
    for (const auto& [button, tier] : {std::pair(entry.free.get(), freeTier), std::pair(entry.paid.get(), paidTier)}) {
        button->object().SetActive(tier != nullptr);
        if (tier) button->Init(*tier, [this](GameEntity& locked) { OpenBuyPassView(locked); });
    }
    entry.bubble->Setup(number, false);
    entries_.push_back(&entry);
    numbers_.push_back(number);
    return entry;
}

// The position counts in rows, with 0 at the first bubble. At 1.3, rows 0 and 1 are completed with
// their lines at 1 and 0.8, and row 2 is open with its line at 0.
void RewardTrackUiView::ShowProgress(float position)
{
    for (size_t i = 0; i < entries_.size(); ++i) {
        const float beyond = position - float(i);
        entries_[i]->bubble->Setup(numbers_[i], beyond >= 0);
        entries_[i]->line->fillAmount = std::clamp(beyond + 0.5f, 0.f, 1.f); // the bubble stands in the row's middle
    }
}

// Turns an amount into a row position. The thresholds must ascend, one for each row. With 10, 20
// and 40, an amount of 25 has reached 2 of them and is a quarter of the way to the third:
// Lerp(0.3, 0.7, 0.25) = 0.4, so the position is 1.4.
void RewardTrackUiView::ShowProgress(double amount, std::span<const double> thresholds)
{
    const size_t reached = size_t(std::ranges::upper_bound(thresholds, amount) - thresholds.begin());
    // Position 0 would complete the first bubble already, so nothing reached has to be -1. This
    // also covers an empty list.
    if (reached == 0) return ShowProgress(-1.f);
    // There is no next threshold to measure against; one row past the last fills its line to the
    // end.
    if (reached == thresholds.size()) return ShowProgress(float(reached));
    constexpr float kCovered = 0.3f; // of the way between two bubbles, by each of them
    const double last = thresholds[reached - 1];
    // Never divides by zero: `upper_bound` makes the next threshold greater than the amount, and
    // the last one is at most the amount.
    const auto part = float((amount - last) / (thresholds[reached] - last));
    // An amount right on a threshold ends at the bubble itself; anything more jumps to where the
    // line shows again.
    ShowProgress(float(reached - 1) + (part > 0 ? host::Lerp(kCovered, 1 - kCovered, part) : 0));
}

// A popup is inactive while it is set up, and inactive objects have no sizes yet.
void RewardTrackUiView::OnLateFrame()
{
    // Taken out on the first frame, so the view scrolls once for a request and then leaves the
    // position to the player. An index beyond the rows is dropped as well.
    const std::optional<size_t> focus = std::exchange(focus_, std::nullopt);
    if (!focus || *focus >= entries_.size()) return;
    // The scroll position is worked out from sizes, so the layout has to be done first.
    host::Scene::current().Layout();
    scrollRect_->SetNormalizedPosition(CalculateFocusedScrollPosition(*scrollRect_, entries_[*focus]->object()));
}
