// Gacha items: cards, skills, companion items and relics. Each is one entity that gathers copies and spends them on
// levels: `Count` are left, and the next level costs `MaxCount`. A view asks for a level with `Claim`, and for as many
// as the copies pay with `UpgradeAll`.
#pragma once

#include "config/gacha_config.h"
#include "ecs/contexts.h"
#include "ecs/system.h"

/// Makes an item of the entity, from its record. The slots of its collection must exist already.
GameEntity& AddGachaComponents(GameEntity& item, std::shared_ptr<GachaSavegame> record, const GachaItemData& data,
                               const GachaUpgradeConfig& upgrades, GachaType type);
/// Whether an item, a slot, a package or a reward is of this kind.
bool IsGachaType(const GameEntity& entity, GachaType type);
/// The first copy, those spent on levels, and the spare ones while there is a level to spend them on.
int32_t GainedCopies(const GameEntity& item);
/// The sum of GainedCopies over the player's cards.
int32_t GetTotalSummonedCardCount(GameContext& game, bool excludeUltimate);
/// One more spare copy. `PotentialToMax` and the record follow at once, for the next draw of the same summon.
void AddCopy(GameEntity& item);
/// Any level, without paying for it.
void SetGachaLevel(GameEntity& item, int32_t level);
/// Whether the spare copies are enough for the next level.
bool CanUpgrade(const GameEntity& item);
/// One level, paid with copies.
void UpgradeGachaItem(GameEntity& item);

/// Looks like an item at level 1, for a player who doesn't own it. No rule counts it, and it ends with the popup or the
/// reveal that shows it.
GameEntity& CreatePreview(GameContext& game, const GachaItemData& data, const GachaUpgradeConfig& upgrades,
                          GachaType type);

class GachaFeature final : public ecs::Feature {
public:
    explicit GachaFeature(Contexts& contexts);
};
