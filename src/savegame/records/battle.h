// Battles and dungeons.
#pragma once

#include "ecs/enums.h"
#include "host/data/date_time.h"
#include "host/data/record.h"

struct BattleStatisticsSavegame {
    int32_t BattlesCompleted = 0;

    void Describe(auto& f) { f("BattlesCompleted", BattlesCompleted); }
};

struct FoodBoostSavegame {
    host::DateTime LastDailyFoodBoost;
    int32_t DailyFoodBoostCount = 0; ///< left today

    void Describe(auto& f) { f("LastDailyFoodBoost", LastDailyFoodBoost)("DailyFoodBoostCount", DailyFoodBoostCount); }
};

// Bought speed and rewarded speed are kept apart: PermanentSpeedId counts purchases, while
// DurationLeft holds the seconds that remain of a reward, 0 when there are none.
struct BattleSpeedSavegame {
    int32_t PermanentSpeedId = 0; ///< bought steps
    int32_t AppliedSpeedIndex = 0;
    float LastAppliedSpeed = 0;
    double DurationLeft = 0; ///< seconds of rewarded speed

    void Describe(auto& f)
    {
        f("PermanentSpeedId", PermanentSpeedId)("AppliedSpeedIndex", AppliedSpeedIndex);
        f("LastAppliedSpeed", LastAppliedSpeed)("DurationLeft", DurationLeft);
    }
};

// The initial values are the state of a dungeon that was never played: level 1, two free keys and
// two videos. The type is written with a leading :: because the member of the same name hides it
// inside the struct.
struct DungeonSavegame {
    ::DungeonType DungeonType{};
    int32_t Level = 1;
    int32_t MaxLevel = 1;
    int32_t KeysCount = 2; ///< free ones, refilled daily
    // Counted apart from the free keys, so that their daily refill need not touch these.
    int32_t BonusKeysCount = 0;
    int32_t VideosCount = 2;
    int32_t FailsCount = 0;
    // Saved with the rest, so a win whose victory screen was cut short is still known as unpaid
    // after a restart.
    bool IsWinUnpaid = false; ///< while the victory is being shown

    void Describe(auto& f)
    {
        f("DungeonType", DungeonType)("Level", Level)("MaxLevel", MaxLevel)("KeysCount", KeysCount);
        f("BonusKeysCount", BonusKeysCount)("VideosCount", VideosCount)("FailsCount", FailsCount);
        f("IsWinUnpaid", IsWinUnpaid);
    }
};

struct DungeonsSavegame {
    // Shared pointers, so whoever holds a dungeon's record changes the one that is saved. The
    // vector itself does not enforce one entry for each type; code that adds one has to look
    // first.
    std::vector<std::shared_ptr<DungeonSavegame>> Dungeons; ///< at most one for each type
    host::DateTime LastDungeonDay;                          ///< local

    void Describe(auto& f) { f("Dungeons", Dungeons)("LastDungeonDay", LastDungeonDay); }
};
