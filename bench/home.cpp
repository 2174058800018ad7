// How long a player waits for the home screen, and what a frame of it costs. The aims stand in docs/architecture.md.

#include "host/clock.h"
#include "pilot/headless_game.h"
#include "timing.h"

#include <cstdio>

int main()
{
    const TempFolder folder;
    host::Options options = HeadlessGame::Seeded(1);
    options.data = folder.path;
    for (const char* start : {"first", "second"}) {
        const auto began = std::chrono::steady_clock::now();
        HeadlessGame game(options);
        game.RunToHomeScreen();
        std::printf("%-6s start: %3.0f ms and %d frames\n", start, SecondsSince(began) * 1000,
                    int(host::clock().frame()));

        std::vector<double> logic, whole;
        for (int i = 0; i < 1000; ++i) {
            const auto frame = std::chrono::steady_clock::now();
            game.Step();
            whole.push_back(SecondsSince(frame));
            logic.push_back(game.systemSeconds());
        }
        std::printf("  a frame: systems %.3f ms, all but drawing %.3f ms\n", Median(logic) * 1000,
                    Median(whole) * 1000);
    }
}
