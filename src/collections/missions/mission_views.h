// Mission views: the board with an entry for each mission, and the details, where the player chooses the companions.
#pragma once

#include "ecs/contexts.h"

inline constexpr char kMissionBoardView[] = "MissionFeatureUiView";
inline constexpr char kMissionDetailsView[] = "MissionDetailsUiView";

/// On the board, if that is open.
void CreateMissionEntryUiView(UiContext& ui, GameEntity& mission);
/// Every companion twice: in the list to choose from, and on the map, where it shows once it is chosen.
void CreateMissionCompanionEntries(UiEntity& details);
