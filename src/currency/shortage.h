// Shortage: where a player is led who has too few gems or coins.
#pragma once

class GameEntity;
class UiContext;

/// Open the shop and scroll to the gems or the coins; not during a battle.
void OpenGemShop(UiContext& ui);
void OpenCoinShop(UiContext& ui);

/// Offers coins to a player who lacks some for this price.
void OpenCoinsShopPopup(UiContext& ui, const GameEntity& price);
