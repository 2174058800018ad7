// What complete collections cost: opening each of their pages, and scrolling it. The aims stand in
// docs/architecture.md.

#include "pages.h"

int main()
{
    HeadlessGame game;
    game.RunToHomeScreen();
    game.Do("timeline 34");
    game.Do("cards 5");
    game.Do("skills 5 0");
    game.Do("item all 5 0");
    game.Do("companions most");
    game.Run(10);

    // Gives back a callable instead of opening the tab at once, since MeasurePage opens it anew in
    // each round. `type` is captured by value because the closure outlives the call that made it.
    const auto tab = [&](CardTabType type) { return [&game, type] { OpenCardTab(game.ui(), type); }; };
    const auto goHome = [&] { OpenMainScreen(game.ui(), MainScreenType::Home); };
    MeasurePage(game, "cards", goHome, tab(CardTabType::Cards), "CardCollectionUiView/List");
    MeasurePage(game, "skills", goHome, tab(CardTabType::Skills), "SkillsCollectionUiView/List");
    MeasurePage(game, "hero", goHome, tab(CardTabType::Companions));

    // MeasurePage leaves before it opens, so the last round of the hero tab ends with that tab
    // open, and the next three pages start from there. The first time there may be nothing to
    // close, hence the check.
    const auto backToHero = [&] {
        if (game.IsVisible("Container/CloseButton")) game.Tap("Container/CloseButton");
    };
    const auto tap = [&](const char* name) { return [&game, name] { game.Tap(name); }; };
    MeasurePage(game, "items", backToHero, tap("SwordSlot0"));
    MeasurePage(game, "companions", backToHero, tap("CompanionsButton"), "CompanionsCollectionUiView/List");
    MeasurePage(game, "missions", backToHero, tap("MissionsButton"), "MissionFeatureUiView/List");
}
