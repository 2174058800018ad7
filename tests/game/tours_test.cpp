// Plays the scripts in tests/game/tours: each is a player with a purpose.

#include "host/engine.h"
#include "pilot/pilot.h"
#include "support/temp_folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

class Tour : public testing::TestWithParam<std::string> {};

TEST_P(Tour, Succeeds)
{
    const TempFolder folder;
    std::ifstream script(std::string(TEST_SOURCES) + "/game/tours/" + GetParam() + ".txt");
    ASSERT_TRUE(script);
    std::stringstream answers;
    const host::Options options{
        .headless = true, .assets = TEST_ASSETS, .data = folder.path, .seed = 1, .language = "en"};
    // The message is put together only on failure and shows the answers from the last error on.
    // After a success there may be no error to find, and substr would throw.
    EXPECT_TRUE(RunPilot(options, script, answers)) << answers.str().substr(answers.str().rfind("{\"error\""));
}

// Each file in the folder becomes a test named after it, so a new tour needs no code, but a name
// of letters, digits and underscores.
std::vector<std::string> allTours()
{
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(std::string(TEST_SOURCES) + "/game/tours"))
        names.push_back(entry.path().stem().string());
    // A directory is read in no particular order.
    std::ranges::sort(names);
    return names;
}

INSTANTIATE_TEST_SUITE_P(, Tour, testing::ValuesIn(allTours()), [](const auto& tour) { return tour.param; });

} // namespace
