// Dungeon entry: keys, videos, levels, and the tab that leads there.
#pragma once

#include "ecs/bases.h"

inline constexpr int32_t kDailyDungeonKeys = 2; ///< a new day fills each dungeon's keys up to this number

/// Places the entry of a dungeon on the open dungeon screen.
struct DungeonEnterUiViewCreateSystem final : UiReaction {
    DungeonEnterUiViewCreateSystem(Contexts& all, DungeonType type);
    bool Accepts(const UiEntity& view) const override;
    void Execute(UiEntities screens) override;
    const DungeonType type_;
};

/// What the next win pays, in the place of what was there.
void ReplaceDungeonRewards(GameEntity& dungeon, std::vector<GameEntityRef> rewards);
GameEntity& CreateDungeonReward(GameContext& game, CurrencyType type, double amount);

class DungeonTabFeature final : public ecs::Feature {
public:
    explicit DungeonTabFeature(Contexts& contexts);
};

class DungeonSelectionFeature final : public ecs::Feature {
public:
    explicit DungeonSelectionFeature(Contexts& contexts);
};
