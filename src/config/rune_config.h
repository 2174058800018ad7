// Rune configuration: the nodes of the tree, their values and their places.
#pragma once

#include "ecs/enums.h"
#include "host/data/record.h"
#include "host/draw/sprite.h"

struct RuneTreeData {
    ::RuneType RuneType{};
    int32_t RuneIdx = 0; ///< its name in savegames
    int32_t ColumnIdx = 0;
    int32_t RowIdx = 0;
    std::vector<int32_t> RuneDependencies; ///< it opens when one of these is complete; without any it is always open
    void Describe(auto& f)
    {
        f("RuneType", RuneType)("RuneIdx", RuneIdx)("ColumnIdx", ColumnIdx)("RowIdx", RowIdx);
        f("RuneDependencies", RuneDependencies);
    }
};

struct RuneTreeDataSheetConfig {
    int32_t MaxColumn = 0;
    std::vector<RuneTreeData> RuneDataList;
    void Describe(auto& f) { f("MaxColumn", MaxColumn)("RuneDataList", RuneDataList); }
};

struct RuneLevelData {
    ::RuneType RuneType{};
    int32_t Level = 0;
    float Multiplier = 0;
    void Describe(auto& f) { f("RuneType", RuneType)("Level", Level)("Multiplier", Multiplier); }
};

struct RuneDataSheetConfig {
    float CriticalDamageBaseMultiplier = 1.5f;
    float FoodOnDeathMultiplier = 0.1f;
    int32_t RunesResetGemPrice = 5;
    double InfiniteRuneStartValue = 1.25;
    double InfiniteRuneIncrease = 0.025;
    int32_t InfiniteRuneMaxLevel = 1000;
    std::vector<RuneLevelData> RuneDataList; ///< the first entry of a type and level counts

    /// 1 for a rune without a table.
    int32_t MaxLevel(RuneType type) const;
    /// A multiplier, or what is added to a chance. From level 1.
    float GetRuneValue(RuneType type, int32_t level) const;

    void Describe(auto& f)
    {
        f("CriticalDamageBaseMultiplier", CriticalDamageBaseMultiplier)("FoodOnDeathMultiplier", FoodOnDeathMultiplier);
        f("RunesResetGemPrice", RunesResetGemPrice)("InfiniteRuneStartValue", InfiniteRuneStartValue);
        f("InfiniteRuneIncrease", InfiniteRuneIncrease)("InfiniteRuneMaxLevel", InfiniteRuneMaxLevel);
        f("RuneDataList", RuneDataList);
    }
};

struct RuneTreeVisualConfig {
    float ScrollFocusOffset = 0;
    float XSpacing = 0;
    float YSpacing = 0;
    float YBottomPadding = 0;
    float YTopPadding = 0;
    void Describe(auto& f)
    {
        f("ScrollFocusOffset", ScrollFocusOffset)("XSpacing", XSpacing)("YSpacing", YSpacing);
        f("YBottomPadding", YBottomPadding)("YTopPadding", YTopPadding);
    }
};

struct RuneNodeVisualData {
    ::RuneType RuneType{};
    host::Sprite Icon;
    void Describe(auto& f) { f("RuneType", RuneType)("Icon", Icon); }
};

struct RuneConfig {
    ::RuneTreeDataSheetConfig RuneTreeDataSheetConfig;
    ::RuneDataSheetConfig RuneDataSheetConfig;
    ::RuneTreeVisualConfig RuneTreeVisualConfig;
    std::vector<RuneNodeVisualData> Runes;

    host::Sprite GetRuneIcon(RuneType type) const;

    void Describe(auto& f)
    {
        f("RuneTreeDataGoogleConfig", RuneTreeDataSheetConfig)("RuneDataGoogleConfig", RuneDataSheetConfig);
        f("RuneTreeVisualConfig", RuneTreeVisualConfig).In("RuneNodeVisualConfig", [&] { f("Runes", Runes); });
        Check(f);
    }

private:
    void Check(const host::Fields& f) const;
};
