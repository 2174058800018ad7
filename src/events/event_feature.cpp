/*
 * Gathers the systems of the live events in one feature, where the order of the calls is the order
 * of the systems and so decides which ones find the changes of others already made.
 */
#include "events/event_feature.h"

#include "app/barriers.h"
#include "backend/grace_period.h"
#include "events/badges/badges.h"
#include "events/boards/results.h"
#include "events/entering.h"
#include "events/leagues/leagues.h"
#include "events/lifecycle.h"
#include "events/panels.h"
#include "events/race/race.h"
#include "events/story/prestige.h"
#include "events/story/story_quests.h"

EventFeature::EventFeature(Contexts& contexts)
{
    AddEventLifecycleSystems(*this, contexts);
    Add<EventQuestsFeature>(contexts);
    AddStoryCompletionSystems(*this, contexts);
    Add<BadgeFeature>(contexts);
    Add<EventLeaderboardsFeature>(contexts);
    AddEventEnteringSystems(*this, contexts);
    Add<EventRaceFeature>(contexts);
    AddEventOverlaySystem(*this, contexts);
    AddEventPanelCloseSystem(*this, contexts);
    Add<StoryEventPrestigeFeature>(contexts);
    Add<VanguardLeaguesFeature>(contexts);
    Add<LeaveEventGracePeriodFeature>(contexts);
    // Goes to the app's barrier instead of this feature, so the barrier must exist before this is
    // built.
    AddEventPanelOpenSystems(*contexts.app.afterGameBarrier(), contexts);
}
