// Event panels: the templates by which anybody can ask whether one is open.
#pragma once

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
