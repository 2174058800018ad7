// The whole game with a new savegame, on its home screen.
#pragma once

#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "battle/units/units.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "host/scene/input.h"
#include "pilot/headless_game.h"
#include "savegame/records/savegame.h"

#include <gtest/gtest.h>

class RunningGame : public testing::Test, public HeadlessGame {
protected:
    explicit RunningGame(host::Options options = Seeded(3)) : HeadlessGame(std::move(options)) { Arrive(); }

    /// Restart and Kill end on the home screen.
    void Restart(host::TimeSpan away = {})
    {
        HeadlessGame::Restart(away);
        Arrive();
    }
    void Kill(host::TimeSpan away = {})
    {
        HeadlessGame::Kill(away);
        Arrive();
    }
    using HeadlessGame::Run;

    /// Also waits until a popup that this opens or closes has moved.
    void TapAndWait(std::string_view name)
    {
        Tap(name);
        Run(0.4f);
    }

    /// Taps this place without a look, whatever is there now. The next tap may follow after `pace` seconds.
    void TapAt(host::Vec2 finger, float pace)
    {
        constexpr float kPress = 0.05f;
        host::input().PointerDown(finger);
        Run(kPress);
        host::input().PointerUp(finger);
        Run(pace - kPress);
    }

    VanguardsSavegame& savegame() { return *game().gameSavegame(); }
    bool IsOpen(std::string_view view) { return FindOpenView(ui(), view); }

    /// The strongholds stand, and the first wave is on its way.
    void StartBattle(std::optional<DungeonType> dungeon = {})
    {
        ASSERT_TRUE(TryStartABattle(contexts(), GameMode::Normal, dungeon));
        Step();
        Step();
    }
    void Fell(bool isPlayers) { TryGetBase(game(), isPlayers)->isDead(true); }
    /// Runs from the end of the fight to the home screen.
    void GoHome()
    {
        ASSERT_TRUE(RunUntil(6, [&] { return !game().isBattleSession(); }));
        Step();
    }
    void SetBattlesCompleted(int32_t count)
    {
        savegame().BattleStatisticsSavegame.BattlesCompleted = count;
        game().ReplaceBattlesCompletedCount(count);
    }

private:
    void Arrive()
    {
        RunToHomeScreen();
        savegame().RateUsSavegame.HasRated = true; // or the first victory would end under a popup
        Step();
    }
};
