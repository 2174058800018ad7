// Reward cell: one reward as a picture with its amount. Template "rewards/reward_cell".
#pragma once

#include "ecs/contexts.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"

/// With a button on its object, a tap opens the preview. The reward may end before its cell does.
class RewardCellUiView final : public host::Behaviour {
public:
    /// `event`: the event of the coins and boosts.
    void Show(GameEntity& reward, const GameEntity* event = nullptr);
    /// Shows the player what the reward is: a collectible in its own popup, anything else by its name.
    void OpenPreview() const;

    /// Whether the part of the game that the reward is for is open.
    bool IsFeatureEnabled() const;
    void SetFeatureLockEnabled(bool locked) { featureLock_->SetActive(locked); }

private:
    void OnWake() override;

    host::Child<host::Image> face_{*this, "."};
    host::Child<host::Image> icon_{*this, "Icon"};
    host::Child<host::Text> amount_{*this, "Amount"};
    host::Child<host::Object> featureLock_{*this, "FeatureLock"};
    Contexts* contexts_ = nullptr;
    GameEntityRef reward_;
    std::string name_;
};
