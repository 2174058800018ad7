/*
 * Looks up quest settings in the loaded configurations by walking their lists, where the first
 * match wins. A target that isn't there is an ordinary answer, but a missing quest type or reward
 * throws.
 */
#include "quests/quests_config.h"

#include "host/errors.h"

// Null when the quest has no target of this difficulty, so callers must check.
const QuestTarget* QuestConfig::find(QuestDifficulty difficulty) const
{
    const auto found = std::ranges::find(QuestTargets, difficulty, &QuestTarget::Difficulty);
    return found == QuestTargets.end() ? nullptr : &*found;
}

const QuestConfig& GetQuestConfig(QuestType type)
{
    for (const QuestConfig& quest : host::loadConfig<QuestCollectionConfig>("QuestCollectionConfig")->Quests)
        if (quest.Type == type) return quest;
    throw host::ArgumentError("QuestCollectionConfig lacks " + std::string(host::enumName(type)));
}

const SlayerSeasonQuestsConfig& QuestSlayerQuestsConfig()
{
    return *host::loadConfig<SlayerSeasonQuestsConfig>("SlayerSeasonQuestsConfig");
}

RewardConfig& GetQuestReward(QuestDifficulty difficulty)
{
    // Only the first reward of an entry is used, and an empty list throws.
    for (const SlayerSeasonQuestRewards& rewards : QuestSlayerQuestsConfig().QuestRewards)
        if (rewards.Difficulty == difficulty) return *rewards.Rewards.at(0);
    throw host::ArgumentError("SlayerSeasonQuestsConfig lacks a reward for " + std::string(host::enumName(difficulty)));
}
