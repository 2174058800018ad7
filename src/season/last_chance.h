// Last chance, an experiment: whoever came far in a season without its pass is offered the pass once more after its
// end, for the paid rewards of the tiers that he reached.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

inline constexpr char kLastChanceView[] = "SlayerSeasonPassLastChanceView";

/// It has the `Rewards`, and the tier as its `Count`. While there is one, a pass that is bought is for it.
GameEntity* findLastChanceOffer(GameContext& game);
/// Taken or not, it is never made again.
void MarkLastChanceSeen(const GameEntity& offer);

/// The season whose time is over while its entity still stands, if it deserves the offer; logs why not. The offer that
/// the game makes goes by the past records instead.
GameEntity* CheckSlayerSeasonPassLastChancePopup(Contexts& contexts);

class SlayerLastChanceFeature final : public ecs::Feature {
public:
    explicit SlayerLastChanceFeature(Contexts& contexts);
};
