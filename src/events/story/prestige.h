// Prestige: a player who finishes a story quickly may play it again at once, against tougher enemies and for better
// rewards. The story's entity has its `Prestige`; `PrestigeUnlocked` shows the option, `PrestigePossible` allows it,
// and `TryPrestige` asks for it.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// The longest time in which a run must be finished to unlock the next level.
inline constexpr host::TimeSpan kRequiredTimeToPrestige =
    host::TimeSpan::Ticks(30 * 60 * host::TimeSpan::kTicksPerSecond);

/// The multiplier of the enemy's stat; 1 for a stat that prestige doesn't change.
double GetPrestigeStatMultiplier(Prestige prestige, StatType stat);
double GetPrestigeRewardMultiplier(Prestige prestige);

/// To be called when the option is on the screen. Reports the first time ever.
void NotePrestigeSeen(Contexts& contexts, const GameEntity& event);

class StoryEventPrestigeFeature final : public ecs::Feature {
public:
    explicit StoryEventPrestigeFeature(Contexts& contexts);
};
