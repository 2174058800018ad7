// Screens: templates that several files open or look for, and what the shop does for rooms before it.
#pragma once

#include <string_view>

namespace Screens {

inline constexpr std::string_view Cards = "CardCollectionUiView";
inline constexpr std::string_view Skills = "SkillsCollectionUiView";
inline constexpr std::string_view Runes = "RuneCollectionUiView";
inline constexpr std::string_view Hero = "CompanionsFeatureUiView";
inline constexpr std::string_view Companions = "CompanionsCollectionUiView";
inline constexpr std::string_view CompanionItems = "CompanionItemsCollectionUiView";
inline constexpr std::string_view Relics = "RelicCollectionUiView";
inline constexpr std::string_view RelicCrafting = "RelicCraftingUiView";
inline constexpr std::string_view TimeTravel = "TimeLineAnimationUiView"; ///< to the next timeline; takes some seconds

} // namespace Screens

/// The view of the shop.
struct IShopView {
    virtual void ScrollToGems() = 0;
    virtual void ScrollToCoins() = 0;

protected:
    ~IShopView() = default;
};
