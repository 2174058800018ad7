// Tasks' configuration: what a player may get to do each day.
#pragma once

#include "ecs/enums.h"
#include "host/data/record.h"

#include <limits>

struct TaskConfig {
    ::TaskType TaskType = ::TaskType::CollectCoins;
    int32_t GemRewardAmount = 0;
    float ValueMultiplier = 1; ///< how much work it is, compared with what the player can do now
    int32_t UnitIdx = -1;      ///< only units of this slot count; -1: all
    int32_t MaxTarget = std::numeric_limits<int32_t>::max(); ///< of enemies: a battle has only ten

    void Describe(auto& f)
    {
        static constexpr std::string_view kKinds[] = {"CollectCoinTask", "KillUnitTask", "ProduceFoodTask",
                                                      "SpawnUnitTask"};
        f.Kind(TaskType, kKinds)("GemRewardAmount", GemRewardAmount)("ValueMultiplier", ValueMultiplier);
        if (TaskType == ::TaskType::SpawnUnits) f("UnitIdx", UnitIdx);
        if (TaskType == ::TaskType::KillUnits) f("MaxTarget", MaxTarget);
    }
};

struct TasksConfig {
    std::vector<TaskConfig> Tasks;    ///< savegames name them by their index
    std::vector<int32_t> SeededTasks; ///< a new player gets these first
    void Describe(auto& f)
    {
        f.In("Config", [&] { f.NotEmpty("Tasks", Tasks)("SeededTasks", SeededTasks); });
    }
};
