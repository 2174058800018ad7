/*
 * Changes the components of an entity and keeps its table column, its bits in held_ and the groups
 * of its context in step. Put and Remove do the work, and flags go through them too. Both finish
 * the pointer and the bit before they tell the context, so whoever is told sees the new state and
 * gets the old value separately.
 */
#include "ecs/context.h"

#include <bit>

namespace ecs {

namespace {

// The value pointer of every flag, which has no value.
const char kFlag = 0;

using Listeners = std::vector<void*>;

} // namespace

// held_ gets a word for every 64 types begun: 64 types need one word, 65 need two.
Entity::Entity(Context& context, void** values, uint32_t slot)
    : context_(context),
      values_(values),
      held_((context.components().size() + 63) / 64),
      slot_(slot)
{}

int Entity::componentCount() const
{
    int count = 0;
    for (uint64_t bits : held_) count += std::popcount(bits);
    return count;
}

void Entity::CheckAdd(ComponentId id) const
{
    if (Has(id)) Fail("already has", id);
}

void Entity::Put(ComponentId id, void* value)
{
    if (!enabled_) Fail("is destroyed and can't get", id);
    void* before = std::exchange(values_[id * kTableWidth], value);
    if (before) {
        context_.ReturnCell(id, before);
        context_.TellReplaced(*this, id, before);
    } else {
        // % binds tighter than <<, so id 70 sets bit 6 of word 1.
        held_[id / 64] |= uint64_t(1) << id % 64;
        context_.Regroup(*this, id, nullptr);
    }
}

void Entity::Remove(ComponentId id)
{
    void* before = std::exchange(values_[id * kTableWidth], nullptr);
    // Nothing has changed if this throws, since the pointer was nullptr already.
    if (!before) FailMissing(id);
    held_[id / 64] &= ~(uint64_t(1) << id % 64);
    if (before != &kFlag) context_.ReturnCell(id, before);
    context_.Regroup(*this, id, before);
}

void Entity::SetFlag(ComponentId id, bool value)
{
    // Without this, setting a flag twice would give kFlag to ReturnCell, though it is no cell of
    // the context, and clearing a missing flag would throw.
    if (Has(id) == value) return;
    if (value)
        Put(id, const_cast<char*>(&kFlag));
    else
        Remove(id);
}

void Entity::AddListener(ComponentId id, void* listener)
{
    // A list that is already there grows in place through Edit, so observers don't hear of further
    // listeners.
    if (Has(id))
        static_cast<Listeners*>(Edit(id))->push_back(listener);
    else
        Add<Listeners>(id, {listener});
}

void Entity::RemoveListener(ComponentId id, void* listener, bool removeComponentWhenEmpty)
{
    Listeners& listeners = *static_cast<Listeners*>(Edit(id));
    const auto found = std::find(listeners.begin(), listeners.end(), listener);
    // An unknown listener is ignored, but a list that is empty anyway can still be removed below.
    // An entity without the component throws in Edit.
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
