// Set-up commands of the season and its quests.

#include "commands/commands.h"
#include "quests/quests.h"
#include "season/quests/season_quests.h"

namespace {

void AdvanceSeasonQuest(Contexts& contexts, const Arguments& words)
{
    int32_t place = words.Integer(0, 0, 99);
    // Counts down through the group: with N at 2, two quests are passed and the third is taken.
    // The progress is then addressed by quest type, not to this entity alone. It is rounded up, so
    // a share of 0.25 of 10 adds 3.
    for (const GameEntity& quest : contexts.game.GetGroup(GameMatcher::SlayerSeasonQuest()))
        if (place-- == 0)
            return AddProgressToQuests(contexts.game, quest.questType(),
                                       std::ceil(quest.questMaxProgress() * words.Number(1)));
    // Reached when N is at least the number of quests in the group.
    throw host::ArgumentError("there is no such quest");
}

// Accepts the days 0 to 13, and only logs the outcome of a trial draw.
void LogQuestDraws(Contexts& contexts, const Arguments& words) { DryRunQuests(contexts.game, words.Integer(0, 0, 13)); }

const SetupCommands kSeasonCommands{
    {"quest N SHARE", "adds progress to quest N of the season, from 0; a share of 1 finishes it", AdvanceSeasonQuest},
    {"quest-draws DAY", "logs which quests a player gets who starts on this day of a season, from 0", LogQuestDraws},
};

} // namespace
