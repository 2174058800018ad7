#include "battle/combat/chances.h"

#include "app/numbers.h"
#include "app/translate.h"
#include "battle/combat/damage_numbers.h"
#include "battle/flow/battle.h"
#include "config/rune_config.h"
#include "host/random.h"
#include "host/world/particles.h"
#include "stats/stat_tree.h"

namespace {

bool Happens(double chance) { return chance > double(host::random().Uniform01()); }

/// An enemy whose fall brings a reward.
bool IsRewardedKill(const GameEntity& unit)
{
    return unit.hasReward() && unit.reward() && unit.isDead() && unit.isUnit() && !unit.isPlayer();
}

} // namespace

// ---- Critical strikes

CriticalStrikeSystem::CriticalStrikeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Impact())) {}

bool CriticalStrikeSystem::Accepts(const GameEntity& impact) const
{
    return impact.hasBaseDamage() && impact.hasPosition();
}

void CriticalStrikeSystem::Execute(GameEntities impacts)
{
    for (GameEntity* impact : impacts) Roll(*impact);
}

void CriticalStrikeSystem::Roll(GameEntity& impact)
{
    const GameEntity* attacker = impact.attackingUnitRefOr(nullptr).get();
    const auto stat = [&](StatType type) {
        return attacker ? OfUnit(type, *attacker) : StatId{type, StatLayerType::All, impact.isPlayer() ? 0 : 1};
    };
    double chance = GetStatChance(game, stat(StatType::CriticalChance));
    if (attacker && attacker->hasUnitCritChance()) chance += attacker->unitCritChance();
    if (!Happens(chance)) return;

    double multiplier = GetTotalMultiplier(game, stat(StatType::CriticalDamage)) *
                        double(game.runeConfig()->RuneDataSheetConfig.CriticalDamageBaseMultiplier);
    if (attacker && attacker->hasUnitCritDamage()) multiplier *= 1 + attacker->unitCritDamage();
    impact.ReplaceBaseDamage(impact.baseDamage() * multiplier);
    impact.isCriticalHit(true);
}

// ---- Life steal

LifeStealSystem::LifeStealSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Impact())) {}

bool LifeStealSystem::Accepts(const GameEntity& impact) const
{
    const GameEntity* victim = impact.impact().get();
    const GameEntity* attacker = impact.attackingUnitRefOr(nullptr).get();
    if (!impact.hasBaseDamage()) return false; // the line that shows a shot: its blow has landed already
    return victim && victim->isUnit() && attacker && attacker->isPlayer() && attacker->hasHp() && attacker->isUnit();
}

void LifeStealSystem::Execute(GameEntities impacts)
{
    for (const GameEntity* impact : impacts) {
        GameEntity& attacker = *impact->attackingUnitRef().get();
        if (const double factor = FactorOf(attacker); factor > 0) LifeSteal(attacker, factor);
    }
}

double LifeStealSystem::FactorOf(const GameEntity& attacker) const
{
    if (attacker.isCompanionUnit()) return GetStatChance(game, {StatType::LifeSteal, StatLayerType::Companions, 0});
    return attacker.hasUnitIdx() ? GetStatChance(game, OfUnit(StatType::LifeSteal, attacker)) : 0;
}

void LifeStealSystem::LifeSteal(GameEntity& attacker, double factor)
{
    if (attacker.hp() >= attacker.maxHp()) return;
    const double heal = attacker.baseDamage() * factor;
    attacker.ReplaceHp(std::min(attacker.hp() + heal, attacker.maxHp()));
    CreateHealNumber(game, FormatCombatEffect(heal, RoundUp), GetEffectPosition(attacker), true);
}

// ---- Blocks

namespace {

/// Runs after the quests have counted the blocks.
struct BlockCleanupSystem final : GameReaction {
    explicit BlockCleanupSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Block())) {}
    void Execute(GameEntities blocks) override
    {
        for (GameEntity* block : blocks) block->isDestroyed(true);
    }
};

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
        GameEntity& block = CreateBattleSessionEntity(game);
        block.isBlock(true);
        block.isPlayer(unit.isPlayer());

        const host::Vec2 position = GetEffectPosition(unit);
        host::PlayEffect("block", position);
        CreateBlock(game, game.isShowDamageNumbers() ? "0" : Translate("Boosts/EffectBlock"), position,
                    unit.isPlayer());
    }
};

} // namespace

BlockFeature::BlockFeature(Contexts& contexts)
{
    Add<BlockCleanupSystem>(contexts);
    Add<BlockSystem>(contexts);
}

// ---- Kills

MultiGoldOnUnitDeathSystem::MultiGoldOnUnitDeathSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim()))
{}

bool MultiGoldOnUnitDeathSystem::Accepts(const GameEntity& unit) const
{
    return IsRewardedKill(unit) && !unit.reward()->isMultiGoldOnDeath();
}

void MultiGoldOnUnitDeathSystem::Execute(GameEntities units)
{
    for (const GameEntity* unit : units) {
        if (!Happens(GetStatChance(game, {StatType::ExtraGoldChance}))) continue;
        GameEntity& reward = *unit->reward().get();
        reward.ReplaceRewardAmount(reward.rewardAmount() * 2);
        reward.isMultiGoldOnDeath(true);
    }
}

FoodOnDeathSystem::FoodOnDeathSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}

bool FoodOnDeathSystem::Accepts(const GameEntity& unit) const
{
    return IsRewardedKill(unit) && unit.hasFoodCost() && game.isActiveBattle();
}

void FoodOnDeathSystem::Execute(GameEntities units)
{
    for (const GameEntity* unit : units) {
        if (!Happens(GetStatChance(game, {StatType::FoodOnDeathChance}))) continue;
        const float part = game.runeConfig()->RuneDataSheetConfig.FoodOnDeathMultiplier;
        const int32_t food = std::max(1, RoundToInt(double(part * float(unit->foodCost()))));
        unit->reward()->ReplaceFoodReward(food);
        game.ReplaceFood(game.food() + food);
    }
}
