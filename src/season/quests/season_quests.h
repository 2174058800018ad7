// Season quests: a list of seeds says on which day of the season each quest comes, how hard it is and whether it needs
// the pass. Its type and target are drawn on that day.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct QuestBatch {
    int32_t day; ///< of the season
    host::DateTime dateUtc;
};
/// The days that will still bring quests; none without a season.
std::vector<QuestBatch> HowManyQuestBatchesAreUpcomingWhen(GameContext& game);

/// Logs the quests of a player who starts on this day of a season, without creating any.
void DryRunQuests(GameContext& game, int32_t daysSinceStart);

class SlayerSeasonQuestFeature final : public ecs::Feature {
public:
    explicit SlayerSeasonQuestFeature(Contexts& contexts);
};
