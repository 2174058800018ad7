// Quest availability: the season only asks for what the player can still do before it ends.
#pragma once

#include "ecs/enums.h"

#include <set>
#include <string>
#include <vector>

class GameContext;

/// Those that one day's quests have used: a day brings one quest of each group at most.
using QuestGroups = std::set<std::string>;

/// In the order of the draw. Logs why.
std::vector<QuestType> GetAvailableQuestTypes(GameContext& game, int32_t daysLeft, QuestDifficulty difficulty,
                                              const QuestGroups& taken);
/// One of them, by their weights. Without any, battles can always be played.
QuestType SelectNextQuestType(std::span<const QuestType> available);
