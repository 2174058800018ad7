// Shop configuration: what the shop sells.
#pragma once

#include "app/text_key.h"
#include "config/relic_collection_config.h"
#include "config/reward_config.h"
#include "host/draw/sprite.h"

// A pack sold for real money carries an IapId. ShopConfig::Describe relies on the empty one to
// recognise the free pack, so leaving the id out by mistake makes a second free pack and fails the
// check there.
struct GemPackData {
    std::optional<int32_t> IapId; ///< none: a gift
    host::Sprite Icon;
    std::shared_ptr<RewardConfig> Reward;
    std::string CurrencySource;
    std::optional<int32_t> MaxCount; ///< in a day
    void Describe(auto& f)
    {
        f("IapId", IapId)("Icon", Icon)("Reward", Reward)("CurrencySource", CurrencySource)("MaxCount", MaxCount);
    }
};

struct CoinPackData {
    host::Sprite Icon;
    std::shared_ptr<RewardConfig> Reward;
    double GemCost = 0;
    std::string CurrencySource;
    void Describe(auto& f) { f("Icon", Icon)("Reward", Reward)("GemCost", GemCost)("CurrencySource", CurrencySource); }
};

struct EventOfferData {
    int32_t IapId = 0;
    TextKey OfferTitle; ///< unused
    ::RewardsConfig RewardConfig;
    ::RewardsConfig RelicShardsRewardConfig; ///< instead, for players who get shards in place of a chest
    void Describe(auto& f)
    {
        f("IapId", IapId)("OfferTitle", OfferTitle)("RewardConfig", RewardConfig);
        f("RelicShardsRewardConfig", RelicShardsRewardConfig);
    }
};

struct CardOfferData {
    int32_t IapId = 0;
    int32_t CardAmount = 0;
    void Describe(auto& f) { f("IapId", IapId)("CardAmount", CardAmount); }
};

struct CoinsForeverOfferData {
    int32_t IapId = 0;
    ::RewardsConfig RewardConfig;
    void Describe(auto& f)
    {
        // Steps into RewardConfig by hand instead of handing it over whole, as EventOfferData
        // does, so that an empty list of rewards is an error here.
        f("IapId", IapId).In("RewardConfig", [&] { f.NotEmpty("RewardConfigs", RewardConfig.RewardConfigs); });
    }
};

struct ShopConfig {
    host::Sprite GemSprite;
    // The member has the name of its type and hides it inside this struct, so the type is written
    // with a leading `::` here and in Describe.
    std::vector<::GemPackData> GemPackData;
    std::vector<::CoinPackData> CoinPackData;
    std::vector<::EventOfferData> EventOfferData;
    std::vector<::CardOfferData> CardOfferData;
    std::vector<::CoinsForeverOfferData> CoinsForeverOfferData;
    host::Sprite SkillPotionSprite;
    host::Sprite CompanionPotionSprite;
    host::Sprite RelicShardSprite;
    std::vector<RelicChestConfig> RelicPackData; ///< all chests, also those that aren't for sale

    void Describe(auto& f)
    {
        f("GemSprite", GemSprite)("GemPackData", GemPackData)("CoinPackData", CoinPackData);
        // The three kinds of offers lie one level deeper in the asset than in this struct, each
        // under a key of its own.
        f.In("EventOffersConfig", [&] { f("EventOfferData", EventOfferData); });
        f.In("CardOffersConfig", [&] { f("CardOfferData", CardOfferData); });
        f.In("CoinsForeverOffersConfig", [&] { f("CoinsForeverOfferData", CoinsForeverOfferData); });
        f("SkillPotionSprite", SkillPotionSprite)("CompanionPotionSprite", CompanionPotionSprite);
        f("RelicShardSprite", RelicShardSprite);
        f.OneOfEach("RelicPackData", RelicPackData, &RelicChestConfig::Type);
        // Stands after the fields because it counts the packs just read. With no free pack the
        // count is 0, with two it is 2, and both fail; an empty list fails as well.
        if (std::ranges::count(GemPackData, std::optional<int32_t>(), &::GemPackData::IapId) != 1)
            f.Fail("GemPackData needs exactly one pack without IapId, the free one");
    }
};
