// Quests: what the season asks of the player, a few more each day. Each is an entity with `QuestType`, `QuestProgress`
// and `QuestMaxProgress`; it is `Complete` at its target, and `Locked` while it needs the pass.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct QuestSavegame;

/// The entity keeps the record up to date.
GameEntity& CreateQuestEntity(GameContext& game, std::shared_ptr<QuestSavegame> record);

bool IsSlayerQuestFeatureUnlocked(const GameContext& game);
/// Adds it to all quests of the type, once quests are open.
void AddProgressToQuests(GameContext& game, QuestType type, double amount);
/// A player who skips a timeline gets the skipped ages counted. Races don't count.
void EvolveQuestOnTimelineSkip(GameContext& game, int32_t evolutions);

/// Also when its reward is taken in this very frame.
bool IsQuestClaimed(const GameEntity& quest);
bool IsQuestClaimable(const GameEntity& quest);
/// Does nothing unless it is claimable.
void ClaimQuest(GameEntity& quest);

/// Counts the player's actions for the quests. SlayerSeasonQuestFeature decides which quests there are.
class QuestFeature final : public ecs::Feature {
public:
    explicit QuestFeature(Contexts& contexts);

private:
    std::map<QuestType, double> battleProgress_; // added only when the battle is fought to its end
};
