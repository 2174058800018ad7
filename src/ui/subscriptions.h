// Hears of changes for as long as it lives.
#pragma once

#include "ecs/contexts.h"

/// Registers a listener with entities and lets go by itself:
///     subscriptions_.Add<IAnyFoodListener>(contexts, *this);       any entity's food
///     subscriptions_.Add<IHpListener>(unit, *this);                this unit's hit points
class Subscriptions {
public:
    Subscriptions() = default;
    ~Subscriptions() { End(); }
    // A copy would hold the same entries and end them a second time.
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;

    // Chosen at compile time by kAny. Such a listener is registered with an entity made for
    // listening in the context of its entity type, not with the entities that it hears of.
    template <class Listener>
    requires Listener::kAny void Add(Contexts& contexts, Listener& listener)
    {
        AddTo(listeningEntity(contextOf<typename Listener::Entity>(contexts)), Listener::kComponent, &listener);
    }
    template <class Listener>
    requires(!Listener::kAny) void Add(typename Listener::Entity& entity, Listener& listener)
    {
        // Only the address is kept, so the listener must live until it is removed or End is
        // called. It is the address of the Listener base, which can differ from that of the whole
        // object; Remove takes the same type and so arrives at the same address.
        AddTo(entity, Listener::kComponent, &listener);
    }
    template <class Listener>
    void Remove(typename Listener::Entity& entity, Listener& listener)
    {
        RemoveFrom(entity, Listener::kComponent, &listener);
    }
    void End();

private:
    struct Entry {
        ecs::Entity* entity;
        uint64_t creationIndex; // the entity's object may serve another by now
        ecs::ComponentId component;
        void* listener;
    };

    template <class E>
    static ecs::ContextOf<E>& contextOf(Contexts& contexts)
    {
        // Only the branch for E is compiled. A further context needs its own line here.
        if constexpr (std::is_same_v<E, GameEntity>) return contexts.game;
        if constexpr (std::is_same_v<E, UiEntity>) return contexts.ui;
        if constexpr (std::is_same_v<E, AppEntity>) return contexts.app;
        if constexpr (std::is_same_v<E, AudioEntity>) return contexts.audio;
        if constexpr (std::is_same_v<E, InitEntity>) return contexts.init;
    }
    /// One for each context that is listened to.
    template <class E>
    ecs::Entity& listeningEntity(ecs::ContextOf<E>& context)
    {
        // Reuses the entity made earlier for this context, unless it has ended meanwhile; then a
        // new one is made and the old entry stays in the list, passed over by isAlive.
        for (const Entry& own : listening_)
            if (&own.entity->context() == &context && isAlive(own)) return *own.entity;
        ecs::Entity& entity = context.CreateEntity();
        listening_.push_back({&entity, entity.creationIndex(), 0, nullptr});
        return entity;
    }
    static bool isAlive(const Entry& entry)
    {
        // Being enabled isn't enough: an object noted with index 7 may be enabled again as entity
        // 12.
        return entry.entity->isEnabled() && entry.entity->creationIndex() == entry.creationIndex;
    }
    void AddTo(ecs::Entity& entity, ecs::ComponentId component, void* listener);
    void RemoveFrom(ecs::Entity& entity, ecs::ComponentId component, void* listener);

    std::vector<Entry> entries_;
    std::vector<Entry> listening_;
};
