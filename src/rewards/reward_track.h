// Reward track: a row of tiers that open one after the other. Its owner, the season or the fund, has `RewardTracks`: a
// free and a paid entity whose `Rewards` are the tiers. A tier has its `Index` and its `Reward`; it is `Affordable`
// once it is reached, `Locked` until the pass is bought, and `Claimed` in the end. `TryClaim` asks for it.
#pragma once

#include "ecs/bases.h"

struct RewardTrackSavegame;

/// The free ones, then the paid ones.
std::vector<GameEntity*> TiersOf(const GameEntity& owner);

/// Whether it is reached, paid for, not taken yet, and useful to the player.
bool IsTierClaimable(const GameEntity& tier);

/// Flags the tier and its reward `Claimed`, and saves that. The caller must grant the reward.
void MarkTierClaimed(const GameEntity& owner, GameEntity& tier, RewardTrackSavegame& record);

/// Gives the rewards of tiers with `TryClaim`. It must run before the system that grants rewards.
class RewardTrackClaimSystem : public GameReaction {
protected:
    explicit RewardTrackClaimSystem(Contexts& all);

    /// nullptr for the tracks of another feature.
    virtual RewardTrackSavegame* TryGetSavegame(const GameEntity& owner) = 0;
    virtual void HandleRewardClaimed(GameEntity& /*owner*/) {}

private:
    void Execute(GameEntities asked) final;
    ecs::Group<GameEntity>& owners_;
};

/// For the tracks of all features: once 20 cards or fewer are left to be drawn, a tier that promises more than are left
/// gives gems.
void AddTrackCardConversionSystem(ecs::Feature& feature, Contexts& contexts);
