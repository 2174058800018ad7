// Ad info: one ad, as the service that chose it describes it.
#pragma once

#include <map>
#include <string>

struct AdInfo {
    std::string AdUnitId;
    std::string AdFormat;
    std::string NetworkName;
    std::string NetworkPlacement;
    std::string Placement; ///< where in the game: one of AdPlacements
    std::string CreativeIdentifier;
    double Revenue = 0; ///< in US dollars
    std::map<std::string, std::string> ExtraParameters;

    std::string text() const;
};

namespace AdPlacements {

inline constexpr char BattleSpeed[] = "BattleSpeed";
inline constexpr char BattleReward[] = "battle_reward";
inline constexpr char FoodBoost[] = "FoodBoost";
inline constexpr char DungeonEnter[] = "DungeonEnter";
inline constexpr char FreeGems[] = "free_gems";
inline constexpr char FortuneWheel[] = "fortune_wheel";
inline constexpr char ForcedInterstitial[] = "forced_interstitial";

} // namespace AdPlacements
