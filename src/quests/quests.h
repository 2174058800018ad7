// The quests of the season. Each is an entity with `QuestType`, `QuestProgress` and `QuestMaxProgress`.
#pragma once

#include "ecs/enums.h"

class GameContext;

bool IsSlayerQuestFeatureUnlocked(const GameContext& game);
/// To all quests of the type, once quests are open.
void AddProgressToQuests(GameContext& game, QuestType type, double amount);
/// Whoever travels on counts as having lived through the ages that he left out. Races don't count.
void EvolveQuestOnTimelineSkip(GameContext& game, int32_t evolutions);
