// The whole game with a new savegame, on its home screen.
#pragma once

#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "battle/units/units.h"
#include "game/scene_root.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"
#include "support/temp_folder.h"

#include <gtest/gtest.h>

class RunningGame : public testing::Test {
protected:
    RunningGame()
    {
        engine.Start(root);
        while (!IsMainScreenTypeOpen(contexts.ui, MainScreenType::Home)) Step();
        Step();
    }
    ~RunningGame() override { engine.Quit(); }

    void Step() { engine.StepFrame(1 / 60.f); }
    void Run(float seconds)
    {
        for (int frames = int(std::lround(seconds * 60)); frames > 0; --frames) Step();
    }
    template <class Condition>
    bool RunUntil(float seconds, const Condition& condition)
    {
        for (int frames = int(seconds * 60); frames > 0 && !condition(); --frames) Step();
        return condition();
    }

    /// The strongholds stand, and the first wave is on its way.
    void StartBattle(std::optional<DungeonType> dungeon = {})
    {
        ASSERT_TRUE(TryStartABattle(contexts, GameMode::Normal, dungeon));
        Step();
        Step();
    }
    void Fell(bool isPlayers) { TryGetBase(game, isPlayers)->isDead(true); }
    /// From the end of the fight to the home screen.
    void GoHome()
    {
        ASSERT_TRUE(RunUntil(6, [&] { return !game.isBattleSession(); }));
        Step();
    }
    void SetBattlesCompleted(int32_t count)
    {
        game.gameSavegame()->BattleStatisticsSavegame.BattlesCompleted = count;
        game.ReplaceBattlesCompletedCount(count);
    }

    const TempFolder folder;
    host::Engine engine{{.headless = true, .assets = bakedAssets(), .data = folder.path, .seed = 3, .language = "en"}};
    SceneRoot root;
    Contexts& contexts = root.contexts();
    GameContext& game = contexts.game;
};
