// View proxy: joins an object of the scene, with all its views, to one entity.
#pragma once

#include "ui/view.h"

/// The objects of one template that wait for their next entity. Held by an entity under the template's id.
class ObjectPool {
public:
    ObjectPool(const host::Template& made, host::Object& parent) : template_(made), parent_(parent) {}
    host::Object& Get();
    void Push(host::Object& object) { waiting_.emplace_back(object); }

private:
    const host::Template& template_;
    host::ObjectRef parent_;
    std::vector<host::ObjectRef> waiting_;
};

/// Stands on the root of every template. Links the views beside it, in their order, and undoes that when the entity is
/// flagged `Destroyed`: then the object goes back to its pool or is destroyed. Views on children need a proxy of their
/// own.
template <class E>
class PrismViewProxy : public host::Behaviour {
public:
    void Link(Contexts& contexts, E& entity);
    /// Unlinks and ends the object; never pools it. A second time it does nothing.
    void Cleanup() { Cleanup(nullptr); }
    /// From now on the object's owner ends it, not the clean-up.
    void DestroyGameObjectManually() { destroyGameObject_ = false; }
    E* linkedEntity() const { return linkedEntity_; }

    /// An object that ends before its entity is reported as an error, and the entity is ended, too. Mostly, a list has
    /// destroyed its entries' objects without their entities.
    void OnEnd() override;

protected:
    void OnEntityDestroyed(E& entity);

private:
    void Cleanup(const PoolComponent* pool);
    void UnlinkViews();
    void ForgetEntity();

    Contexts* contexts_ = nullptr;
    E* linkedEntity_ = nullptr;
    std::vector<IView<E>*> views_;
    bool destroyGameObject_ = true;
};

class GamePrismViewProxy final : public PrismViewProxy<GameEntity>, public IGameDestroyedListener {
    void OnDestroyed(GameEntity& entity) override { OnEntityDestroyed(entity); }
};
class UiPrismViewProxy final : public PrismViewProxy<UiEntity>, public IUiDestroyedListener {
    void OnDestroyed(UiEntity& entity) override { OnEntityDestroyed(entity); }
};

/// For an entity that is destroyed before its listeners were called.
void UnlinkView(GameEntity& entity);
void UnlinkView(UiEntity& entity);

/// Gives the proxies inside a template entities of their own, which show what the whole shows: tabs of a bar, entries
/// of a fixed list.
class ConvertChildProxiesToUiEntities final : public UiPrismView {
public:
    void AddChildProxyRuntime(UiEntity& entity, UiPrismViewProxy& proxy) { children_.emplace_back(entity, &proxy); }

private:
    void Setup() override;
    void Cleanup() override;

    std::vector<std::pair<UiEntityRef, UiPrismViewProxy*>> children_;
};

/// Makes an entity for an object that is in the scene from the start.
void ConvertToGameEntity(Contexts& contexts, host::Object& object);
void ConvertToUiEntity(Contexts& contexts, host::Object& object);
