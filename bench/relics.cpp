// What the rune tree and a unit's tab with all relics cost: opening and scrolling. The aims stand in
// docs/architecture.md.

#include "home/navigation.h"
#include "pilot/headless_game.h"
#include "relics/relics/relic_screen.h"
#include "timing.h"

#include <cstdio>

namespace {

void MeasurePage(HeadlessGame& game, const char* list, const std::function<void()>& open)
{
    const auto millisecondsOf = [&](const std::function<void()>& before) {
        const auto start = std::chrono::steady_clock::now();
        before();
        game.Step();
        return secondsSince(start) * 1000;
    };
    std::vector<double> opening, scrolling;
    for (int i = 0; i < 21; ++i) {
        for (const MainScreenType screen : {MainScreenType::Home, MainScreenType::UpgradeTab}) {
            OpenMainScreen(game.ui(), screen);
            game.Run(0.5f);
        }
        opening.push_back(millisecondsOf(open));
        game.Run(0.3f);
        if (game.isVisible("RelicsInfoUiView")) game.Tap("RelicsInfoUiView/CloseButton");
        game.Run(0.3f);
        game.Touch(rectOnScreen(game.object(list)).center(), 12, {0, i % 2 ? 300.f : -300.f});
        for (int frame = 0; frame < 20; ++frame) scrolling.push_back(millisecondsOf([] {}));
    }
    std::printf("%s: opening %.2f ms (the first time %.2f ms), a frame of scrolling %.3f ms\n", list, median(opening),
                opening.front(), median(scrolling));
}

} // namespace

int main()
{
    HeadlessGame game;
    game.RunToHomeScreen();
    game.Do("timeline 7");
    game.Do("relic all 5");
    game.Run(1);
    MeasurePage(game, "RuneCollectionUiView/Tree", [&] { OpenCardTab(game.ui(), CardTabType::Runes); });
    MeasurePage(game, "RelicUnitUiView/List", [&] { OpenRelicTab(game.ui(), RelicTabType::Unit1); });
}
