/*
 * Fills the collection screens with entries and clears them again. An entry is an interface entity
 * that refers to the game entity it shows and has a prefab under a named child of the screen. The
 * open system runs a given function on a screen when it opens; after a close, the cleanup system
 * destroys the matching entries that are no longer in sight. A third system copies whether a
 * screen is open onto its feature.
 */
#include "gacha/screens.h"

#include "config/gacha_config.h"
#include "host/scene/object.h"
#include "ui/popup.h"
#include "ui/prefabs.h"
#include "ui/unique_views.h"
#include "ui/view_proxy.h"

namespace {

// Children without a proxy or a linked entity, such as plain decoration, are left out. The result
// is a list of its own, so the caller may destroy what is in it while looping.
std::vector<UiEntity*> EntriesIn(const host::Object& parent)
{
    std::vector<UiEntity*> entries;
    for (const auto& child : parent.children())
        if (const auto* proxy = child->get<UiPrismViewProxy>(); proxy && proxy->linkedEntity())
            entries.push_back(proxy->linkedEntity());
    return entries;
}

} // namespace

UiEntity& AddEntry(UiEntity& screen, std::string_view parent, std::string_view templateId, GameEntity& shown)
{
    UiEntity& entry = screen.context().contexts().ui.CreateEntity();
    entry.AddGameEntityRef(shown);
    host::Object& object = AddPrefab(entry, templateId, &screen.gameObjectLink()->GetChild(parent));
    // These checks don't exclude each other: if several apply, the last name stays.
    if (shown.hasGachaItemData()) object.SetName(shown.gachaItemData()->Name.Key);
    if (shown.isSummonPackage()) object.SetName(host::Format("Package{0}", shown.rewardAmount()));
    if (shown.isRune()) object.SetName(host::Format("Rune{0}", shown.runeIdx()));
    if (shown.isGachaSlot())
        object.SetName(host::Format("{0}Slot{1}", host::EnumName(shown.gachaType()), shown.slotId()));
    return entry;
}

UiEntity* AddMissingEntry(UiEntity& screen, std::string_view parent, std::string_view templateId, GameEntity& shown)
{
    // Only this parent is searched, so the same item under another parent of the screen doesn't
    // count as present.
    for (const UiEntity* entry : EntriesIn(screen.gameObjectLink()->GetChild(parent)))
        if (entry->gameEntityRef() == shown) return nullptr;
    return &AddEntry(screen, parent, templateId, shown);
}

void ShowEquipped(UiEntity& screen, GameEntity* item, std::string_view filledTemplate, std::string_view emptyTemplate)
{
    host::Object& parent = screen.gameObjectLink()->GetChild("EquippedParent");
    // All former entries go, also the one that shows the empty place, so the parent ends up with a
    // single live entry.
    for (UiEntity* former : EntriesIn(parent)) former->isDestroyed(true);
    UiEntity& view = screen.context().contexts().ui.CreateEntity();
    if (item) view.AddGameEntityRef(item);
    AddPrefab(view, item ? filledTemplate : emptyTemplate, &parent);
    AttachSubUi(screen, view);
}

UiEntity& OpenDetails(UiContext& ui, std::string_view templateId, GameEntity& item)
{
    TryDestroyUniqueView(ui, templateId);
    return OpenUniqueView(ui, templateId, [&](UiEntity& popup) { popup.AddGameEntityRef(item); });
}

ScreenOpenSystem::ScreenOpenSystem(Contexts& all, std::string_view screen, std::function<void(UiEntity&)> fill)
    : UiReaction(all, Gained(UiMatcher::Open())),
      screen_(screen),
      fill_(std::move(fill))
{}

// A screen that was opened and destroyed before this system runs is not filled.
bool ScreenOpenSystem::Accepts(const UiEntity& view) const { return IsView(view, screen_) && !view.isDestroyed(); }

void ScreenOpenSystem::Execute(UiEntities screens)
{
    for (UiEntity* screen : screens) fill_(*screen);
}

ScreenCleanupSystem::ScreenCleanupSystem(Contexts& all, const ecs::Matcher& entries, ScreenIds screens)
    : UiReaction(all, Lost(UiMatcher::Open())),
      entries_(all.ui.GetGroup(entries)),
      screens_(std::move(screens))
{}

bool ScreenCleanupSystem::Accepts(const UiEntity& view) const
{
    return std::ranges::any_of(screens_, [&](std::string_view screen) { return IsView(view, screen); });
}

void ScreenCleanupSystem::Execute(UiEntities closed)
{
    // A popup fades out with its entries. And a page that is opened again in the same frame has been filled by now.
    const UiEntity* screen = GetUniqueView(ui, closed.back()->prefabId());
    // Only the last closed screen is looked up. If it is in sight, the entries below it stay, and
    // matching entries elsewhere go; if not, all of them go.
    const bool isInSight = screen && (screen->isOpen() || IsFadingOut(*screen));
    for (UiEntity& entry : entries_)
        if (!isInSight || !entry.gameObjectLink()->IsChildOf(*screen->gameObjectLink().get())) entry.isDestroyed(true);
}

ScreenVisibleSystem::ScreenVisibleSystem(Contexts& all, std::string_view screen, std::string feature)
    : UiReaction(all, AddedOrRemoved(UiMatcher::Open())),
      screen_(screen),
      feature_(std::move(feature))
{}

bool ScreenVisibleSystem::Accepts(const UiEntity& view) const { return IsView(view, screen_); }

void ScreenVisibleSystem::Execute(UiEntities)
{
    // The state is looked up anew instead of taken from the change, so closing and opening again
    // within a frame ends as visible. The feature's entity must exist by then.
    game.GetEntityWithFeature(feature_)->isVisible(FindOpenView(ui, screen_) != nullptr);
}
