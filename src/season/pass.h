// Slayer pass: bought for one season, it opens the paid track and the pass quests, and brings a third dungeon key each
// day.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

inline constexpr char kPassView[] = "SlayerSeasonPassUiView";
inline constexpr char kPassPromptView[] = "SlayerSeasonPassCallForActionUiView";

/// The store's product, the same for every season.
GameEntity& SlayerPassProduct(const GameContext& game);
/// Whether this is the reward that the product gives.
bool IsSlayerPass(const GameEntity& reward);
/// Whether there is a season for the pass. Until then the store keeps a paid one.
bool CanGrantSlayerPass(GameContext& game);

void OpenSlayerPassOffer(UiContext& ui, GameEntity& season);

void AddSeasonPassSystems(ecs::Feature& season, Contexts& contexts);
