/*
 * Describes a quest so that its data holds the numbers its kind needs and no others.
 */
#include "config/event_quest_config.h"

void EventQuestConfig::Describe(host::Fields& f)
{
    // Stands in the same order as the cases below; the names in the data differ from those of the
    // enum.
    static constexpr std::string_view kKinds[] = {"StatUpgradeQuest",      "UnitUnlockQuest", "CollectCoinQuest",
                                                  "KillUnitQuest",         "SpawnUnitQuest",  "DestroyBaseQuest",
                                                  "CompleteAllQuestsQuest"};
    // The kind has to be handled first, because the switch depends on it. Numbers of other kinds
    // are left untouched.
    f.Kind(EventQuestType, kKinds)("RewardsConfig", RewardsConfig);
    switch (EventQuestType) {
    case ::EventQuestType::StatUpgrade:
        f("ProductionGoal", ProductionGoal)("StatType", StatType);
        break;
    case ::EventQuestType::UnlockUnit:
        f("UnitIdx", UnitIdx)("AgeIdx", AgeIdx);
        break;
    case ::EventQuestType::CollectCoins:
        f("Amount", Amount);
        break;
    case ::EventQuestType::KillUnits:
    case ::EventQuestType::SpawnUnits:
        f("UnitCount", UnitCount);
        break;
    case ::EventQuestType::DestroyBase:
        f("AgeIdx", AgeIdx);
        break;
    // Needs no number of its own, just the rewards described above.
    case ::EventQuestType::CompleteAllQuests:
        break;
    }
}
