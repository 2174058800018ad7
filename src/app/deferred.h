// Deferred components: changes that wait for their place in the frame, and systems that tell whether they have run. No
// feature needs them yet: the first one that does gives DeferredComponentsFeature its place in features.cpp.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

/// The component is added when DeferredComponentsFeature runs: AddDeferredComponent(unit, GameComponentsLookup::Price,
/// [](GameEntity& e) { e.AddPrice(5); }). The first one of each kind counts.
void AddDeferredComponent(GameEntity& entity, ecs::ComponentId component, std::function<void(GameEntity&)> add);

class DeferredComponentsFeature final : public ecs::Feature {
public:
    explicit DeferredComponentsFeature(Contexts& contexts);
};

/// Remembers whether it had something to do since the last reset: IProcessed::IsProcessed<MySystem>().
class IProcessed {
public:
    bool Processed = false;

    template <class System>
    static bool IsProcessed()
    {
        return IsProcessed(typeid(System));
    }
    static void ResetAllProcessed();

protected:
    IProcessed() = default;
    ~IProcessed();
    void Register(const std::type_info& system);

private:
    static bool IsProcessed(const std::type_info& system);
};

template <class E, class Derived>
class ProcessFlagReactiveSystem : public ecs::ReactiveSystem<E>, public IProcessed {
protected:
    template <class... T>
    explicit ProcessFlagReactiveSystem(ecs::ContextOf<E>& context, const T&... triggers)
        : ecs::ReactiveSystem<E>(context, triggers...)
    {
        Register(typeid(Derived));
    }
    virtual void ExecuteLogic(std::span<E* const> entities) = 0;

private:
    void Execute(std::span<E* const> entities) final
    {
        ExecuteLogic(entities);
        Processed = true;
    }
};
