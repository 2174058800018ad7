// Season popups: the three offers of the pass, and what is left of a season that has ended.

#include "app/translate.h"
#include "calendar/schedule.h"
#include "currency/flying_coins.h"
#include "currency/price_button.h"
#include "rewards/reward_box.h"
#include "rewards/rewards.h"
#include "savegame/records/events.h"
#include "season/last_chance.h"
#include "season/pass.h"
#include "season/reward_sums.h"
#include "season/season.h"
#include "season/tiers.h"
#include "season/unclaimed.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

/// Shows a sum of rewards. The sum ends with the popup.
class RewardSumUiView : public UiPrismView {
protected:
    /// The box grows with its rows; with more than three it scrolls.
    void Show(GameEntity& sum)
    {
        constexpr size_t kMostRows = 3;
        constexpr float kGap = 12, kSide = 20, kRim = 52;
        // Kept first, because `Cleanup` destroys what is stored here: from this call on the popup
        // owns the sum.
        sum_ = sum;
        rewardBox_->SetRewards(sum);
        const float width = rewardBox_->object().size().x, step = rewardBox_->cellSize().x + kGap;
        // The last cell in a row needs no gap after it, so one gap is added to the width. At a
        // width of 640 and a step of 150 that is 612 / 150, so 4 cells. The box must have room for
        // at least one, as the next line divides by this.
        const auto inARow = size_t((width - 2 * kSide + kGap) / step);
        // Rounds up: with 4 in a row, 9 rewards take 3 rows. An empty sum still gets one row, and
        // more than three rows count as four.
        const size_t rows = std::clamp<size_t>((sum.rewards().size() + inARow - 1) / inARow, 1, kMostRows + 1);
        // Four rows are cut to 3.3, so that a strip of the next row shows that there is more to
        // scroll to.
        rewardBox_->object().SetSize({width, kRim + step * std::min(float(rows), kMostRows + 0.3f)});
    }
    void Cleanup() override
    {
        // The reference is empty if the popup was closed before anything was shown.
        if (sum_) DestroyWithRewards(*sum_.get());
    }
    void Close() { entity().isOpen(false); }

    GameEntityRef sum_;

private:
    host::Child<RewardBox> rewardBox_{*this, "RewardBox"};
};

class PassOfferUiView : public RewardSumUiView {
protected:
    void SellPass() { buyPassButton_->Init(SlayerPassProduct(contexts().game), contexts()); }

private:
    host::Child<IapButtonView> buyPassButton_{*this, "BuyPassButton"};
};

/// Closes when the store has answered, or when the season ends.
class RunningPassOfferUiView : public PassOfferUiView {
protected:
    /// Shows the paid rewards of so many tiers.
    void Offer(size_t tiers)
    {
        const GameEntity& season = *entity().eventRef().get();
        std::vector<GameEntityRef> rewards;
        // Tier indices start at 0, so 3 takes the tiers 0, 1 and 2.
        for (const GameEntityRef& tier : season.rewardTracks().PaidTrackRewards->rewards())
            if (size_t(tier->index()) < tiers) AddRewardEntityToList(contexts().game, rewards, *tier->reward().get());
        GameEntity& sum = contexts().game.CreateEntity();
        sum.AddRewards(std::move(rewards));
        Show(sum);
        SellPass();
        Listen<IAnyIapPurchaseProcessingRemovedListener>([this] { Close(); });
        // Hears of the end of other events too, so it closes only if its own season is gone or no
        // longer active.
        Watch<IAnyActiveEventRemovedListener>([this] {
            if (!entity().eventRef() || !entity().eventRef()->isActiveEvent()) Close();
        });
    }
};

class SlayerSeasonPassUiView final : public RunningPassOfferUiView {
    void Setup() override
    {
        // A track gets no more tiers than there are thresholds, so this number covers the whole
        // paid track.
        Offer(TierThresholds(contexts().game).size());
        if (contexts().game.hasPlayerName()) playerName_->SetPlainText(contexts().game.playerName());
    }
    host::Child<host::Text> playerName_{*this, "PlayerName"};
};

class SlayerSeasonPassCallForActionUiView final : public RunningPassOfferUiView {
    void Setup() override
    {
        // Needs a running season, as its record is read without a check.
        const int32_t tier = GetCurrentTier(contexts().game, GetRunningSeason(contexts().game).record->SkullAmount);
        tierLabel_->SetText(tier);
        // One more than the tier's index, so that this tier is included: for tier 4 the offer sums
        // up the tiers 0 to 4.
        Offer(size_t(tier) + 1);
    }
    host::Child<host::Text> tierLabel_{*this, "TierLabel"};
};

// Shows an offer that was prepared beforehand, with its own rewards and count. It therefore needs
// no running season and isn't closed by the end of one; it closes when the offer has been claimed.
class SlayerSeasonPassLastChanceView final : public PassOfferUiView {
    void Setup() override
    {
        GameEntity& offer = *entity().gameEntityRef().get();
        tierLabel_->SetText(offer.count());
        Show(offer);
        SellPass();
        Watch<IClaimedListener>(offer, [this, &offer] {
            if (offer.isClaimed()) Close();
        });
    }
    void Cleanup() override
    {
        // Has to come before the base's `Cleanup`, which destroys the offer that is marked here.
        if (sum_) MarkLastChanceSeen(*sum_.get());
        RewardSumUiView::Cleanup();
    }
    host::Child<host::Text> tierLabel_{*this, "TierLabel"};
};

/// The player can only close it by taking the rewards.
class SlayerSeasonEndedUiView final : public RewardSumUiView {
    void Setup() override
    {
        GameEntity& rewards = *entity().gameEntityRef().get();
        titleText_->SetText(
            Translate("Events", "SeasonXEnded", GetSeasonIndex(PastSeasonOf(rewards).StartDateUtc) + 1));
        Show(rewards);
        // A tap on the background takes the rewards just as the button does, so that none are lost
        // by tapping the popup away.
        for (PrismButton* button : {claimButton_.get(), backgroundButton_.get()})
            button->AddClickListener([this, &rewards] {
                // The bursts start from the reward entities, so they come before `Close`, whose
                // cleanup destroys them.
                for (const GameEntityRef& reward : rewards.rewards()) BurstFrom(*reward.get(), claimButton_->object());
                ClaimUnclaimedRewards(rewards);
                Close();
            });
        // If the clock is corrected and the season turns out to be still running, the popup closes
        // without a claim. The record is left as it was, so the rewards can be offered again after
        // the real end.
        Watch<IAnyActiveEventListener>([this, &rewards] {
            if (!IsSeasonOver(rewards)) Close();
        });
    }
    host::Child<host::Text> titleText_{*this, "Ribbon/Title"};
    host::Child<PrismButton> claimButton_{*this, "ClaimButton"};
    host::Child<PrismButton> backgroundButton_{*this, "BackgroundButton"};
};

HOST_BEHAVIOUR(SlayerSeasonPassUiView);
HOST_BEHAVIOUR(SlayerSeasonPassCallForActionUiView);
HOST_BEHAVIOUR(SlayerSeasonPassLastChanceView);
HOST_BEHAVIOUR(SlayerSeasonEndedUiView);

} // namespace
