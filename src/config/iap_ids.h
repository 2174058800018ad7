// Iap ids: the store's products that the code knows by name. The others are named by the shop's configuration.
#pragma once

#include <cstdint>

namespace IapIds {

inline constexpr int32_t EventOffer1 = 101;
inline constexpr int32_t RaceEventOffer1 = 103;
inline constexpr int32_t SlayerWeekPass0 = 107; ///< the season's pass
inline constexpr int32_t VanguardFundPass = 108;
inline constexpr int32_t BattleSpeed1 = 200;
inline constexpr int32_t BattleSpeed2 = 201;

} // namespace IapIds
