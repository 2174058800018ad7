/*
 * Moves the player along ages, battles and timelines, and speeds up progress through stats and
 * tasks. Most handlers replace values on the game context directly. Jumping to a battle takes
 * more, because the current battle, the records of the furthest one, the savegame and the evolve
 * costs have to agree.
 */
#include "ages/ages.h"
#include "battle/flow/main_battle.h"
#include "commands/commands.h"
#include "home/navigation.h"
#include "progression/evolve/evolve.h"
#include "savegame/records/ages.h"

namespace {

/// The nearest that the timeline has.
int32_t AgeIn(const GameContext& game, const Arguments& words)
{
    // Ages count from 0, so with 6 ages a wish for 9 gives 5.
    return std::min(words.Integer(0), CurrentAgeCount(game) - 1);
}

void GoToAge(Contexts& contexts, const Arguments& words)
{
    contexts.game.ReplaceCurrentAge(AgeIn(contexts.game, words));
}

void GoToBattle(Contexts& contexts, const Arguments& words)
{
    GameContext& game = contexts.game;
    const int32_t number = AgeIn(game, words);
    // True only if N was cut down to fit: with 6 ages, "battle 6" gives battle 5 with all won,
    // while "battle 5" gives the same battle still to be won.
    const bool hasWonAll = words.Integer(0) > number;
    game.ReplaceCurrentBattle(number);
    game.ReplaceMaxBattle(number);
    // The furthest battle of the timeline never goes down, even when the player is moved back.
    game.ReplaceMaxBattleInTimeline(std::max(number, game.maxBattleInTimeline()));
    game.currentBattleEntity()->isMaxed(hasWonAll);
    // The same answer goes to the battle's entity and to the savegame, so that the two agree. It
    // is written when false, too, which undoes an earlier "all won".
    GetCurrentAgeSavegame(game).AllBattlesWon = hasWonAll;
    UpdateEvolveCosts(game);
}

void GoToTimeline(Contexts& contexts, const Arguments& words) { ChangeCurrentTimeLine(contexts, words.Integer(0)); }

void BoostStat(Contexts& contexts, const Arguments& words)
{
    const StatId stat{words.Named<StatType>(0)};
    // Both words are read before the entity is created, so a wrong factor leaves nothing half made
    // behind.
    const double factor = words.Number(1);
    GameEntity& source = contexts.game.CreateEntity();
    source.AddStatId(stat);
    source.AddMultiplier(factor);
    // Set last, when stat and factor are both in place. Each run creates another source, so a
    // second boost comes on top of the first instead of replacing it.
    source.isApply(true);
}

void AdvanceTasks(Contexts& contexts, const Arguments& words)
{
    // Hands the amount over as an increment, not as the new total, to each task entity there is.
    for (GameEntity& task : contexts.game.GetGroup(GameMatcher::Task()))
        task.ReplaceTaskProgressIncrement(words.Number(0));
}

void ShowUpgrades(Contexts& contexts, const Arguments&) { OpenUpgradeTab(contexts.ui, UpgradeTabType::Upgrades); }

const SetupCommands kProgressionCommands{
    {"age N", "moves the player to an age, from 0", GoToAge},
    {"battle N",
     "moves the player to a battle, from 0, as if all before it were won; one past the last opens the next timeline",
     GoToBattle},
    {"timeline N", "begins a timeline, from 0", GoToTimeline},
    {"boost STAT FACTOR", "multiplies a stat until the game ends", BoostStat},
    {"task AMOUNT", "adds progress to the open task", AdvanceTasks},
    {"upgrades", "opens the page of upgrades, locked or not", ShowUpgrades},
};

} // namespace
