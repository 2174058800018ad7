/*
 * Keeps the player's companions as entities over savegame records, and runs their summoning,
 * equipping, list and call into battle. At the start, the records become entities and an equipped
 * one goes into the single slot. Later companions come through AddCompanion, which writes the
 * record first and then builds the entity on it. The entity and the savegame share that record, so
 * a change of the Equipped flag is written through the entity. In battle, the button made at the
 * start leads to SpawnCompanion, which derives a unit from the battle's first one and marks the
 * companion as used.
 */
#include "collections/companions/companions.h"

#include "ages/balancing.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "collections/companions/item_slots.h"
#include "collections/companions/items.h"
#include "config/companions_config.h"
#include "currency/sources.h"
#include "gacha/reveal.h"
#include "gacha/screens.h"
#include "gacha/slots.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "sound/audio.h"
#include "stats/stat_tree.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

namespace {

// Used both to create the slot and to equip into it. The hero's page looks the slot up with the
// same index.
constexpr int32_t kCompanionSlot = 0;

// Returns a reference to the savegame's own list, so adding to it changes the savegame.
auto& CompanionRecords(GameContext& game) { return game.gameSavegame()->CompanionSavegame.CompanionUnitSavegames; }

// The returned pointer shares the record with the savegame. CompanionEquipSavegameWriteSystem
// depends on this when it writes through the entity.
std::shared_ptr<CompanionUnitSavegame> CreateCompanionSavegame(GameContext& game, std::string_view id)
{
    return CompanionRecords(game).emplace_back(
        std::make_shared<CompanionUnitSavegame>(CompanionUnitSavegame{std::string(id)}));
}

/// nullptr for an id that the game doesn't know.
GameEntity* CreateCompanion(GameContext& game, const std::shared_ptr<CompanionUnitSavegame>& record)
{
    // On failure the record stays in the savegame; it just gets no entity.
    const CompanionUnitConfig* config = game.companionsConfig()->FindCompanion(record->CompanionId);
    if (!config) {
        host::log().Error("There is no companion " + record->CompanionId);
        return nullptr;
    }
    GameEntity& companion = game.CreateEntity();
    companion.isCompanion(true);
    companion.AddCompanionId(record->CompanionId);
    companion.AddGachaType(GachaType::Companion);
    companion.AddCompanionUnitSavegame(record);
    companion.AddCompanionConfig(config);
    companion.AddGachaItemData(config);
    // Keeps at most one companion equipped: if several records claim it, the first one loaded wins
    // and the flag of the later ones is cleared. The new entity isn't equipped yet at this point,
    // so it can't find itself.
    if (TryGetEquippedCompanion(game)) record->IsEquipped = false;
    if (record->IsEquipped) HandleEquip(companion, kCompanionSlot);
    return &companion;
}

} // namespace

// Compares the ids exactly, including upper and lower case.
GameEntity* FindCompanion(GameContext& game, std::string_view id)
{
    for (GameEntity& companion : game.GetGroup(GameMatcher::Companion()))
        if (companion.companionId() == id) return &companion;
    return nullptr;
}

GameEntity* TryGetEquippedCompanion(GameContext& game)
{
    // Needs both matchers, because Equipped isn't reserved for companions. The result is null when
    // nobody is equipped.
    return game.GetGroup(ecs::AllOf(GameMatcher::Companion(), GameMatcher::Equipped())).first();
}

// Doesn't look whether the player already owns the companion. Callers check with FindCompanion
// first, or there would be a second record.
GameEntity* AddCompanion(GameContext& game, std::string_view id)
{
    return CreateCompanion(game, CreateCompanionSavegame(game, id));
}

void CreateNewCompanion(GameContext& game, std::string_view id)
{
    if (GameEntity* companion = AddCompanion(game, id))
        PlaySummonAnimation(game.contexts().ui, {{companion, true}}, GachaType::Companion);
}

/// The companion's strength is that of the battle's first unit, times the factors of its configuration.
void SpawnCompanion(Contexts& contexts)
{
    constexpr host::Vec2 kGate{-10, 0};
    constexpr float kSpread = 1.5f;
    GameContext& game = contexts.game;
    GameEntity* companion = TryGetEquippedCompanion(game);
    // This and the next check return before anything has changed, so the companion isn't marked as
    // used when no unit appears.
    if (!companion) return host::log().Error("No companion equipped or more than one equipped!");
    const std::optional<UnitData> first = TryGetStartingUnitData(contexts, false);
    if (!first) return;

    const CompanionUnitConfig& config = *companion->companionConfig();
    const int32_t age = game.currentAge(), timeline = game.currentTimeLine();
    const auto stat = [&](StatType type) { return GetTotalMultiplier(game, {type, StatLayerType::Companions, 0}); };
    // Growth by age and timeline applies in the main game's battles only; elsewhere the first
    // unit's plain values are the base.
    const bool grows = IsMainGameBattle(game);
    const double health = first->Hp * (grows ? Balancing::UnitHpMultiplier(game, age, timeline, true, 0) : 1);
    const double damage = first->Damage * (grows ? Balancing::UnitDamageMultiplier(game, age, timeline, true, 0) : 1);

    UnitStrength strength;
    // With 100 health for the first unit, a growth of 3, a stat multiplier of 1.2 and a factor of
    // 2 in the configuration, this gives 2 * (1.2 * 300) = 720.
    strength.Hp = config.StartingUnitHealthMultiplier * (stat(StatType::UnitHealthMultiplier) * health);
    strength.Damage = config.StartingUnitDamageMultiplier * (stat(StatType::UnitDamageMultiplier) * damage);
    strength.MoveSpeed = float(GetTotalSpeed(game, {StatType::MovementSpeed, StatLayerType::Companions, 0}));
    // Varies by up to 1.5 either way, so the companion doesn't always get the same offset.
    strength.MoveOffset = host::random().Range(-kSpread, kSpread);
    strength.FoodCost = Balancing::UnitFoodCost(0, age, timeline); // not paid by the player, nor given back by Recover
    GameEntity& unit = SpawnUnit(contexts, kGate, *config.UnitConfig, strength, true);
    unit.isCompanionUnit(true);
    // GetCompanionTip reads this after a defeat, to tell a companion that was never called from
    // one that was too weak.
    companion->isUsed(true);
    // Set on the finished unit, since UnitStrength is filled here without an attack speed.
    unit.ReplaceAttackSpeedMultiplier(
        float(GetTotalSpeed(game, {StatType::AttackSpeed, StatLayerType::Companions, 0})));
    AudioHelper::PlayHaptic(HapticFeedback::HeavyImpact);
}

namespace {

// Makes summoning a purchasable entity with a price in potions. Other code finds it by its
// feature, and a Claim on it is what CompanionUnitSummonSystem answers.
struct CompanionUnitSummonInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& summon = game.CreateEntity();
        summon.AddFeature(Features::CompanionSummon);
        summon.AddPrice(game.companionsConfig()->CompanionSummoningCost);
        summon.AddCurrencyType(CurrencyType::CompanionPotions);
        summon.AddCurrencySink(CurrencySinks::CompanionPotionSinks::CompanionUnitSummon);
        summon.isMultiPurchasable(true);
    }
};

struct CompanionUnitSummonSystem final : GameReaction {
    explicit CompanionUnitSummonSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::CompanionSummon); }
    void Execute(GameEntities) override
    {
        // The order of the configuration is the order of summoning. The first companion not owned
        // is created and the return ends the search. If A and C are owned, C perhaps from a
        // reward, B comes next. With all owned, nothing happens.
        for (const auto& config : game.companionsConfig()->CompanionUnitConfigs)
            if (!FindCompanion(game, config->id())) return CreateNewCompanion(game, config->id());
    }
};

struct CompanionUnitSummonMaxSystem final : GameReaction {
    explicit CompanionUnitSummonMaxSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Companion())) {}
    void Execute(GameEntities) override
    {
        // Counts all owned companions anew instead of adding up, so it doesn't matter whether they
        // came from the savegame, a summon or a reward.
        const auto owned = size_t(game.GetGroup(GameMatcher::Companion()).size());
        game.GetEntityWithFeature(Features::CompanionSummon)
            ->isMaxed(owned >= game.companionsConfig()->CompanionUnitConfigs.size());
    }
};

struct CompanionUnitSlotCreateSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override { CreateGachaSlot(game, GachaType::Companion, kCompanionSlot); }
};

// Shared by opening the list and by a change of the equipped companion. Without one, the empty
// view's name is there for ShowEquipped to use.
void UpdateEquippedCompanion(UiEntity& list)
{
    ShowEquipped(list, TryGetEquippedCompanion(GameOf(list)), "CompanionEquippedUiView",
                 "CompanionEquippedEmptyUiView");
}

struct CompanionUnitSlotUpdateSystem final : GameReaction {
    explicit CompanionUnitSlotUpdateSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Equipped()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isCompanion(); }
    void Execute(GameEntities) override
    {
        // A closed list needs no update, because FillCompanionList does the same on opening.
        if (UiEntity* list = FindOpenView(ui, Screens::Companions)) UpdateEquippedCompanion(*list);
    }
};

struct CompanionsSavegameLoadSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Only an empty savegame gets the start companion. Its record has to be added before the
        // loop, which then creates the entity as for any other.
        if (CompanionRecords(game).empty()) CreateCompanionSavegame(game, game.companionsConfig()->StartCompanionId);
        // Calls CreateCompanion and not AddCompanion, which would add records to the list while it
        // is being walked through.
        for (const auto& record : CompanionRecords(game)) CreateCompanion(game, record);
    }
};

// Reacts to both directions, so that the companion taken out of the slot is written as well as the
// one put in.
struct CompanionEquipSavegameWriteSystem final : GameReaction {
    explicit CompanionEquipSavegameWriteSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Equipped()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isCompanion(); }
    void Execute(GameEntities companions) override
    {
        for (const GameEntity* companion : companions)
            companion->companionUnitSavegame()->IsEquipped = companion->isEquipped();
    }
};

/// The newest first: mostly the strongest.
void CreateCompanionCollectionUiEntry(UiEntity& list, GameEntity& companion)
{
    UiEntity* entry = AddMissingEntry(list, "GridParent", "CompanionGridEntryView", companion);
    if (!entry) return;
    // Each entry goes to the front, so adding A, B and C in this order shows C, B, A.
    entry->gameObjectLink()->SetSiblingIndex(0);
    AttachSubUi(list, *entry);
}

// Entries that are already there are left as they are, so filling the list again doesn't double
// them.
void FillCompanionList(UiEntity& list)
{
    for (GameEntity& companion : GameOf(list).GetGroup(GameMatcher::Companion()))
        CreateCompanionCollectionUiEntry(list, companion);
    UpdateEquippedCompanion(list);
}

struct CompanionUiEntryCreateOnCompanionSystem final : GameReaction {
    explicit CompanionUiEntryCreateOnCompanionSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Companion()))
    {}
    void Execute(GameEntities companions) override
    {
        // Companions gained while the list is closed are picked up by FillCompanionList when it
        // opens.
        UiEntity* list = FindOpenView(ui, Screens::Companions);
        if (!list) return;
        for (GameEntity* companion : companions) CreateCompanionCollectionUiEntry(*list, *companion);
    }
};

struct CompanionUnitFeature final : ecs::Feature {
    explicit CompanionUnitFeature(Contexts& contexts)
    {
        Add<CompanionUnitSummonInitializeSystem>(contexts);
        Add<CompanionUnitSummonSystem>(contexts);
        Add<CompanionUnitSummonMaxSystem>(contexts);
        // Must stay before the load system, which equips the saved companion into this slot.
        Add<CompanionUnitSlotCreateSystem>(contexts);
        Add<CompanionUnitSlotUpdateSystem>(contexts);
        Add<CompanionsSavegameLoadSystem>(contexts);
        Add<CompanionEquipSavegameWriteSystem>(contexts);
        AddNamed<ScreenOpenSystem>("CompanionUiEntryCreateOnOpenSystem", contexts, Screens::Companions,
                                   FillCompanionList);
        Add<CompanionUiEntryCreateOnCompanionSystem>(contexts);
    }
};

/// Makes the button that calls the companion, or an empty place.
struct CreateCompanionInBattleSystem final : GameReaction {
    explicit CreateCompanionInBattleSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    // Event story battles get neither the button nor the empty place, and neither do battles
    // before the feature is unlocked.
    bool Accepts(const GameEntity&) const override
    {
        return !IsGameMode(game, GameMode::EventStory) && IsFeatureUnlocked(game, Features::Companions);
    }
    void Execute(GameEntities) override
    {
        GameEntity* companion = TryGetEquippedCompanion(game);
        // Begins the battle with a companion that can be called; otherwise the flag of the last
        // battle would hide the tip about not calling it.
        if (companion) companion->isUsed(false);
        GetOrCreateUniqueView(ui, companion ? "CompanionSpawnUiView" : "CompanionEmptyUiView", [&](UiEntity& button) {
            button.AddGameEntityRef(companion);
            button.isCleanupAfterBattle(true);
        });
    }
};

} // namespace

CompanionsFeature::CompanionsFeature(Contexts& contexts)
{
    AddNamed<FeatureInitializeSystem>("CompanionsFeatureInitializeSystem", contexts, Features::Companions,
                                      &GameEntity::AddTimeLineUnlock, TimeLineCountUnlocks::Companions);
    // Sets up the companions' own slot and records; the item slots follow separately below.
    Add<CompanionUnitFeature>(contexts);
    Add<CreateCompanionInBattleSystem>(contexts);
    Add<CompanionSlotFeature>(contexts); // before the items, which are loaded into the slots
    Add<CompanionCollectionFeature>(contexts);
}
