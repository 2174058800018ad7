// Entering and leaving events. Both only ask for another game mode: an overlay covers the screen and switches behind
// it. Until then, the mode's entity is `Pending`.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// Whether the player may enter: an online event needs an account.
bool CheckEventConditions(const GameEntity& event);
/// Asks the player to sign in first, where the event needs an account.
void EnterEvent(Contexts& contexts, GameEntity& event);
/// Ends a battle without an outcome. `event` may be nullptr.
void ExitEvent(Contexts& contexts, GameEntity* event);

/// Loads age, battles and coins of that mode. If its event is over by now, the normal game starts instead.
void SwitchGameMode(Contexts& contexts, const ChangeGameModeComponent& change);

/// The systems for entering and leaving events, for EventFeature.
void AddEventEnteringSystems(ecs::Feature& feature, Contexts& contexts);
void AddEventOverlaySystem(ecs::Feature& feature, Contexts& contexts);
