// Screens: templates that several files open or look for.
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
