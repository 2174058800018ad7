/*
 * Records each listener it attaches so that ending detaches them again, from entities that still
 * live.
 */
#include "ecs/subscriptions.h"

void Subscriptions::AddTo(ecs::Entity& entity, ecs::ComponentId component, void* listener)
{
    entity.AddListener(component, listener);
    entries_.push_back({&entity, entity.creationIndex(), component, listener});
}

void Subscriptions::End()
{
    for (const auto& watcher : watchers_) watcher->hasEnded = true;
    // With none left, those parked by an earlier End stay, as a running event may call them.
    if (!watchers_.empty()) ended_ = std::exchange(watchers_, {});
    for (const Entry& entry : std::exchange(entries_, {}))
        if (IsAlive(entry) && entry.entity->Has(entry.component))
            entry.entity->RemoveListener(entry.component, entry.listener, true);
    for (const Entry& own : std::exchange(listening_, {}))
        if (IsAlive(own)) own.entity->context().Destroy(*own.entity);
}
