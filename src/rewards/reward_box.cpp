/*
 * Fills a box with one cell for each reward that can be shown, or a single line with cell, amount
 * and name; the picture and the texts come from `LookOf`, directly or through the cell.
 */
#include "rewards/reward_box.h"

#include "host/data/record.h"
#include "host/scene/template.h"
#include "rewards/reward_look.h"

HOST_BEHAVIOUR(RewardBox);
HOST_BEHAVIOUR(RewardEntryUIView);

void RewardBox::Describe(host::Fields& fields) { fields("CellSize", cellSize_); }

void RewardBox::SetRewards(const GameEntity& owner, const GameEntity* event) { SetRewards(owner.rewards(), event); }

void RewardBox::SetRewards(std::span<const GameEntityRef> rewards, const GameEntity* event)
{
    // References without an entity and entities without a `RewardType` are left out, as look and
    // order are both chosen by that type.
    std::vector<GameEntity*> shown;
    for (const GameEntityRef& reward : rewards)
        if (reward && reward->hasRewardType()) shown.push_back(reward.get());
    // Being stable, the sort keeps rewards of equal rank in the order they were given in.
    std::ranges::stable_sort(shown, {}, [](const GameEntity* reward) { return DisplayOrder(*reward); });

    for (const auto& former : content_->children()) former->SetActive(false); // they would keep their room for a frame
    content_->DestroyChildren();
    for (GameEntity* reward : shown) {
        host::Object& cell = host::Instantiate(*host::FindTemplate("rewards/reward_cell"), content_.get());
        cell.SetName(std::string(host::EnumName(reward->rewardType())));
        cell.SetSize(cellSize_);
        cell.get<RewardCellUiView>()->Show(*reward, event);
    }
    if (auto* list = object().get<host::ScrollView>()) list->SetNormalizedPosition({0, 1});
}

void RewardEntryUIView::Show(GameEntity& reward)
{
    cell_->Show(reward);
    const RewardLook look = LookOf(reward);
    count_->SetText(look.amount);
    count_->object().SetActive(!look.amount.empty());
    name_->SetText(look.name);
}
