// The campaign of a free player: battles, upgrades, ages and timelines. The race and the stories are played in the same
// way.

#include "free_player.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "currency/currencies.h"
#include "home/navigation.h"
#include "unlocks/unlocks.h"

bool FreePlayer::Advance()
{
    GoHome();
    ChooseBattle();
    const double before = GetCurrencyAmountOwned(game(), CurrencyType::Coins);
    const int32_t timeline = game().currentTimeLine();
    const Battle battle = Fight();
    earnings_[battle.Number] = (battle.Coins - before) / battle.Seconds;
    if (IsGameMode(game(), GameMode::Normal)) {
        ++tally_.battles;
        tally_.defeats += !battle.IsWon;
    }
    Pause();
    DismissPopups(); // one may offer to skip the timeline
    if (game().currentTimeLine() != timeline || MoveOn()) {
        earnings_.clear();
        return true;
    }
    if (!IsFeatureUnlocked(game(), Features::Upgrade)) return false;
    OpenUpgradeTab(ui(), UpgradeTabType::Upgrades);
    Run(2);
    if (const GameEntity* story = TryGetGameModeEventEntity(game(), GameMode::EventStory)) BuyHealthForQuests(*story);
    BuyUpgrades();
    BuyHealthWithSmallChange();
    return false;
}

/// The highest battle. While that earns no more than the one before, it is played only every third time.
void FreePlayer::ChooseBattle()
{
    const int32_t highest = game().maxBattle();
    const bool isInVain =
        highest > 0 && earnings_.contains(highest) && earnings_[highest] <= earnings_[highest - 1]; // untried: nothing
    const int32_t chosen = isInVain && battles_ % 3 != 0 ? highest - 1 : highest;
    if (chosen == game().currentBattle()) return;
    game().ReplaceCurrentBattle(chosen);
    Pause();
}

bool FreePlayer::MoveOn()
{
    GameEntity& evolve = *game().GetEntityWithFeature(Features::Evolve);
    const bool travels = game().currentTimeLineEntity()->isComplete() && !IsGameMode(game(), GameMode::EventStory);
    const bool mayEvolve = !evolve.isLocked() && HasNextAge(game());
    const bool isFree = mayEvolve && game().currentAge() < game().maxBattle();
    const bool canPay = mayEvolve && evolve.hasPrice() && evolve.isAffordable();
    if (!travels && !isFree && !canPay) return false;

    OpenUpgradeTab(ui(), UpgradeTabType::Evolution);
    Run(1);
    if (travels)
        game().currentTimeLineEntity()->isClaim(true);
    else if (isFree)
        evolve.isClaim(true);
    else
        evolve.isTryBuy(true);
    Run(3);
    DismissPopups();
    return true;
}

void FreePlayer::BuyHealthWithSmallChange()
{
    constexpr double kSmallChange = 0.1; // of the price of the next food upgrade
    if (!IsFeatureUnlocked(game(), Features::BaseHealthUpgradeUnlock)) return;
    GameEntity& health = *game().GetEntityWithUpgradeStat(StatType::StrongholdHealth);
    const GameEntity& food = *game().GetEntityWithUpgradeStat(StatType::FoodProduction);
    while (health.isAffordable() && health.price() < kSmallChange * food.price()) {
        health.isTryBuy(true);
        Run(0.1f);
    }
}
