/*
 * Maps the savegame document to its keys and tells whether an event is running. Reading and
 * writing share each `Describe`, so a key and its member can't drift apart between the two
 * directions. `Savegame` holds `SavegameData`, which in turn holds the game's own record, and each
 * level describes only its own members.
 */
#include "savegame/records/savegame.h"

#include "app/date_time_provider.h"

bool IsEventActive(const EventSavegame& event)
{
    const host::DateTime now = DateTimeProvider::UtcNow();
    // The start belongs to the event and the end doesn't: one from 10:00 to 12:00 is active at
    // 10:00 and over at 12:00. A forced end replaces the regular one whenever it is set, so the
    // two are never compared.
    return now >= event.StartDateUtc && now < event.ForcedEarlyEndDateUtc.value_or(event.EndDateUtc);
}

void VanguardsSavegame::Describe(host::Fields& f)
{
    // Savegames have always named the record's type and module. Reading ignores them.
    std::string type = "VanguardsSavegame, Game";
    if (!f.isReading()) f("$type", type);
    f("BattleStatisticsSavegame", BattleStatisticsSavegame)("AgesSavegame", AgesSavegame);
    f("PlayerSavegame", PlayerSavegame)("CurrencySavegame", CurrencySavegame)("TasksSavegame", TasksSavegame);
    f("ShopSavegame", ShopSavegame)("FoodBoostSavegame", FoodBoostSavegame);
    f("BattleSpeedSavegame", BattleSpeedSavegame)("CardCollectionSavegame", CardCollectionSavegame);
    f("SkillCollectionSavegame", SkillCollectionSavegame)("DungeonsSavegame", DungeonsSavegame);
    f("RunesSavegame", RunesSavegame)("RelicCollectionSavegame", RelicCollectionSavegame);
    f("RateUsSavegame", RateUsSavegame)("EventsSavegame", EventsSavegame);
    f("LeaderboardsHistorySavegame", LeaderboardsHistorySavegame)("MigrationsSaveGame", MigrationsSaveGame);
    f("CompanionSavegame", CompanionSavegame)("MissionsSavegame", MissionsSavegame);
    f("ReminderSavegame", ReminderSavegame)("FortuneWheelSavegame", FortuneWheelSavegame);
    f("TimeSavegame", TimeSavegame)("OfflineErrorSavegame", OfflineErrorSavegame);
    f("ResetDailySavegame", ResetDailySavegame)("InboxSavegame", InboxSavegame);
    f("VanguardFundSavegame", VanguardFundSavegame);
    f("VanguardLeaguesRankBubbleSavegame", VanguardLeaguesRankBubbleSavegame);
    f("SlayerLessRewardsSavegame", SlayerLessRewardsSavegame);
}

void SavegameData::Describe(host::Fields& f)
{
    // The first three are shared pointers: the running game holds the same records, so what it
    // changes in place is in the next write.
    f("GameSavegame", GameSavegame)("IapSavegame", IapSavegame)("InstallSavegame", InstallSavegame);
    f("AdSavegame", AdSavegame)("CloudSaveSavegame", CloudSaveSavegame)("ExperimentsSavegame", ExperimentsSavegame);
    f("MetricSaveGame", MetricSaveGame)("ContentTrackerSaveData", ContentTrackerSaveData);
    f("LastChanges", LastChanges, {})("LastUpload", LastUpload);
}

void Savegame::Describe(host::Fields& f)
{
    // The loader looks only for the counter, so that must come before the data.
    f("Id", Id)("Version", Version)("SerializationCounter", SerializationCounter)("Data", Data);
}
