// Event names: the kinds of live events.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace EventNames {

inline constexpr char Candy[] = "Candy";
inline constexpr char DeepSpace[] = "DeepSpace";
inline constexpr char UnderWater[] = "UnderWater";
inline constexpr char Chess[] = "Chess";
inline constexpr char Race[] = "Race";
inline constexpr char RaceSeason[] = "RaceSeason"; ///< no longer held; old savegames have its badges
inline constexpr char VanguardLeagues[] = "VanguardLeagues";
inline constexpr char SlayerSeason[] = "SlayerSeason";

/// Those that tell a story, with ages and battles of their own, in the order of their weeks.
inline constexpr std::string_view EventStories[] = {Candy, DeepSpace, UnderWater, Chess};

constexpr bool IsEventStory(std::string_view name) { return std::ranges::count(EventStories, name) > 0; }
constexpr bool IsRaceEvent(std::string_view name) { return name == Race || name == RaceSeason; }
constexpr bool IsLeaguesEvent(std::string_view name) { return name == VanguardLeagues; }
constexpr bool IsSlayerEvent(std::string_view name) { return name == SlayerSeason; }
/// It runs beside the normal game, without a game mode of its own.
constexpr bool IsMainGameEvent(std::string_view name) { return IsSlayerEvent(name) || IsLeaguesEvent(name); }
/// One follows the other without a gap.
constexpr bool IsSeasonEvent(std::string_view name) { return IsMainGameEvent(name); }
/// It is played against others, and needs an account.
constexpr bool IsOnlineEvent(std::string_view name) { return name == Race || IsLeaguesEvent(name); }
constexpr bool HasEventLeaderboardRewards(std::string_view name) { return IsOnlineEvent(name); }

/// Events of one layer never overlap.
constexpr int32_t GetEventLayer(std::string_view name)
{
    if (IsRaceEvent(name)) return 2;
    if (IsSlayerEvent(name)) return 3;
    return IsLeaguesEvent(name) ? 4 : 1;
}

} // namespace EventNames
