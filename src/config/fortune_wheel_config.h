// Fortune wheel configuration: the wheel of the main game and those of the story events.
#pragma once

#include "app/event_names.h"
#include "config/reward_config.h"
#include "host/draw/sprite.h"

// One slot of a wheel: what it gives, how much it weighs in the draw and how it looks.
struct FortuneWheelReward {
    std::shared_ptr<RewardConfig> Reward;
    int32_t Weight = 0;
    host::Sprite RewardSprite;
    ::RewardSize RewardSize = ::RewardSize::Small;
    void Describe(auto& f)
    {
        f("Reward", Reward)("Weight", Weight)("RewardSprite", RewardSprite)("RewardSize", RewardSize);
    }
};

struct WheelConfig {
    ::GameMode GameMode = ::GameMode::Normal;
    // For a wheel in EventWheelsConfigs this must be the name of a story; FortuneWheelConfig
    // checks it. The name of the main wheel isn't checked.
    std::string EventName;
    std::vector<FortuneWheelReward> Rewards;
    int32_t DailyFreeSpins = 0;
    int32_t DailyAdSpins = 0;
    int32_t AdSpinCooldownMinutes = 0;
    void Describe(auto& f)
    {
        f("GameMode", GameMode)("EventName", EventName)("Rewards", Rewards)("DailyFreeSpins", DailyFreeSpins);
        f("DailyAdSpins", DailyAdSpins)("AdSpinCooldownMinutes", AdSpinCooldownMinutes);
        // Holds for the main wheel and the event wheels alike, so a reward can be replaced but not
        // added or removed without a new picture.
        if (Rewards.size() != 8) f.Fail("the picture of the wheel has eight slots");
    }
};

struct FortuneWheelConfig {
    WheelConfig MainWheelConfig;
    std::vector<WheelConfig> EventWheelsConfigs;
    void Describe(auto& f)
    {
        f("MainWheelConfig", MainWheelConfig)("EventWheelsConfigs", EventWheelsConfigs);
        // The check sits here because a WheelConfig can't tell whether it is the main wheel.
        for (const WheelConfig& wheel : EventWheelsConfigs)
            if (!EventNames::IsEventStory(wheel.EventName)) f.Fail("there is no story \"" + wheel.EventName + '"');
    }
};
