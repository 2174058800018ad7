/*
 * Turns the player's owned skills into entities and carries the equipped ones into battle. At the
 * start each savegame record becomes a proxy with its own ascension level and currency, and a
 * reaction to level changes keeps the price of the next ascension on that proxy. When a battle
 * starts, the skills in the open slots get separate battle entities, made from the proxy's id and
 * level, and the features of the single kinds act on those. GetCurrentSkillValue reads the battle
 * entity too, not the proxy.
 */
#include "skills/active/active_skills.h"

#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/feature_names.h"
#include "battle/flow/battle.h"
#include "config/active_skills_config.h"
#include "currency/sources.h"
#include "ecs/bases.h"
#include "gacha/gacha.h"
#include "gacha/slots.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "skills/active/bar.h"
#include "skills/active/kinds/kinds.h"
#include "skills/active/slots.h"
#include "skills/collection/skill_collection.h"
#include "unlocks/unlocks.h"

// The first entry with the id counts. The reference points into the config's own vector, so it
// holds only as long as that vector is left as it is. A skill without an entry throws, so callers
// need no check of the result.
const ActiveSkillConfig& GetActiveSkillConfig(const GameContext& game, ActiveSkill skill)
{
    const std::vector<ActiveSkillConfig>& all = game.activeSkillsConfig()->ActiveSkills;
    const auto found = std::ranges::find(all, skill, &ActiveSkillConfig::SkillId);
    if (found == all.end()) throw host::DataError("ActiveSkillsConfig lacks " + std::string(host::EnumName(skill)));
    return *found;
}

GameEntity& CreateActiveSkillProxy(GameContext& game, std::shared_ptr<ActiveSkillSavegame> savegame)
{
    const SkillUpgradeConfig& upgrades = game.activeSkillsConfig()->SkillUpgradeConfig;
    GameEntity& proxy = game.CreateEntity();
    proxy.AddActiveSkillProxy(savegame->ActiveSkill);
    AddGachaComponents(proxy, savegame, GetActiveSkillConfig(game, savegame->ActiveSkill), upgrades, GachaType::Skills);
    // Each cost pays for one ascension, so five costs allow ascension levels 0 to 5. This has to
    // come before the next line, which reads it back.
    proxy.AddAscensionMaxLevel(int32_t(upgrades.AscensionCosts.size()));
    // A record may hold more ascensions than the config has costs for: with five costs, a saved 7
    // becomes 5 on the proxy. The record is not changed here.
    proxy.AddAscensionLevel(std::min(savegame->AscensionLevel, proxy.ascensionMaxLevel()));
    proxy.AddCurrencyType(CurrencyType::SkillPotions);
    proxy.AddCurrencySink(CurrencySinks::SkillPotionSinks::SkillAscension);
    proxy.isMultiPurchasable(true); // keeps its currency for the next ascension
    UpdatePassive(proxy); // at a start, the race asks for its strength before the first systems of the skills run
    return proxy;
}

GameEntity& CreateBattleSkill(Contexts& contexts, ActiveSkill id, int32_t level)
{
    GameEntity& skill = CreateBattleSessionEntity(contexts.game);
    // Id and level go on before the bubble is made, since the bubble's view looks up its icon by
    // the id.
    skill.AddActiveSkill(id);
    skill.AddLevel(level);
    AddSkillBubble(contexts.ui, &skill);
    return skill;
}

// Takes the level that CreateBattleSkill was given, which for an ascended skill is the last level
// and not the proxy's current one. The skill must have its entity in this battle before this is
// called.
double GetCurrentSkillValue(const GameContext& game, ActiveSkill skill)
{
    const int32_t level = game.GetEntityWithActiveSkill(skill)->level();
    return game.activeSkillsConfig()->SkillUpgradeConfig.GetSkillValue(skill, level);
}

namespace {

struct SkillsFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& skills =
            CreateFeature(game, Features::Skills, &GameEntity::AddTimeLineUnlock, TimeLineCountUnlocks::Skills);
        skills.AddMaxCount(int32_t(game.activeSkillsConfig()->ActiveSkills.size()));
    }
};

/// Evolving pays skill potions once this is open.
struct BluePotionEvolveRewardFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& reward = game.CreateEntity();
        reward.AddFeature(Features::BluePotionEvolveReward);
        reward.AddAgeReachedUnlock(TimeLineCountUnlocks::BluePotionsEvolveReward,
                                   AgeCountUnlocks::BluePotionsEvolveReward);
        // ShouldBeUnlocked is given the entity itself, so the unlock condition has to be on it by
        // now.
        reward.isLocked(!Unlocks::ShouldBeUnlocked(reward));
    }
};

struct InitActiveSkillProxySystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const auto& owned : game.gameSavegame()->SkillCollectionSavegame.ActiveSkills)
            CreateActiveSkillProxy(game, owned);
    }
};

/// A skill at its last level is offered its next ascension, while there is one.
struct SkillAscenionPriceSystem final : GameReaction {
    // Only Level triggers this. Whatever raises the ascension level must set the level as well, or
    // the proxy keeps the price of the ascension just paid.
    explicit SkillAscenionPriceSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasActiveSkillProxy(); }
    void Execute(GameEntities proxies) override
    {
        const std::vector<int32_t>& costs = game.activeSkillsConfig()->SkillUpgradeConfig.AscensionCosts;
        for (GameEntity* proxy : proxies) {
            // The number of ascensions done is the index of the next cost. With costs of 10 and
            // 20, a skill at its last level is offered 10 at ascension 0 and 20 at ascension 1; at
            // 2 the index is past the end and the price goes. Below the last level it goes as
            // well.
            const auto ascension = size_t(proxy->ascensionLevel());
            if (proxy->level() == proxy->maxLevel() && ascension < costs.size())
                proxy->ReplacePrice(costs[ascension]);
            else
                proxy->TryRemovePrice();
        }
    }
};

/// Takes the equipped skills into the battle that begins.
struct CreateActiveSkillsInBattleSystem final : GameReaction {
    explicit CreateActiveSkillsInBattleSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    // While the feature is locked nothing is created, so the bar gets not even empty bubbles.
    bool Accepts(const GameEntity&) const override { return IsFeatureUnlocked(game, Features::Skills); }
    void Execute(GameEntities starts) override
    {
        std::vector<ActiveSkill> taken;
        for (int32_t index = 0; index < kSkillSlots; ++index) {
            // Every index below kSkillSlots needs a slot entity, locked or not. Bubbles are added
            // in this order, so the bar follows the slots. A locked slot leaves no gap, while an
            // open one without a skill gets an empty bubble.
            const GameEntity& slot = *game.GetEntityWithActiveSkillSlotIdx(index);
            if (slot.isLocked()) continue;
            if (const GameEntity* proxy = ItemIn(slot)) {
                taken.push_back(proxy->activeSkillProxy());
                CreateBattleSkill(contexts, taken.back(), BattleLevel(*proxy));
            } else {
                AddSkillBubble(ui, nullptr);
                host::log().Info("Create Empty");
            }
        }
        if (taken.empty()) return;

        // Sorted for the tracking alone, after the bubbles are made: the same skills give the same
        // list, whichever slots they sit in.
        std::ranges::sort(taken);
        // A start with a dungeon type is tracked under that type, any other under the game mode.
        // If several starts arrive together, the first one decides.
        const GameEntity& start = *starts.front();
        contexts.service.trackingService()->TrackSkillsUsedInBattle(
            taken, start.hasDungeonType() ? host::EnumName(start.dungeonType()) : host::EnumName(game.gameMode()));
    }
    /// An ascended skill starts its levels again, but fights as at its last level.
    static int32_t BattleLevel(const GameEntity& proxy)
    {
        // With a last level of 10, a proxy at ascension 1 and level 3 fights at 10, and one at
        // ascension 0 and level 3 fights at 3.
        return proxy.ascensionLevel() > 0 ? proxy.maxLevel() : proxy.level();
    }
};

} // namespace

ActiveSkillsFeature::ActiveSkillsFeature(Contexts& contexts)
{
    Add<SkillsFeatureInitializeSystem>(contexts);
    Add<BluePotionEvolveRewardFeatureInitializeSystem>(contexts);
    Add<SkillCollectionFeature>(contexts);
    Add<SkillSlotFeature>(contexts);
    Add<InitActiveSkillProxySystem>(contexts);
    Add<SkillAscenionPriceSystem>(contexts);
    // Goes to the barrier's systems and not into this feature's own sequence, so its place among
    // these lines does not tell when it runs.
    contexts.app.afterGameBarrier()->Add<CreateActiveSkillsInBattleSystem>(contexts);

    Add<FreezeActiveSkillFeature>(contexts);
    Add<MoraleActiveSkillFeature>(contexts);
    Add<BuffActiveSkillFeature>(contexts);
    Add<ExplodeActiveSkillFeature>(contexts);
    Add<PushActiveSkillFeature>(contexts);
    Add<RecoverActiveSkillFeature>(contexts);
    Add<MeteoritesActiveSkillFeature>(contexts);
    Add<DecoyActiveSkillFeature>(contexts);
    Add<PredatorMissileActiveSkillFeature>(contexts);
    Add<NecromancyActiveSkillFeature>(contexts);
    Add<MedusaActiveSkillFeature>(contexts);
    Add<HealActiveSkillFeature>(contexts);
    Add<CloneActiveSkillFeature>(contexts);
    Add<PossessActiveSkillFeature>(contexts);
    Add<VengeanceActiveSkillFeature>(contexts);
    Add<MinesActiveSkillFeature>(contexts);
    Add<BlackHoleActiveSkillFeature>(contexts);
    Add<ChampionActiveSkillFeature>(contexts);
}
