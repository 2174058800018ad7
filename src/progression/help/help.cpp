/*
 * Notices when a player keeps losing without the coins to improve, and offers help through a popup
 * or a hint at the selection of battles. One entity gathers the signs during a battle and on the
 * return home, and two display entities count the returns in a row on which all signs were
 * present. The start of a battle clears the signs, the home screen counts them, and a count that
 * is high enough opens the popup, which then pauses the counting for some battles. An upgrade or a
 * change of game mode starts afresh. Apart from this, a warning about low memory opens at most
 * once.
 */
#include "progression/help/help.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "battle/flow/battle.h"
#include "currency/currencies.h"
#include "home/home_screen.h"
#include "host/device.h"
#include "ui/popup.h"
#include "ui/unique_views.h"

namespace {

// Keys of the display entities, not ids of views: the popup itself opens under other names.
constexpr char kStuckPopup[] = "StuckPopup";
constexpr char kBattleSelection[] = "BattleSelection";

constexpr int32_t kReturnsUntilHelp = 2; ///< in a row, each after a battle without a chance
// Compared with `DisplayCount`, which goes up by one with each popup and isn't lowered here.
constexpr int32_t kHelpsInARun = 2;
constexpr int32_t kBattlesUntilNextHelp = 4;

/// Counts the battles without a chance, separately for each way of helping. One that has helped isn't `Active` until
/// the next battle.
GameEntity& GetOrCreateStuckDisplayEntity(GameContext& game, std::string_view name)
{
    for (GameEntity& display : game.GetGroup(GameMatcher::StuckDisplayCount()))
        if (display.stuckDisplayCount().DisplayName == name) return display;
    GameEntity& display = game.CreateEntity();
    display.AddStuckDisplayCount(std::string(name), 0);
    display.isActive(true);
    // Each display has a count from the start, so the others can read it without a test.
    display.AddCount(0);
    return display;
}

GameEntity& SetupStuckEntities(GameContext& game)
{
    GameEntity* known = game.stuckInfoEntity();
    GameEntity& info = known ? *known : game.CreateEntity();
    info.ReplaceStuckInfo(false, false, false, false, false);
    info.isActive(true);
    // The order matters when they are first created: `UpdateStuckPopupCountSystem` expects the
    // popup's display ahead of the hint's.
    GetOrCreateStuckDisplayEntity(game, kStuckPopup).isActive(true);
    GetOrCreateStuckDisplayEntity(game, kBattleSelection).isActive(true);
    return info;
}

bool IsStuck(const StuckInfoComponent& info)
{
    // All three are needed. A defeat without a single kill doesn't count, nor does one after which
    // the player can still afford something.
    return info.HasKilledUnits && info.HasLostBattle && info.HasCoinBottleneck;
}

} // namespace

bool ShouldHintAtBattleSelection(GameContext& game)
{
    const GameEntity* info = game.stuckInfoEntity();
    if (!info || game.currentBattle() == 0 || !IsStuck(info->stuckInfo())) return false;
    const GameEntity& display = GetOrCreateStuckDisplayEntity(game, kBattleSelection);
    return display.isActive() && display.count() >= kReturnsUntilHelp;
}

// Rests until the next battle makes it active again. From 0 it takes two more returns without a
// chance before the hint can show.
void HideBattleSelectionHint(GameContext& game)
{
    GameEntity& display = GetOrCreateStuckDisplayEntity(game, kBattleSelection);
    display.isActive(false);
    display.ReplaceCount(0);
}

namespace {

struct SetupStuckInfoOnBattleStartSystem final : GameReaction {
    explicit SetupStuckInfoOnBattleStartSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ActiveBattle()))
    {}
    void Execute(GameEntities) override
    {
        GameEntity& info = SetupStuckEntities(game);
        // The pause after a popup. It starts at 4 and goes to 3, 2 and 1 with the next three
        // battles; the fourth removes it, so the return from that battle is the first to count
        // again.
        if (info.hasCount()) {
            if (info.count() < 2)
                info.RemoveCount();
            else
                info.ReplaceCount(info.count() - 1);
        }
        // Has to follow the setup above, which clears all signs. The popup later chooses its view
        // by this.
        if (IsMainGameBattle(game))
            info.EditStuckInfo().IsMainBattle = true;
        else if (IsEventStoryBattle(game))
            info.EditStuckInfo().IsEventBattle = true;
    }
};

struct StuckBattleUnitKillSystem final : GameReaction {
    explicit StuckBattleUnitKillSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Dead())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isEnemy(); }
    void Execute(GameEntities) override
    {
        // Before the first battle there is no entity to note this on, so the kill is ignored.
        if (GameEntity* info = game.stuckInfoEntity()) info->EditStuckInfo().HasKilledUnits = true;
    }
};

struct StuckBattleLostSystem final : GameReaction {
    explicit StuckBattleLostSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleLost())) {}
    bool Accepts(const GameEntity&) const override { return IsNumberedBattle(game); }
    void Execute(GameEntities) override
    {
        if (GameEntity* info = game.stuckInfoEntity()) info->EditStuckInfo().HasLostBattle = true;
    }
};

/// The player can pay neither the next upgrade of food nor the next age.
struct StuckCoinBottleneckSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        GameEntity* info = game.stuckInfoEntity();
        const GameEntity* upgrade = game.GetEntityWithUpgradeStat(StatType::FoodProduction);
        // Nothing is noted while the age lags behind the battle, as with age 1 and battle 2.
        if (!info || !upgrade || !upgrade->hasPrice() || game.currentAge() < game.currentBattle()) return;
        double price = upgrade->price();
        const GameEntity* evolve = game.GetEntityWithFeature(Features::Evolve);
        // The cheaper of the two decides. With an upgrade at 500 and the next age at 300, 250
        // coins are a bottleneck, but 300 are enough, since the price must be greater than what is
        // owned.
        if (evolve && evolve->hasPrice()) price = std::min(price, evolve->price());
        if (price > GetCurrencyAmountOwned(game, CurrencyType::Coins)) info->EditStuckInfo().HasCoinBottleneck = true;
    }
};

/// The player has tried something else: the count begins again.
struct ResetStuckInfoSystem : GameReaction {
    ResetStuckInfoSystem(Contexts& all, const ecs::Trigger& trigger) : GameReaction(all, trigger) {}
    void Execute(GameEntities) override
    {
        GameEntity* info = game.stuckInfoEntity();
        if (!info) return;
        info->ReplaceStuckInfo(false, false, false, false, false);
        // The count of the hint stays, but the cleared signs already keep it from showing.
        GetOrCreateStuckDisplayEntity(game, kStuckPopup).ReplaceCount(0);
    }
};

struct ResetStuckInfoOnGameModeChangeSystem final : ResetStuckInfoSystem {
    explicit ResetStuckInfoOnGameModeChangeSystem(Contexts& all)
        : ResetStuckInfoSystem(all, ecs::Added(GameMatcher::GameMode()))
    {}
};

struct ResetStuckInfoOnUpgradeSystem final : ResetStuckInfoSystem {
    explicit ResetStuckInfoOnUpgradeSystem(Contexts& all) : ResetStuckInfoSystem(all, ecs::Added(GameMatcher::Level()))
    {}
    // Other entities can have a level too; only those with an upgrade stat are upgrades.
    bool Accepts(const GameEntity& entity) const override { return entity.hasUpgradeStat(); }
};

struct UpdateStuckPopupCountSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        GameEntity* info = game.stuckInfoEntity();
        if (IsGameMode(game, GameMode::EventRace) || !info || info->hasCount() || !info->isActive()) return;
        // The next battle makes it active again, so going home repeatedly in between adds nothing.
        info->isActive(false); // counts once for each battle
        for (GameEntity& display : displays_) {
            // The popup's comes first. While that doesn't count, the hint's doesn't either.
            if (!display.isActive() || display.stuckDisplayCount().DisplayCount >= kHelpsInARun) break;
            // A single return with a sign missing sets the count back to 0, so the returns have to
            // be in a row.
            display.ReplaceCount(IsStuck(info->stuckInfo()) ? display.count() + 1 : 0);
        }
    }
    ecs::Group<GameEntity>& displays_ = game.GetGroup(GameMatcher::StuckDisplayCount());
};

struct CreateStuckPopupUiViewSystem final : GameReaction {
    explicit CreateStuckPopupUiViewSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Count())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // The entity with the signs carries a `Count` as well, and its pause of 4 would pass the
        // first test. The display's component and its name keep out both that entity and the
        // hint's display.
        return entity.count() >= kReturnsUntilHelp && entity.hasStuckDisplayCount() &&
               entity.stuckDisplayCount().DisplayName == kStuckPopup;
    }
    void Execute(GameEntities displays) override
    {
        GameEntity* info = game.stuckInfoEntity();
        if (IsGameMode(game, GameMode::EventRace) || !info) return;
        GameEntity& display = *displays.front();
        // The pause goes on the entity with the signs, which stops the counting for both displays.
        info->ReplaceCount(kBattlesUntilNextHelp);
        display.isActive(false);
        display.ReplaceCount(0);
        ++display.EditStuckDisplayCount().DisplayCount;
        AwaitTurn(OpenUniqueView(ui, info->stuckInfo().IsMainBattle ? "StuckMainUiView" : "StuckEventUiView"));
    }
};

struct LowMemoryInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        host::device().lowMemory().Listen(*ui.mainCanvasEntity()->gameObjectLink(), [this] {
            // The flag is set on the first signal, so later ones open nothing. Listening is tied
            // to the main canvas, which must exist by now.
            if (!std::exchange(isWarned_, true)) OpenUniqueView(ui, "LowMemoryPopup");
        });
    }
    bool isWarned_ = false;
};

} // namespace

HelpUiFeature::HelpUiFeature(Contexts& contexts)
{
    Add<SetupStuckInfoOnBattleStartSystem>(contexts);
    Add<StuckBattleUnitKillSystem>(contexts);
    Add<StuckBattleLostSystem>(contexts);
    // Has to stay ahead of `UpdateStuckPopupCountSystem`. Both react to the home screen, and
    // without this sign the count would fall back to 0 instead of going up.
    Add<StuckCoinBottleneckSystem>(contexts);
    Add<ResetStuckInfoOnGameModeChangeSystem>(contexts);
    Add<ResetStuckInfoOnUpgradeSystem>(contexts);
    Add<UpdateStuckPopupCountSystem>(contexts);
    Add<CreateStuckPopupUiViewSystem>(contexts);
    Add<LowMemoryInitSystem>(contexts);
}
