// What the whole rune tree and the tabs of a complete relic collection cost: opening and scrolling. The aims stand in
// docs/architecture.md.

#include "pages.h"
#include "relics/relics/relic_screen.h"

int main()
{
    HeadlessGame game;
    game.RunToHomeScreen();
    game.Do("timeline 7");
    game.Do("relic all 5");
    game.Do("rune all most");
    OpenRelicTab(game.ui(), RelicTabType::Crafting);
    game.Run(10);
    game.Tap("RelicsInfoUiView/CloseButton"); // the first page of the tutorial

    const auto leave = [&] {
        OpenMainScreen(game.ui(), MainScreenType::Home);
        game.Run(0.5f);
        OpenMainScreen(game.ui(), MainScreenType::UpgradeTab);
    };
    MeasurePage(
        game, "runes", leave, [&] { OpenCardTab(game.ui(), CardTabType::Runes); }, "RuneCollectionUiView/Tree");
    for (const auto& [name, tab] :
         {std::pair("fighter", RelicTabType::Unit1), {"shooter", RelicTabType::Unit2}, {"heavy", RelicTabType::Unit3}})
        MeasurePage(
            game, name, leave, [&, tab] { OpenRelicTab(game.ui(), tab); }, "RelicUnitUiView/List");
}
