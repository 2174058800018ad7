// The whole game, with a player who has come far enough for all live events.
#pragma once

#include "app/date_time_provider.h"
#include "app/game_mode.h"
#include "backend/server_time.h"
#include "calendar/events.h"
#include "events/panels.h"
#include "support/running_game.h"

/// It is Monday, 5 January 2026: league and season run. The race begins on Tuesday and a story on Friday, at 02:00.
class EventGame : public RunningGame {
protected:
    EventGame()
    {
        Do("timeline 2");
        AwaitServerTime();
    }

    /// Closes the game and starts it again at this time: "2026-01-09T10:00:00Z".
    void ComeBackAt(std::string_view utc)
    {
        Restart(*host::DateTime::Parse(utc) - DateTimeProvider::UtcNow());
        AwaitServerTime();
        TryCloseCurrentEventPanel(ui());
        Step();
    }
    void AwaitServerTime()
    {
        ASSERT_TRUE(RunUntil(5, [&] { return IsServerTimeInSyncAndReliable(game()); }));
        Run(0.5f);
    }

    /// Signs in, and waits until the league has its scores.
    void SignIn()
    {
        Do("signin");
        ASSERT_TRUE(RunUntil(10, [&] {
            return contexts().app.isLoggedIn() && Running(EventNames::VanguardLeagues)->hasLeaderboardScores();
        }));
        Run(3);
    }

    /// nullptr if this event isn't running.
    GameEntity* Running(std::string_view name) { return TryGetActiveEventEntity(game(), name); }
    EventSavegame& RecordOf(std::string_view name) { return *GetEventSavegame(*Running(name)); }

    /// Enter and Leave wait until the overlay is gone.
    void Enter(std::string_view name)
    {
        Do("enter " + std::string(name));
        Run(1.2f);
    }
    void Leave()
    {
        Do("leave");
        Run(1.2f);
    }
};
