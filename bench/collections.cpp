// What complete collections cost: opening each of their pages, and scrolling it. The aims stand in
// docs/architecture.md.

#include "app/lists.h"
#include "collections/companions/companions_config.h"
#include "host/language/format.h"
#include "pages.h"

int main()
{
    HeadlessGame game;
    game.RunToHomeScreen();
    const CompanionsConfig& companions = *game.game().companionsConfig();
    game.Do("timeline 34");
    game.Do("cards 5");
    for (const ActiveSkill skill : enumValues<ActiveSkill>())
        game.Do(host::format("skill {0} 5", host::enumName(skill)));
    for (const CompanionItemData& item : companions.ItemData) game.Do("item " + item.ID + " 5 0");
    game.Do(host::format("companions {0}", companions.CompanionUnitConfigs.size()));
    game.Run(10);

    const auto tab = [&](CardTabType type) { return [&game, type] { OpenCardTab(game.ui(), type); }; };
    const auto goHome = [&] { OpenMainScreen(game.ui(), MainScreenType::Home); };
    MeasurePage(game, "cards", goHome, tab(CardTabType::Cards), "CardCollectionUiView/List");
    MeasurePage(game, "skills", goHome, tab(CardTabType::Skills), "SkillsCollectionUiView/List");
    MeasurePage(game, "hero", goHome, tab(CardTabType::Companions));

    const auto backToHero = [&] {
        if (game.isVisible("Container/CloseButton")) game.Tap("Container/CloseButton");
    };
    const auto tap = [&](const char* name) { return [&game, name] { game.Tap(name); }; };
    MeasurePage(game, "items", backToHero, tap("SwordSlot0"));
    MeasurePage(game, "companions", backToHero, tap("CompanionsButton"), "CompanionsCollectionUiView/List");
    MeasurePage(game, "missions", backToHero, tap("MissionsButton"), "MissionFeatureUiView/List");
}
