// Shop, passes, the wheel, purchases and advertising.
#pragma once

#include "host/data/date_time.h"
#include "host/data/record.h"

#include <set>

/// A row of free rewards and one for players who bought the pass; the lists name the tiers that were taken.
struct RewardTrackSavegame {
    bool PaidTrackUnlocked = false;
    std::vector<int32_t> ClaimedFreeRewards;
    std::vector<int32_t> ClaimedPaidRewards;

    void Describe(auto& f)
    {
        f("PaidTrackUnlocked", PaidTrackUnlocked)("ClaimedFreeRewards", ClaimedFreeRewards);
        f("ClaimedPaidRewards", ClaimedPaidRewards);
    }
};

struct VanguardFundSavegame : RewardTrackSavegame {
    host::DateTime EndDateUtc;

    void Describe(auto& f)
    {
        RewardTrackSavegame::Describe(f);
        f("EndDateUtc", EndDateUtc);
    }
};

struct ShopSavegame {
    int32_t AppStartsSinceLastCoinPopup = 0; ///< unused
    int32_t FreeGemPackCount = 0;
    bool IsShopBannerActive = false;                             ///< unused
    std::map<int32_t, double> ActiveCoinBoostsRemainingTimeById; ///< unused; seconds

    void Describe(auto& f)
    {
        f("AppStartsSinceLastCoinPopup", AppStartsSinceLastCoinPopup)("FreeGemPackCount", FreeGemPackCount);
        f("IsShopBannerActive", IsShopBannerActive);
        f("ActiveCoinBoostsRemainingTimeById", ActiveCoinBoostsRemainingTimeById);
    }
};

struct FortuneWheelSavegame {
    int32_t FreeSpinsRemaining = 0;
    int32_t AdSpinsRemaining = 0;
    host::DateTime NextAdSpinTimeUtc;

    void Describe(auto& f)
    {
        f("FreeSpinsRemaining", FreeSpinsRemaining)("AdSpinsRemaining", AdSpinsRemaining);
        f("NextAdSpinTimeUtc", NextAdSpinTimeUtc);
    }
};

struct IapSavegame {
    std::set<int32_t> BoughtIapIds;
    /// The store's numbers of purchases whose goods are in this savegame, until the store has confirmed them.
    std::set<int64_t> GrantedPurchases;
    /// Not saved: those of them that the last write has certainly put on the disk.
    std::set<int64_t> purchasesOnDisk;

    void Describe(auto& f) { f("BoughtIapIds", BoughtIapIds)("GrantedPurchases", GrantedPurchases, {}); }
};

/// The advertisement that was watched last, for support.
struct LastAdInfoSavegame {
    std::string AdUnitId;
    std::string Format;
    std::string NetworkName;
    std::string NetworkPlacement;
    std::string Placement;
    std::string CreativeId;
    host::DateTime WatchTimeUtc;

    void Describe(auto& f)
    {
        f("AdUnitId", AdUnitId)("Format", Format)("NetworkName", NetworkName)("NetworkPlacement", NetworkPlacement);
        f("Placement", Placement)("CreativeId", CreativeId)("WatchTimeUtc", WatchTimeUtc);
    }
};

struct AdSavegame {
    std::optional<LastAdInfoSavegame> LastAdInfo;
    double TotalAdRevenue = 0;
    double LastReportedAdRevenue = 0; ///< unused
    int32_t WatchedAdsCount = 0;
    int32_t AdLevelTutorialStep = 0; ///< unused
    host::DateTime AdStartTimeUtc;   ///< unused

    void Describe(auto& f)
    {
        f("LastAdInfo", LastAdInfo)("TotalAdRevenue", TotalAdRevenue)("LastReportedAdRevenue", LastReportedAdRevenue);
        f("WatchedAdsCount", WatchedAdsCount)("AdLevelTutorialStep", AdLevelTutorialStep);
        f("AdStartTimeUtc", AdStartTimeUtc);
    }
};
