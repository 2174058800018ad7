// Plays a pilot's script on a new savegame.
#pragma once

#include "pilot/headless_game.h"
#include "pilot/pilot.h"

#include <gtest/gtest.h>

#include <sstream>

/// Returns the answers, one for each command.
inline std::vector<std::string> PlayScript(const std::string& script)
{
    std::istringstream commands(script);
    std::stringstream answers;
    EXPECT_TRUE(RunPilot(HeadlessGame::Seeded(1), commands, answers)) << answers.str();
    std::vector<std::string> lines;
    for (std::string line; std::getline(answers, line);) lines.push_back(line);
    return lines;
}
