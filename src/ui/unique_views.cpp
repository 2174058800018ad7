/*
 * Views are found through an index by template id, which can still hold one that is flagged
 * `Destroyed`; lookups filter that out, and creation clears it away before making a successor.
 * Opening builds on creation, and closing touches only a view that the filtered lookup returns.
 */
#include "ui/unique_views.h"

#include "host/scene/object.h"

UiEntity* GetUniqueView(UiContext& ui, std::string_view templateId)
{
    // A view flagged elsewhere, as a part of a closing interface for instance, keeps its
    // `UniqueView` flag and so may still be found here.
    UiEntity* view = ui.contexts().UniqueViewsByPrefabId.Find(std::string(templateId));
    return view && !view->isDestroyed() ? view : nullptr;
}

UiEntity* FindOpenView(UiContext& ui, std::string_view templateId)
{
    UiEntity* view = GetUniqueView(ui, templateId);
    return view && view->isOpen() ? view : nullptr;
}

bool IsUniqueView(const UiEntity& entity, std::string_view templateId)
{
    return entity.isUniqueView() && IsView(entity, templateId);
}

bool IsView(const UiEntity& entity, std::string_view templateId)
{
    return entity.hasPrefabId() && entity.prefabId() == templateId;
}

UiEntity& GetOrCreateUniqueView(UiContext& ui, std::string_view templateId, const std::function<void(UiEntity&)>& setUp)
{
    if (UiEntity* known = GetUniqueView(ui, templateId)) return *known;
    TryDestroyUniqueView(ui, templateId); // one flagged `Destroyed` leaves the index
    UiEntity& view = ui.CreateEntity();
    view.isUniqueView(true);
    if (setUp) setUp(view);
    // Comes last, so that the components from `setUp` are in place before the entity gets its
    // template.
    AddPrefab(view, templateId);
    return view;
}

void TryDestroyUniqueView(UiContext& ui, std::string_view templateId)
{
    // Asks the index itself, since GetUniqueView would hide the flagged view that has to make
    // room.
    UiEntity* view = ui.contexts().UniqueViewsByPrefabId.Find(std::string(templateId));
    if (!view) return;
    view->isUniqueView(false);
    view->isDestroyed(true);
}

UiEntity& OpenUniqueView(UiContext& ui, std::string_view templateId, const std::function<void(UiEntity&)>& setUp)
{
    UiEntity& view = GetOrCreateUniqueView(ui, templateId, setUp);
    view.isOpen(true);
    return view;
}

UiEntity& OpenUniqueViewInFront(UiContext& ui, std::string_view templateId)
{
    UiEntity& view = OpenUniqueView(ui, templateId);
    view.gameObjectLink()->SetLastSibling();
    return view;
}

void TryCloseUniqueView(UiContext& ui, std::string_view templateId)
{
    if (UiEntity* view = GetUniqueView(ui, templateId)) view->isOpen(false);
}

bool IsScreen(const UiEntity& view)
{
    return view.hasMainScreenType() || view.hasCardTabType() || view.hasUpgradeTabType();
}
