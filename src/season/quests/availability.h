// Quest availability: the season only asks for what the player can still do before it ends.
#pragma once

#include "ecs/enums.h"

#include <set>
#include <string>
#include <vector>

class GameContext;

/// The groups of the quests that one day has already: a day brings at most one quest of each group.
using QuestGroups = std::set<std::string>;

/// In the order of the draw. Logs the reasons.
std::vector<QuestType> GetAvailableQuestTypes(GameContext& game, int32_t daysLeft, QuestDifficulty difficulty,
                                              const QuestGroups& taken);
/// One of these types, by their weights. Without any, it is the quest for playing battles, which is always possible.
QuestType SelectNextQuestType(std::span<const QuestType> available);
