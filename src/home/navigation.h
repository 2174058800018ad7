// Navigation: the main screens and their tabs open here, and nowhere else.
#pragma once

#include "ecs/contexts.h"
#include "ui/unique_views.h"

#include <functional>

// ---- Main screens and their tabs

bool IsMainScreenTypeOpen(const UiContext& ui, MainScreenType type);
/// `openSubScreen`: with the tab that fits best.
void OpenMainScreen(UiContext& ui, MainScreenType type, bool openSubScreen = true);

void OpenCardTab(UiContext& ui, CardTabType type);
void OpenCardTab(UiContext& ui); ///< the last one; in an event the skills
void OpenUpgradeTab(UiContext& ui, UpgradeTabType type);
void OpenUpgradeTab(UiContext& ui); ///< Evolution when there is something to do
/// Open the shop and scroll to the gems or the coins; not during a battle.
void OpenGemShop(UiContext& ui);
void OpenCoinShop(UiContext& ui);

// ---- The top bar

void SetBattleTitle(UiContext& ui);
/// How many the player owns: in the feature's `Count`, and under the title while their page is open.
void SetCardCountUi(UiContext& ui);
void SetSkillCountUi(UiContext& ui);

/// Where features put their buttons on the home screen; nullptr before the game has started.
host::Object* GetTopLeftParent(UiContext& ui);
host::Object* GetTopRightParent(UiContext& ui);

/// Runs `atDarkest` while the screen is black.
void FadeToBlack(UiContext& ui, std::function<void()> atDarkest);
/// From then on until the screen is clear again and takes taps.
inline constexpr float kFromBlackSeconds = 0.5f;
