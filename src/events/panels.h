// Event panels: each event has one, and one of them is open at most.
#pragma once

#include "calendar/event_panels.h"
#include "ecs/contexts.h"
#include "ecs/system.h"

/// The event's own panel, or one that says what the player must do before taking part. The panel's entity has
/// `EventRef`.
UiEntity& OpenEventPanel(UiContext& ui, GameEntity& event);
void TryCloseCurrentEventPanel(UiContext& ui);
/// Whether the panel can't exist without its event.
bool IsEventPanel(std::string_view templateId);
/// The running event that would open this panel now.
GameEntity* TryGetEventWithPanel(GameContext& game, std::string_view templateId);

/// The systems that open and close them without a touch, for EventFeature.
void AddEventPanelCloseSystem(ecs::Feature& feature, Contexts& contexts);
void AddEventPanelOpenSystems(ecs::Feature& feature, Contexts& contexts);
