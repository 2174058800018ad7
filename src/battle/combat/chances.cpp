/*
 * Puts luck into a fight with systems that react to a component and change the entity carrying it.
 * Impacts may have their damage multiplied, and their attackers may be healed, before ImpactSystem
 * lands them. Units may lose their pending damage to a block, and the claimed rewards of dead
 * enemies may gain gold or food. The numbers come from the stat tree, and Happens makes the rolls.
 * The features that call the functions at the end decide when the systems run.
 */
#include "battle/combat/chances.h"

#include "app/numbers.h"
#include "app/translate.h"
#include "battle/combat/damage_numbers.h"
#include "battle/flow/battle.h"
#include "config/rune_config.h"
#include "ecs/bases.h"
#include "host/random.h"
#include "host/world/particles.h"
#include "stats/stat_tree.h"

namespace {

// A chance of 0.25 holds for random numbers below 0.25, about one roll in four. The comparison is
// strict, so a chance of 0 fails even when the number is 0, and a sum above 1 needs no clamp.
bool Happens(double chance) { return chance > double(host::random().Uniform01()); }

/// Some blows and shots hurt far more.
struct CriticalStrikeSystem final : GameReaction {
    explicit CriticalStrikeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Impact())) {}
    // The same two conditions as in ImpactSystem: an impact that deals no damage is not rolled
    // for.
    bool Accepts(const GameEntity& impact) const override { return impact.hasBaseDamage() && impact.hasPosition(); }
    void Execute(GameEntities impacts) override
    {
        for (GameEntity* impact : impacts) Roll(*impact);
    }
    void Roll(GameEntity& impact)
    {
        const GameEntity* attacker = impact.attackingUnitRefOr(nullptr).get();
        // The attacker may be gone when its shot lands. The stat is then looked up for its whole
        // side, index 0 for the player and 1 for the enemy.
        const auto stat = [&](StatType type) {
            return attacker ? OfUnit(type, *attacker) : StatId{type, StatLayerType::All, impact.isPlayer() ? 0 : 1};
        };
        double chance = GetStatChance(game, stat(StatType::CriticalChance));
        if (attacker && attacker->hasUnitCritChance()) chance += attacker->unitCritChance();
        if (!Happens(chance)) return;

        // Stats and config multiply, and the unit's own bonus counts on top of 1. With a stat of
        // 1.5, a base of 2 and a bonus of 0.5, the product is 1.5 * 2 * 1.5 = 4.5, so 10 damage
        // becomes 45.
        double multiplier = GetTotalMultiplier(game, stat(StatType::CriticalDamage)) *
                            double(game.runeConfig()->RuneDataSheetConfig.CriticalDamageBaseMultiplier);
        if (attacker && attacker->hasUnitCritDamage()) multiplier *= 1 + attacker->unitCritDamage();
        // Written to the impact, not to the attacker, whose next blow starts from its normal
        // damage. An explosion attached by Strike took its amount before this roll and does not
        // grow with it.
        impact.ReplaceBaseDamage(impact.baseDamage() * multiplier);
        impact.isCriticalHit(true);
    }
};

/// The player's units may heal themselves with every blow.
struct LifeStealSystem final : GameReaction {
    explicit LifeStealSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Impact())) {}
    bool Accepts(const GameEntity& impact) const override
    {
        const GameEntity* victim = impact.impact().get();
        const GameEntity* attacker = impact.attackingUnitRefOr(nullptr).get();
        if (!impact.hasBaseDamage()) return false; // the line that shows a shot: its blow has landed already
        return victim && victim->isUnit() && attacker && attacker->isPlayer() && attacker->hasHp() &&
               attacker->isUnit();
    }
    void Execute(GameEntities impacts) override
    {
        for (const GameEntity* impact : impacts) LifeSteal(*impact->attackingUnitRef().get());
    }
    void LifeSteal(GameEntity& attacker)
    {
        // Clones, champions, summoned units, and all soldiers of a dungeon or a story don't steal.
        if (!attacker.isCompanionUnit() && !attacker.hasUnitIdx()) return;
        // Used as a share, without a roll.
        const double factor = GetStatChance(game, OfUnit(StatType::LifeSteal, attacker));
        if (factor <= 0 || attacker.hp() >= attacker.maxHp()) return;
        // Based on the attacker's own damage, so neither a critical strike nor a rush heals more.
        // With 40 damage and a factor of 0.1 the heal is 4. At 98 of 100 hit points the unit stops
        // at 100, yet the number still reads 4.
        const double heal = attacker.baseDamage() * factor;
        attacker.ReplaceHp(std::min(attacker.hp() + heal, attacker.maxHp()));
        CreateHealNumber(game, FormatCombatEffect(heal, RoundUp), GetEffectPosition(attacker), true);
    }
};

// ---- Blocks

/// Runs after the quests have counted the blocks.
struct BlockCleanupSystem final : GameReaction {
    explicit BlockCleanupSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Block())) {}
    void Execute(GameEntities blocks) override
    {
        for (GameEntity* block : blocks) block->isDestroyed(true);
    }
};

// Makes one roll per unit for its pending damage as a whole. It has to run while that damage is
// still a component, because removing the component is what blocks it.
struct BlockSystem final : GameReaction {
    explicit BlockSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::IncomingHitDamage())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        return unit.isUnit() && unit.hasRigidbody() && !unit.isDecoy();
    }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units)
            if (Happens(GetStatChance(game, OfUnit(StatType::BlockChance, *unit)))) Block(*unit);
    }
    void Block(GameEntity& unit)
    {
        unit.RemoveIncomingHitDamage();
        // A short-lived signal that tells other systems which side has blocked.
        GameEntity& block = CreateBattleSessionEntity(game);
        block.isBlock(true);
        block.isPlayer(unit.isPlayer());

        const host::Vec2 position = GetEffectPosition(unit);
        host::PlayEffect("block", position);
        CreateBlock(game, game.isShowDamageNumbers() ? "0" : Translate("Boosts/EffectBlock"), position,
                    unit.isPlayer());
    }
};

// ---- Kills

/// An enemy whose fall brings a reward.
bool IsRewardedKill(const GameEntity& unit)
{
    return unit.hasReward() && unit.reward() && unit.isDead() && unit.isUnit() && !unit.isPlayer();
}

struct MultiGoldOnUnitDeathSystem final : GameReaction {
    explicit MultiGoldOnUnitDeathSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        // The mark on the reward keeps a repeated claim from doubling the gold again.
        return IsRewardedKill(unit) && !unit.reward()->isMultiGoldOnDeath();
    }
    void Execute(GameEntities units) override
    {
        for (const GameEntity* unit : units) {
            if (!Happens(GetStatChance(game, {StatType::ExtraGoldChance}))) continue;
            GameEntity& reward = *unit->reward().get();
            reward.ReplaceRewardAmount(reward.rewardAmount() * 2);
            reward.isMultiGoldOnDeath(true);
        }
    }
};

struct FoodOnDeathSystem final : GameReaction {
    explicit FoodOnDeathSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        // The food is a share of the unit's cost, so a unit without a cost brings none.
        return IsRewardedKill(unit) && unit.hasFoodCost() && game.isActiveBattle();
    }
    void Execute(GameEntities units) override
    {
        for (const GameEntity* unit : units) {
            if (!Happens(GetStatChance(game, {StatType::FoodOnDeathChance}))) continue;
            const float part = game.runeConfig()->RuneDataSheetConfig.FoodOnDeathMultiplier;
            // At least 1: with a multiplier of 0.25, a cost of 12 gives 3, while a cost of 1 gives
            // 0.25, which rounds to 0 and is raised to 1.
            const int32_t food = std::max(1, RoundToInt(double(part * float(unit->foodCost()))));
            unit->reward()->ReplaceFoodReward(food);
            game.ReplaceFood(game.food() + food);
        }
    }
};

} // namespace

void AddImpactChanceSystems(ecs::Feature& combat, Contexts& contexts)
{
    combat.Add<CriticalStrikeSystem>(contexts);
    combat.Add<LifeStealSystem>(contexts);
}

BlockFeature::BlockFeature(Contexts& contexts)
{
    // Cleanup stands first, so a block made by BlockSystem below outlives this pass and is removed
    // in the next.
    Add<BlockCleanupSystem>(contexts);
    Add<BlockSystem>(contexts);
}

void AddKillChanceSystems(ecs::Feature& rewards, Contexts& contexts)
{
    rewards.Add<MultiGoldOnUnitDeathSystem>(contexts);
    rewards.Add<FoodOnDeathSystem>(contexts);
}
