// Views show entities: they read components and raise requests. None pays, grants or saves.
#pragma once

#include "ecs/subscriptions.h"
#include "host/scene/behaviour.h"
#include "ui/motion.h"

/// Linked to an entity by the proxy on the same object (see view_proxy.h).
template <class E>
class IView {
public:
    virtual void Link(Contexts& contexts, E& entity) = 0;
    virtual void Unlink() = 0;

protected:
    ~IView() = default;
};

/// Mirrors one entity. `Setup` shows its present state and begins to listen; a pooled object is set up again for each
/// new entity. A view's listeners end with its link; nothing has to remove them.
template <class E>
class PrismView : public host::Behaviour, public IView<E> {
public:
    void Link(Contexts& contexts, E& entity) final
    {
        contexts_ = &contexts;
        linkedEntity_ = &entity;
        Setup();
    }
    void Unlink() final
    {
        Cleanup();
        subscriptions_.End();
        contexts_ = nullptr;
        linkedEntity_ = nullptr;
    }

protected:
    virtual void Setup() = 0;
    virtual void Cleanup() {}

    bool isLinked() const { return linkedEntity_ != nullptr; }
    Contexts& contexts() const { return *contexts_; }
    E& entity() const { return *linkedEntity_; }

    /// Listen<IAnyOpenListener>([this](UiEntity& opened) { … }): calls after each of these events, of any entity or of
    /// the view's own. The function may take the entity that has changed.
    template <class... Listeners>
    void Listen(const auto& call)
    {
        subscriptions_.Listen<Listeners...>(entity(), call);
    }
    template <class... Listeners>
    void Listen(auto& other, const auto& call)
    {
        subscriptions_.Listen<Listeners...>(other, call);
    }
    /// Watch<IActiveListener, IActiveRemovedListener>(entity, [&] { … }): the same, and calls now, too.
    template <class... Listeners>
    void Watch(const auto& show)
    {
        subscriptions_.Watch<Listeners...>(entity(), show);
    }
    template <class... Listeners>
    void Watch(auto& other, const auto& show)
    {
        subscriptions_.Watch<Listeners...>(other, show);
    }

private:
    Contexts* contexts_ = nullptr;
    E* linkedEntity_ = nullptr;
    Subscriptions subscriptions_;
};

class GamePrismView : public PrismView<GameEntity> {}; ///< of the world
class UiPrismView : public PrismView<UiEntity> {};     ///< of the interface
