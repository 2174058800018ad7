/*
 * Finds the configuration of an event by its EventName. The race, the leagues and the season are
 * single members, and the stories are a list that GetStory searches. The other two methods fall
 * back on GetStory, so an unknown name ends in its exception.
 */
#include "config/event_configs.h"

#include "host/errors.h"

const EventConfig& EventConfigs::GetBase(std::string_view eventName) const
{
    // Pointers to members, so nothing is copied and the returned reference lives as long as this
    // object.
    for (const EventConfig* config :
         {&EventRaceConfig.EventConfig, &EventVanguardLeaguesConfig.EventConfig, &EventSlayerSeasonConfig.EventConfig})
        if (config->EventName == eventName) return *config;
    return GetStory(eventName).EventConfig;
}

const EventStoryConfig& EventConfigs::GetStory(std::string_view eventName) const
{
    for (const auto& story : EventStoryConfigs)
        if (story->EventConfig.EventName == eventName) return *story;
    throw host::ArgumentError("Event config not found: " + std::string(eventName));
}

const InstancedEventConfig& EventConfigs::GetInstanced(std::string_view eventName) const
{
    // The name of the leagues or the season also goes to GetStory, which throws unless a story
    // bears it.
    return eventName == EventRaceConfig.EventConfig.EventName ? EventRaceConfig.InstancedEventConfig
                                                              : GetStory(eventName).InstancedEventConfig;
}
