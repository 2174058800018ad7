#include "ecs/context.h"

namespace ecs {

namespace {

// What stands in the place of every flag: it has no value.
const char kFlag = 0;

using Listeners = std::vector<void*>;

} // namespace

int Entity::componentCount() const { return int(values_.size() - 1 - freePlaces_.size()); }

void Entity::CheckAdd(ComponentId id) const
{
    if (has(id)) Fail("already has", id);
}

void Entity::Put(ComponentId id, void* value)
{
    if (!enabled_) Fail("is destroyed and can't get", id);
    if (place_[id] == 0) {
        if (freePlaces_.empty()) {
            if (values_.size() > 255) Fail("is full and can't get", id);
            freePlaces_.push_back(uint8_t(values_.size()));
            values_.push_back(nullptr);
        }
        place_[id] = freePlaces_.back();
        freePlaces_.pop_back();
    }
    void* before = std::exchange(values_[place_[id]], value);
    if (before) {
        context_.ReturnCell(id, before);
        context_.TellReplaced(*this, id, before);
    } else {
        context_.Regroup(*this, id, nullptr);
    }
}

void Entity::Remove(ComponentId id)
{
    if (!has(id)) FailMissing(id);
    const uint8_t place = std::exchange(place_[id], uint8_t(0));
    void* before = std::exchange(values_[place], nullptr);
    freePlaces_.push_back(place);
    if (before != &kFlag) context_.ReturnCell(id, before);
    context_.Regroup(*this, id, before);
}

void Entity::SetFlag(ComponentId id, bool value)
{
    if (has(id) == value) return;
    if (value)
        Put(id, const_cast<char*>(&kFlag));
    else
        Remove(id);
}

void Entity::AddListener(ComponentId id, void* listener)
{
    if (has(id))
        static_cast<Listeners*>(Edit(id))->push_back(listener);
    else
        Add<Listeners>(id, {listener});
}

void Entity::RemoveListener(ComponentId id, void* listener, bool removeComponentWhenEmpty)
{
    Listeners& listeners = *static_cast<Listeners*>(Edit(id));
    const auto found = std::find(listeners.begin(), listeners.end(), listener);
    if (found != listeners.end()) listeners.erase(found);
    if (listeners.empty() && removeComponentWhenEmpty) Remove(id);
}

void Entity::Retire() { context_.free_.push_back(this); }

void Entity::FailMissing(ComponentId id) const { Fail("doesn't have", id); }

void Entity::Fail(const std::string& what, ComponentId id) const
{
    throw EcsError(context_.name() + " entity " + std::to_string(creationIndex_) + " " + what + " " +
                   std::string(context_.components()[id].name));
}

} // namespace ecs
