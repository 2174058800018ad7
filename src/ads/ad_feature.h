// Ads: an entity with an `AdPlacement` asks for a video with `TryGetReward`, and gets a `RewardedAdResult`, and `Claim`
// when it was watched to its end. One with `TryGetForcedAd` shows an ad that the player hasn't asked for, and ends with
// it.
#pragma once

#include "ecs/bases.h"

/// At a break in the game. Only the players of an experiment get one.
void RequestForcedInterstitial(Contexts& contexts);

class AdFeature final : public ecs::Feature {
public:
    explicit AdFeature(Contexts& contexts);
};

// What the ad service is told about the player at the start, each as soon as it is known.

struct SocialAdSettingsInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
struct MediationInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
struct MediationUserIdInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
struct SpendReportingSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
