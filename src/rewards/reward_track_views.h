// Reward track views: a list with a row for each tier, the free reward on the left and the paid one on the right.
#pragma once

#include "host/widgets/scroll_view.h"
#include "rewards/reward_cell.h"
#include "ui/button.h"
#include "ui/confetti.h"
#include "ui/view.h"

/// One tier: the whole plate is the button. It claims the reward, leads to the pass, or shows what the reward is.
class RewardTrackButton final : public host::Behaviour {
public:
    void Init(GameEntity& tier, std::function<void(GameEntity& tier)> openBuyPassView);
    /// Needed only when the tier's reward was exchanged: all other changes update it.
    void UpdateUi();

private:
    void Describe(host::Fields& fields) override;
    void ClaimReward(GameEntity& tier);
    void PlayClaimableAnimation(bool claimable);
    void Celebrate();

    host::Child<PrismButton> button_{*this, "."};
    host::Child<host::Object> body_{*this, "Body"};
    host::Child<host::Image> plate_{*this, "Plate"};
    host::Child<host::Image> arrow_{*this, "Arrow"};
    host::Child<RewardCellUiView> cell_{*this, "Cell"};
    host::Child<host::CanvasGroup> cellGroup_{*this, "Cell"};
    host::Child<host::Object> tick_{*this, "Tick"};
    host::Child<host::Object> lock_{*this, "Lock"};
    host::Child<host::Object> badge_{*this, "Badge"};
    host::Child<Confetti> confetti_{*this, "Confetti"};
    host::Color aheadColor_;
    host::Color reachedColor_; // reached, but not claimable yet
    host::Color claimableColor_;
    host::Color claimedColor_;

    GameEntityRef tier_;
    std::function<void(GameEntity&)> openBuyPassView_;
    Subscriptions subscriptions_;
    Motion pulse_;
    bool isPulsing_ = false;
};

/// The number of a tier, on the line between the two rewards. Number 0, the welcome gift, is a tick.
class RewardTrackLevelBubble final : public host::Behaviour {
public:
    void Setup(int32_t number, bool completed);

private:
    void Describe(host::Fields& fields) override;

    host::Child<host::Image> face_{*this, "."};
    host::Child<host::Text> number_{*this, "Number"};
    host::Child<host::Object> completedIcon_{*this, "CompletedIcon"};
    host::Color normalColor_;
    host::Color completedColor_;
};

/// A row. Template "rewards/track_entry".
class RewardTrackEntry final : public host::Behaviour {
public:
    host::Child<RewardTrackButton> free{*this, "Free"};
    host::Child<RewardTrackButton> paid{*this, "Paid"};
    host::Child<RewardTrackLevelBubble> bubble{*this, "Bubble"};
    host::Child<host::Image> line{*this, "LineFill"};
};

/// The list: a child "ScrollRect" whose content is a column. The setting "EntryPrefab" names the template of its rows.
class RewardTrackUiView : public UiPrismView, public host::ILateFrame {
protected:
    /// Appends a row; a tier that is nullptr leaves its side empty. `number` stands on its bubble.
    RewardTrackEntry& CreateEntry(int32_t number, GameEntity* freeTier, GameEntity* paidTier);
    /// Fills the line and colours the bubbles. 2.5: half the way from the third row to the fourth; -1: nothing reached.
    void ShowProgress(float position);
    /// The same, for rows that open at these ascending amounts.
    void ShowProgress(double amount, std::span<const double> thresholds);
    /// The row stands in the middle of the window when the list is next drawn.
    void FocusScrollViewOnItem(size_t index) { focus_ = index; }

    /// Called when a locked tier was tapped.
    virtual void OpenBuyPassView(GameEntity& tier) = 0;

    host::ScrollView& scrollRect() const { return *scrollRect_; }
    const std::vector<RewardTrackEntry*>& entries() const { return entries_; }
    void Describe(host::Fields& fields) override;

private:
    void OnLateFrame() final;

    host::Child<host::ScrollView> scrollRect_{*this, "ScrollRect"};
    std::string entryPrefab_ = "rewards/track_entry";
    std::vector<RewardTrackEntry*> entries_;
    std::vector<int32_t> numbers_;
    std::optional<size_t> focus_;
};
