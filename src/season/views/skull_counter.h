// Skull counter: counts from the last number that the player saw to the present one, while the new ones fly in.
#pragma once

#include "ecs/contexts.h"
#include "season/tiers.h"
#include "ui/motion.h"

class SkullCounter {
public:
    static constexpr float kTierSeconds = 0.6f; ///< how long a full tier stays in sight

    struct Display {
        float flightSeconds; ///< until the first skull lands
        std::function<void(const TierProgress&)> show;
        std::function<void()> onTierFull;
    };
    explicit SkullCounter(Display display) : display_(std::move(display)) {}

    /// Skulls that come while it counts are counted afterwards.
    void Update(const host::Object& owner, GameEntity& season);

private:
    host::Tween Count(const host::Object& owner, TierProgress from, double to, float seconds) const;

    const Display display_;
    GameEntityRef season_; // whose skulls it shows
    Motion counting_;
};

/// "9/15"
std::string FormatTierProgress(const TierProgress& progress);
