// The season with its skulls, reward tracks and quests.
#pragma once

#include "ecs/enums.h"
#include "savegame/records/messages.h"
#include "savegame/records/shop.h"

struct QuestSavegame {
    ::QuestType QuestType{};
    ::QuestDifficulty QuestDifficulty{};
    double Progress = 0;
    double Target = 0;
    bool Claimed = false;
    std::optional<host::DateTime> Data; ///< the last local day that counted, where days are counted

    void Describe(auto& f)
    {
        f("QuestType", QuestType)("QuestDifficulty", QuestDifficulty)("Progress", Progress)("Target", Target);
        f("Claimed", Claimed)("Data", Data);
    }
};

/// A quest entity shares the inner record: std::shared_ptr<QuestSavegame>(quest, &quest->QuestSavegame).
struct SlayerSeasonQuestSavegame {
    ::QuestSavegame QuestSavegame;
    bool IsPassQuest = false;

    void Describe(auto& f) { f("QuestSavegame", QuestSavegame)("IsPassQuest", IsPassQuest); }
};

struct EventSlayerSeasonSavegame : RewardTrackSavegame {
    std::vector<std::shared_ptr<SlayerSeasonQuestSavegame>> QuestSavegames; ///< in the order of their seeds
    std::optional<std::vector<int32_t>> FeatureLockedFreeTiers;             ///< none until the tracks are first built
    std::optional<std::vector<int32_t>> FeatureLockedPaidTiers;
    bool UseNewRewards = false;
    std::optional<std::vector<Reward>> FreeRewards; ///< none until they are drawn
    std::optional<std::vector<Reward>> PaidRewards;
    double SkullAmount = 0;
    bool InfoPanelSeen = false;
    int32_t LastPassCallToActionTier = 0;
    float DropChance = 0;
    double DisplayedSkullAmount = 0;

    void Describe(auto& f)
    {
        RewardTrackSavegame::Describe(f);
        f("QuestSavegames", QuestSavegames)("FeatureLockedFreeTiers", FeatureLockedFreeTiers);
        f("FeatureLockedPaidTiers", FeatureLockedPaidTiers)("UseNewRewards", UseNewRewards);
        f("FreeRewards", FreeRewards)("PaidRewards", PaidRewards)("SkullAmount", SkullAmount);
        f("InfoPanelSeen", InfoPanelSeen)("LastPassCallToActionTier", LastPassCallToActionTier);
        f("DropChance", DropChance)("DisplayedSkullAmount", DisplayedSkullAmount);
    }
};

struct SlayerLastChanceSavegame {
    bool LastChanceSeen = false;
    bool EndedThisSession = false; ///< not saved

    void Describe(auto& f) { f("LastChanceSeen", LastChanceSeen); }
};

struct PastEventSlayerSeasonSavegame {
    bool InfoPanelSeen = false;
    std::vector<int32_t> UnclaimedFreeRewards; ///< reached tiers
    std::vector<int32_t> UnclaimedPaidRewards;
    std::vector<int32_t> FeatureLockedFreeTiers;
    std::vector<int32_t> FeatureLockedPaidTiers;
    bool UseNewRewards = false;
    std::vector<Reward> FreeRewards; ///< of the unclaimed tiers
    std::vector<Reward> PaidRewards;
    bool PaidTrackUnlocked = false;
    double SkullAmount = 0;
    std::optional<SlayerLastChanceSavegame> LastChance;

    void Describe(auto& f)
    {
        f("InfoPanelSeen", InfoPanelSeen)("UnclaimedFreeRewards", UnclaimedFreeRewards);
        f("UnclaimedPaidRewards", UnclaimedPaidRewards)("FeatureLockedFreeTiers", FeatureLockedFreeTiers);
        f("FeatureLockedPaidTiers", FeatureLockedPaidTiers)("UseNewRewards", UseNewRewards);
        f("FreeRewards", FreeRewards)("PaidRewards", PaidRewards)("PaidTrackUnlocked", PaidTrackUnlocked);
        f("SkullAmount", SkullAmount)("LastChance", LastChance);
    }
};

/// Unused: of the weekly event from before the season. Only old savegames have it.
struct PastEventSlayerWeekSavegame {
    double SkullAmount = 0;
    std::vector<int32_t> UnclaimedFreeRewards;
    std::vector<int32_t> UnclaimedPaidRewards;

    void Describe(auto& f)
    {
        f("SkullAmount", SkullAmount)("UnclaimedFreeRewards", UnclaimedFreeRewards);
        f("UnclaimedPaidRewards", UnclaimedPaidRewards);
    }
};

struct SlayerLessRewardsSavegame {
    host::DateTime ActivatedDateTimeUtc; ///< seasons that start later have fewer rewards

    void Describe(auto& f) { f("ActivatedDateTimeUtc", ActivatedDateTimeUtc); }
};
