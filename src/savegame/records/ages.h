// Age records: how far the player has come in an age of a timeline, and what was bought there.
#pragma once

#include "ecs/enums.h"
#include "host/data/record.h"

struct StatUpgradeSavegame {
    StatType Type{};
    int32_t Level = 0;

    void Describe(auto& f) { f("Type", Type)("Level", Level); }
};

struct UpgradeSavegame {
    std::vector<int32_t> UnlockedUnits; ///< unit slots
    std::vector<StatUpgradeSavegame> Upgrades;

    void Describe(auto& f) { f("UnlockedUnits", UnlockedUnits)("Upgrades", Upgrades); }
};

/// Each age has coins and upgrades of its own: the next age replaces the whole record.
struct AgeSavegame {
    double CoinsAmount = 0;
    int32_t WorldId = 0; ///< unused; a new game begins with 1
    int32_t TimelineId = 0;
    int32_t AgeId = 0;
    int32_t MaxBattle = 0;
    bool AllBattlesWon = false;
    int32_t BattlesPlayedInPlayerAge = 0;
    int32_t BattlesPlayedInEnemyAge = 0;
    ::UpgradeSavegame UpgradeSavegame;

    void Describe(auto& f)
    {
        f("CoinsAmount", CoinsAmount)("WorldId", WorldId)("TimelineId", TimelineId)("AgeId", AgeId);
        f("MaxBattle", MaxBattle)("AllBattlesWon", AllBattlesWon);
        f("BattlesPlayedInPlayerAge", BattlesPlayedInPlayerAge)("BattlesPlayedInEnemyAge", BattlesPlayedInEnemyAge);
        f("UpgradeSavegame", UpgradeSavegame);
    }
};

inline AgeSavegame CreateAgeSavegame(int32_t worldId, int32_t timelineId, int32_t ageId)
{
    AgeSavegame age;
    age.WorldId = worldId;
    age.TimelineId = timelineId;
    age.AgeId = ageId;
    return age;
}

struct AgesSavegame {
    AgeSavegame CurrentAge;
    int32_t MaxBattleInCurrentTimeline = 0;

    void Describe(auto& f) { f("CurrentAge", CurrentAge)("MaxBattleInCurrentTimeline", MaxBattleInCurrentTimeline); }
};
