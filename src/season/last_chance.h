// Last chance, an experiment: a player who came far in a season without its pass can still buy it after the end, for
// the paid rewards of the tiers that were reached.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

inline constexpr char kLastChanceView[] = "SlayerSeasonPassLastChanceView";

/// The offer's entity has the `Rewards`, and the tier as its `Count`. While it exists, a pass that is bought belongs to
/// it.
GameEntity* FindLastChanceOffer(GameContext& game);
/// The offer never comes again, whether the player took it or not.
void MarkLastChanceSeen(const GameEntity& offer);

/// The season whose time is over while its entity still exists, if it qualifies for the offer; logs the reason if not.
/// The game's own offer uses the past records instead.
GameEntity* CheckSlayerSeasonPassLastChancePopup(Contexts& contexts);

class SlayerLastChanceFeature final : public ecs::Feature {
public:
    explicit SlayerLastChanceFeature(Contexts& contexts);
};
