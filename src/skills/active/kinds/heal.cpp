// Heal: the player's units are healed at once and then every second, for some seconds. The seconds are counted by an
// entity `HealTick`: `Multiplier` is the length of its next tick as a share of a full second, `Duration` what is left
// after that.

#include "battle/combat/hit_points.h"
#include "battle/flow/battle_speed.h"
#include "skills/active/kinds/kinds.h"

namespace {

ecs::Group<GameEntity>& HealableUnits(GameContext& game)
{
    return UnitsOf(game, GameMatcher::Player(), {GameMatcher::Petrified()});
}

void HealNow(GameContext& game, double multiplier)
{
    constexpr float kPartOfMaxHp = 0.15f; // its text says so
    for (GameEntity& unit : HealableUnits(game))
        if (unit.isHealing()) HealEntity(unit, unit.maxHp() * double(kPartOfMaxHp) * multiplier);
}

void MarkHealing(GameContext& game, bool healing)
{
    for (GameEntity& unit : HealableUnits(game)) unit.isHealing(healing);
}

void AwaitHealTick(GameContext& game, GameEntity& tick, float secondsLeft)
{
    constexpr float kNothing = 0.001f; // a remainder from rounding
    if (secondsLeft < kNothing) return tick.isDestroyed(true);
    const float interval = 1 / float(GetBattleSpeed(game)), next = std::min(secondsLeft, interval);
    tick.ReplaceTimer(next);
    tick.ReplaceDuration(secondsLeft - next);
    tick.ReplaceMultiplier(next / interval);
}

void CastHeal(GameContext& game, GameEntity& skill)
{
    if (HealableUnits(game).isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).HealSkill, 1.1f);
    Spend(skill);
    skill.AddTimer(ValueOf(skill) / GetBattleSpeed(game));

    GameEntity& tick = CreateBattleSessionEntity(game);
    tick.isHealTick(true);
    AwaitHealTick(game, tick, float(skill.timer()));
    MarkHealing(game, true);
    HealNow(game, 1);
}

struct HealingTickSystem final : GameReaction {
    explicit HealingTickSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isHealTick(); }
    void Execute(GameEntities ticks) override
    {
        for (GameEntity* tick : ticks) {
            HealNow(game, tick->multiplier());
            AwaitHealTick(game, *tick, tick->duration());
        }
    }
};

/// Each tick comes up to a frame late, so the last one may still be due.
void PayLastHealTick(GameContext& game, GameEntity&)
{
    for (GameEntity& tick : game.GetGroup(GameMatcher::HealTick())) {
        if (!tick.isDestroyed()) HealNow(game, tick.multiplier());
        tick.isDestroyed(true);
    }
}

struct HealSkillHealingEnableDisableSystem final : GameReaction {
    explicit HealSkillHealingEnableDisableSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Active())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasActiveSkill(ActiveSkill::Heal); }
    void Execute(GameEntities) override { MarkHealing(game, false); }
};

struct HealSkillHealingEnableOnUnitSpawnSystem final : GameReaction {
    explicit HealSkillHealingEnableOnUnitSpawnSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Unit())) {}
    bool Accepts(const GameEntity& unit) const override
    {
        return unit.isPlayer() && !unit.isPetrified() && IsActing(game, ActiveSkill::Heal);
    }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) unit->isHealing(true);
    }
};

} // namespace

HealActiveSkillFeature::HealActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Heal)
{
    OnActivate("HealSkillActivateSystem", CastHeal);
    Add<HealingTickSystem>(contexts);
    OnTimeUp("HealSkillDeactivateSystem", PayLastHealTick);
    Add<HealSkillHealingEnableDisableSystem>(contexts);
    Add<HealSkillHealingEnableOnUnitSpawnSystem>(contexts);
}
