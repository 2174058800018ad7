/*
 * Additions wait in a list on their entity until a reaction applies them in the order they came.
 * Apart from that, a registry maps system types to objects whose flag tells whether they had work,
 * and a system clears these flags when it runs.
 */
#include "app/deferred.h"

#include "host/log.h"

#include <typeindex>
#include <unordered_map>

namespace {

// Created on first use, so it exists before the first system registers.
std::unordered_map<std::type_index, IProcessed*>& processedSystems()
{
    static std::unordered_map<std::type_index, IProcessed*> systems;
    return systems;
}

struct ResetIProcessedSystemsSystem final : ecs::System, ecs::ExecuteSystem {
    void Execute() override { IProcessed::ResetAllProcessed(); }
};

struct DeferredComponentsSystem final : GameReaction {
    explicit DeferredComponentsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::DeferredComponents())) {}
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) {
            // A copy, because a callback gets the entity and could change its list during the
            // loop.
            const auto waiting = entity->deferredComponents();
            for (const auto& [component, add] : waiting) add(*entity);
            entity->RemoveDeferredComponents();
        }
    }
};

} // namespace

void AddDeferredComponent(GameEntity& entity, ecs::ComponentId component, std::function<void(GameEntity&)> add)
{
    if (!entity.hasDeferredComponents()) entity.AddDeferredComponents({});
    auto& waiting = entity.EditDeferredComponents();
    if (std::ranges::none_of(waiting, [&](const auto& known) { return known.first == component; }))
        waiting.emplace_back(component, std::move(add));
}

DeferredComponentsFeature::DeferredComponentsFeature(Contexts& contexts)
{
    // Flags are cleared before the deferred components are added, so work done later in the frame
    // is still marked.
    Add<ResetIProcessedSystemsSystem>();
    Add<DeferredComponentsSystem>(contexts);
}

// One entry per type: a newer object of the same type takes the place of the older one.
void IProcessed::Register(const std::type_info& system) { processedSystems()[system] = this; }

IProcessed::~IProcessed()
{
    // Compares the object, not the type, so a replaced system doesn't remove its successor's
    // entry.
    std::erase_if(processedSystems(), [this](const auto& entry) { return entry.second == this; });
}

void IProcessed::ResetAllProcessed()
{
    for (const auto& [type, system] : processedSystems()) system->Processed = false;
}

bool IProcessed::IsProcessed(const std::type_info& system)
{
    const auto found = processedSystems().find(system);
    if (found != processedSystems().end()) return found->second->Processed;
    host::log().Error("System of type " + host::TypeName(system) + " not found in ProcessedSystems.");
    return false;
}
