// Event systems: the few classes behind the generated ones, and behind cleanup.
#pragma once

#include "ecs/system.h"
#include "host/log.h"

namespace ecs {

enum class Target : uint8_t { Self, Any };

/// Calls the listeners of one event. They may do what they like meanwhile: register, unregister, destroy. An entity
/// that no longer fits when its turn comes is skipped.
template <class E>
class EventSystem final : public ReactiveSystem<E> {
public:
    using Call = void (*)(void* listener, E& entity);

    EventSystem(ContextOf<E>& context, ComponentId component, ComponentId listener, Target target, Change change,
                Call call)
        : ReactiveSystem<E>(context,
                            change == Change::Added ? Gained(Matcher::One(component)) : Lost(Matcher::One(component))),
          listeners_(target == Target::Any ? &context.GetGroup(Matcher::One(listener)) : nullptr),
          component_(component),
          listener_(listener),
          wanted_(change == Change::Added),
          call_(call)
    {}

private:
    bool Accepts(const E& entity) const override { return listeners_ || entity.Has(listener_); }

    void Execute(std::span<E* const> entities) override
    {
        for (E* entity : entities) {
            if (!listeners_) {
                Tell(*entity, *entity);
                continue;
            }
            for (E& listening : *listeners_) Tell(*entity, listening);
        }
    }

    void Tell(E& changed, const E& listening)
    {
        if (!listening.Has(listener_)) return;
        buffer_ = *static_cast<const std::vector<void*>*>(listening.Value(listener_));
        for (void* listener : buffer_) {
            if (changed.Has(component_) != wanted_) return;
            call_(listener, changed);
        }
    }

    Group<E>* const listeners_;
    const ComponentId component_;
    const ComponentId listener_;
    const bool wanted_;
    const Call call_;
    std::vector<void*> buffer_;
};

template <class E>
void AddEventSystem(Feature& feature, ContextOf<E>& context, const char* name, ComponentId component,
                    ComponentId listener, Target target, Change change, typename EventSystem<E>::Call call)
{
    feature.AddNamed<EventSystem<E>>(name, context, component, listener, target, change, call);
}

/// At the end of a frame removes one component, or destroys the entities that hold it.
template <class E>
class OneFrameSystem final : public System, public CleanupSystem {
public:
    OneFrameSystem(ContextOf<E>& context, ComponentId component, bool destroys)
        : context_(context),
          group_(context.GetGroup(Matcher::One(component))),
          component_(component),
          destroys_(destroys)
    {}

private:
    void Cleanup() override
    {
        if (group_.isEmpty()) return;
        if (host::LogWatcher::exists()) group_.TellFrameEnd(component_);
        for (E& entity : group_) {
            if (destroys_)
                context_.Destroy(entity);
            else
                entity.Remove(component_);
        }
    }

    ContextOf<E>& context_;
    Group<E>& group_;
    const ComponentId component_;
    const bool destroys_;
};

} // namespace ecs
