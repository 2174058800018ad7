// Ad configuration: where the player may meet advertising, and of which kinds.
#pragma once

#include "ads/ad_rules.h"
#include "ecs/enums.h"
#include "host/data/record.h"

struct AdPlacementConfig {
    std::string Id;
    bool IsForcedPlacement = false; ///< shown without a request of the player
    std::vector<AdRule> Rules = {}; ///< all must hold
    // The quoted names are the keys of the data, here and in the records below; they have to match
    // it even where a member is called something else.
    void Describe(auto& f) { f("Id", Id)("IsForcedPlacement", IsForcedPlacement)("Rules", Rules); }
};

struct AdUnitConfig {
    std::string Id;
    AdUnitType Type = AdUnitType::Banner;
    void Describe(auto& f) { f("Id", Id)("Type", Type); }
};

struct AdSetConfig {
    std::vector<AdUnitConfig> AdUnits;
    void Describe(auto& f) { f("AdUnits", AdUnits); }
};

struct AdConfig {
    std::string MediationKey;
    host::Color BannerColor;
    float BadAdMinDuration = 0; ///< seconds
    std::vector<AdPlacementConfig> PlacementConfigs;
    std::vector<AdSetConfig> AdUnitDatas;

    // Returns a pointer into PlacementConfigs, valid only until that list changes, or nullptr for
    // an unknown id. Of several placements with one id, the first counts.
    const AdPlacementConfig* FindPlacement(std::string_view id) const
    {
        const auto placement = std::ranges::find(PlacementConfigs, id, &AdPlacementConfig::Id);
        return placement == PlacementConfigs.end() ? nullptr : &*placement;
    }
    bool IsPlacementForced(std::string_view id) const
    {
        const AdPlacementConfig* placement = FindPlacement(id);
        // An unknown placement counts as not forced.
        return placement && placement->IsForcedPlacement;
    }

    void Describe(auto& f)
    {
        // The key of MediationKey differs from the member's name, so the member can be renamed
        // without touching the data, but the key can't.
        f("MaxSDKKey", MediationKey)("BannerColor", BannerColor)("BadAdMinDuration", BadAdMinDuration);
        f("PlacementConfigs", PlacementConfigs)("AdUnitDatas", AdUnitDatas);
    }
};
