// GachaItemView: each shows one side of an item, a slot or a package. Entries and popups carry several on their root,
// so the names of their children differ; item_views.cpp has those that all collections share.
#pragma once

#include "app/translate.h"
#include "ui/view.h"

class GachaItemView : public UiPrismView {
protected:
    /// The entity that the interface refers to. The interface ends with it.
    GameEntity& item() const { return *entity().gameEntityRef().get(); }
};

/// Shows it in the object's Image, or, for a companion, in its UnitPicture or Puppet, which then plays its idle clip.
void ShowPicture(host::Object& picture, const GameEntity& item);
/// Gives the children "Card" and "Crest", where they exist, the look of the rarity.
void ShowCardOfRarity(host::Object& parent, Rarity rarity);
std::string ItemName(const GameEntity& item);
std::string RarityName(Rarity rarity);
/// Fills a kit/progress_bar: "7/10", or "Max".
void ShowProgress(host::Object& bar, const GameEntity& counted);
