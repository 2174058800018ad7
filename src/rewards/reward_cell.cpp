/*
 * Shows one reward and answers taps on it: a tap tries the collectible's popup, then the chest's,
 * and falls back to a speech bubble with the name.
 */
#include "rewards/reward_cell.h"

#include "collections/previews.h"
#include "rewards/chest_preview.h"
#include "rewards/reward_look.h"
#include "rewards/reward_rules.h"
#include "ui/button.h"
#include "ui/popup.h"

HOST_BEHAVIOUR(RewardCellUiView);

void RewardCellUiView::OnWake()
{
    // Reads the fields at tap time, so a later `Show` needs no new listener.
    if (PrismButton* button = object().get<PrismButton>()) button->AddClickListener([this] { OpenPreview(); });
}

void RewardCellUiView::Show(GameEntity& reward, const GameEntity* event)
{
    RewardLook look = LookOf(reward, event);
    contexts_ = &reward.context().contexts();
    reward_ = reward;
    name_ = std::move(look.name);
    face_->color = look.color;
    icon_->sprite = look.icon;
    amount_->SetText(look.amount);
}

void RewardCellUiView::OpenPreview() const
{
    if (!contexts_) return;
    // Without a living reward both popups are skipped; the copied name still fills the bubble.
    if (reward_ && (TryOpenRewardPreview(*reward_.get()) || TryOpenChestPreview(*reward_.get()))) return;
    const host::Rect cell = object().worldRect();
    OpenSpeechBubble(*contexts_, name_, {cell.center().x, cell.top()});
}

bool RewardCellUiView::IsFeatureEnabled() const { return reward_ && IsRewardTypeUnlocked(*reward_.get()); }
