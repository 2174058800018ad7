// Card draws: which cards a summon gives. A new player's first ones are fixed; later ones follow the odds of the
// summoning level, and lean towards damage or health when the collection has far more of one than of the other.
#pragma once

#include "gacha/draws.h"

/// As long as any card that summons can give isn't complete, every draw gives one.
SummonResults SummonCards(GameContext& game, int32_t amount);
/// Copies for a card at its last level become gems.
SummonResults SummonCardType(GameContext& game, CardType type, int32_t amount);

/// A summon that was drawn ahead, so that an offer can show its value.
struct PreparedCardsData {
    double DamageMultiplierIncrease = 1; ///< once the player has spent the copies on levels
    double HealthMultiplierIncrease = 1;
    std::vector<CardType> SummonOrder;
    std::vector<CardType> NewCardTypes;
};
/// Draws without giving anything.
PreparedCardsData PrepareSummonCards(GameContext& game, int32_t amount);
/// Gives exactly these cards, whatever the player has gained since.
SummonResults SummonPreparedCards(GameContext& game, const PreparedCardsData& prepared);

/// Until every card but the ultimate ones is complete.
int32_t RemainingCardsToSummon(GameContext& game);

/// Gems in place of a season's cards. They fly in a moment later, after whatever announced the cards.
void CreateGemCompensation(GameContext& game, double amount);
