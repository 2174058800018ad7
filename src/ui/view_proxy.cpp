/*
 * Link joins an object and its views to an entity, and there are two ways apart. When the entity
 * is flagged, its listener leads to Cleanup, which pools or destroys the object; when the object
 * ends first, OnEnd flags the entity instead. Both let go through ForgetEntity, which clears the
 * link, so whichever comes second finds nothing to do.
 */
#include "ui/view_proxy.h"

#include "app/logging.h"
#include "host/engine.h"
#include "host/guard.h"
#include "host/scene/template.h"

HOST_BEHAVIOUR(GamePrismViewProxy);
HOST_BEHAVIOUR(UiPrismViewProxy);
HOST_BEHAVIOUR(ConvertChildProxiesToUiEntities);

namespace {

// The cast holds only while every PrismViewProxy<GameEntity> is a GamePrismViewProxy; another
// class derived from that base would break it.
IGameDestroyedListener& DestroyedListener(PrismViewProxy<GameEntity>& proxy)
{
    return static_cast<GamePrismViewProxy&>(proxy);
}
IUiDestroyedListener& DestroyedListener(PrismViewProxy<UiEntity>& proxy)
{
    return static_cast<UiPrismViewProxy&>(proxy);
}

} // namespace

host::Object& ObjectPool::Get()
{
    // Takes the latest first and drops references whose object is gone. With a live one below a
    // dead one, the dead one is discarded and the live one returned; with none left, a new object
    // is made.
    while (!waiting_.empty()) {
        const host::ObjectRef object = waiting_.back();
        waiting_.pop_back();
        if (object) return *object.get();
    }
    return host::Instantiate(template_, parent_.get());
}

template <class E>
void PrismViewProxy<E>::Link(Contexts& contexts, E& entity)
{
    // Thrown before anything is changed, so the existing link stays whole.
    if (linkedEntity_) throw ecs::EcsError(object().name() + " shows an entity already");
    auto& listener = DestroyedListener(*this);
    entity.AddListener(listener.kComponent, &listener);
    entity.AddGameObjectLink(object());
    contexts_ = &contexts;
    linkedEntity_ = &entity;
    // Paired with the Release in ForgetEntity.
    entity.Retain();
    views_ = object().template getAll<IView<E>>();
    for (IView<E>* view : views_) view->Link(contexts, entity);
}

template <class E>
void PrismViewProxy<E>::OnEntityDestroyed(E& entity)
{
    const PoolComponent* pool = nullptr;
    // Without the flag, a template id or a holder of that pool, `pool` stays null and the object
    // takes the way of one that isn't pooled.
    if (contexts_ && entity.isPooled() && entity.hasPrefabId())
        if (const GameEntity* holder = contexts_->game.GetEntityWithPool(entity.prefabId())) pool = &holder->pool();
    Cleanup(pool);
}

template <class E>
void PrismViewProxy<E>::Cleanup(const PoolComponent* pool)
{
    if (!linkedEntity_) return;
    // Views go first: their own Cleanup may still read the entity, which ForgetEntity releases.
    UnlinkViews();
    ForgetEntity();

    host::Object& shown = object();
    // With no pool, and after DestroyGameObjectManually, this is all that happens: the object
    // stays alive without a parent.
    shown.SetParent(nullptr);
    if (pool) {
        // Before the resets below, or a running tween could go on moving the object while it
        // waits.
        host::KillTweensOf(shown);
        shown.SetActive(false);
        shown.SetParent(pool->Parent.get());
        shown.SetPosition({});
        shown.SetRotation(0);
        shown.SetScale(1);
        pool->Pool->Push(shown);
    } else if (destroyGameObject_) {
        shown.Destroy();
    }
}

template <class E>
void PrismViewProxy<E>::OnEnd()
{
    // After Cleanup the link is already cleared, so an object that it destroyed ends here without
    // a report.
    if (!linkedEntity_) return;
    // Once the entity is disabled or the engine is quitting, the views aren't unlinked; only the
    // entity is let go.
    if (linkedEntity_->isEnabled() && !(host::Engine::exists() && host::engine().isQuitting())) {
        if (!linkedEntity_->isDestroyed())
            Logger::LogError(object().name() +
                             " - was destroyed without destroying entity - Error: its object is gone");
        linkedEntity_->isDestroyed(true);
        host::Guarded([this] { UnlinkViews(); });
    }
    ForgetEntity();
}

template <class E>
void PrismViewProxy<E>::UnlinkViews()
{
    for (IView<E>* view : std::exchange(views_, {})) view->Unlink();
}

template <class E>
void PrismViewProxy<E>::ForgetEntity()
{
    contexts_ = nullptr;
    E* entity = std::exchange(linkedEntity_, nullptr);
    if (!entity) return;
    auto& listener = DestroyedListener(*this);
    // The entity may have lost its listeners by now. Release comes after this, as the entity is
    // still used here.
    if (entity->Has(listener.kComponent)) entity->RemoveListener(listener.kComponent, &listener, true);
    entity->Release();
}

// The member bodies stand in this file, so each kind of entity is instantiated here. A further
// kind needs its own line and its own DestroyedListener.
template class PrismViewProxy<GameEntity>;
template class PrismViewProxy<UiEntity>;

namespace {

template <class Proxy, class E>
void UnlinkViewOf(E& entity)
{
    if (!entity.hasGameObjectLink()) return;
    host::Object* object = entity.gameObjectLink().get();
    Proxy* proxy = object ? object->get<Proxy>() : nullptr;
    // The object may show another entity by now, and that link must not be cut.
    if (proxy && proxy->linkedEntity() == &entity) proxy->Cleanup();
}

template <class Proxy, class E>
void Convert(Contexts& contexts, E& entity, host::Object& object)
{
    Proxy* proxy = object.get<Proxy>();
    if (!proxy) throw ecs::EcsError(object.name() + " has no proxy");
    proxy->Link(contexts, entity);
}

} // namespace

void UnlinkView(GameEntity& entity) { UnlinkViewOf<GamePrismViewProxy>(entity); }
void UnlinkView(UiEntity& entity) { UnlinkViewOf<UiPrismViewProxy>(entity); }

void ConvertToGameEntity(Contexts& contexts, host::Object& object)
{
    Convert<GamePrismViewProxy>(contexts, contexts.game.CreateEntity(), object);
}

void ConvertToUiEntity(Contexts& contexts, host::Object& object)
{
    Convert<UiPrismViewProxy>(contexts, contexts.ui.CreateEntity(), object);
}

void ConvertChildProxiesToUiEntities::Setup()
{
    for (UiPrismViewProxy* proxy : object().findAll<UiPrismViewProxy>()) {
        // The object's own proxy is linked to `entity()` before this Setup runs, and a second Link
        // would throw.
        if (&proxy->object() == &object()) continue;
        UiEntity& child = contexts().ui.CreateEntity();
        // Added before Link, so that the child's views find it in their Setup.
        if (entity().hasGameEntityRef()) child.AddGameEntityRef(entity().gameEntityRef());
        children_.emplace_back(child, proxy);
        proxy->Link(contexts(), child);
    }
}

void ConvertChildProxiesToUiEntities::Cleanup()
{
    for (const auto& [ref, proxy] : std::exchange(children_, {})) {
        UiEntity* child = ref.get();
        if (!child) continue; // its object went with it
        // Before the child is destroyed, because unlinking still uses it.
        proxy->Cleanup();
        if (!child->isDestroyed()) contexts().ui.Destroy(*child);
    }
}
