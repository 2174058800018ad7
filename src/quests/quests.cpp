#include "quests/quests.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "ecs/contexts.h"
#include "progression/unlocks/unlocks.h"

bool IsSlayerQuestFeatureUnlocked(const GameContext& game)
{
    return IsFeatureUnlocked(game, Features::SlayerSeasonQuests);
}

void AddProgressToQuests(GameContext& game, QuestType type, double amount)
{
    if (!IsSlayerQuestFeatureUnlocked(game)) return;
    for (GameEntity& quest : game.GetGroup(GameMatcher::QuestType()))
        if (quest.questType() == type)
            quest.ReplaceQuestProgress(std::min(quest.questProgress() + amount, quest.questMaxProgress()));
}

void EvolveQuestOnTimelineSkip(GameContext& game, int32_t evolutions)
{
    if (!IsGameMode(game, GameMode::EventRace)) AddProgressToQuests(game, QuestType::Evolve, evolutions);
}
