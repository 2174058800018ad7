// Vanguard fund: a reward track whose tiers open with the player's ages, on the feature entity "VanguardFund". The
// countdown limits the offer only: a fund that was paid for stays until it is empty. `Hidden` when it is over.
#pragma once

#include "ecs/system.h"

class Contexts;

inline constexpr char kVanguardFundView[] = "VanguardFundUiView";

class VanguardFundFeature final : public ecs::Feature {
public:
    explicit VanguardFundFeature(Contexts& contexts);
};
