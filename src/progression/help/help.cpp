#include "progression/help/help.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/battle.h"
#include "currency/currencies.h"
#include "host/device.h"
#include "ui/unique_views.h"

namespace {

constexpr char kStuckPopup[] = "StuckPopup";
constexpr char kBattleSelection[] = "BattleSelection";

constexpr int32_t kReturnsUntilHelp = 2; ///< in a row, each after a hopeless battle
constexpr int32_t kHelpsInARun = 2;
constexpr int32_t kBattlesUntilNextHelp = 4;

/// What counts the hopeless battles for one way of helping.
GameEntity& GetOrCreateStuckDisplayEntity(GameContext& game, std::string_view name)
{
    for (GameEntity& display : game.GetGroup(GameMatcher::StuckDisplayCount()))
        if (display.stuckDisplayCount().DisplayName == name) return display;
    GameEntity& display = game.CreateEntity();
    display.AddStuckDisplayCount(std::string(name), 0);
    display.isActive(true);
    display.AddCount(0);
    return display;
}

GameEntity& SetupStuckEntities(GameContext& game)
{
    GameEntity* known = game.stuckInfoEntity();
    GameEntity& info = known ? *known : game.CreateEntity();
    info.ReplaceStuckInfo(false, false, false, false, false);
    info.isActive(true);
    GetOrCreateStuckDisplayEntity(game, kStuckPopup).isActive(true);
    GetOrCreateStuckDisplayEntity(game, kBattleSelection).isActive(true);
    return info;
}

bool isStuck(const StuckInfoComponent& info)
{
    return info.HasKilledUnits && info.HasLostBattle && info.HasCoinBottleneck;
}

} // namespace

bool ShouldHintAtBattleSelection(GameContext& game)
{
    const GameEntity* info = game.stuckInfoEntity();
    if (!info || game.currentBattle() == 0 || !isStuck(info->stuckInfo())) return false;
    const GameEntity& display = GetOrCreateStuckDisplayEntity(game, kBattleSelection);
    return display.isActive() && display.count() >= kReturnsUntilHelp;
}

void HideBattleSelectionHint(GameContext& game)
{
    GameEntity& display = GetOrCreateStuckDisplayEntity(game, kBattleSelection);
    display.isActive(false);
    display.ReplaceCount(0);
}

namespace {

class SetupStuckInfoOnBattleStartSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit SetupStuckInfoOnBattleStartSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ActiveBattle())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isActiveBattle(); }
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity& info = SetupStuckEntities(game_);
        if (info.hasCount()) {
            if (info.count() < 2)
                info.RemoveCount();
            else
                info.ReplaceCount(info.count() - 1);
        }
        if (IsMainGameBattle(game_))
            info.EditStuckInfo().IsMainBattle = true;
        else if (IsEventStoryBattle(game_))
            info.EditStuckInfo().IsEventBattle = true;
    }
    GameContext& game_;
};

class StuckBattleUnitKillSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StuckBattleUnitKillSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Dead())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isEnemy() && entity.isDead(); }
    void Execute(std::span<GameEntity* const>) override
    {
        if (GameEntity* info = game_.stuckInfoEntity()) info->EditStuckInfo().HasKilledUnits = true;
    }
    GameContext& game_;
};

class StuckBattleLostSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit StuckBattleLostSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::BattleLost())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isBattleLost() && (IsMainGameBattle(game_) || IsEventStoryBattle(game_));
    }
    void Execute(std::span<GameEntity* const>) override
    {
        if (GameEntity* info = game_.stuckInfoEntity()) info->EditStuckInfo().HasLostBattle = true;
    }
    GameContext& game_;
};

/// Acts when the player comes back to the home screen.
class HomeScreenSystem : public ecs::ReactiveSystem<UiEntity> {
protected:
    explicit HomeScreenSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::MainScreenType())),
          game_(contexts.game)
    {}
    bool Filter(const UiEntity& entity) const override
    {
        return entity.hasMainScreenType() && entity.mainScreenType() == MainScreenType::Home;
    }
    GameContext& game_;
};

/// Neither a better kitchen nor the next age can be paid.
class StuckCoinBottleneckSystem final : public HomeScreenSystem {
public:
    explicit StuckCoinBottleneckSystem(Contexts& contexts) : HomeScreenSystem(contexts) {}

private:
    void Execute(std::span<UiEntity* const>) override
    {
        GameEntity* info = game_.stuckInfoEntity();
        const GameEntity* upgrade = game_.GetEntityWithUpgradeStat(StatType::FoodProduction);
        if (!info || !upgrade || !upgrade->hasPrice() || game_.currentAge() < game_.currentBattle()) return;
        double price = upgrade->price();
        const GameEntity* evolve = game_.GetEntityWithFeature(Features::Evolve);
        if (evolve && evolve->hasPrice()) price = std::min(price, evolve->price());
        if (price > GetCurrencyAmountOwned(game_, CurrencyType::Coins)) info->EditStuckInfo().HasCoinBottleneck = true;
    }
};

/// The player goes another way: everything counts from the beginning.
class ResetStuckInfoSystem : public ecs::ReactiveSystem<GameEntity> {
protected:
    ResetStuckInfoSystem(Contexts& contexts, const ecs::Trigger& trigger)
        : ReactiveSystem(contexts.game, trigger),
          game_(contexts.game)
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity* info = game_.stuckInfoEntity();
        if (!info) return;
        info->ReplaceStuckInfo(false, false, false, false, false);
        GetOrCreateStuckDisplayEntity(game_, kStuckPopup).ReplaceCount(0);
    }
    GameContext& game_;
};

class ResetStuckInfoOnGameModeChangeSystem final : public ResetStuckInfoSystem {
public:
    explicit ResetStuckInfoOnGameModeChangeSystem(Contexts& contexts)
        : ResetStuckInfoSystem(contexts, ecs::Added(GameMatcher::GameMode()))
    {}
};

class ResetStuckInfoOnUpgradeSystem final : public ResetStuckInfoSystem {
public:
    explicit ResetStuckInfoOnUpgradeSystem(Contexts& contexts)
        : ResetStuckInfoSystem(contexts, ecs::Added(GameMatcher::Level()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.hasUpgradeStat(); }
};

class UpdateStuckPopupCountSystem final : public HomeScreenSystem {
public:
    explicit UpdateStuckPopupCountSystem(Contexts& contexts)
        : HomeScreenSystem(contexts),
          displays_(contexts.game.GetGroup(GameMatcher::StuckDisplayCount()))
    {}

private:
    void Execute(std::span<UiEntity* const>) override
    {
        GameEntity* info = game_.stuckInfoEntity();
        if (IsGameMode(game_, GameMode::EventRace) || !info || info->hasCount() || !info->isActive()) return;
        info->isActive(false); // one look for each battle
        for (GameEntity& display : displays_) {
            if (!display.isActive() || display.stuckDisplayCount().DisplayCount >= kHelpsInARun) break;
            display.ReplaceCount(isStuck(info->stuckInfo()) ? display.count() + 1 : 0);
        }
    }
    ecs::Group<GameEntity>& displays_;
};

class CreateStuckPopupUiViewSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit CreateStuckPopupUiViewSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Count())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.hasCount() && entity.count() >= kReturnsUntilHelp && entity.hasStuckDisplayCount() &&
               entity.stuckDisplayCount().DisplayName == kStuckPopup;
    }
    void Execute(std::span<GameEntity* const> displays) override
    {
        GameEntity* info = contexts_.game.stuckInfoEntity();
        if (IsGameMode(contexts_.game, GameMode::EventRace) || !info) return;
        GameEntity& display = *displays.front();
        info->ReplaceCount(kBattlesUntilNextHelp);
        display.isActive(false);
        display.ReplaceCount(0);
        ++display.EditStuckDisplayCount().DisplayCount;
        OpenUniqueView(contexts_.ui, info->stuckInfo().IsMainBattle ? "StuckMainUiView" : "StuckEventUiView");
    }
    Contexts& contexts_;
};

class LowMemoryInitSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit LowMemoryInitSystem(Contexts& contexts) : ui_(contexts.ui) {}

private:
    void Initialize() override
    {
        host::device().lowMemory().Listen(*ui_.mainCanvasEntity()->gameObjectLink(), [this] {
            if (!std::exchange(isWarned_, true)) OpenUniqueView(ui_, "LowMemoryPopup");
        });
    }
    UiContext& ui_;
    bool isWarned_ = false;
};

} // namespace

HelpUiFeature::HelpUiFeature(Contexts& contexts)
{
    Add<SetupStuckInfoOnBattleStartSystem>(contexts);
    Add<StuckBattleUnitKillSystem>(contexts);
    Add<StuckBattleLostSystem>(contexts);
    Add<StuckCoinBottleneckSystem>(contexts);
    Add<ResetStuckInfoOnGameModeChangeSystem>(contexts);
    Add<ResetStuckInfoOnUpgradeSystem>(contexts);
    Add<UpdateStuckPopupCountSystem>(contexts);
    Add<CreateStuckPopupUiViewSystem>(contexts);
    Add<LowMemoryInitSystem>(contexts);
}
