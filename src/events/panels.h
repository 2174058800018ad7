// Event panels: each event has one, and one of them is open at most.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

namespace EventPanels {

inline constexpr char Story[] = "WeeklyBattleEventPanelUiView";
inline constexpr char Season[] = "SlayerSeasonEventPanel";
inline constexpr char Race[] = "EventRacePanel";
inline constexpr char RaceWelcome[] = "EventRaceWelcomePanel"; ///< outside the race
inline constexpr char RaceResult[] = "EventRaceRewardUiView";
inline constexpr char League[] = "VanguardLeaguesEventPanel";
inline constexpr char LeagueResult[] = "VanguardLeaguesEventRewardPanel";
inline constexpr char LeagueChange[] = "VanguardLeaguesLeagueTypeChangeUiView"; ///< after it: up, down or neither
inline constexpr char SignIn[] = "OnlineEventEnterPanel";
inline constexpr char UpdateClient[] = "UpdateClientToJoinPanel";

} // namespace EventPanels

/// The event's own panel, or one that says what the player must do before taking part. The panel's entity has
/// `EventRef`.
UiEntity& OpenEventPanel(UiContext& ui, GameEntity& event);
void TryCloseCurrentEventPanel(UiContext& ui);
/// Whether the panel can't exist without its event.
bool isEventPanel(std::string_view templateId);
/// The running event that would open this panel now.
GameEntity* TryGetEventWithPanel(GameContext& game, std::string_view templateId);

/// The systems that open and close them without a touch, for EventFeature.
void AddEventPanelCloseSystem(ecs::Feature& feature, Contexts& contexts);
void AddEventPanelOpenSystems(ecs::Feature& feature, Contexts& contexts);
