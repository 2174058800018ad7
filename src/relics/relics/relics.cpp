/*
 * Builds the relics and their slots at setup and keeps their derived state right afterwards. Each
 * saved record becomes a relic entity with child entities for its effects, and a passive
 * multiplier that follows its level. Changes of mode, level or equipment pass from the relic to
 * its effects, which are locked or applied accordingly. Other systems order the relics for the
 * open tab, mark viewed ones as discovered and clear the selected slot when the screen closes. The
 * feature at the end fixes the order in which all relic systems are set up and run.
 */
#include "relics/relics/relics.h"

#include "app/barriers.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "config/relic_collection_config.h"
#include "ecs/bases.h"
#include "gacha/gacha.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/log.h"
#include "relics/chests/relic_chests.h"
#include "relics/relics/relic_badges.h"
#include "relics/relics/relic_screen.h"
#include "relics/relics/relic_skills.h"
#include "relics/relics/relic_summoning.h"
#include "relics/relics/relics_tutorial.h"
#include "relics/relics/shard_drops.h"
#include "savegame/records/savegame.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

/// The effects on the relic's unit: stats and unit skills.
std::vector<GameEntityRef> CreateStats(GameContext& game, const RelicData& relic)
{
    std::vector<GameEntityRef> effects;
    for (const RelicEffectData& data : relic.Effects) {
        // Each effect is an entity of its own, so it can be locked and applied independently of
        // the others on the same relic.
        GameEntity& effect = game.CreateEntity();
        // A stat effect is limited to the slot of the relic's unit. The configuration must hold a
        // stat whenever this flag is set, since it is dereferenced unchecked.
        if (data.IsStatEffect)
            effect.AddStatId({*data.Stat, StatLayerType::Units, relic.SlotId});
        else
            effect.AddUnitSkillId(data.SkillId);
        effect.AddIncreaseFactor(data.Value);
        // For an effect this is the relic level that opens it, and it never rises.
        effect.AddLevel(data.UnlockLevel);
        effects.emplace_back(effect);
    }
    return effects;
}

void UpdatePassiveStat(const GameContext& game, GameEntity& relic)
{
    const RelicUpgradeConfig& upgrades = game.relicCollectionConfig()->RelicUpgradeConfig;
    // Needs the relic's stat, rarity and level, so all three have to be present before the first
    // call. Replacing makes the same code serve creation and each later level.
    relic.ReplaceMultiplier(upgrades.GetFactor(relic.statId().StatType, relic.rarity(), relic.level()));
}

struct InitializeRelicsFeatureSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& relics = CreateFeature(game, Features::Relics, &GameEntity::AddMaxBattleUnlock,
                                           MaxBattleUnlocks::GetRelicsUnlock(contexts));
        // The battle timer adds seconds to this value, so the component must exist before the
        // first battle.
        relics.AddDuration(0);
        relics.isResetDaily(true);
        // The reveal has its own, separate condition: it lets the cards show a locked slot before
        // the relics themselves open.
        CreateFeature(game, Features::RelicsReveal, &GameEntity::AddMaxBattleUnlock,
                      MaxBattleUnlocks::GetRelicsRevealUnlock(contexts));
    }
};

struct CreateRelicSlotsSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Slot ids run from 0 to kRelicSlots - 1 and equal the unit indices, which lets a relic or
        // a card find its slot directly.
        for (int32_t id = 0; id < kRelicSlots; ++id) {
            GameEntity& slot = CreateGachaSlot(game, GachaType::Relics, id);
            slot.isRelicSlot(true);
            slot.AddMaxBattleUnlock(MaxBattleUnlocks::GetRelicsUnlock(contexts));
            slot.isLocked(!Unlocks::ShouldBeUnlocked(slot));
        }
    }
};

struct RelicSavegameReadSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        for (const auto& record : GetRelicsSavegame(game).Relics) {
            // CreateRelic dereferences what it finds for this id, so an unknown one has to be
            // caught before the call.
            if (game.relicCollectionConfig()->FindRelicData(record->RelicId))
                CreateRelic(game, record);
            else // the record stays: another version may know it again
                host::log().Error("The savegame has an unknown relic: " + record->RelicId);
        }
        for (const RelicChestType type : GetRelicsSavegame(game).RelicChests) CreateRelicChest(game, type);
    }
};

struct RelicApplyOnGameModeSystem final : GameReaction {
    explicit RelicApplyOnGameModeSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::GameMode()), Gained(GameMatcher::Relic()))
    {}
    void Execute(GameEntities) override
    {
        // Goes through all relics whatever the trigger, so one gained in the middle of a game gets
        // the flag as well. Outside the normal mode it is cleared, and the relics give units
        // neither stats nor skills.
        for (GameEntity& relic : game.GetGroup(GameMatcher::Relic())) relic.isApply(IsGameMode(game, GameMode::Normal));
    }
};

struct RelicUnlockAndApplyUnitStatsSystem final : GameReaction {
    explicit RelicUnlockAndApplyUnitStatsSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Level()), AddedOrRemoved(GameMatcher::Equipped()),
                       AddedOrRemoved(GameMatcher::Apply()))
    {}
    // Effects carry Level and Apply too. Without this filter the writes below would bring the
    // effects themselves in here, and they have no children to go through.
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
    void Execute(GameEntities relics) override
    {
        for (const GameEntity* relic : relics)
            for (const GameEntityRef& effect : relic->childRefs()) {
                // An effect with level 5 is locked on a relic of level 4 and opens at exactly 5.
                effect->isLocked(relic->level() < effect->level());
                // Reads the lock that was just set, so the two lines can't be swapped. The effect
                // counts only if it is open, its relic is worn and the mode allows relics.
                effect->isApply(!effect->isLocked() && relic->isEquipped() && relic->isApply());
            }
    }
};

struct RelicUpdatePassiveStatOnLevelSystem final : GameReaction {
    explicit RelicUpdatePassiveStatOnLevelSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    // The effects and the tutorial have a Level as well, but no passive stat to update.
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
    void Execute(GameEntities relics) override
    {
        for (GameEntity* relic : relics) UpdatePassiveStat(game, *relic);
    }
};

/// A tab shows one unit's relics, so the equipped one among them is that of the selected slot.
struct RelicSortSystem final : GameReaction {
    explicit RelicSortSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Relic()), AddedOrRemoved(GameMatcher::Equipped()),
                       Gained(GameMatcher::CurrentSelectedRelicSlot()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Without a selected slot no tab needs an order, so relics gained elsewhere cost no
        // sorting; selecting a slot triggers it later.
        return (entity.isRelic() || entity.isRelicSlot()) && game.isCurrentSelectedRelicSlot();
    }
    void Execute(GameEntities) override
    {
        // Sorts a copy of the list, so the group's own order stays untouched.
        std::vector<GameEntity*> relics = game.GetGroup(GameMatcher::Relic()).entities();
        // Descending by worn, rarity, then entity id. A worn relic of rarity 1 comes before unworn
        // ones of rarity 3, and among those id 9 comes before id 2, so the newer one leads.
        std::ranges::sort(relics, std::greater(), [](const GameEntity* relic) {
            return std::tuple(relic->isEquipped(), relic->rarity(), relic->id());
        });
        for (int32_t index = 0; GameEntity * relic : relics) relic->ReplaceIndex(index++);
    }
};

struct RelicDiscoveredSystem final : UiReaction {
    explicit RelicDiscoveredSystem(Contexts& all) : UiReaction(all, Gained(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsView(view, "RelicDetailsUiView"); }
    void Execute(UiEntities popups) override
    {
        // Opening the details is enough to count a relic as seen.
        for (const UiEntity* details : popups) details->gameEntityRef()->isDiscovered(true);
    }
};

/// No slot stays selected without its tab.
struct RelicUiCleanupSystem final : UiReaction {
    explicit RelicUiCleanupSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsView(view, Screens::Relics); }
    void Execute(UiEntities) override
    {
        // One view of the screen may close while another is open, and then the selection must
        // survive. The crafting tab belongs to no unit, so choosing it leaves no slot selected.
        if (!FindOpenView(ui, Screens::Relics)) SelectRelicSlot(game, RelicTabType::Crafting);
    }
};

struct RelicUiFeature final : ecs::Feature {
    explicit RelicUiFeature(Contexts& contexts)
    {
        // The flag on the relic is set before the next system derives the effects' state from it.
        Add<RelicApplyOnGameModeSystem>(contexts);
        Add<RelicUnlockAndApplyUnitStatsSystem>(contexts);
        Add<RelicUpdatePassiveStatOnLevelSystem>(contexts);
        Add<RelicSortSystem>(contexts);
        Add<RelicDiscoveredSystem>(contexts);
        Add<RelicUiCleanupSystem>(contexts);
    }
};

} // namespace

RelicCollectionSavegame& GetRelicsSavegame(const GameContext& game)
{
    // The reference leads into the savegame itself, even from a const context, so whatever callers
    // write there changes the saved state.
    return game.gameSavegame()->RelicCollectionSavegame;
}

GameEntity& CreateRelic(GameContext& game, const std::shared_ptr<RelicSavegame>& record)
{
    const RelicCollectionConfig& config = *game.relicCollectionConfig();
    const RelicData& data = *config.FindRelicData(record->RelicId);
    // The visual data must exist too; like the line above, this doesn't check.
    const RelicDataConfig& look = *config.FindRelicVisualData(record->RelicId);
    GameEntity& relic = game.CreateEntity();
    relic.AddRelicId(data.Id);
    relic.isRelic(true);
    relic.AddRarity(data.Rarity);
    relic.AddUnitIdx(data.SlotId);
    relic.AddRelicConfig(&look);
    relic.AddChildRefs(CreateStats(game, data));
    AddGachaComponents(relic, record, look, config.RelicUpgradeConfig, GachaType::Relics);
    // Only the stat's type is given, with no layer or slot, in contrast to the effects: this one
    // isn't tied to the relic's unit.
    relic.AddStatId({data.PassiveStat});
    // Comes last because it reads the rarity, the stat and the level, which the steps above have
    // put in place.
    UpdatePassiveStat(game, relic);
    return relic;
}

GameEntity* GetRelicEntity(GameContext& game, std::string_view id)
{
    // Searches all owned relics one by one, and the first match is enough because ids are unique
    // among them.
    for (GameEntity& relic : game.GetGroup(GameMatcher::Relic()))
        if (relic.relicId() == id) return &relic;
    return nullptr;
}

GameEntity& GetRelicSlotEntity(GameContext& game, int32_t slotId)
{
    // The slot must exist: the id has to be within 0 and kRelicSlots - 1, and
    // CreateRelicSlotsSystem must have run.
    return *TryGetSlot(game, GachaType::Relics, slotId);
}

RelicsFeature::RelicsFeature(Contexts& contexts)
{
    // Features and slots are set up before the savegame is read, and the relics exist before the
    // summoning and the drop state count how many are left.
    Add<InitializeRelicsFeatureSystem>(contexts);
    Add<CreateRelicSlotsSystem>(contexts);
    Add<RelicSavegameReadSystem>(contexts);
    AddShardDropSystems(*this, contexts);
    AddRelicSkillSystems(*this, contexts);
    Add<RelicUiFeature>(contexts);
    Add<RelicSummoningFeature>(contexts);
    Add<RelicChestsFeature>(contexts);
    AddRelicBadgeSystems(*this, contexts);
    AddShardDropStateSystems(*this, contexts);
    // The tutorial hangs on a later barrier, outside this feature, so it sees what the relic
    // systems have done. Its constructor already reads the savegame, which must therefore be
    // loaded by now.
    contexts.app.afterGameBarrier()->Add<RelicsTutorialFeature>(contexts);
}
