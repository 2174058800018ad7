// Daily tasks.
#pragma once

#include "host/data/date_time.h"
#include "host/data/record.h"

struct DailyTasksSavegame {
    double ProgressOnTask = 0;
    // Check for 0 before dividing the progress by it.
    double TaskMaxProgress = 0; ///< 0: the task has no target yet
    int32_t CurrentTaskIdx = 0;
    std::vector<int32_t> CompletedTasks; ///< today
    host::DateTime LastTimeGenerated;

    // The strings are the keys in stored savegames: a member can be renamed, but its key must
    // stay.
    void Describe(auto& f)
    {
        f("ProgressOnTask", ProgressOnTask)("TaskMaxProgress", TaskMaxProgress)("CurrentTaskIdx", CurrentTaskIdx);
        f("CompletedTasks", CompletedTasks)("LastTimeGenerated", LastTimeGenerated);
    }
};

// The total stands outside the optional daily record, so it has a value even while that is
// missing.
struct TasksSavegame {
    int32_t TotalCompletedTasks = 0;
    std::optional<::DailyTasksSavegame> DailyTasksSavegame; ///< none until tasks unlock

    void Describe(auto& f) { f("TotalCompletedTasks", TotalCompletedTasks)("DailyTasksSavegame", DailyTasksSavegame); }
};
