// How long a player waits for the home screen, and what a frame of it costs. The aims stand in docs/architecture.md.

#include "home/navigation.h"
#include "timed_game.h"

#include <cstdio>

int main()
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "vanguards-bench-home";
    for (const char* start : {"first", "second"}) {
        const auto began = std::chrono::steady_clock::now();
        host::Engine engine({.headless = true, .assets = {}, .data = folder, .seed = 1, .language = "en"});
        TimedGame game;
        engine.Start(game);
        int frames = 0;
        for (; !IsMainScreenTypeOpen(game.contexts().ui, MainScreenType::Home); ++frames) engine.StepFrame(1 / 60.f);
        std::printf("%-6s start: %3.0f ms and %d frames\n", start, secondsSince(began) * 1000, frames);

        std::vector<double> logic, whole;
        for (int i = 0; i < 1000; ++i) {
            const auto frame = std::chrono::steady_clock::now();
            engine.StepFrame(1 / 60.f);
            whole.push_back(secondsSince(frame));
            logic.push_back(game.frameSeconds());
        }
        std::printf("  a frame: systems %.3f ms, all but drawing %.3f ms\n", median(logic) * 1000,
                    median(whole) * 1000);
        engine.Quit();
    }
    std::filesystem::remove_all(folder);
}
