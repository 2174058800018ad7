// Missions' configuration: where companions can be sent while they don't fight.
#pragma once

#include "app/text_key.h"
#include "config/reward_config.h"

struct MissionConfig {
    double SuccessChance = 0; ///< that each companion adds
    int32_t DurationInSeconds = 0;
    std::vector<TextKey> Texts; ///< titles
    /// Savegames refer to a reward by its index here.
    std::vector<std::pair<MissionRewardType, std::shared_ptr<RewardConfig>>> PossibleRewards;

    void Describe(auto& f)
    {
        f("SuccessChance", SuccessChance)("DurationInSeconds", DurationInSeconds);
        f.NotEmpty("Texts", Texts).NotEmpty("PossibleRewards", PossibleRewards);
    }
};

struct MissionsConfig {
    std::map<Difficulty, MissionConfig> MissionConfigs; ///< one for each difficulty
    std::vector<Difficulty> SeededDifficulties;         ///< of a player's first missions
    int32_t GemsPerHourSkipped = 0;
    int32_t MaxMissionCount = 0;

    void Describe(auto& f)
    {
        f.In("MissionDifficultyConfig",
             [&] { f("MissionConfigs", MissionConfigs)("SeededDifficulties", SeededDifficulties); });
        f("GemsPerHourSkipped", GemsPerHourSkipped)("MaxMissionCount", MaxMissionCount);
        if (MissionConfigs.size() != EnumEntries(Difficulty::Easy).size()) f.Fail("each difficulty needs an entry");
    }
};
