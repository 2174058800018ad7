// Event panels: each event has one, and one of them is open at most.
#pragma once

#include "calendar/event_panels.h"
#include "ecs/contexts.h"
#include "ecs/system.h"

/// Its own, or one that says what the player must do before he can take part. The panel's entity has `EventRef`.
UiEntity& OpenEventPanel(UiContext& ui, GameEntity& event);
void TryCloseCurrentEventPanel(UiContext& ui);
/// One that can't do without its event.
bool isEventPanel(std::string_view templateId);
/// A running event that would open with this panel now.
GameEntity* TryGetEventWithPanel(GameContext& game, std::string_view templateId);

/// What opens and closes them without a touch, for EventFeature.
void AddEventPanelCloseSystem(ecs::Feature& feature, Contexts& contexts);
void AddEventPanelOpenSystems(ecs::Feature& feature, Contexts& contexts);
