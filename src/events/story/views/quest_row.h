// Quest row: one quest of a story with its rewards, in the panel, the prestige preview and the banners.
#pragma once

#include "ecs/subscriptions.h"
#include "host/widgets/image.h"
#include "rewards/reward_box.h"

/// Template "events/story/quest_row".
class EventRewardVisual final : public host::Behaviour {
public:
    /// In the event's colour.
    void Show(const GameEntity& event, const GameEntity& quest);
    /// The same, and it fades behind a tick once it is collected.
    void Follow(GameEntity& event, GameEntity& quest);

    host::Object& rewards() const { return rewardBox_->object(); }
    host::Object& tick() const { return *tick_; }

private:
    void ShowCollected(const GameEntity& event, const GameEntity& quest);

    host::Child<host::Image> background_{*this, "Background"};
    host::Child<host::CanvasGroup> content_{*this, "Line"};
    host::Child<host::Text> tierText_{*this, "TierText"};
    host::Child<host::Text> timeText_{*this, "TimeText"};
    host::Child<RewardBox> rewardBox_{*this, "RewardBox"};
    host::Child<host::Object> tick_{*this, "Tick"};
    Subscriptions subscriptions_;
};

EventRewardVisual& AddQuestRow(host::Object& list, std::string_view templateId = "events/story/quest_row");

/// "24m 10s", in this colour.
std::string FormatRunTime(host::TimeSpan time, host::Color color);
