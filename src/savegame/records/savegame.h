// The savegame: all of the player's progress in one document. Features hold its parts and change them in place; what
// may be missing is a pointer or optional. Members that are marked as unused belong to the format, but no feature reads
// them.
#pragma once

#include "savegame/records/ages.h"
#include "savegame/records/backend.h"
#include "savegame/records/battle.h"
#include "savegame/records/collections.h"
#include "savegame/records/content.h"
#include "savegame/records/currencies.h"
#include "savegame/records/events.h"
#include "savegame/records/experiments.h"
#include "savegame/records/messages.h"
#include "savegame/records/metrics.h"
#include "savegame/records/relics.h"
#include "savegame/records/season.h"
#include "savegame/records/shop.h"
#include "savegame/records/tasks.h"

/// The game's own part, a record for each feature.
struct VanguardsSavegame {
    ::BattleStatisticsSavegame BattleStatisticsSavegame;
    ::AgesSavegame AgesSavegame;
    ::PlayerSavegame PlayerSavegame;
    ::CurrencySavegame CurrencySavegame;
    ::TasksSavegame TasksSavegame;
    ::ShopSavegame ShopSavegame;
    ::FoodBoostSavegame FoodBoostSavegame;
    ::BattleSpeedSavegame BattleSpeedSavegame;
    ::CardCollectionSavegame CardCollectionSavegame;
    ::SkillCollectionSavegame SkillCollectionSavegame;
    ::DungeonsSavegame DungeonsSavegame;
    ::RunesSavegame RunesSavegame;
    ::RelicCollectionSavegame RelicCollectionSavegame;
    ::RateUsSavegame RateUsSavegame;
    ::EventsSavegame EventsSavegame;
    std::optional<::LeaderboardsHistorySavegame> LeaderboardsHistorySavegame;
    ::MigrationsSaveGame MigrationsSaveGame;
    ::CompanionSavegame CompanionSavegame;
    ::MissionsSavegame MissionsSavegame;
    ::ReminderSavegame ReminderSavegame;
    std::optional<::FortuneWheelSavegame> FortuneWheelSavegame;
    ::TimeSavegame TimeSavegame;
    ::OfflineErrorSavegame OfflineErrorSavegame;
    ::ResetDailySavegame ResetDailySavegame;
    ::InboxSavegame InboxSavegame;
    std::optional<::VanguardFundSavegame> VanguardFundSavegame; ///< missing for players from before it, until it opens
    std::optional<RankBubbleSavegame> VanguardLeaguesRankBubbleSavegame;
    std::optional<::SlayerLessRewardsSavegame> SlayerLessRewardsSavegame;

    void Describe(host::Fields& f);
};

struct InstallSavegame {
    host::DateTime FirstOpenUtc;
    std::string InstallVersion;

    void Describe(auto& f) { f("FirstOpenUtc", FirstOpenUtc)("InstallVersion", InstallVersion); }
};

struct CloudSaveSavegame {
    std::string LoginProvider;
    bool CloudSaveEnabled = false;
    host::DateTime LastSyncTimeUtc;

    void Describe(auto& f)
    {
        f("LoginProvider", LoginProvider)("CloudSaveEnabled", CloudSaveEnabled)("LastSyncTimeUtc", LastSyncTimeUtc);
    }
};

using ChangeDates = std::map<std::string, host::DateTime>;

/// Which account has which changes of this device's progress.
struct LastUploadSavegame {
    std::string UserId;
    ChangeDates Changes;

    void Describe(auto& f) { f("UserId", UserId)("Changes", Changes); }
};

struct SavegameData {
    std::shared_ptr<VanguardsSavegame> GameSavegame = std::make_shared<VanguardsSavegame>();
    std::shared_ptr<::IapSavegame> IapSavegame = std::make_shared<::IapSavegame>();
    std::shared_ptr<::InstallSavegame> InstallSavegame = std::make_shared<::InstallSavegame>();
    ::AdSavegame AdSavegame;
    std::optional<::CloudSaveSavegame> CloudSaveSavegame; ///< missing while it was never turned on
    ::ExperimentsSavegame ExperimentsSavegame;
    std::optional<::MetricSaveGame> MetricSaveGame;
    ::ContentTrackerSaveData ContentTrackerSaveData;
    /// When the player last gained or spent something, for each savegame and device ("<id>/<device>") whose changes are
    /// in here or were given up for these. It shows which of two copies is the later one.
    ChangeDates LastChanges;
    LastUploadSavegame LastUpload;

    void Describe(host::Fields& f);
};

struct Savegame {
    std::string Id; ///< a GUID, for the savegame's whole life
    int32_t Version = 0;
    int32_t SerializationCounter = 0; ///< how often it was written; the highest one on disk is the newest
    SavegameData Data;

    void Describe(host::Fields& f);
};
