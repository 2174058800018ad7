// The order of the systems decides how the game behaves: run_order.tsv holds it.

#include "ecs/system.h"
#include "host/data/files.h"
#include "pilot/headless_game.h"

#include <gtest/gtest.h>

#include <map>

namespace {

/// "AppSystems/TimerFeature/TimerSystem" for each system, in the order in which they run.
void CollectSystems(const ecs::Feature& feature, const std::string& path, std::vector<std::string>& systems)
{
    // A feature is entered at its own place among the members, so its systems are listed between
    // those of its neighbours. The feature itself gets no entry.
    for (const ecs::Feature::Member& member : feature.members()) {
        const std::string name = path + "/" + member.name;
        if (member.feature)
            CollectSystems(*member.feature, name, systems);
        else
            systems.push_back(name);
    }
}

struct Row {
    int place;
    bool isNeeded; ///< false for a system that only some games have
};

std::map<std::string, Row> expectedOrder()
{
    std::map<std::string, Row> order;
    std::istringstream table(*host::ReadFile(projectFolder() / "tests/game/run_order.tsv"));
    int place = 0;
    std::string line;
    std::getline(table, line); // the heading
    // Places count from 1, so the first row is above the 0 with which the test starts. If a system
    // has two rows, the first one holds, though the second still uses up a place.
    while (std::getline(table, line))
        order.try_emplace(line.substr(0, line.find('\t')), Row{++place, line.find("\tadded only") == line.npos});
    return order;
}

TEST(OrderTest, SystemsRunAsTheTableSays)
{
    host::Options options = HeadlessGame::Seeded(1);
    options.debugBuild = true;
    HeadlessGame game(options);
    std::vector<std::string> systems;
    CollectSystems(*game.root().systems(), "InitSystems", systems);
    // Has to stand between the two collections: the root has other systems once the home screen is
    // reached.
    game.RunToHomeScreen();
    CollectSystems(*game.root().systems(), "AppSystems", systems);

    const std::map<std::string, Row> expected = expectedOrder();
    std::string former;
    int last = 0;
    for (const std::string& system : systems) {
        const auto place = expected.find(system);
        if (place == expected.end()) {
            ADD_FAILURE() << "Add this row to tests/game/run_order.tsv, below " << former << ":\n" << system;
            // An unknown system leaves `last` alone but becomes `former`, so that several new ones
            // in a row are each reported below the one before.
            former = system;
            continue;
        }
        EXPECT_GT(place->second.place, last) << system << " runs after " << former;
        // Also moves on after a failure. For the places 1, 5, 2, 3 only the 2 is reported, not
        // everything behind it.
        last = place->second.place;
        former = system;
    }
    // The other direction: a row whose system has gone fails too, unless it is marked as added
    // only.
    for (const auto& [system, row] : expected)
        EXPECT_TRUE(!row.isNeeded || std::ranges::count(systems, system) > 0) << system << " is in no feature";
}

} // namespace
