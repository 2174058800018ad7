// Mission views: the board with an entry for each mission, and the details, where the player chooses who goes.
#pragma once

#include "ecs/contexts.h"

inline constexpr char kMissionBoardView[] = "MissionFeatureUiView";
inline constexpr char kMissionDetailsView[] = "MissionDetailsUiView";

/// On the board, if that is open.
void CreateMissionEntryUiView(UiContext& ui, GameEntity& mission);
/// Every companion twice: to be chosen, and on the map, where he shows once he is.
void CreateMissionCompanionEntries(UiEntity& details);
