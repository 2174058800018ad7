// What a complete collection costs: opening its page, and scrolling it. The aims stand in docs/architecture.md.

#include "home/navigation.h"
#include "pilot/headless_game.h"
#include "timing.h"

#include <cstdio>

int main()
{
    HeadlessGame game;
    game.RunToHomeScreen();
    game.Do("timeline 14");
    game.Do("cards 5");
    game.Run(1);
    const auto timed = [](auto work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return secondsSince(start) * 1000;
    };

    std::vector<double> opening, scrolling;
    for (int i = 0; i < 21; ++i) {
        OpenMainScreen(game.ui(), MainScreenType::Home);
        game.Run(0.5f);
        opening.push_back(timed([&] {
            OpenCardTab(game.ui(), CardTabType::Cards);
            game.Step();
        }));
        game.Drag("CardCollectionUiView/List", {0, -600});
        for (int frame = 0; frame < 20; ++frame) scrolling.push_back(timed([&] { game.Step(); }));
    }
    std::printf("all cards: opening %.2f ms (the first time %.2f ms), a frame of scrolling %.3f ms\n", median(opening),
                opening.front(), median(scrolling));
}
