/*
 * Sells the stronghold health and food production upgrades and keeps the badge of their panel. A
 * setup reaction builds one entity per upgrade from the savegame of the current age. From then on
 * the level drives everything: each new level is saved, priced for the next step and written to
 * the stat as its base value. A claim only raises the level, and the other reactions follow from
 * that. Alongside this, upgrades and units carry an affordable and a discovered flag, from which
 * the flags of the feature entity are worked out.
 */
#include "progression/upgrades/upgrades.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "currency/sources.h"
#include "host/errors.h"
#include "savegame/records/ages.h"
#include "stats/stat_tree.h"
#include "stats/unit_stats.h"
#include "ui/unique_views.h"
#include "unlocks/unlocks.h"

// Event story battles take their costs from a balancing of their own. Only the stronghold's cost
// depends on the age, so for that stat a current age must be set. Any stat other than these two
// throws.
double GetUpgradePrice(const GameContext& game, StatType stat, int32_t level)
{
    const bool isStory = IsGameMode(game, GameMode::EventStory);
    switch (stat) {
    case StatType::StrongholdHealth:
        return isStory ? EventBattleBalancing::StrongholdHpUpgradeCost(level, game.currentAge())
                       : Balancing::StrongholdHpUpgradeCost(level, game.currentAge());
    case StatType::FoodProduction:
        return isStory ? EventBattleBalancing::FoodProductionUpgradeCost(level)
                       : Balancing::FoodProductionUpgradeCost(level);
    default:
        throw host::ArgumentOutOfRangeError("stat");
    }
}

// Chooses between the balancings in the same way as GetUpgradePrice. A further stat needs a case
// in both functions, since each upgrade entity is both priced and given a base value.
double GetUpgradeBaseValue(const GameContext& game, StatType stat, int32_t level)
{
    const bool isStory = IsGameMode(game, GameMode::EventStory);
    switch (stat) {
    case StatType::StrongholdHealth:
        return isStory ? EventBattleBalancing::PlayerStrongholdHp(level, game.currentAge())
                       : Balancing::PlayerStrongholdHp(level, game.currentAge());
    case StatType::FoodProduction:
        return isStory ? EventBattleBalancing::FoodProduction(level) : Balancing::FoodProduction(level);
    default:
        throw host::ArgumentOutOfRangeError("stat");
    }
}

namespace {

constexpr char kPanel[] = "UpgradesUiView";

/// Matches everything that is sold in the panel: upgrades and units.
ecs::Matcher soldInPanel() { return ecs::AnyOf(GameMatcher::UpgradeStat(), GameMatcher::UnitProxy()); }

/// Marks what the player can buy at this moment as seen.
void MarkAsSeen(GameEntity& sold) { sold.isDiscovered(sold.isAffordable()); }

/// Each age and each event has upgrades of its own.
struct UpgradesSetupSystem final : GameReaction {
    explicit UpgradesSetupSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::CurrentAge()), Added(GameMatcher::GameMode()))
    {}
    // Age and game mode may arrive in either order. Setup waits until both are there, because
    // prices and base values are chosen by them.
    bool Accepts(const GameEntity&) const override { return game.hasCurrentAge() && game.hasGameMode(); }
    void Execute(GameEntities) override
    {
        for (GameEntity& old : upgrades_) {
            old.isDestroyed(true);
            // The entity still exists after being marked as destroyed. Without its stat it leaves
            // the group at once, so that old and new upgrades are not both found under the same
            // stat.
            old.RemoveUpgradeStat();
        }
        std::vector<StatUpgradeSavegame>& records = GetCurrentAgeSavegame(game).UpgradeSavegame.Upgrades;
        // Both lookups return copies and finish before the assignment, so they still read the old
        // list. Afterwards there is exactly one record per type: saved food levels 3 and 5 with no
        // stronghold record become food 5 and stronghold 0.
        records = {RecordFor(records, StatType::FoodProduction), RecordFor(records, StatType::StrongholdHealth)};
        for (const StatUpgradeSavegame& record : records) {
            GameEntity& upgrade = game.CreateEntity();
            upgrade.AddUpgradeStat(record.Type);
            // Gaining a level, even level 0, sets off the level reactions, which give the new
            // entity its price and the stat its base value.
            upgrade.AddLevel(record.Level);
        }
    }

    /// A savegame may hold none of a type, or several.
    static StatUpgradeSavegame RecordFor(const std::vector<StatUpgradeSavegame>& records, StatType type)
    {
        // Starting at level 0 covers a type without a record. Of several records the highest level
        // wins, so the player loses nothing that was bought.
        StatUpgradeSavegame best{type, 0};
        for (const StatUpgradeSavegame& record : records)
            if (record.Type == type) best.Level = std::max(best.Level, record.Level);
        return best;
    }

    ecs::Group<GameEntity>& upgrades_ = game.GetGroup(GameMatcher::UpgradeStat());
};

/// Reacts to each new level of an upgrade.
struct UpgradeLevelSystem : GameReaction {
    explicit UpgradeLevelSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Level())) {}
    // Other entities, such as collection items, have levels too.
    bool Accepts(const GameEntity& upgrade) const override { return upgrade.hasUpgradeStat(); }
};

// Overwrites existing records and adds none. It relies on setup having left a record for each
// upgrade type in the current age's savegame.
void StoreLevel(const GameContext& game, const GameEntity& upgrade)
{
    for (StatUpgradeSavegame& record : GetCurrentAgeSavegame(game).UpgradeSavegame.Upgrades)
        if (record.Type == upgrade.upgradeStat()) record.Level = upgrade.level();
}

struct UpgradeSavegameWriteSystem final : UpgradeLevelSystem {
    using UpgradeLevelSystem::UpgradeLevelSystem;
    void Execute(GameEntities upgrades) override
    {
        // Catches level changes that don't come from a claim. After a claim it writes the same
        // level once more, which does no harm.
        for (const GameEntity* upgrade : upgrades) StoreLevel(game, *upgrade);
    }
};

struct UpgradeStatLevelUpDiscoverSystem final : UpgradeLevelSystem {
    using UpgradeLevelSystem::UpgradeLevelSystem;
    void Execute(GameEntities upgrades) override
    {
        // With the panel open the player sees the new level straight away, so it must not come
        // back as news. With the panel closed the flag stays as it is.
        if (!GetUniqueView(ui, kPanel)) return;
        for (GameEntity* upgrade : upgrades) MarkAsSeen(*upgrade);
    }
};

/// An upgrade was bought.
struct UpgradeStatClaimSystem final : GameReaction {
    explicit UpgradeStatClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    // Units, quests and chests are claimed by the same flag, so the stat tells an upgrade apart.
    bool Accepts(const GameEntity& upgrade) const override { return upgrade.hasUpgradeStat(); }
    void Execute(GameEntities upgrades) override
    {
        for (GameEntity* upgrade : upgrades) {
            // Replacing the level sets off the level reactions. Going from 4 to 5, for instance,
            // makes the price that of the step from 5 to 6 and sets the base value for 5.
            upgrade->ReplaceLevel(upgrade->level() + 1);
            StoreLevel(game, *upgrade); // now: its price may be written in this frame
        }
    }
};

// The level is the one already reached, so at level 3 this shows the cost of reaching 4. It
// replaces rather than adds, because it serves both new upgrades without a price and those that
// already show one.
void ShowNextPrice(const GameContext& game, GameEntity& upgrade)
{
    upgrade.ReplacePrice(GetUpgradePrice(game, upgrade.upgradeStat(), upgrade.level()));
    upgrade.ReplaceCurrencyType(CurrencyType::Coins);
    upgrade.ReplaceCurrencySink(CurrencySinks::CoinSinks::UpgradeStat);
}

struct UpgradeStatPriceSystem final : UpgradeLevelSystem {
    using UpgradeLevelSystem::UpgradeLevelSystem;
    void Execute(GameEntities upgrades) override
    {
        for (GameEntity* upgrade : upgrades) ShowNextPrice(game, *upgrade);
    }
};

/// Prices of the main game can change by remote configuration.
struct UpdateStatPriceOnRemoteConfigSystem final : GameReaction {
    explicit UpdateStatPriceOnRemoteConfigSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::RemoteConfigActivated()))
    {}
    void Execute(GameEntities) override
    {
        if (!IsGameMode(game, GameMode::Normal)) return;
        // New configuration changes no level, so the level reactions stay quiet and every upgrade
        // has to be priced again here.
        for (GameEntity& upgrade : upgrades_) ShowNextPrice(game, upgrade);
    }
    ecs::Group<GameEntity>& upgrades_ = game.GetGroup(ecs::AllOf(GameMatcher::UpgradeStat(), GameMatcher::Level()));
};

struct UpgradeStatBaseValueSystem final : UpgradeLevelSystem {
    using UpgradeLevelSystem::UpgradeLevelSystem;
    void Execute(GameEntities upgrades) override
    {
        for (const GameEntity* upgrade : upgrades) {
            const StatType stat = upgrade->upgradeStat();
            // The stat's node must exist before an upgrade gets its level, as the result is used
            // without a check.
            GetStatNode(game, {stat})->ReplaceBaseValue(GetUpgradeBaseValue(game, stat, upgrade->level()));
        }
    }
};

struct UpgradeDiscoverSystem final : UiReaction {
    explicit UpgradeDiscoverSystem(Contexts& all) : UiReaction(all, Added(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kPanel); }
    void Execute(UiEntities) override
    {
        // Items the player can't afford yet lose the flag, so they count as new once they become
        // affordable.
        for (GameEntity& sold : sold_) MarkAsSeen(sold);
        game.GetEntityWithFeature(Features::Upgrade)->isVisible(true);
    }
    ecs::Group<GameEntity>& sold_ = game.GetGroup(soldInPanel());
};

/// Everything that the player can buy counts as new again, after a while.
struct UpgradeDiscoveredRemoveSystem final : GameReaction {
    explicit UpgradeDiscoveredRemoveSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Discovered())) {}
    // The badge reaction below takes the flag from the feature as soon as one affordable item is
    // unseen. All items then lose theirs together.
    bool Accepts(const GameEntity& feature) const override { return IsFeature(feature, Features::Upgrade); }
    void Execute(GameEntities) override
    {
        for (GameEntity& sold : sold_) sold.isDiscovered(false);
    }
    ecs::Group<GameEntity>& sold_ = game.GetGroup(soldInPanel());
};

struct UpgradeVisibleRemoveSystem final : UiReaction {
    // Counterpart of UpgradeDiscoverSystem: the feature entity is visible just while the panel is
    // open.
    explicit UpgradeVisibleRemoveSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kPanel); }
    void Execute(UiEntities) override { game.GetEntityWithFeature(Features::Upgrade)->isVisible(false); }
};

/// The badge of the whole panel follows from what is sold there.
struct UpgradeFeatureAffordableAndDiscoverSystem final : GameReaction {
    explicit UpgradeFeatureAffordableAndDiscoverSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Affordable()), AddedOrRemoved(GameMatcher::Discovered()),
                       AddedOrRemoved(GameMatcher::UpgradeStat()), AddedOrRemoved(GameMatcher::UnitProxy()))
    {}
    // Execute writes the same two flags to the feature entity. Asking for something that is sold
    // keeps those writes from setting off this reaction again.
    bool Accepts(const GameEntity& sold) const override { return sold.hasUpgradeStat() || sold.hasUnitProxy(); }
    void Execute(GameEntities) override
    {
        bool anyAffordable = false;
        // Only affordable items have a say. With two affordable items, one of them seen, the panel
        // is affordable and not discovered; with none affordable it counts as discovered, so there
        // is nothing to announce.
        bool allSeen = true;
        for (const GameEntity& sold : sold_) {
            if (!sold.isAffordable()) continue;
            anyAffordable = true;
            allSeen &= sold.isDiscovered();
        }
        GameEntity& feature = *game.GetEntityWithFeature(Features::Upgrade);
        feature.isAffordable(anyAffordable);
        feature.isDiscovered(allSeen);
    }
    ecs::Group<GameEntity>& sold_ = game.GetGroup(soldInPanel());
};

/// When the panel opens, the present values of the units count as seen; the next time, only what has grown since then
/// counts up.
struct UpdateDisplayedUnitStatSystem final : UiReaction {
    explicit UpdateDisplayedUnitStatSystem(Contexts& all) : UiReaction(all, Added(UiMatcher::Open())) {}
    // Goes by the tab type of the page, where the other reactions to opening go by the name of the
    // panel.
    bool Accepts(const UiEntity& page) const override { return page.hasUpgradeTabType(UpgradeTabType::Upgrades); }
    void Execute(UiEntities) override { UpdateDisplayedUnitStat(game); }
};

} // namespace

UpgradesFeature::UpgradesFeature(Contexts& contexts)
{
    AddNamed<FeatureInitializeSystem>("UpgradesFeatureInitializeSystem", contexts, Features::Upgrade,
                                      &GameEntity::AddBattleCountUnlock, BattleCountUnlocks::Upgrades);
    AddNamed<FeatureInitializeSystem>("BaseHealthUnlockFeatureInitSystem", contexts, Features::BaseHealthUpgradeUnlock,
                                      &GameEntity::AddTimeLineUnlock, TimeLineCountUnlocks::BaseHealthUpgrade);
    // Run in this order, setup and claim hand out levels before the price and base value reactions
    // turn to them. The savegame writer stands ahead of the claim, which therefore stores its
    // level itself.
    Add<UpgradesSetupSystem>(contexts);
    Add<UpgradeSavegameWriteSystem>(contexts);
    Add<UpgradeStatLevelUpDiscoverSystem>(contexts);
    Add<UpgradeStatClaimSystem>(contexts);
    Add<UpgradeStatPriceSystem>(contexts);
    Add<UpdateStatPriceOnRemoteConfigSystem>(contexts);
    Add<UpgradeStatBaseValueSystem>(contexts);
    Add<UpgradeDiscoverSystem>(contexts);
    Add<UpgradeDiscoveredRemoveSystem>(contexts);
    Add<UpgradeVisibleRemoveSystem>(contexts);
    Add<UpgradeFeatureAffordableAndDiscoverSystem>(contexts);
    Add<UpdateDisplayedUnitStatSystem>(contexts);
}
