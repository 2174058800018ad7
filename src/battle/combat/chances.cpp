#include "battle/combat/chances.h"

#include "app/translate.h"
#include "battle/combat/damage_numbers.h"
#include "battle/flow/battle.h"
#include "currency/numbers.h"
#include "host/random.h"
#include "host/world/particles.h"
#include "progression/stats/stat_tree.h"
#include "relics/runes/rune_config.h"

namespace {

bool Happens(double chance) { return chance > double(host::random().Uniform01()); }

/// An enemy whose reward has just been claimed.
bool isClaimedKill(const GameEntity& unit)
{
    return unit.isClaim() && unit.hasReward() && unit.reward() && unit.isDead() && unit.isUnit() && !unit.isPlayer();
}

} // namespace

// ---- Critical strikes

CriticalStrikeSystem::CriticalStrikeSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Impact())),
      game_(contexts.game)
{}

bool CriticalStrikeSystem::Filter(const GameEntity& impact) const
{
    return impact.hasImpact() && impact.hasBaseDamage() && impact.hasPosition();
}

void CriticalStrikeSystem::Execute(std::span<GameEntity* const> impacts)
{
    for (GameEntity* impact : impacts) Roll(*impact);
}

void CriticalStrikeSystem::Roll(GameEntity& impact)
{
    const GameEntity* attacker = impact.hasAttackingUnitRef() ? impact.attackingUnitRef().get() : nullptr;
    const auto stat = [&](StatType type) {
        return attacker ? OfUnit(type, *attacker) : StatId{type, StatLayerType::All, impact.isPlayer() ? 0 : 1};
    };
    double chance = GetStatChance(game_, stat(StatType::CriticalChance));
    if (attacker && attacker->hasUnitCritChance()) chance += attacker->unitCritChance();
    if (!Happens(chance)) return;

    double multiplier = GetTotalMultiplier(game_, stat(StatType::CriticalDamage)) *
                        double(game_.runeConfig()->RuneDataGoogleConfig.CriticalDamageBaseMultiplier);
    if (attacker && attacker->hasUnitCritDamage()) multiplier *= 1 + attacker->unitCritDamage();
    impact.ReplaceBaseDamage(impact.baseDamage() * multiplier);
    impact.isCriticalHit(true);
}

// ---- Life steal

LifeStealSystem::LifeStealSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Impact())),
      game_(contexts.game)
{}

bool LifeStealSystem::Filter(const GameEntity& impact) const
{
    const GameEntity* victim = impact.hasImpact() ? impact.impact().get() : nullptr;
    const GameEntity* attacker = impact.hasAttackingUnitRef() ? impact.attackingUnitRef().get() : nullptr;
    return victim && victim->isUnit() && attacker && attacker->isPlayer() && attacker->hasHp() && attacker->isUnit();
}

void LifeStealSystem::Execute(std::span<GameEntity* const> impacts)
{
    for (const GameEntity* impact : impacts) {
        GameEntity& attacker = *impact->attackingUnitRef().get();
        if (const double factor = factorOf(attacker); factor > 0) LifeSteal(attacker, factor);
    }
}

double LifeStealSystem::factorOf(const GameEntity& attacker) const
{
    if (attacker.isCompanionUnit()) return GetStatChance(game_, {StatType::LifeSteal, StatLayerType::Companions, 0});
    return attacker.hasUnitIdx() ? GetStatChance(game_, OfUnit(StatType::LifeSteal, attacker)) : 0;
}

void LifeStealSystem::LifeSteal(GameEntity& attacker, double factor)
{
    if (attacker.hp() >= attacker.maxHp()) return;
    const double heal = attacker.baseDamage() * factor;
    attacker.ReplaceHp(std::min(attacker.hp() + heal, attacker.maxHp()));
    CreateHealNumber(game_, FormatCombatEffect(heal, RoundUp), GetEffectPosition(attacker), true);
}

// ---- Blocks

namespace {

/// Quests count blocks before they go.
class BlockCleanupSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BlockCleanupSystem(Contexts& contexts) : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Block())) {}

private:
    bool Filter(const GameEntity& block) const override { return block.isBlock(); }
    void Execute(std::span<GameEntity* const> blocks) override
    {
        for (GameEntity* block : blocks) block->isDestroyed(true);
    }
};

class BlockSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BlockSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::IncomingHitDamage())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& unit) const override
    {
        return unit.hasIncomingHitDamage() && unit.isUnit() && unit.hasRigidbody() && !unit.isDecoy();
    }
    void Execute(std::span<GameEntity* const> units) override
    {
        for (GameEntity* unit : units)
            if (Happens(GetStatChance(game_, OfUnit(StatType::BlockChance, *unit)))) Block(*unit);
    }
    void Block(GameEntity& unit)
    {
        unit.RemoveIncomingHitDamage();
        GameEntity& block = CreateBattleSessionEntity(game_);
        block.isBlock(true);
        block.isPlayer(unit.isPlayer());

        const host::Vec2 position = GetEffectPosition(unit);
        host::PlayEffect("block", position);
        CreateBlock(game_, game_.isShowDamageNumbers() ? "0" : Translate("Boosts/EffectBlock"), position,
                    unit.isPlayer());
    }
    GameContext& game_;
};

} // namespace

BlockFeature::BlockFeature(Contexts& contexts)
{
    Add<BlockCleanupSystem>(contexts);
    Add<BlockSystem>(contexts);
}

// ---- Kills

MultiGoldOnUnitDeathSystem::MultiGoldOnUnitDeathSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
      game_(contexts.game)
{}

bool MultiGoldOnUnitDeathSystem::Filter(const GameEntity& unit) const
{
    return isClaimedKill(unit) && !unit.reward()->isMultiGoldOnDeath();
}

void MultiGoldOnUnitDeathSystem::Execute(std::span<GameEntity* const> units)
{
    for (const GameEntity* unit : units) {
        if (!Happens(GetStatChance(game_, {StatType::ExtraGoldChance}))) continue;
        GameEntity& reward = *unit->reward().get();
        reward.ReplaceRewardAmount(reward.rewardAmount() * 2);
        reward.isMultiGoldOnDeath(true);
    }
}

FoodOnDeathSystem::FoodOnDeathSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
      game_(contexts.game)
{}

bool FoodOnDeathSystem::Filter(const GameEntity& unit) const
{
    return isClaimedKill(unit) && unit.hasFoodCost() && game_.isActiveBattle();
}

void FoodOnDeathSystem::Execute(std::span<GameEntity* const> units)
{
    for (const GameEntity* unit : units) {
        if (!Happens(GetStatChance(game_, {StatType::FoodOnDeathChance}))) continue;
        const float part = game_.runeConfig()->RuneDataGoogleConfig.FoodOnDeathMultiplier;
        const int32_t food = std::max(1, RoundToInt(double(part * float(unit->foodCost()))));
        unit->reward()->ReplaceFoodReward(food);
        game_.ReplaceFood(game_.food() + food);
    }
}
