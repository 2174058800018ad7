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

/// For these few frames the savegame may hold only a part of the goods, and must not be written
/// (shop/store/purchases.h).
bool IsDeliveringPurchase(GameContext& game);

/// The next start takes up another progress, a new one or the cloud's: what the player gains until then is lost.
bool IsProgressAbandoned(const Contexts& contexts);

/// The next start begins a new game; this run goes on with what it has. Fails when that can't be written down.
host::Task<> ClearSavegame(Contexts& contexts);
