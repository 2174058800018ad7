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

std::vector<CheatSection> allCheats();

struct CheatInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override;
};
