// Saving: the player's progress comes from the disk when the app starts, and goes back there while it runs.
#pragma once

#include "ecs/bases.h"
#include "host/scene/task.h"

/// Writes every ten seconds, when the app is left, after a purchase and whenever a feature sets `SavegameWrite`: once
/// at the end of that frame.
class SavegameFeature final : public ecs::Feature {
public:
    explicit SavegameFeature(Contexts& contexts);
};

/// While a purchase is delivered, for a few frames, the savegame may hold only some of the goods. It must not be
/// written then (shop/store/purchases.h).
bool IsDeliveringPurchase(GameContext& game);

/// True when the next start uses another progress, a new one or the cloud's: what the player gains until then is lost.
/// Also while the player chooses between this progress and the cloud's.
bool IsProgressAbandoned(Contexts& contexts);

/// The next start begins a new game; this run continues as it is. Fails when the new game can't be written.
host::Task<> ClearSavegame(Contexts& contexts);
