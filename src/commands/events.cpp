// Set-up commands of the live events.

#include "calendar/events.h"
#include "app/date_time_provider.h"
#include "app/game_mode.h"
#include "calendar/records.h"
#include "calendar/schedule.h"
#include "commands/commands.h"
#include "events/entering.h"
#include "events/lifecycle.h"
#include "events/story/story_quests.h"
#include "host/errors.h"
#include "savegame/records/savegame.h"

namespace {

// Turns a missing event into an error that names it, so callers can use the result without a
// check.
GameEntity& RunningEvent(GameContext& game, const std::string& name)
{
    GameEntity* event = TryGetActiveEventEntity(game, name);
    if (!event) throw host::ArgumentError("the event " + name + " isn't running");
    return *event;
}

void BeginEvent(Contexts& contexts, const Arguments& words)
{
    using namespace EventNames;
    GameContext& game = contexts.game;
    const std::string name = words.Text(0);
    // The name must belong to one of these three kinds, since its layer is worked out from it
    // below.
    if (!IsEventStory(name) && !IsOnlineEvent(name) && !IsSlayerEvent(name))
        throw host::ArgumentError("there is no event " + name);
    const host::DateTime now = DateTimeProvider::UtcNow();
    // Start and end come from the same reading of the clock, so the event lasts exactly HOURS; 0.5
    // gives thirty minutes.
    const EventInfo event{name, now, now + host::TimeSpan::Hours(words.Number(1)), GetEventLayer(name)};
    // The new event takes over its whole layer. Events running there are stopped first, while
    // their records still exist; events in other layers go on.
    for (GameEntity& other : game.GetGroup(GameMatcher::ActiveEvent()))
        if (GetEventLayer(other.eventName()) == event.Layer) StopEvent(other);
    auto& records = game.gameSavegame()->EventsSavegame.ActiveEvents;
    // Clears the layer's records too, including those that have no running entity, so the new
    // record is the only one in its layer.
    std::erase_if(records, [&](const auto& record) { return record->Layer == event.Layer; });
    records.push_back(CreateEventSavegame(game, event));
    // Comes last, when the savegame already lists the new event and no longer the old one.
    RefreshEvent(contexts);
}

void EnterNamedEvent(Contexts& contexts, const Arguments& words)
{
    // The event has to be running already, as after the event command; entering doesn't begin one.
    EnterEvent(contexts, RunningEvent(contexts.game, words.Text(0)));
}

void LeaveEvent(Contexts& contexts, const Arguments&) { ExitEvent(contexts, TryGetGameModeEventEntity(contexts.game)); }

void FinishStoryQuests(Contexts& contexts, const Arguments&)
{
    // Asks for the event of the story mode only, so being inside another kind of event counts as
    // no story.
    const GameEntity* story = TryGetGameModeEventEntity(contexts.game, GameMode::EventStory);
    if (!story) throw host::ArgumentError("no story is being played");
    // The quest for completing all the others is left out, so this command never marks it complete
    // itself.
    for (GameEntity* quest : StoryQuestsOf(*story))
        if (quest->eventQuestType() != EventQuestType::CompleteAllQuests) quest->isComplete(true);
}

const SetupCommands kEventCommands{
    {"event NAME HOURS", "begins an event now, for so many hours, and ends a running one of its kind", BeginEvent},
    {"enter NAME", "enters a running event, which takes a second", EnterNamedEvent},
    {"leave", "goes back to the main game", LeaveEvent},
    {"story-quests", "finishes all quests of the story that is being played", FinishStoryQuests}};

} // namespace
