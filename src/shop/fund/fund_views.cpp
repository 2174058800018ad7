// Vanguard fund views: its screen, where each tier stands before the landscape of its age, and its home button.
#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "backend/date_timers.h"
#include "config/age_config.h"
#include "config/iap_ids.h"
#include "currency/price_button.h"
#include "currency/products.h"
#include "rewards/reward_track.h"
#include "rewards/reward_track_views.h"
#include "shop/fund/vanguard_fund.h"
#include "ui/confetti.h"
#include "ui/landscape.h"
#include "ui/notifications.h"
#include "ui/unique_views.h"

namespace {

// Stored numbers start at 0 and shown ones at 1. Timeline 0 gives the age's own name, timeline 2
// with age 0 gives TimelineX with 3, and timeline 2 with age 4 adds AgeX with 5.
std::string PlaceOf(const GameEntity& tier, const AgeConfig& age)
{
    if (tier.requiredTimeline() == 0) return age.Name.Text();
    const std::string timeline = Translate("Timelines", "TimelineX", tier.requiredTimeline() + 1);
    return tier.requiredAge() == 0 ? timeline
                                   : timeline + " · " + Translate("Timelines", "AgeX", tier.requiredAge() + 1);
}

class VanguardFundUiView final : public RewardTrackUiView {
    void Setup() override
    {
        GameEntity& fund = *contexts().game.GetEntityWithFeature(Features::VanguardFund);
        const std::vector<GameEntityRef>& free = fund.rewardTracks().FreeTrackRewards->rewards();
        const std::vector<GameEntityRef>& paid = fund.rewardTracks().PaidTrackRewards->rewards();
        std::optional<size_t> firstToClaim;
        // The free track sets the count, and paid.at throws if the paid one is shorter. Entries
        // are numbered from 1 here, while tiers are indexed from 0.
        for (size_t i = 0; i < free.size(); ++i) {
            Dress(CreateEntry(int32_t(i) + 1, free[i].get(), paid.at(i).get()).object(), *free[i].get(), fund);
            if (!firstToClaim && (IsTierClaimable(*free[i].get()) || IsTierClaimable(*paid[i].get()))) firstToClaim = i;
        }
        // With nothing to claim, the count of reached tiers is the index of the first unreached
        // one, if they are reached in order. Of 8 tiers with 3 reached it is 3; with all 8 it is
        // held to 7. The track must not be empty, or the subtraction would wrap.
        FocusScrollViewOnItem(firstToClaim.value_or(std::min(ReachedTiers(fund), free.size() - 1)));

        GameEntity& pass = ProductOf(contexts().game, IapIds::VanguardFundPass);
        buy_->Init(pass, contexts());
        timer_->Init(fund);
        Watch<IHiddenListener, IHiddenRemovedListener>(pass, [this, &fund, &pass] {
            // Tests the offer before the next line can hide it, so the burst comes at the change
            // and not again while the offer stays hidden.
            if (fund.isPremium() && offer_->isActive() && object().isActive()) confetti_->Burst();
            offer_->SetActive(!pass.isHidden());
            countdown_->SetActive(!pass.isHidden());
        });
        Watch<IHiddenListener>(fund, [this, &fund] {
            // A fund that goes without having been bought closes the screen; a buyer keeps it
            // open.
            if (fund.isHidden() && !fund.isPremium()) entity().isOpen(false);
        });
    }
    // No other view opens: this presses the buy button on the same screen, so both ways to the
    // purchase share its handling.
    void OpenBuyPassView(GameEntity&) override
    {
        PrismButton& buy = *buy_->object().get<PrismButton>();
        buy.FakeClick(true);
        buy.CancelFakeClick(); // the finger's release won't reach it
    }

    static size_t ReachedTiers(const GameEntity& fund)
    {
        return size_t(std::ranges::count_if(fund.rewardTracks().FreeTrackRewards->rewards(),
                                            [](const GameEntityRef& tier) { return tier->isAffordable(); }));
    }
    void Dress(host::Object& row, GameEntity& tier, const GameEntity& fund)
    {
        const AgeConfig& age = GetAgeConfig(contexts().game, tier.requiredTimeline(), tier.requiredAge());
        row.find<Landscape>()->SetMap(age.MapPrefab);
        row.GetChild<host::Text>("Place/Label").SetText(PlaceOf(tier, age));
        Watch<IAffordableListener, IAffordableRemovedListener>(tier, [&] {
            row.GetChild("Shade").SetActive(!tier.isAffordable());
            // Index of the last reached tier: 3 reached give 2, none give -1. The cast comes first
            // because an unsigned 0 minus 1 would wrap to a huge number.
            ShowProgress(float(ReachedTiers(fund)) - 1);
        });
    }

    host::Child<host::Object> offer_{*this, "Offer"};
    host::Child<IapButtonView> buy_{*this, "Buy"};
    host::Child<host::Object> countdown_{*this, "Countdown"};
    host::Child<RemainingSecondsView> timer_{*this, "Timer"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
};

class VanguardFundButtonUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& fund = *contexts().game.GetEntityWithFeature(Features::VanguardFund);
        button_->AddClickListener([this] { OpenUniqueView(contexts().ui, kVanguardFundView); });
        badge_->Init(fund);
        // Unlocking, hiding and unhiding are watched, and the button shows only while the fund is
        // neither locked nor hidden.
        Watch<ILockedRemovedListener, IHiddenListener, IHiddenRemovedListener>(
            fund, [&] { object().SetActive(!fund.isLocked() && !fund.isHidden()); });
    }

    host::Child<PrismButton> button_{*this, "."};
    host::Child<NotificationView> badge_{*this, "Badge"};
};

HOST_BEHAVIOUR(VanguardFundUiView);
HOST_BEHAVIOUR(VanguardFundButtonUiView);

} // namespace
