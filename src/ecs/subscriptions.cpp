#include "ecs/subscriptions.h"

void Subscriptions::AddTo(ecs::Entity& entity, ecs::ComponentId component, void* listener)
{
    entity.AddListener(component, listener);
    entries_.push_back({&entity, entity.creationIndex(), component, listener});
}

void Subscriptions::RemoveFrom(ecs::Entity& entity, ecs::ComponentId component, void* listener)
{
    const auto found = std::find_if(entries_.begin(), entries_.end(), [&](const Entry& entry) {
        return entry.entity == &entity && entry.component == component && entry.listener == listener && IsAlive(entry);
    });
    if (found == entries_.end()) return;
    entries_.erase(found);
    entity.RemoveListener(component, listener, true);
}

void Subscriptions::End()
{
    for (const auto& watcher : watchers_) watcher->hasEnded = true;
    if (!watchers_.empty()) ended_ = std::exchange(watchers_, {});
    for (const Entry& entry : std::exchange(entries_, {}))
        if (IsAlive(entry) && entry.entity->Has(entry.component))
            entry.entity->RemoveListener(entry.component, entry.listener, true);
    for (const Entry& own : std::exchange(listening_, {}))
        if (IsAlive(own)) own.entity->context().Destroy(*own.entity);
}
