// The kinds of live events.
#pragma once

#include <string_view>

namespace EventNames {

inline constexpr char Candy[] = "Candy";
inline constexpr char DeepSpace[] = "DeepSpace";
inline constexpr char UnderWater[] = "UnderWater";
inline constexpr char Chess[] = "Chess";
inline constexpr char Race[] = "Race";
inline constexpr char RaceSeason[] = "RaceSeason";
inline constexpr char VanguardLeagues[] = "VanguardLeagues";
inline constexpr char SlayerSeason[] = "SlayerSeason";

/// Those that tell a story, with ages and battles of their own.
inline constexpr std::string_view EventStories[] = {Candy, DeepSpace, UnderWater, Chess};

} // namespace EventNames
