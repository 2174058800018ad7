// Story quests: the goals of a story event, all open from its start. Each is an `EventQuest` entity that is collected
// as soon as it is `Complete`, and has `Apply` from then on. The event's `Count` is the number of those; the last one
// brings the badge and makes the event `Complete`.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

struct EventQuestConfig;

/// With its `Rewards`. It counts only once it has an `EventRef`.
GameEntity& CreateQuest(GameContext& game, const EventQuestConfig& config, GameEntity& event, double rewardMultiplier);
/// "Defeat enemies 12/20"
std::string GetDescription(const GameEntity& event, const GameEntity& quest);

/// In their order.
std::vector<GameEntity*> StoryQuestsOf(const GameEntity& event);

class EventQuestsFeature final : public ecs::Feature {
public:
    explicit EventQuestsFeature(Contexts& contexts);
};

/// They follow EventQuestsFeature.
void AddStoryCompletionSystems(ecs::Feature& events, Contexts& contexts);
