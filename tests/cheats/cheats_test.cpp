/*
 * Checks that the cheats are missing from a player's game and work in a debug build. Both fixtures
 * start with the same seed and differ only in the debug flag, and the same shortcut is tried in
 * each. The other tests run in the debug game: they press rows of the panel, run the cheats
 * directly, or watch the log of the memory filler.
 */
#include "app/date_time_provider.h"
#include "cheats/cheats.h"
#include "cheats/memory_filler.h"
#include "currency/currencies.h"
#include "host/device.h"
#include "host/log.h"
#include "host/scene/scene.h"
#include "support/running_game.h"
#include "ui/button.h"

namespace {

host::Options WithDebug(bool debug)
{
    host::Options options = HeadlessGame::Seeded(3);
    options.debugBuild = debug;
    return options;
}

struct PlayersGame : RunningGame {
    PlayersGame() : RunningGame(WithDebug(false)) {}
};
struct Cheats : RunningGame {
    Cheats() : RunningGame(WithDebug(true)) {}
};

TEST_F(PlayersGame, HasNoCheats)
{
    host::Scene::current().Shortcut({"F1"});
    Step();
    EXPECT_FALSE(IsVisible("DeveloperOptionsView"));
}

TEST_F(Cheats, PanelGivesGemsAndMovesTheDatePermanently)
{
    const double gems = GetCurrencyAmountOwned(game(), CurrencyType::Gems);
    host::Scene::current().Shortcut({"F1"});
    Step();
    for (const char* row : {"DeveloperOptionsView/Gems", "DeveloperOptionsView/A day on"})
        Object(row).get<PrismButton>()->FakeClick(true);
    Run(0.3f);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Gems), gems + 10000);
    Restart();
    // Read after the restart, so a date moved only in memory would fail.
    EXPECT_EQ(DateTimeProvider::UtcNow().day(), 6);
}

TEST_F(Cheats, EachRunsWithoutAnError)
{
    for (const CheatSection& section : allCheats())
        for (const Cheat& cheat : section.cheats) {
            SCOPED_TRACE(cheat.title);
            // These two would hang the test or use up its memory.
            if (cheat.title == "Freeze the main thread" || cheat.title == "Fill the memory") continue;
            const bool wasOn = cheat.isOn && cheat.isOn(contexts());
            cheat.run(contexts());
            Run(0.1f);
            // A cheat with a state is a switch and must have flipped it; the others only have to
            // run.
            EXPECT_TRUE(!cheat.isOn || cheat.isOn(contexts()) != wasOn);
        }
}

TEST_F(Cheats, MemoryFillerTakesTexturesUntilTheDeviceWarns)
{
    host::Object::Create("AllocateMemoryTest").Add<AllocateMemoryTest>().SetFrameSkip(3);
    // Empties the log, so that earlier lines aren't counted.
    host::log().Take();
    const auto taken = [&](int frames) {
        for (; frames > 0; --frames) Step();
        return std::ranges::count_if(host::log().Take(),
                                     [](const auto& line) { return line.text.starts_with("Allocated textures: "); });
    };
    // One texture in every third frame, beginning with the first: frames 1, 4 and 7.
    EXPECT_EQ(taken(7), 3);
    host::device().lowMemory().Raise();
    // Nine frames would have brought three more textures without the warning.
    EXPECT_EQ(taken(9), 0);
}

} // namespace
