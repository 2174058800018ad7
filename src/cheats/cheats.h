// Cheats: the developers' options, in a game that was started with --debug. F1 opens their panel.
#pragma once

#include "ecs/bases.h"

struct Cheat {
    enum class Kind { Acts, Opens, Switches };

    Kind kind = Kind::Acts;
    std::string title; ///< English only, like the note
    std::string note;
    std::function<void(Contexts&)> run;
    std::function<bool(Contexts&)> isOn = nullptr; ///< of a switch
};

struct CheatSection {
    std::string title;
    std::vector<Cheat> cheats;
};

/// Carries out one of the pilot's set-up commands, such as "currency Gems 5". The commands are in a higher room, which
/// this one can't include.
using CommandRunner = std::function<void(Contexts&, const std::string& line)>;

std::vector<CheatSection> CreateCheats(const CommandRunner& runCommand);

class CheatInitSystem final : public SetupSystem {
public:
    CheatInitSystem(Contexts& all, CommandRunner runCommand) : SetupSystem(all), runCommand_(std::move(runCommand)) {}
    void Initialize() override;

private:
    CommandRunner runCommand_;
};
