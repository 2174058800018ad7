// Reward box: several rewards side by side, or one below the other.
#pragma once

#include "host/widgets/scroll_view.h"
#include "rewards/reward_cell.h"

/// A cell for each reward, in the child "Content". Template "rewards/reward_box" scrolls; a plain row works, too.
class RewardBox final : public host::Behaviour {
public:
    /// The owner's `Rewards`. `event`: the event of the coins and boosts.
    void SetRewards(const GameEntity& owner, const GameEntity* event = nullptr);
    void SetRewards(std::span<const GameEntityRef> rewards, const GameEntity* event = nullptr);
    host::Vec2 cellSize() const { return cellSize_; }

private:
    void Describe(host::Fields& fields) override;

    host::Child<host::Object> content_{*this, "Content"};
    host::Vec2 cellSize_{134, 134};
};

/// One reward as a line: its cell, its amount and its name. Template "RewardEntryUIView".
class RewardEntryUIView final : public host::Behaviour {
public:
    void Show(GameEntity& reward);

private:
    host::Child<RewardCellUiView> cell_{*this, "Cell"};
    host::Child<host::Text> count_{*this, "Count"};
    host::Child<host::Text> name_{*this, "Name"};
};
