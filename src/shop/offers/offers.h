// Offers: products of the store that are for sale only at times, or only once.
#pragma once

#include "ecs/system.h"

class Contexts;

/// A product has the `EventRef` of its event while that runs.
class EventOfferFeature final : public ecs::Feature {
public:
    explicit EventOfferFeature(Contexts& contexts);
};

/// Boxes of cards, for the players of one experiment.
class CardOfferFeature final : public ecs::Feature {
public:
    explicit CardOfferFeature(Contexts& contexts);
};

/// More coins in the normal game, for ever. The two offers multiply.
class CoinsForeverOfferFeature final : public ecs::Feature {
public:
    explicit CoinsForeverOfferFeature(Contexts& contexts);
};

/// Two higher battle speeds, for ever, one after the other.
class BattleSpeedOfferFeature final : public ecs::Feature {
public:
    explicit BattleSpeedOfferFeature(Contexts& contexts);
};

/// 1 for the first of those products, 2 for the second.
int32_t PermanentSpeedIdOf(int32_t iapId);
