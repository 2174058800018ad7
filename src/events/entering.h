// Entering and leaving events. Both only ask for another game mode: an overlay covers the screen, and switches in the
// dark.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// An online event needs an account.
bool CheckEventConditions(const GameEntity& event);
/// Asks the player to sign in, if he must.
void EnterEvent(Contexts& contexts, GameEntity& event);
/// Ends a battle without an outcome. `event` may be nullptr.
void ExitEvent(Contexts& contexts, GameEntity* event);

/// Puts age, battles and coins of that mode into play. Into an event that is over by now, the way leads home.
void SwitchGameMode(Contexts& contexts, const ChangeGameModeComponent& change);

/// What takes the player in and sends him out, for EventFeature.
void AddEventEnteringSystems(ecs::Feature& feature, Contexts& contexts);
void AddEventOverlaySystem(ecs::Feature& feature, Contexts& contexts);
