// Subscriptions: their owner hears of changes for as long as it lives.
#pragma once

#include "ecs/contexts.h"

/// Calls functions after changes:
///     subscriptions_.Listen<IAnyFoodListener>(contexts, [this] { … });            any entity's food
///     subscriptions_.Listen<IHpListener>(unit, [this](GameEntity& hurt) { … });   this unit's hit points
class Subscriptions {
public:
    Subscriptions() = default;
    ~Subscriptions() { End(); }
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;

    /// Calls after each of these events. The function may take the entity that has changed. For events of any entity,
    /// `source` may be any of them, or the contexts.
    template <class... Listeners, class Source>
    void Listen(Source& source, const auto& call)
    {
        (AddWatcher<Listeners>(source, call), ...);
    }
    /// The same, and calls at once.
    template <class... Listeners, class Source>
    void Watch(Source& source, const auto& call)
    {
        Listen<Listeners...>(source, call);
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
        bool hasEnded = false;
    };
    template <class Listener>
    struct WatcherOf : Watcher, Listener {
        void Tell(typename Listener::Entity& entity) const
        {
            if (!hasEnded) call(entity);
        }
        std::function<void(typename Listener::Entity&)> call;
    };
    template <class Listener, class Source>
    void AddWatcher(Source& source, const auto& call)
    {
        auto relay = std::make_unique<typename Listener::template Relay<WatcherOf<Listener>>>();
        if constexpr (std::invocable<decltype(call), typename Listener::Entity&>)
            relay->call = call;
        else
            relay->call = [call](auto&) { call(); };
        Listener* const listener = relay.get();
        watchers_.push_back(std::move(relay));
        if constexpr (Listener::kAny)
            AddTo(ListeningEntity(ContextsOf(source).template of<typename Listener::Entity>()), Listener::kComponent,
                  listener);
        else
            AddTo(source, Listener::kComponent, listener);
    }
    static Contexts& ContextsOf(Contexts& contexts) { return contexts; }
    static Contexts& ContextsOf(auto& entity) { return entity.context().contexts(); }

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

    std::vector<Entry> entries_;
    std::vector<Entry> listening_;
    std::vector<std::unique_ptr<Watcher>> watchers_;
    std::vector<std::unique_ptr<Watcher>> ended_; // an event that is being raised may still call them
};
