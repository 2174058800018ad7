/*
 * Gives an entity its object in the scene and ties the two through the proxy on the object's root.
 * Templates named by id are loaded first and may come out of a pool; those handed over ready made
 * are instantiated each time. Linking is the last step, when the object has its parent and the
 * entity its prefab id.
 */
#include "ui/prefabs.h"

#include "host/errors.h"
#include "host/scene/template.h"
#include "ui/view_proxy.h"

namespace {

const host::Template& Load(std::string_view id)
{
    if (const host::Template* found = host::FindTemplate(id)) return *found;
    throw host::DataError("Resource " + std::string(id) + " could not be loaded!");
}

// A pool is itself an entity of the game context, made at the first request for an id and found by
// that id afterwards. Ui entities draw from these pools too.
host::Object& TakeFromPool(GameContext& game, std::string_view id, host::Object* parent)
{
    GameEntity* holder = game.GetEntityWithPool(std::string(id));
    if (!holder) {
        host::Object& waiting = host::Object::Create("[Pool] - " + std::string(id));
        holder = &game.CreateEntity();
        holder->AddPool(std::string(id), std::make_shared<ObjectPool>(Load(id), waiting), waiting);
    }
    host::Object& object = holder->pool().Pool->Get();
    object.SetParent(parent);
    return object;
}

template <class Proxy, class E>
host::Object& Link(E& entity, host::Object& object)
{
    Proxy* proxy = object.get<Proxy>();
    if (!proxy) throw host::DataError("The template of " + object.name() + " has no proxy on its root");
    proxy->Link(entity.context().contexts(), entity);
    return object;
}

// A given parent wins. With neither a parent nor a registered safe area the result is null.
host::Object* OrSafeArea(UiEntity& entity, host::Object* parent)
{
    UiContext& ui = entity.context().contexts().ui;
    return parent || !ui.hasSafeAreaParent() ? parent : ui.safeAreaParent().get();
}

} // namespace

host::Object& AddPrefab(GameEntity& entity, std::string_view templateId, host::Vec2 position, float degrees,
                        host::Object* parent)
{
    host::Object* object;
    if (entity.isPooled()) {
        object = &TakeFromPool(GameOf(entity), templateId, parent);
        // Placed before it is activated, so that nothing that runs on activation meets a place
        // left from earlier use.
        object->SetPosition(position);
        object->SetRotation(degrees);
        object->SetActive(true);
    } else {
        object = &host::Instantiate(Load(templateId), position, degrees, parent);
    }
    entity.AddPrefabId(std::string(templateId));
    return Link<GamePrismViewProxy>(entity, *object);
}

host::Object& AddPrefab(GameEntity& entity, const host::Template& made, host::Vec2 position, float degrees,
                        host::Object* parent)
{
    return Link<GamePrismViewProxy>(entity, host::Instantiate(made, position, degrees, parent));
}

host::Object& AddPrefab(UiEntity& entity, std::string_view templateId, host::Object* parent)
{
    parent = OrSafeArea(entity, parent);
    host::Object* object;
    if (entity.isPooled()) {
        object = &TakeFromPool(GameOf(entity), templateId, parent);
        // Unlike for a game entity, place and rotation stay as the pool hands them over.
        object->SetActive(true);
    } else {
        object = &host::Instantiate(Load(templateId), parent);
    }
    entity.AddPrefabId(std::string(templateId));
    return Link<UiPrismViewProxy>(entity, *object);
}

host::Object& AddPrefab(UiEntity& entity, const host::Template& made, host::Object* parent)
{
    return Link<UiPrismViewProxy>(entity, host::Instantiate(made, OrSafeArea(entity, parent)));
}

void AttachSubUi(UiEntity& entity, UiEntity& part)
{
    // Copies the list, extends the copy and replaces the whole component. A part attached twice is
    // listed twice.
    std::vector<UiEntityRef> parts = entity.hasSubUiElements() ? entity.subUiElements() : std::vector<UiEntityRef>();
    parts.emplace_back(part);
    entity.ReplaceSubUiElements(std::move(parts));
}
