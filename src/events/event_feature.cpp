#include "events/event_feature.h"

#include "events/entering.h"
#include "events/grace_period.h"
#include "events/lifecycle.h"
#include "events/panels.h"
#include "events/story/prestige.h"
#include "events/story/story_quests.h"

EventFeature::EventFeature(Contexts& contexts)
{
    AddEventLifecycleSystems(*this, contexts);
    Add<EventQuestsFeature>(contexts);
    AddStoryCompletionSystems(*this, contexts);
    AddEventEnteringSystems(*this, contexts);
    AddEventOverlaySystem(*this, contexts);
    AddEventPanelSystems(*this, contexts);
    Add<StoryEventPrestigeFeature>(contexts);
    Add<LeaveEventGracePeriodFeature>(contexts);
}
