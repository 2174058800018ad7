// The monkey plays like an impatient player who understands nothing. It finds buttons in the tree of objects, so it
// also tests new screens.
#pragma once

#include "commands/commands.h"
#include "host/random.h"
#include "pilot/faults.h"
#include "pilot/headless_game.h"
#include "short_cuts.h"
#include "sightings.h"

#include <map>
#include <ostream>

/// A data folder of another player, and how long ago its game began.
struct Inheritance {
    std::filesystem::path folder;
    host::TimeSpan age;
};

using Amounts = std::map<std::string, double>;

/// The progress outside of stories and races, and the strength by which the cloud compares two savegames.
struct MainGame {
    bool isLeft = false;  ///< for a story or a race
    std::string savegame; ///< its id: who signs out goes on with another one
    Amounts amounts;
};

class Monkey {
public:
    /// It begins with a new game. Each action goes to the diary before it is done.
    Monkey(uint64_t seed, std::ostream& diary, Sightings& sightings);

    /// There are several kinds; `number` chooses one.
    void SkipToLateGame(uint64_t number) { Take(LateGame(number, whims_)); }
    /// Continues with a copy of its savegames.
    void Inherit(const Inheritance& inheritance);

    /// Throws the first fault that it finds.
    void Play(double seconds);

private:
    struct Button {
        std::string path;
        host::Vec2 pixel;
    };
    struct Memory {
        int taps = 0;
        float promise = 0; ///< the greatest lure of the buttons that the last tap on this one led to
        float lure() const;
    };
    std::vector<Button> buttons();
    std::optional<Button> ChooseButton(bool seeksHome = false);

    void Act();
    void Tap(const Button& button);
    void TapNamed(std::string_view name);
    void PressNamed(std::string_view name);
    void TapTwiceInAFrame(const Button& button);
    void TapOnAndOn(const Button& button);
    void Wait(float seconds);
    void AwaitHomeScreen();
    void ChangeServers();
    void SetClock();
    void ChangeTimeZone();
    void Resize();
    void TellServersTheTime() const;
    void Type();
    void Pause(bool isAsleep, host::TimeSpan away);
    void Restart(bool isKilled, host::TimeSpan away);
    void UseShortCut();
    void Take(const ShortCut& commands);
    void Do(const std::string& command);
    void Fight(const Arguments& loser);
    double strongholdsHp();
    void FightOn();
    void Tamper(const std::function<void(const std::filesystem::path&)>& change);
    host::TimeSpan absence();

    bool isAtHome();
    void GoHome();
    void CheckRestart();
    void CheckMainGame();
    void CheckFrame();
    void CheckAllIsWell();

    void Note(std::string action);
    float DrawBetween(float least, float most);
    bool Chance(float part) { return whims_.Uniform01() < part; }

    Faults faults_;
    HeadlessGame game_;
    host::Random whims_;
    std::ostream& diary_;
    Sightings& sightings_;
    std::map<std::string, Memory> memories_; // by the button's path
    Memory* lastTapped_ = nullptr;
    double secondsBeforeThisRun_ = 0;
    struct Siege {
        double since, hp;
    };
    MainGame mainGame_;          // at the last check
    std::optional<Siege> siege_; // a battle that is played to its end, with the time and hit points of the last check
    static constexpr float kShortestFrame = 0.005f, kLongestFrame = 0.3f;
    float longestFrame_ = kLongestFrame; // some devices are faster
    host::TimeSpan clockError_;          // how far the device's clock is ahead of the real time
    bool doServersKnow_ = false;         // the real time. Otherwise the stand-in uses the device's clock
};
