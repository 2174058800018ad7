// Collections: skills, cards, companions with their items and missions. An entity and the list here share a record.
#pragma once

#include "ecs/enums.h"
#include "host/data/date_time.h"
#include "host/data/record.h"

/// What all collected items have in common; a new one looks like this.
struct GachaSavegame {
    int32_t Level = 1;
    int32_t Count = 0; ///< spare copies
    bool Equipped = false;
    // -1 means no slot and goes with Equipped being false; whoever changes one of the two must
    // keep the other in step.
    int32_t EquipSlot = -1;

    // The virtual destructor lets a derived record be destroyed through a pointer to this base.
    // Describe can't be virtual, as it is a template, so a call through the base reaches only
    // these four fields.
    virtual ~GachaSavegame() = default;
    void Describe(auto& f) { f("Level", Level)("Count", Count)("Equipped", Equipped)("EquipSlot", EquipSlot); }
};

struct ActiveSkillSavegame final : GachaSavegame {
    ::ActiveSkill ActiveSkill{};
    int32_t AscensionLevel = 0;

    void Describe(auto& f)
    {
        // The base fields must be described explicitly, otherwise level, copies and slot of the
        // skill would not be saved. They share one flat record with the fields below.
        GachaSavegame::Describe(f);
        f("ActiveSkill", ActiveSkill)("AscensionLevel", AscensionLevel);
    }
};

struct SkillCollectionSavegame {
    // Appending keeps the order of discovery; sorting the list would lose it, since no field holds
    // a date.
    std::vector<std::shared_ptr<ActiveSkillSavegame>> ActiveSkills; ///< in the order of discovery

    void Describe(auto& f) { f("ActiveSkills", ActiveSkills); }
};

struct CardSavegame final : GachaSavegame {
    ::CardType CardType{};

    void Describe(auto& f)
    {
        GachaSavegame::Describe(f);
        f("CardType", CardType);
    }
};

struct CardCollectionSavegame {
    // 0 is only the bare record's value; CreateSavegame raises it to 1.
    int32_t CardSummoningLevel = 0;
    int32_t CardSummoningProgressCount = 0;
    int32_t CountSummonedCardsAnimationAppeared = 0;
    std::vector<std::shared_ptr<CardSavegame>> Cards;

    void Describe(auto& f)
    {
        f("CardSummoningLevel", CardSummoningLevel)("CardSummoningProgressCount", CardSummoningProgressCount);
        f("CountSummonedCardsAnimationAppeared", CountSummonedCardsAnimationAppeared)("Cards", Cards);
    }
};

struct CompanionItemSavegame final : GachaSavegame {
    std::string ItemId;    ///< in lower case
    bool IsUnseen = false; ///< not saved: a new item has its badge until the next start at most

    // IsUnseen is left out on purpose, so it is false for every item after loading.
    void Describe(auto& f)
    {
        GachaSavegame::Describe(f);
        f("ItemId", ItemId);
    }
};

// Not a GachaSavegame: a companion has no level, copies or slot, just its id and whether it is
// equipped.
struct CompanionUnitSavegame {
    std::string CompanionId;
    bool IsEquipped = false;

    void Describe(auto& f) { f("CompanionId", CompanionId)("IsEquipped", IsEquipped); }
};

struct CompanionSavegame {
    std::vector<std::shared_ptr<CompanionItemSavegame>> CompanionItemSavegames;
    std::vector<std::shared_ptr<CompanionUnitSavegame>> CompanionUnitSavegames;

    void Describe(auto& f)
    {
        f("CompanionItemSavegames", CompanionItemSavegames)("CompanionUnitSavegames", CompanionUnitSavegames);
    }
};

// Exists only for a mission that is under way or was started; the companions are held by id, not
// by pointer to their records.
struct StartedMissionSavegame {
    host::DateTimeOffset MissionStartTime;
    std::vector<std::string> AssignedCompanions;

    void Describe(auto& f) { f("MissionStartTime", MissionStartTime)("AssignedCompanions", AssignedCompanions); }
};

struct MissionSavegame {
    ::Difficulty Difficulty{};
    int32_t RandomText = 0;
    // An index, so reordering or shortening the list of possible rewards changes what saved
    // missions pay.
    int32_t RandomReward = 0; ///< its place among the difficulty's possible rewards
    bool IsCompleted = false;
    bool IsSuccess = false;
    // Empty until the mission is started, which tells a waiting mission from a started one without
    // a further flag. IsCompleted and IsSuccess are separate, so a mission can be completed
    // without success.
    std::optional<::StartedMissionSavegame> StartedMissionSavegame;

    void Describe(auto& f)
    {
        f("Difficulty", Difficulty)("RandomText", RandomText)("RandomReward", RandomReward);
        f("IsCompleted", IsCompleted)("IsSuccess", IsSuccess)("StartedMissionSavegame", StartedMissionSavegame);
    }
};

// The day and the missions belong together: LastMissionDay is a local date, so it must be compared
// with the local day and not with UTC.
struct MissionsSavegame {
    host::DateTime LastMissionDay; ///< local
    std::vector<std::shared_ptr<MissionSavegame>> Missions;
    int32_t CompletedMissionsCount = 0;

    void Describe(auto& f)
    {
        f("LastMissionDay", LastMissionDay)("Missions", Missions)("CompletedMissionsCount", CompletedMissionsCount);
    }
};
