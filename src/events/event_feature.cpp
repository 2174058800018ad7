#include "events/event_feature.h"

#include "events/entering.h"
#include "events/grace_period.h"
#include "events/lifecycle.h"
#include "events/panels.h"

EventFeature::EventFeature(Contexts& contexts)
{
    AddEventLifecycleSystems(*this, contexts);
    AddEventEnteringSystems(*this, contexts);
    AddEventOverlaySystem(*this, contexts);
    AddEventPanelSystems(*this, contexts);
    Add<LeaveEventGracePeriodFeature>(contexts);
}
