// Set-up commands of the story events.

#include "app/game_mode.h"
#include "commands/commands.h"
#include "events/story/story_quests.h"

namespace {

void FinishStoryQuests(Contexts& contexts, const Arguments&)
{
    const GameEntity* story = TryGetGameModeEventEntity(contexts.game, GameMode::EventStory);
    // Without a story the command ends here, before any quest is changed.
    if (!story) throw host::ArgumentError("no story is being played");
    // A CompleteAllQuests quest is passed over and keeps its state; quests that are already
    // complete are just set to true again.
    for (GameEntity* quest : StoryQuestsOf(*story))
        if (quest->eventQuestType() != EventQuestType::CompleteAllQuests) quest->isComplete(true);
}

const SetupCommands kStoryCommands{
    {"story-quests", "finishes all quests of the story that is being played", FinishStoryQuests}};

} // namespace
