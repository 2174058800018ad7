// Relics and runes.
#pragma once

#include "savegame/records/collections.h"

struct RelicSavegame final : GachaSavegame {
    std::string RelicId;

    void Describe(auto& f)
    {
        // Without this call only the id would be saved, and the relic would load as an unequipped
        // one of level 1.
        GachaSavegame::Describe(f);
        f("RelicId", RelicId);
    }
};

// Totals over all battles stand beside counters for the current battle and the day, which must be
// reset on their own without touching the totals.
struct RelicCollectionSavegame {
    double TotalBattleRelicShardDrops = 0;
    double TotalBattleRelicShardDropsWithAds = 0;
    double BattleShardDrops = 0; ///< in the current battle
    // A fraction, not a percentage: CreateSavegame sets 0.35, while the bare record's 0 would mean
    // no drops.
    float DropChance = 0;
    int32_t RelicTutorialStep = 0;
    int32_t RelicSummoningLevel = 1;
    int32_t RelicSummoningProgressCount = 0;
    int32_t DailyShardDrops = 0;
    std::vector<std::shared_ptr<RelicSavegame>> Relics;
    // Plain values, so several chests of one type are repeated entries.
    std::vector<RelicChestType> RelicChests; ///< not yet opened

    void Describe(auto& f)
    {
        f("TotalBattleRelicShardDrops", TotalBattleRelicShardDrops);
        f("TotalBattleRelicShardDropsWithAds", TotalBattleRelicShardDropsWithAds)("BattleShardDrops", BattleShardDrops);
        f("DropChance", DropChance)("RelicTutorialStep", RelicTutorialStep)("RelicSummoningLevel", RelicSummoningLevel);
        f("RelicSummoningProgressCount", RelicSummoningProgressCount)("DailyShardDrops", DailyShardDrops);
        f("Relics", Relics)("RelicChests", RelicChests);
    }
};

struct RuneSavegame {
    int32_t RuneIdx = 0;
    int32_t Level = 0;

    void Describe(auto& f) { f("RuneIdx", RuneIdx)("Level", Level); }
};

struct RunesSavegame {
    std::vector<RuneSavegame> RuneSavegames;
    // A record high, so it must never be lowered when runes change. New games start both maxima at
    // 1, the multiplier without a bonus.
    double MaxUnitDamage = 0; ///< the highest multiplier that the applied runes ever gave
    double MaxUnitHealth = 0;
    bool TimelineSkipUsed = false;

    void Describe(auto& f)
    {
        f("RuneSavegames", RuneSavegames)("MaxUnitDamage", MaxUnitDamage)("MaxUnitHealth", MaxUnitHealth);
        f("TimelineSkipUsed", TimelineSkipUsed);
    }
};
