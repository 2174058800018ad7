// The monkey plays like an impatient player who understands nothing. It finds buttons in the tree of objects, so it
// meets every new screen by itself.
#pragma once

#include "host/random.h"
#include "pilot/faults.h"
#include "pilot/headless_game.h"

#include <map>
#include <ostream>

class Monkey {
public:
    /// Each action goes to the diary before it is done. A `late` game has everything unlocked from its start.
    Monkey(uint64_t seed, bool isLate, std::ostream& diary);

    /// Throws the first fault that it finds.
    void Play(double seconds);

private:
    struct Button {
        std::string path;
        host::Vec2 pixel;
    };
    std::vector<Button> buttons();
    std::optional<Button> ChooseButton(bool seeksHome = false);

    void Act();
    void Tap(const Button& button);
    void TapTwiceInAFrame(const Button& button);
    void Wait(float seconds);
    void Type();
    void Pause();
    void Restart(bool isKilled, host::TimeSpan away);
    void UseShortCut();
    void Do(const std::string& command);
    host::TimeSpan absence();

    bool isAtHome();
    void GoHome();
    void CheckRestart();
    void CheckAllIsWell();

    void Note(const std::string& action);
    bool chance(float part) { return whims_.Uniform01() < part; }

    Faults faults_;
    HeadlessGame game_;
    host::Random whims_;
    std::ostream& diary_;
    std::map<std::string, int> taps_; // by path
    double secondsBeforeThisRun_ = 0;
};
