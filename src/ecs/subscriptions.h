// Subscriptions: their owner hears of changes for as long as it lives.
#pragma once

#include "ecs/contexts.h"

/// Registers a listener with entities and unregisters it at its own end:
///     subscriptions_.Add<IAnyFoodListener>(contexts, *this);       any entity's food
///     subscriptions_.Add<IHpListener>(unit, *this);                this unit's hit points
class Subscriptions {
public:
    Subscriptions() = default;
    ~Subscriptions() { End(); }
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;

    template <class Listener>
    requires Listener::kAny void Add(Contexts& contexts, Listener& listener)
    {
        AddTo(ListeningEntity(contexts.of<typename Listener::Entity>()), Listener::kComponent, &listener);
    }
    template <class Listener>
    requires(!Listener::kAny) void Add(typename Listener::Entity& entity, Listener& listener)
    {
        AddTo(entity, Listener::kComponent, &listener);
    }
    template <class Listener>
    void Remove(typename Listener::Entity& entity, Listener& listener)
    {
        RemoveFrom(entity, Listener::kComponent, &listener);
    }
    /// Watch<IActiveListener, IActiveRemovedListener>(entity, [&] { … }): calls now, and after each of these events.
    /// For events of any entity, `source` may be any of them, or the contexts.
    template <class... Listeners, class Source>
    void Watch(Source& source, const std::function<void()>& call)
    {
        (AddWatcher<Listeners>(source, call), ...);
        call();
    }
    void End();

private:
    struct Entry {
        ecs::Entity* entity;
        uint64_t creationIndex; // the entity's object may serve another by now
        ecs::ComponentId component;
        void* listener;
    };

    struct Watcher {
        virtual ~Watcher() = default;
        void Tell() const
        {
            if (!hasEnded) call();
        }
        std::function<void()> call;
        bool hasEnded = false;
    };
    template <class Listener>
    struct WatcherOf : Watcher, Listener {};
    template <class Listener, class Source>
    void AddWatcher(Source& source, const std::function<void()>& call)
    {
        auto relay = std::make_unique<typename Listener::template Relay<WatcherOf<Listener>>>();
        relay->call = call;
        if constexpr (Listener::kAny && !std::same_as<Source, Contexts>)
            Add<Listener>(source.context().contexts(), *relay);
        else
            Add<Listener>(source, *relay);
        watchers_.push_back(std::move(relay));
    }

    /// One for each context that is listened to.
    template <class E>
    ecs::Entity& ListeningEntity(ecs::ContextOf<E>& context)
    {
        for (const Entry& own : listening_)
            if (&own.entity->context() == &context && IsAlive(own)) return *own.entity;
        ecs::Entity& entity = context.CreateEntity();
        listening_.push_back({&entity, entity.creationIndex(), 0, nullptr});
        return entity;
    }
    static bool IsAlive(const Entry& entry)
    {
        return entry.entity->isEnabled() && entry.entity->creationIndex() == entry.creationIndex;
    }
    void AddTo(ecs::Entity& entity, ecs::ComponentId component, void* listener);
    void RemoveFrom(ecs::Entity& entity, ecs::ComponentId component, void* listener);

    std::vector<Entry> entries_;
    std::vector<Entry> listening_;
    std::vector<std::unique_ptr<Watcher>> watchers_;
    std::vector<std::unique_ptr<Watcher>> ended_; // an event that is being raised may still call them
};
