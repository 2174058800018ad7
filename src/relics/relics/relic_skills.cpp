/*
 * Turns the effects of worn relics into unit skills in two stages. When a battle starts, the first
 * system walks the relics that are both equipped and applied, and sums the factors of their open
 * skill effects into proxy entities, one per slot and skill. When a unit appears, the second
 * system looks up the proxies under the unit's index and gives it each skill with the summed
 * factor. The stages share nothing but the proxies, which belong to the battle session, so each
 * battle builds its own.
 */
#include "relics/relics/relic_skills.h"

#include "battle/flow/battle.h"
#include "config/unit_skills_config.h"
#include "ecs/bases.h"
#include "skills/unit/unit_skills.h"

namespace {

struct CreateEquippedRelicUnitSkillProxiesOnBattleStartSystem final : GameReaction {
    explicit CreateEquippedRelicUnitSkillProxiesOnBattleStartSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::StartBattle()))
    {}
    void Execute(GameEntities) override
    {
        // Effects without a skill id are stat effects and take no part here. Locked ones are
        // skipped too, so a relic levelled up later counts from the next battle start.
        for (const GameEntity& relic : worn_)
            for (const GameEntityRef& effect : relic.childRefs())
                if (effect->hasUnitSkillId() && !effect->isLocked())
                    GetOrCreateProxy(relic.slotId(), effect->unitSkillId()).EditIncreaseFactor() +=
                        effect->increaseFactor();
    }
    /// Effects with the same skill add up.
    GameEntity& GetOrCreateProxy(int32_t slot, const std::string& skillId)
    {
        // Configurations are compared by address below, so this must stay a pointer into the
        // shared configuration and never one to a copy.
        const UnitSkillConfig* config = &game.unitSkillsConfig()->GetUnitSkillConfig(skillId);
        // A proxy that is destroyed but still indexed must not be reused, or the new battle's
        // factor would go down with it.
        for (GameEntity* known : game.GetEntitiesWithUnitSkillProxy(slot))
            if (known->unitSkillConfig() == config && known->isPlayer() && !known->isDestroyed()) return *known;
        GameEntity& proxy = CreateBattleSessionEntity(game);
        proxy.AddUnitSkillProxy(slot);
        proxy.AddUnitSkillConfig(config);
        // The caller adds to this, so it has to exist and start at zero: effects of 0.1 and 0.2
        // for one skill end as 0.3.
        proxy.AddIncreaseFactor(0);
        proxy.isPlayer(true);
        return proxy;
    }
    ecs::Group<GameEntity>& worn_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Relic(), GameMatcher::Equipped(), GameMatcher::Apply()));
};

struct AddRelicUnitSkillsOnUnitSpawnSystem final : GameReaction {
    explicit AddRelicUnitSkillsOnUnitSpawnSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Unit())) {}
    // A unit that already carries a battle skill is left as it is.
    bool Accepts(const GameEntity& unit) const override { return unit.hasUnitIdx() && !unit.hasBattleUnitSkill(); }
    void Execute(GameEntities units) override
    {
        // The slot number of a proxy is compared with the unit's index, and the side must match as
        // well, so enemies with the same index don't receive the player's skills.
        for (GameEntity* unit : units)
            for (const GameEntity* proxy : game.GetEntitiesWithUnitSkillProxy(unit->unitIdx()))
                if (proxy->isPlayer() == unit->isPlayer())
                    GiveUnitSkill(*unit, *proxy->unitSkillConfig(), proxy->increaseFactor());
    }
};

} // namespace

void AddRelicSkillSystems(ecs::Feature& relics, Contexts& contexts)
{
    relics.Add<CreateEquippedRelicUnitSkillProxiesOnBattleStartSystem>(contexts);
    relics.Add<AddRelicUnitSkillsOnUnitSpawnSystem>(contexts);
}
