/*
 * Looks up quests and their rewards in the loaded configurations, and turns rows of the designers'
 * sheet into quests and targets. The lookups take the first match. QuestConfig::Find answers a
 * miss with nullptr, while the free functions throw.
 */
#include "config/quests_config.h"

#include "host/errors.h"

const QuestTarget* QuestConfig::Find(QuestDifficulty difficulty) const
{
    const auto found = std::ranges::find(QuestTargets, difficulty, &QuestTarget::Difficulty);
    return found == QuestTargets.end() ? nullptr : &*found;
}

QuestConfig& QuestCollectionConfig::GetOrCreateQuestType(QuestType type, std::string groupId, int32_t weight)
{
    // A type that is already there is returned unchanged: the group and weight passed in are then
    // ignored.
    if (const auto found = std::ranges::find(Quests, type, &QuestConfig::Type); found != Quests.end()) return *found;
    const TextKey name{"Events", "Quest" + std::string(host::EnumName(type))};
    // Adding a quest can move the others, so don't keep an earlier reference across this call.
    return Quests.emplace_back(QuestConfig{type, name, std::move(groupId), weight, {}});
}

QuestTarget QuestCollectionConfig::CreateQuestTarget(std::span<const std::string> row)
{
    constexpr size_t kMin = 4, kMax = 5, kDifficulty = 6;
    // Columns count from 0, so a row needs at least seven.
    if (row.size() <= kDifficulty) throw host::ArgumentError("a row of quests lacks its difficulty");
    std::string name = row[kDifficulty];
    // Enum names have no spaces: "Very Hard" becomes "VeryHard" before the comparison.
    std::erase(name, ' ');
    for (const host::EnumEntry& difficulty : EnumEntries(QuestDifficulty{}))
        if (difficulty.name == name)
            return {QuestDifficulty(difficulty.value), std::stoi(row[kMin]), std::stoi(row[kMax])};
    throw host::ArgumentError("there is no difficulty " + name);
}

const QuestConfig& GetQuestConfig(QuestType type)
{
    for (const QuestConfig& quest : host::LoadConfig<QuestCollectionConfig>("QuestCollectionConfig")->Quests)
        if (quest.Type == type) return quest;
    throw host::ArgumentError("QuestCollectionConfig lacks " + std::string(host::EnumName(type)));
}

const SlayerSeasonQuestsConfig& QuestSlayerQuestsConfig()
{
    return *host::LoadConfig<SlayerSeasonQuestsConfig>("SlayerSeasonQuestsConfig");
}

RewardConfig& GetQuestReward(QuestDifficulty difficulty)
{
    for (const SlayerSeasonQuestRewards& rewards : QuestSlayerQuestsConfig().QuestRewards)
        if (rewards.Difficulty == difficulty) return *rewards.Rewards.at(0);
    throw host::ArgumentError("SlayerSeasonQuestsConfig lacks a reward for " + std::string(host::EnumName(difficulty)));
}
