// Event configurations: the stories, the race, the leagues and the season.
#pragma once

#include "app/event_names.h"
#include "config/age_config.h"
#include "config/coin_sprites.h"
#include "config/event_quest_config.h"
#include "config/waves_config.h"
#include "host/scene/template.h"

// What the stories, the race, the leagues and the season have in common. EventName is the key: the
// methods of EventConfigs compare it with the name they are given.
struct EventConfig {
    host::Sprite Icon;
    std::string EventName;
    TextKey EventTitle;
    TextKey WelcomeMessage;
    TextKey OnlinePopupMessage;
    host::TemplateId OverlayView; ///< covers the screen on the way into the event and back
    void Describe(auto& f)
    {
        f("Icon", Icon)("EventName", EventName)("EventTitle", EventTitle)("WelcomeMessage", WelcomeMessage);
        f("OnlinePopupMessage", OnlinePopupMessage)("OverlayView", OverlayView);
    }
};

/// The configuration of an event that is a game of its own.
struct InstancedEventConfig {
    TextKey EventFoodName;
    TextKey EventCurrencyName;
    host::Sprite EventOfferIcon;
    host::Sprite EventPrestigeIcon;
    ::CoinSpriteConfig CoinSpriteConfig;
    void Describe(auto& f)
    {
        f("EventFoodName", EventFoodName)("EventCurrencyName", EventCurrencyName)("EventOfferIcon", EventOfferIcon);
        f("EventPrestigeIcon", EventPrestigeIcon)("CoinSpriteConfig", CoinSpriteConfig);
    }
};

// A story holds an InstancedEventConfig as the race does, which is why GetInstanced can serve
// both.
struct EventStoryConfig {
    ::EventConfig EventConfig;
    ::InstancedEventConfig InstancedEventConfig;
    ::TimeLineConfig TimeLineConfig;
    // Points to const, so the waves can't be changed through a story.
    std::shared_ptr<const WavesConfig> WaveConfig;
    // Which numbers of a quest are described depends on its EventQuestType, see
    // EventQuestConfig::Describe.
    std::vector<EventQuestConfig> Quests;
    host::Color PrestigeDisclaimerColor;
    void Describe(auto& f)
    {
        f("EventConfig", EventConfig)("InstancedEventConfig", InstancedEventConfig)("TimeLineConfig", TimeLineConfig);
        f("WaveConfig", WaveConfig)("Quests", Quests)("PrestigeDisclaimerColor", PrestigeDisclaimerColor);
    }
};

struct EventRaceConfig {
    ::EventConfig EventConfig;
    ::InstancedEventConfig InstancedEventConfig;
    // Describe asks for no particular length, so compare a place with the size before using it as
    // an index.
    std::vector<int32_t> GemsForFirstPlaces;
    std::vector<int32_t> PowerBrackets; ///< players race against those of their bracket
    void Describe(auto& f)
    {
        f("EventConfig", EventConfig)("InstancedEventConfig", InstancedEventConfig);
        f("GemsForFirstPlaces", GemsForFirstPlaces)("PowerBrackets", PowerBrackets);
    }
};

// One league of EventVanguardLeaguesConfig, told apart from the others by its LeagueType.
struct LeagueConfig {
    ::LeagueType LeagueType = ::LeagueType::Bronze;
    TextKey LeagueDisplayName;
    host::Sprite LeagueIcon;
    host::Sprite LeagueBadgeIcon;
    host::Color LeagueBadgeColor;
    int32_t PromotionZoneThresholdRank = 0;
    int32_t DemotionZoneThresholdRank = 0;
    std::vector<int32_t> LeagueTimelineBracketThresholds;
    // 1 is neutral: a reward multiplied by it stays as it is.
    float RewardsMultiplier = 1;
    void Describe(auto& f)
    {
        f("LeagueType", LeagueType)("LeagueDisplayName", LeagueDisplayName)("LeagueIcon", LeagueIcon);
        f("LeagueBadgeIcon", LeagueBadgeIcon)("LeagueBadgeColor", LeagueBadgeColor);
        f("PromotionZoneThresholdRank", PromotionZoneThresholdRank);
        f("DemotionZoneThresholdRank", DemotionZoneThresholdRank);
        f("LeagueTimelineBracketThresholds", LeagueTimelineBracketThresholds)("RewardsMultiplier", RewardsMultiplier);
    }
};

// Has no InstancedEventConfig. GetBase finds the leagues by name, but GetInstanced looks for that
// name among the stories and throws when none has it.
struct EventVanguardLeaguesConfig {
    ::EventConfig EventConfig;
    int32_t TrophiesForNormalEvolve = 0;
    int32_t TrophiesForTimelineEvolve = 0;
    int32_t TrophiesForStoryEventEvolve = 0;
    std::vector<LeagueConfig> LeagueConfigs;
    std::vector<int32_t> FinalBaseTrophiesByRank; ///< gems
    std::vector<int32_t> DailyBaseTrophiesByRank; ///< gems
    void Describe(auto& f)
    {
        f("EventConfig", EventConfig)("TrophiesForNormalEvolve", TrophiesForNormalEvolve);
        f("TrophiesForTimelineEvolve", TrophiesForTimelineEvolve);
        f("TrophiesForStoryEventEvolve", TrophiesForStoryEventEvolve);
        // LeagueType is handed over as the key of the entries, so a league is known by its type
        // and not by its place in the list.
        f.OneOfEach("LeagueConfigs", LeagueConfigs, &LeagueConfig::LeagueType);
        f("FinalBaseTrophiesByRank", FinalBaseTrophiesByRank)("DailyBaseTrophiesByRank", DailyBaseTrophiesByRank);
    }
};

// Joins the rewards of a season to the skull totals of its tiers. The number of totals is what the
// tracks are checked against, so a change to the tiers touches both members.
struct RewardTracksConfig {
    ::RewardTracks RewardTracks;
    std::vector<double> TierTotalSkullCount; ///< at which each tier opens
    void Describe(auto& f)
    {
        // The keys are literals of their own, here with an underscore that the members lack.
        // Renaming a member must leave its key as it is, or existing data no longer matches.
        f("_rewardTracks", RewardTracks)("_tierTotalSkullCount", TierTotalSkullCount);
        // The checks from here on read both members, so they have to come after f has handled
        // them.
        RewardTracks.CheckTiers(f, TierTotalSkullCount.size());
        // One total fails, and so do two totals with an empty free track. This test doesn't ask
        // for a paid reward.
        if (TierTotalSkullCount.size() < 2 || RewardTracks.FreeRewardConfig.RewardConfigs.empty())
            f.Fail("a season needs two tiers and a free reward");
        // Each reward of both tracks must have a text; an empty track passes. The tier in the
        // message counts from 0, so the third reward is reported as tier 2.
        for (const RewardsConfig* track : {&RewardTracks.FreeRewardConfig, &RewardTracks.PaidRewardConfig})
            for (size_t tier = 0; tier < track->RewardConfigs.size(); ++tier)
                if (const RewardConfig& reward = *track->RewardConfigs[tier]; !reward.hasText())
                    f.Fail(host::Format("tier {0}: a season can't give {1}", tier, host::EnumName(reward.type())));
    }
};

/// How the season looks between two days of the year.
struct SeasonalSlayerSeasonConfig {
    // The dates have no year. A span from December into January therefore has a start month above
    // its end month, and code that compares them has to allow for that.
    int32_t StartDayUtc = 0;
    int32_t StartMonthUtc = 0;
    int32_t EndDayUtc = 0;
    int32_t EndMonthUtc = 0;
    host::Sprite EventIcon;
    std::string InlineIconName; ///< of a skull in texts
    host::Sprite CollectIcon;
    void Describe(auto& f)
    {
        f("StartDayUtc", StartDayUtc)("StartMonthUtc", StartMonthUtc)("EndDayUtc", EndDayUtc);
        f("EndMonthUtc", EndMonthUtc)("EventIcon", EventIcon)("InlineIconName", InlineIconName);
        f("CollectIcon", CollectIcon);
    }
};

// The season's rewards, the numbers for its drop chances and its looks. Like the leagues it has no
// InstancedEventConfig, so GetBase is the lookup that finds it.
struct EventSlayerSeasonConfig {
    ::EventConfig EventConfig;
    std::shared_ptr<const ::RewardTracksConfig> RewardTracksConfig;
    // Of the same type as RewardTracksConfig, so the same rules of Describe apply: at least two
    // tiers, a free reward, and a text for each reward.
    std::shared_ptr<const ::RewardTracksConfig> LessFreeRewardsConfig;
    float StartDynamicChance = 0;
    float MultiplyChanceOnSkull = 0;
    float ReduceChanceOnSkull = 0;
    float DynamicChanceRefill = 0; ///< in a second of battle
    float MinDropChance = 0;
    float MaxDropChance = 0;
    float ChanceFactorOnAlreadyWonBattles = 0;
    std::vector<SeasonalSlayerSeasonConfig> SeasonalConfigs;
    // Kept apart from SeasonalConfigs but of the same type, so it has the four date fields too,
    // and they are described with the rest.
    SeasonalSlayerSeasonConfig DefaultSeasonalConfig;
    void Describe(auto& f)
    {
        // Three keys begin with an underscore and the others don't. Keep each as it is spelled,
        // since none is derived from its member.
        f("_eventConfig", EventConfig)("_rewardTracksConfig", RewardTracksConfig);
        f("_lessFreeRewardsConfig", LessFreeRewardsConfig)("StartDynamicChance", StartDynamicChance);
        f("MultiplyChanceOnSkull", MultiplyChanceOnSkull)("ReduceChanceOnSkull", ReduceChanceOnSkull);
        f("DynamicChanceRefill", DynamicChanceRefill)("MinDropChance", MinDropChance)("MaxDropChance", MaxDropChance);
        f("ChanceFactorOnAlreadyWonBattles", ChanceFactorOnAlreadyWonBattles)("SeasonalConfigs", SeasonalConfigs);
        f("DefaultSeasonalConfig", DefaultSeasonalConfig);
    }
};

// Holds the events and looks them up by name. The lookups compare the names in the data, while
// other code can use the constants of EventNames, so Describe makes sure that the two agree.
struct EventConfigs {
    // GetStory returns the first story with a matching name, so a second one of that name would
    // never be found through it.
    std::vector<std::shared_ptr<const EventStoryConfig>> EventStoryConfigs;
    ::EventRaceConfig EventRaceConfig;
    ::EventVanguardLeaguesConfig EventVanguardLeaguesConfig;
    ::EventSlayerSeasonConfig EventSlayerSeasonConfig;

    /// These find the configuration of an event by its name.
    const EventConfig& GetBase(std::string_view eventName) const;
    // Throws host::ArgumentError for a name that no story has.
    const EventStoryConfig& GetStory(std::string_view eventName) const;
    /// Only for a story or the race.
    const InstancedEventConfig& GetInstanced(std::string_view eventName) const;
    void Describe(auto& f)
    {
        // All four members come first, because the checks below read their names.
        f("EventStoryConfigs", EventStoryConfigs)("EventRaceConfig", EventRaceConfig);
        f("EventVanguardLeaguesConfig", EventVanguardLeaguesConfig)("EventSlayerSeasonConfig", EventSlayerSeasonConfig);
        // Both a missing and a doubled story fail: a count of 0 or 2 is not 1. A story whose name
        // isn't in EventStories isn't looked at here.
        for (const std::string_view name : EventNames::EventStories)
            if (std::ranges::count_if(EventStoryConfigs,
                                      [&](const auto& story) { return story->EventConfig.EventName == name; }) != 1)
                f.Fail("EventStoryConfigs needs exactly one story for " + std::string(name) +
                       ", which has its weeks in event_names.h");
        // The pairs refer to the members and copy no configuration; they are used up before this
        // method returns.
        const std::pair<const EventConfig&, const char*> others[]{
            {EventRaceConfig.EventConfig, EventNames::Race},
            {EventVanguardLeaguesConfig.EventConfig, EventNames::VanguardLeagues},
            {EventSlayerSeasonConfig.EventConfig, EventNames::SlayerSeason}};
        // With a wrong name here, GetBase would miss the event when asked for the constant, go on
        // to the stories and throw.
        for (const auto& [event, name] : others)
            if (event.EventName != name) f.Fail("\"" + event.EventName + "\" should be " + name);
    }
};
