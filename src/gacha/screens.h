// Screens of the collections: how entries are added to them, and the systems that each of them needs.
#pragma once

#include "ecs/bases.h"
#include "ecs/contexts.h"
#include "home/screens.h"

#include <functional>

using ScreenIds = std::vector<std::string_view>;

/// Shows the item, slot or package in a child of the screen. The pilot finds it as "AngryGoose", "SwordSlot1",
/// "Package10" or "Rune3".
UiEntity& AddEntry(UiEntity& screen, std::string_view parent, std::string_view templateId, GameEntity& shown);
/// The same, or nullptr when it is there already: an item may arrive in the frame in which its screen opens.
UiEntity* AddMissingEntry(UiEntity& screen, std::string_view parent, std::string_view templateId, GameEntity& shown);
/// Replaces what the screen's "EquippedParent" shows: this item, or without one the empty place.
void ShowEquipped(UiEntity& screen, GameEntity* item, std::string_view filledTemplate, std::string_view emptyTemplate);
/// A popup about this item, in place of one that may still show another.
UiEntity& OpenDetails(UiContext& ui, std::string_view templateId, GameEntity& item);

/// Fills a screen when it opens.
class ScreenOpenSystem final : public UiReaction {
public:
    ScreenOpenSystem(Contexts& all, std::string_view screen, std::function<void(UiEntity&)> fill);

private:
    bool Accepts(const UiEntity& view) const override;
    void Execute(UiEntities screens) override;
    std::string_view screen_;
    std::function<void(UiEntity&)> fill_;
};

/// Ends the interfaces that match when one of the screens closes.
class ScreenCleanupSystem : public UiReaction {
public:
    ScreenCleanupSystem(Contexts& all, const ecs::Matcher& entries, ScreenIds screens);

protected:
    void Execute(UiEntities closed) override;

private:
    bool Accepts(const UiEntity& view) const override;
    ecs::Group<UiEntity>& entries_;
    ScreenIds screens_;
};

/// A feature is `Visible` while its screen is open.
class ScreenVisibleSystem final : public UiReaction {
public:
    ScreenVisibleSystem(Contexts& all, std::string_view screen, std::string feature);

private:
    bool Accepts(const UiEntity& view) const override;
    void Execute(UiEntities) override;
    std::string_view screen_;
    std::string feature_;
};
