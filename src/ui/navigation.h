// Screens, tabs and popups open and close here, and nowhere else.
#pragma once

#include "ecs/contexts.h"
#include "ui/prefabs.h"

#include <functional>

// ---- Unique views: interfaces that exist at most once, found by the id of their template

UiEntity* GetUniqueView(UiContext& ui, std::string_view templateId);
bool IsUniqueView(const UiEntity& entity, std::string_view templateId);
/// Makes it when there is none; `setUp` gives a new one the components that its views read. Its caller sets `Open`.
UiEntity& GetOrCreateUniqueView(UiContext& ui, std::string_view templateId,
                                const std::function<void(UiEntity&)>& setUp = nullptr);
/// At the end of this frame; another one may be made at once.
void TryDestroyUniqueView(UiContext& ui, std::string_view templateId);
/// GetOrCreateUniqueView and `Open`.
UiEntity& OpenUniqueView(UiContext& ui, std::string_view templateId,
                         const std::function<void(UiEntity&)>& setUp = nullptr);
/// The same, drawn over everything that is open.
UiEntity& OpenUniqueViewInFront(UiContext& ui, std::string_view templateId);

// ---- Main screens and their tabs

bool IsMainScreenTypeOpen(const UiContext& ui, MainScreenType type);
/// `openSubScreen`: with the tab that fits best.
void OpenMainScreen(UiContext& ui, MainScreenType type, bool openSubScreen = true);
std::string_view GetMainScreenPrefabName(UiContext& ui, MainScreenType type);

void OpenCardTab(UiContext& ui, CardTabType type);
void OpenCardTab(UiContext& ui); ///< the last one; in an event the skills
void OpenUpgradeTab(UiContext& ui, UpgradeTabType type);
void OpenUpgradeTab(UiContext& ui); ///< Evolution when there is something to do

/// Offers coins to a player who lacks some for this price.
void OpenCoinsShopPopup(UiContext& ui, const GameEntity& price);

// ---- The top bar

void ChangeTopUiTitle(UiContext& ui, std::string title);
void SetBattleTitle(UiContext& ui);

/// Where features put their buttons on the home screen; nullptr before the game has started.
host::Object* GetTopLeftParent(UiContext& ui);
host::Object* GetTopRightParent(UiContext& ui);

/// Runs `atDarkest` while the screen is black.
void FadeToBlack(UiContext& ui, std::function<void()> atDarkest);
