// Season track view: the tab of the rewards.

#include "app/lists.h"
#include "calendar/season_look.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "host/scene/template.h"
#include "rewards/reward_track_views.h"
#include "season/pass.h"
#include "season/tiers.h"
#include "ui/bubbles.h"
#include "ui/scrolling.h"

namespace {

/// Two bubbles lead through the long list: to the last reward, and back to the tier that comes next.
class SlayerSeasonRewardTrackUiView final : public RewardTrackUiView {
    void Setup() override
    {
        const GameContext& game = contexts().game;
        const RewardTracksComponent& tracks = entity().eventRef()->rewardTracks();
        const std::vector<GameEntityRef>& free = tracks.FreeTrackRewards->rewards();
        const std::vector<GameEntityRef>& paid = tracks.PaidTrackRewards->rewards();
        // The paid track sets the number of entries; where the free one is shorter, the entry gets
        // null for it. The badge below goes on the last entry, so the loop has to run first and
        // the paid track can't be empty.
        for (size_t i = 0; i < paid.size(); ++i)
            CreateEntry(int32_t(i), i < free.size() ? free[i].get() : nullptr, paid[i].get());
        host::Instantiate(*host::FindTemplate("season/last_tier_badge"), &entries().back()->bubble->object())
            .get<host::Image>()
            ->sprite = GetSeasonalSlayerSeasonConfig(game).EventIcon;

        Watch<IAnyAmountDisplayedListener>([this, &game] {
            const double skulls = GetCurrencyAmountOwned(game, CurrencyType::Skulls);
            ShowProgress(skulls, TierThresholds(game));
            // The entry after the current tier, held to the last one: with 10 entries, tier 3
            // gives 4 and tier 9 stays at 9. Were the tier -1, the unsigned sum would wrap to 0,
            // the first entry.
            next_ = std::min(size_t(GetCurrentTier(game, skulls)) + 1, entries().size() - 1);
            topBubble_->Track(entries()[next_]->object(), scrollRect().object());
        });
        bottomBubble_->Track(entries().back()->object(), scrollRect().object());
        // Reads next_, so it has to come after the watch whose callback sets it.
        ShowReward(*topCell_, free, next_);
        ShowReward(*bottomCell_, free, free.size() - 1);
        // The index is read at the click, so the bubble leads to the tier that is next by then.
        topBubble_->button().AddClickListener([this] { ScrollTo(next_); });
        bottomBubble_->button().AddClickListener([this] { ScrollTo(entries().size() - 1); });
        FocusScrollViewOnItem(next_);
    }
    void OpenBuyPassView(GameEntity& tier) override
    {
        // A tier whose event reference is empty opens no offer.
        if (GameEntity* season = tier.eventRef().get()) OpenSlayerPassOffer(contexts().ui, *season);
    }

    // The index is clamped to the track, so a tier past the end of a shorter free track shows its
    // last reward.
    static void ShowReward(RewardCellUiView& cell, const std::vector<GameEntityRef>& track, size_t tier)
    {
        cell.Show(*GetAtIndexClamped(track, int32_t(tier))->reward().get());
    }
    void ScrollTo(size_t tier) { FocusOnItem(scrollRect(), entries()[tier]->object(), 2); }

    host::Child<RectTransformBubble> topBubble_{*this, "TopBubble"};
    host::Child<RectTransformBubble> bottomBubble_{*this, "BottomBubble"};
    host::Child<RewardCellUiView> topCell_{*this, "TopBubble/Cell"};
    host::Child<RewardCellUiView> bottomCell_{*this, "BottomBubble/Cell"};
    size_t next_ = 0;
};

HOST_BEHAVIOUR(SlayerSeasonRewardTrackUiView);

} // namespace
