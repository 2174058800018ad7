// Prestige: whoever finishes a story quickly may play it again at once, against tougher enemies and for better rewards.
// The story's entity has its `Prestige`; `PrestigeUnlocked` shows the option, `PrestigePossible` allows it, and
// `TryPrestige` asks for it.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// For the run that is followed by the next level.
inline constexpr host::TimeSpan kRequiredTimeToPrestige =
    host::TimeSpan::Ticks(30 * 60 * host::TimeSpan::kTicksPerSecond);

/// Of the enemy; 1 for a stat that prestige leaves alone.
double GetPrestigeStatMultiplier(Prestige prestige, StatType stat);
double GetPrestigeRewardMultiplier(Prestige prestige);

/// The option is on the screen. The first time ever is reported.
void NotePrestigeSeen(Contexts& contexts, const GameEntity& event);

class StoryEventPrestigeFeature final : public ecs::Feature {
public:
    explicit StoryEventPrestigeFeature(Contexts& contexts);
};
