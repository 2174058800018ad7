// Quest tracking: moves the story's quests on while it is played. Those that count get a `TaskProgressIncrement`, which
// the daily tasks' systems add up; the others become `Complete` here.
#pragma once

#include "ecs/system.h"

class Contexts;

class QuestTrackingFeature final : public ecs::Feature {
public:
    explicit QuestTrackingFeature(Contexts& contexts);
};
