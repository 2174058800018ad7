/*
 * Switches between the main screens and the tabs inside two of them, and keeps the top bar's title
 * and subtitle in step. What is open is held in components of the UI context: the open screen
 * carries a MainScreenType, the open tab a CardTabType or an UpgradeTabType. A switch closes the
 * old view, takes its type off and gives the type to the new view. Opening a screen can open a
 * tab, and opening a tab first opens its screen with `openSubScreen` false, so that the two don't
 * call each other in a circle.
 */
#include "home/navigation.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/game_mode.h"
#include "app/strings.h"
#include "app/translate.h"
#include "config/age_config.h"
#include "home/screens.h"
#include "host/data/preferences.h"
#include "host/errors.h"
#include "ui/popup.h"

namespace {

constexpr host::Color kGold = host::Color::Hex(0xFFC144);
constexpr const char* kLastPage = "LastCardTabType"; // a preference, since the component ends with the game

// Drops the old subtitle too, so that it can't stay under another screen's title. Whoever wants a
// subtitle has to set it after this call.
void ChangeTopUiTitle(UiContext& ui, std::string title)
{
    ui.TryRemoveTopUiSubTitle();
    ui.ReplaceTopUiTitle(std::move(title));
}

// The Companions page opens the template `Screens::Hero`, not `Screens::Companions`.
std::string_view CardTabTemplate(CardTabType type)
{
    switch (type) {
    case CardTabType::Cards:
        return Screens::Cards;
    case CardTabType::Skills:
        return Screens::Skills;
    case CardTabType::Runes:
        return Screens::Runes;
    case CardTabType::Companions:
        return Screens::Hero;
    }
    throw host::ArgumentOutOfRangeError("type");
}

/// Under the title it is "12/31": those that the player owns, and all that there are.
void SetCountUi(UiContext& ui, std::string_view feature, CardTabType page, const ecs::Matcher& items)
{
    // Without an entity for the feature, neither the count nor the subtitle changes.
    GameEntity* entity = ui.contexts().game.GetEntityWithFeature(std::string(feature));
    if (!entity) return;
    const int count = ui.contexts().game.GetGroup(items).size();
    entity->ReplaceCount(count);
    // The count is stored even while the page is closed, but the subtitle is written only if the
    // page has a view. Otherwise a new card would change the text under another screen's title.
    if (GetUniqueView(ui, CardTabTemplate(page)))
        ui.ReplaceTopUiSubTitle(std::to_string(count) + "/" + std::to_string(entity->maxCount()));
}

// The title has to come before the count, since ChangeTopUiTitle removes the subtitle that the
// count writes. Runes and Companions stay without one.
void ShowCardTabTitle(UiContext& ui, CardTabType type)
{
    switch (type) {
    case CardTabType::Cards:
        ChangeTopUiTitle(ui, Translate("Cards", "Cards"));
        SetCardCountUi(ui);
        break;
    case CardTabType::Skills:
        ChangeTopUiTitle(ui, Translate("Skills", "Skills"));
        SetSkillCountUi(ui);
        break;
    case CardTabType::Runes:
        ChangeTopUiTitle(ui, Translate("General", "Runes"));
        break;
    case CardTabType::Companions:
        ChangeTopUiTitle(ui, Translate("Companions", "Hero"));
        break;
    }
}

std::string_view UpgradeTabTemplate(UiContext& ui, UpgradeTabType type)
{
    const GameContext& game = ui.contexts().game;
    switch (type) {
    case UpgradeTabType::Upgrades:
        return "UpgradesUiView";
    case UpgradeTabType::Evolution:
        if (IsGameMode(game, GameMode::EventStory)) return "EventStoryEvolveUiView";
        // EvolveUiView needs both a next age and a battle still to win. In the last age, or once
        // all battles are won, the timeline shows instead.
        return HasNextAge(game) && !AllMainGameBattlesWon(game) ? "EvolveUiView" : "TimeLineUiView";
    }
    throw host::ArgumentOutOfRangeError("type");
}

std::string_view GetMainScreenPrefabName(UiContext& ui, MainScreenType type)
{
    switch (type) {
    case MainScreenType::Dungeons:
        return "DungeonsUiView";
    case MainScreenType::UpgradeTab:
        return "UpgradeTabUiView";
    case MainScreenType::Home:
        if (IsGameMode(ui.contexts().game, GameMode::EventStory)) return "EventBattleHomeScreenUiView";
        if (IsGameMode(ui.contexts().game, GameMode::EventRace)) return "EventRaceHomeScreenUiView";
        return "HomeScreenUiView";
    case MainScreenType::CardTab:
        return "CardTabUiView";
    case MainScreenType::Shop:
        return "ShopUiView";
    }
    throw host::ArgumentOutOfRangeError("type");
}

// The entity is still there afterwards. Callers must also take its type component off, or lookups
// by type would go on finding the closed view.
void Close(UiEntity& view)
{
    view.isDestroyed(true);
    view.isOpen(false);
}

} // namespace

bool IsMainScreenTypeOpen(const UiContext& ui, MainScreenType type) { return ui.hasMainScreenType(type); }

void OpenMainScreen(UiContext& ui, MainScreenType type, bool openSubScreen)
{
    // An open screen is left as it is: its title isn't written again and no tab is opened, even
    // with `openSubScreen`.
    if (IsMainScreenTypeOpen(ui, type)) return;
    // Looked up before anything closes, so that an unknown type throws while the old screen is
    // still whole.
    const std::string_view templateId = GetMainScreenPrefabName(ui, type);
    if (UiEntity* open = ui.mainScreenTypeEntity()) {
        Close(*open);
        open->RemoveMainScreenType();
    }
    UiEntity& screen = GetOrCreateUniqueView(ui, templateId);
    // The type goes on before the open flag, because listeners to the flag, such as the buttons of
    // the bottom bar, read the type to see which screen has opened.
    screen.ReplaceMainScreenType(type);
    screen.isOpen(true);

    switch (type) {
    case MainScreenType::Dungeons:
        ChangeTopUiTitle(ui, Translate("Dungeons", "Dungeons"));
        break;
    case MainScreenType::UpgradeTab:
        // The tab writes the title. With `openSubScreen` false that is left to the caller, which
        // opens a tab of its own.
        if (openSubScreen) OpenUpgradeTab(ui);
        break;
    case MainScreenType::Home:
        SetBattleTitle(ui);
        break;
    case MainScreenType::CardTab:
        if (openSubScreen) OpenCardTab(ui);
        break;
    case MainScreenType::Shop:
        ChangeTopUiTitle(ui, Colorize(Translate("Shop", "Shop"), kGold));
        break;
    }
}

void OpenCardTab(UiContext& ui, CardTabType type)
{
    const std::string_view templateId = CardTabTemplate(type);
    // With `true` this would first open the remembered tab, only to replace it with the one asked
    // for.
    OpenMainScreen(ui, MainScreenType::CardTab, false);
    if (ui.hasCardTabType(type)) return;
    // Kept twice: the component chooses the tab for the rest of this run, the preference tells the
    // next run what was open.
    ui.ReplaceLastCardTabType(type);
    host::preferences().Set(kLastPage, int32_t(type));
    if (UiEntity* open = ui.cardTabTypeEntity()) {
        Close(*open);
        open->RemoveCardTabType();
    }
    OpenUniqueView(ui, templateId).AddCardTabType(type);
    ShowCardTabTitle(ui, type);
}

void OpenCardTab(UiContext& ui)
{
    const GameContext& game = ui.contexts().game;
    if (IsGameMode(game, GameMode::EventStory) || IsGameMode(game, GameMode::EventRace))
        return OpenCardTab(ui, CardTabType::Skills);
    // Both values have to be read before the tab opens, since opening it overwrites the preference
    // and adds the component.
    const int32_t before = host::preferences().GetInt(kLastPage);
    const bool isFirst = !ui.hasLastCardTabType();
    OpenCardTab(ui, ui.lastCardTabTypeOr(CardTabType::Cards));
    // Before this start, the player left another page open. Who taps where its buttons were would buy cards.
    constexpr float kUntilSurprised = 1.2f;
    // The saved page doesn't choose the tab, it only decides about the taps. If Runes was saved
    // last time, the first opening in this run still shows Cards, with the early taps ignored; the
    // second opening finds the component and skips this.
    if (isFirst && before != int32_t(CardTabType::Cards))
        IgnoreFirstTaps(*ui.cardTabTypeEntity(), "SummonParent", kUntilSurprised);
}

void OpenUpgradeTab(UiContext& ui, UpgradeTabType type)
{
    // The template is chosen when the tab opens. A tab that is already open keeps its view, even
    // if the battles have been won since and another template would now fit.
    const std::string_view templateId = UpgradeTabTemplate(ui, type);
    OpenMainScreen(ui, MainScreenType::UpgradeTab, false);
    if (ui.hasUpgradeTabType(type)) return;
    if (UiEntity* open = ui.upgradeTabTypeEntity()) {
        Close(*open);
        open->RemoveUpgradeTabType();
    }
    OpenUniqueView(ui, templateId).AddUpgradeTabType(type);
    ChangeTopUiTitle(ui, type == UpgradeTabType::Evolution ? Translate("Timelines", "Evolution")
                                                           : Translate("General", "Upgrades"));
}

void OpenUpgradeTab(UiContext& ui)
{
    const GameContext& game = ui.contexts().game;
    const GameEntity* evolve = game.GetEntityWithFeature(Features::Evolve);
    // Evolving has to be both affordable and unlocked. Travelling asks for neither: with all
    // battles won outside the story event, the Evolution tab opens even while Evolve is locked.
    const bool canEvolve = evolve && evolve->isAffordable() && !evolve->isLocked();
    const bool canTravel = AllMainGameBattlesWon(game) && !IsGameMode(game, GameMode::EventStory);
    OpenUpgradeTab(ui, canEvolve || canTravel ? UpgradeTabType::Evolution : UpgradeTabType::Upgrades);
}

namespace {

/// nullptr during a battle.
IShopView* TryOpenShop(UiContext& ui)
{
    if (ui.contexts().game.isBattleSession()) return nullptr;
    OpenMainScreen(ui, MainScreenType::Shop);
    // Also right if the shop was open before: OpenMainScreen then returns early, and the entity
    // with the main screen type is still the shop.
    return ui.mainScreenTypeEntity()->gameObjectLink()->get<IShopView>();
}

} // namespace

void OpenGemShop(UiContext& ui)
{
    if (IShopView* shop = TryOpenShop(ui)) shop->ScrollToGems();
}

void OpenCoinShop(UiContext& ui)
{
    if (IShopView* shop = TryOpenShop(ui)) shop->ScrollToCoins();
}

void SetCardCountUi(UiContext& ui) { SetCountUi(ui, Features::Cards, CardTabType::Cards, GameMatcher::Card()); }
void SetSkillCountUi(UiContext& ui)
{
    SetCountUi(ui, Features::Skills, CardTabType::Skills, GameMatcher::ActiveSkillProxy());
}

// Writes to the top bar whichever screen is open, so callers outside OpenMainScreen should first
// check that Home is.
void SetBattleTitle(UiContext& ui)
{
    const GameContext& game = ui.contexts().game;
    // Battles and timelines count from 0 but are shown from 1: battle 0 is "1" to the player.
    ChangeTopUiTitle(ui, Translate("General", "BattleX", game.currentBattle() + 1));
    const std::string age = GetCurrentPlayerAgeConfig(game).Name.Text();
    if (IsGameMode(game, GameMode::EventStory))
        ui.ReplaceTopUiSubTitle(age);
    else if (AllMainGameBattlesWon(game)) // the last battle stays chosen, as if it had been lost
        ui.ReplaceTopUiSubTitle(Colorize(Translate("Timelines", "TimelineComplete"), kGold));
    else
        ui.ReplaceTopUiSubTitle(Translate("Timelines", "TimelineX", game.currentTimeLine() + 1) + " · " + age);
}

namespace {

// nullptr as long as the view doesn't exist, so callers have to check.
host::Object* ContainerOf(UiContext& ui, std::string_view templateId)
{
    const UiEntity* view = GetUniqueView(ui, templateId);
    return view ? view->gameObjectLink()->FindChild("Parent") : nullptr;
}

} // namespace

host::Object* GetTopLeftParent(UiContext& ui) { return ContainerOf(ui, "TopLeftUiView"); }
host::Object* GetTopRightParent(UiContext& ui) { return ContainerOf(ui, "TopRightUiView"); }

void FadeToBlack(UiContext& ui, std::function<void()> atDarkest)
{
    UiEntity& request = ui.CreateEntity();
    // The callback goes on before the flag, because the view that listens for the flag looks for
    // the callback at that moment. The action runs later, so whatever it captures has to live
    // until then.
    request.AddUiCallBack(std::move(atDarkest));
    request.isFadeToBlack(true);
}
