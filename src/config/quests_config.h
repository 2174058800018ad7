// Quests configuration: which quests the season may bring, how often, and with which targets.
#pragma once

#include "app/text_key.h"
#include "config/reward_config.h"

struct QuestTarget {
    QuestDifficulty Difficulty = QuestDifficulty::Easy;
    int32_t TargetMin = 0;
    int32_t TargetMax = 0;
    void Describe(auto& f) { f("Difficulty", Difficulty)("TargetMin", TargetMin)("TargetMax", TargetMax); }
};

struct QuestConfig {
    QuestType Type{};
    TextKey LocalizationKey;
    std::string QuestGroupId; ///< a day has at most one quest of each group
    int32_t Weight = 0;       ///< 0: it is never drawn
    std::vector<QuestTarget> QuestTargets;

    /// nullptr when it never comes with this difficulty.
    const QuestTarget* Find(QuestDifficulty difficulty) const;
    void Describe(auto& f)
    {
        f("Type", Type)("LocalizationKey", LocalizationKey)("QuestGroupId", QuestGroupId)("Weight", Weight);
        f("QuestTargets", QuestTargets);
    }
};

struct QuestCollectionConfig {
    std::vector<QuestConfig> Quests;

    // For the import of the designers' sheet.
    QuestConfig& GetOrCreateQuestType(QuestType type, std::string groupId, int32_t weight);
    /// Its columns 4 to 6 are the least and the highest target, and the difficulty in words: "Very Hard".
    static QuestTarget CreateQuestTarget(std::span<const std::string> row);

    void Describe(auto& f) { f.OneOfEach("_quests", Quests, &QuestConfig::Type); }
};

struct SlayerSeasonQuestRewards {
    QuestDifficulty Difficulty = QuestDifficulty::Easy;
    std::vector<std::shared_ptr<RewardConfig>> Rewards;
    void Describe(auto& f) { f("Difficulty", Difficulty)("Rewards", Rewards); }
};

struct SlayerSeasonQuestSeed {
    int32_t Day = 0; ///< of the season, on which the quest comes
    QuestDifficulty Difficulty = QuestDifficulty::Easy;
    bool IsPassQuest = false;
    void Describe(auto& f) { f("Day", Day)("Difficulty", Difficulty)("IsPassQuest", IsPassQuest); }
};

struct SlayerSeasonQuestsConfig {
    std::vector<SlayerSeasonQuestRewards> QuestRewards;
    std::vector<SlayerSeasonQuestSeed> QuestSeeds; ///< in the order of their days
    void Describe(auto& f)
    {
        f.OneOfEach("_questRewards", QuestRewards, &SlayerSeasonQuestRewards::Difficulty)("_questSeeds", QuestSeeds);
    }
};

const QuestConfig& GetQuestConfig(QuestType type);
const SlayerSeasonQuestsConfig& QuestSlayerQuestsConfig();
RewardConfig& GetQuestReward(QuestDifficulty difficulty);
