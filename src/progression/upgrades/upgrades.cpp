#include "progression/upgrades/upgrades.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/balancing.h"
#include "currency/sources.h"
#include "events/story/event_battle_balancing.h"
#include "host/errors.h"
#include "progression/ages/ages.h"
#include "progression/stats/stat_tree.h"
#include "progression/stats/unit_stats.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/ages.h"
#include "ui/unique_views.h"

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

/// All that is sold in the panel: upgrades and units.
ecs::Matcher soldInPanel() { return ecs::AnyOf(GameMatcher::UpgradeStat(), GameMatcher::UnitProxy()); }

/// What the player could buy when he looked is nothing new to him.
void MarkAsSeen(GameEntity& sold) { sold.isDiscovered(sold.isAffordable()); }

class UpgradesFeatureInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit UpgradesFeatureInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& feature = game_.CreateEntity();
        feature.AddFeature(Features::Upgrade);
        feature.AddBattleCountUnlock(BattleCountUnlocks::Upgrades);
        feature.isLocked(!Unlocks::ShouldBeUnlocked(feature));
    }
    GameContext& game_;
};

class BaseHealthUnlockFeatureInitSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit BaseHealthUnlockFeatureInitSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& feature = game_.CreateEntity();
        feature.AddFeature(Features::BaseHealthUpgradeUnlock);
        feature.AddTimeLineUnlock(TimeLineCountUnlocks::BaseHealthUpgrade);
        feature.isLocked(!Unlocks::ShouldBeUnlocked(feature));
    }
    GameContext& game_;
};

/// Each age and each event has upgrades of its own.
class UpgradesSetupSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradesSetupSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::CurrentAge()), ecs::Added(GameMatcher::GameMode())),
          game_(contexts.game),
          upgrades_(contexts.game.GetGroup(GameMatcher::UpgradeStat()))
    {}

private:
    bool Filter(const GameEntity&) const override { return game_.hasCurrentAge() && game_.hasGameMode(); }
    void Execute(std::span<GameEntity* const>) override
    {
        for (GameEntity& old : upgrades_) {
            old.isDestroyed(true);
            old.RemoveUpgradeStat();
        }
        std::vector<StatUpgradeSavegame>& records = GetCurrentAgeSavegame(game_).UpgradeSavegame.Upgrades;
        if (records.empty()) records = {{StatType::FoodProduction, 0}, {StatType::StrongholdHealth, 0}};
        for (const StatUpgradeSavegame& record : records) {
            GameEntity& upgrade = game_.CreateEntity();
            upgrade.AddUpgradeStat(record.Type);
            upgrade.AddLevel(record.Level);
        }
    }

    GameContext& game_;
    ecs::Group<GameEntity>& upgrades_;
};

/// Reacts to each new level of an upgrade.
class UpgradeLevelSystem : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradeLevelSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Level())),
          game_(contexts.game)
    {}

protected:
    bool Filter(const GameEntity& upgrade) const override { return upgrade.hasLevel() && upgrade.hasUpgradeStat(); }

    GameContext& game_;
};

class UpgradeSavegameWriteSystem final : public UpgradeLevelSystem {
public:
    using UpgradeLevelSystem::UpgradeLevelSystem;

private:
    void Execute(std::span<GameEntity* const> upgrades) override
    {
        std::vector<StatUpgradeSavegame>& records = GetCurrentAgeSavegame(game_).UpgradeSavegame.Upgrades;
        for (const GameEntity* upgrade : upgrades)
            for (StatUpgradeSavegame& record : records)
                if (record.Type == upgrade->upgradeStat()) record.Level = upgrade->level();
    }
};

class UpgradeStatLevelUpDiscoverSystem final : public UpgradeLevelSystem {
public:
    explicit UpgradeStatLevelUpDiscoverSystem(Contexts& contexts) : UpgradeLevelSystem(contexts), ui_(contexts.ui) {}

private:
    void Execute(std::span<GameEntity* const> upgrades) override
    {
        if (!GetUniqueView(ui_, kPanel)) return;
        for (GameEntity* upgrade : upgrades) MarkAsSeen(*upgrade);
    }
    UiContext& ui_;
};

/// An upgrade was bought.
class UpgradeStatClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradeStatClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim()))
    {}

private:
    bool Filter(const GameEntity& upgrade) const override { return upgrade.isClaim() && upgrade.hasUpgradeStat(); }
    void Execute(std::span<GameEntity* const> upgrades) override
    {
        for (GameEntity* upgrade : upgrades) upgrade->ReplaceLevel(upgrade->level() + 1);
    }
};

void ShowNextPrice(const GameContext& game, GameEntity& upgrade)
{
    upgrade.ReplacePrice(GetUpgradePrice(game, upgrade.upgradeStat(), upgrade.level()));
    upgrade.ReplaceCurrencyType(CurrencyType::Coins);
    upgrade.ReplaceCurrencySink(CurrencySinks::CoinSinks::UpgradeStat);
}

class UpgradeStatPriceSystem final : public UpgradeLevelSystem {
public:
    using UpgradeLevelSystem::UpgradeLevelSystem;

private:
    void Execute(std::span<GameEntity* const> upgrades) override
    {
        for (GameEntity* upgrade : upgrades) ShowNextPrice(game_, *upgrade);
    }
};

/// Prices of the main game can change from afar.
class UpdateStatPriceOnRemoteConfigSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpdateStatPriceOnRemoteConfigSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::RemoteConfigActivated())),
          game_(contexts.game),
          upgrades_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::UpgradeStat(), GameMatcher::Level())))
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        if (!IsGameMode(game_, GameMode::Normal)) return;
        for (GameEntity& upgrade : upgrades_) ShowNextPrice(game_, upgrade);
    }
    GameContext& game_;
    ecs::Group<GameEntity>& upgrades_;
};

class UpgradeStatBaseValueSystem final : public UpgradeLevelSystem {
public:
    using UpgradeLevelSystem::UpgradeLevelSystem;

private:
    void Execute(std::span<GameEntity* const> upgrades) override
    {
        for (const GameEntity* upgrade : upgrades) {
            const StatType stat = upgrade->upgradeStat();
            GetStatNode(game_, {stat})->ReplaceBaseValue(GetUpgradeBaseValue(game_, stat, upgrade->level()));
        }
    }
};

class UpgradeDiscoverSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit UpgradeDiscoverSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::Open())),
          game_(contexts.game),
          sold_(contexts.game.GetGroup(soldInPanel()))
    {}

private:
    bool Filter(const UiEntity& view) const override { return IsUniqueView(view, kPanel); }
    void Execute(std::span<UiEntity* const>) override
    {
        for (GameEntity& sold : sold_) MarkAsSeen(sold);
        game_.GetEntityWithFeature(Features::Upgrade)->isVisible(true);
    }
    GameContext& game_;
    ecs::Group<GameEntity>& sold_;
};

/// The player may have forgotten: all that he can buy counts as new again.
class UpgradeDiscoveredRemoveSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradeDiscoveredRemoveSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Discovered())),
          sold_(contexts.game.GetGroup(soldInPanel()))
    {}

private:
    bool Filter(const GameEntity& feature) const override
    {
        return !feature.isDiscovered() && feature.hasFeature() && feature.feature() == Features::Upgrade;
    }
    void Execute(std::span<GameEntity* const>) override
    {
        for (GameEntity& sold : sold_) sold.isDiscovered(false);
    }
    ecs::Group<GameEntity>& sold_;
};

class UpgradeVisibleRemoveSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit UpgradeVisibleRemoveSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Removed(UiMatcher::Open())),
          game_(contexts.game)
    {}

private:
    bool Filter(const UiEntity& view) const override { return IsUniqueView(view, kPanel) && !view.isOpen(); }
    void Execute(std::span<UiEntity* const>) override
    {
        game_.GetEntityWithFeature(Features::Upgrade)->isVisible(false);
    }
    GameContext& game_;
};

/// The badge of the whole panel follows from what is sold there.
class UpgradeFeatureAffordableAndDiscoverSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UpgradeFeatureAffordableAndDiscoverSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Affordable()),
                         ecs::AddedOrRemoved(GameMatcher::Discovered()),
                         ecs::AddedOrRemoved(GameMatcher::UpgradeStat()),
                         ecs::AddedOrRemoved(GameMatcher::UnitProxy())),
          game_(contexts.game),
          sold_(contexts.game.GetGroup(soldInPanel()))
    {}

private:
    bool Filter(const GameEntity& sold) const override { return sold.hasUpgradeStat() || sold.hasUnitProxy(); }
    void Execute(std::span<GameEntity* const>) override
    {
        bool anyAffordable = false;
        bool allSeen = true;
        for (const GameEntity& sold : sold_) {
            if (!sold.isAffordable()) continue;
            anyAffordable = true;
            allSeen &= sold.isDiscovered();
        }
        GameEntity& feature = *game_.GetEntityWithFeature(Features::Upgrade);
        feature.isAffordable(anyAffordable);
        feature.isDiscovered(allSeen);
    }
    GameContext& game_;
    ecs::Group<GameEntity>& sold_;
};

/// Who opens the panel sees his units as they are now; the next time only what has grown since then moves.
class UpdateDisplayedUnitStatSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit UpdateDisplayedUnitStatSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::Open())),
          game_(contexts.game)
    {}

private:
    bool Filter(const UiEntity& page) const override
    {
        return page.hasUpgradeTabType() && page.upgradeTabType() == UpgradeTabType::Upgrades;
    }
    void Execute(std::span<UiEntity* const>) override { UpdateDisplayedUnitStat(game_); }
    GameContext& game_;
};

} // namespace

UpgradesFeature::UpgradesFeature(Contexts& contexts)
{
    Add<UpgradesFeatureInitializeSystem>(contexts);
    Add<BaseHealthUnlockFeatureInitSystem>(contexts);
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
