// Context: a world of entities of one kind, with its groups and the memory of its components.
#pragma once

#include "ecs/group.h"

#include <algorithm>
#include <array>
#include <deque>
#include <functional>
#include <span>
#include <string_view>
#include <unordered_map>

class Contexts;

namespace ecs {

struct ComponentInfo {
    std::string_view name;
    void (*print)(std::string& out, const void* value); ///< as JSON; nullptr for flags
};

class Context {
public:
    Context(Contexts& contexts, std::string_view name, std::span<const ComponentInfo> components);
    virtual ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    Contexts& contexts() const { return contexts_; }
    const std::string& name() const { return name_; }
    std::span<const ComponentInfo> components() const { return components_; }

    int entityCount() const { return entityCount_; }
    /// Destroys it at once, with all its components and an event for each. Most code flags an entity `Destroyed`
    /// instead.
    void Destroy(Entity& entity);
    /// Destroys all entities.
    void Reset();
    /// Destroys all values, those of living entities too: the last thing before the context goes.
    void FreeValues();

    /// The entity and all its components as JSON, for people.
    std::string Describe(const Entity& entity) const;

    /// An index met a key twice: the change that caused it fails once all groups know of it.
    void NoteDuplicateKey(ComponentId id) { duplicateKey_ = id; }

    // Memory for the values of one component type. Plain ones lie side by side in blocks; the cells of all others are
    // constructed once, then assigned.
    void* TakePlainCell(ComponentId id, size_t size);
    void* TakeCell(ComponentId id);
    void AdoptCell(ComponentId id, void* cell, void (*destroy)(void*));

protected:
    Entity& Activate(Entity& entity);
    Entity* TakeFree();
    void** NewColumn();
    void AddGroup(GroupBase& group);
    GroupBase* FindGroup(const Matcher& matcher) const;
    virtual Entity* At(uint32_t slot) = 0;
    virtual uint32_t slotCount() const = 0;

    [[noreturn]] void FailUnique(ComponentId id) const;
    [[noreturn]] void FailNobody(ComponentId id) const;

private:
    friend Entity;
    void ReturnCell(ComponentId id, void* cell) { cells_[id].free.push_back(cell); }
    void Regroup(Entity& entity, ComponentId id, const void* before);
    void TellReplaced(Entity& entity, ComponentId id, const void* before);
    [[noreturn]] void FailDuplicateKey();

    struct Cells {
        std::vector<void*> all; // single cells or blocks
        std::vector<void*> free;
        void (*destroy)(void*) = nullptr;
    };

    Contexts& contexts_;
    std::string name_;
    std::span<const ComponentInfo> components_;
    std::vector<Cells> cells_;
    std::vector<std::vector<GroupBase*>> mentions_; // for each component type the groups that name it
    std::vector<GroupBase*> groups_;
    std::vector<std::vector<void*>> tables_; // with the columns of kTableWidth entities each
    std::vector<Entity*> free_;
    uint64_t nextCreationIndex_ = 0;
    int entityCount_ = 0;
    ComponentId duplicateKey_ = kNone;
};

template <class E>
class ContextOf : public Context {
public:
    using Context::Context;

    E& CreateEntity();

    /// One group for each matcher, made when first asked for.
    Group<E>& GetGroup(const Matcher& matcher);

    /// All living entities, oldest first.
    std::vector<E*> entities();

    /// From now on every new entity carries an id that was never given before.
    void GiveIds() { givesIds_ = true; }
    void ResetIds() { nextId_ = 0; }

protected:
    E* UniqueEntity(ComponentId id) const;
    E& Holder(ComponentId id) const
    {
        E* entity = UniqueEntity(id);
        if (!entity) FailNobody(id);
        return *entity;
    }
    void SetUniqueFlag(ComponentId id, bool value);

private:
    Entity* At(uint32_t slot) override { return &entities_[slot]; }
    uint32_t slotCount() const override { return uint32_t(entities_.size()); }

    std::deque<E> entities_;
    std::deque<Group<E>> ownGroups_;
    mutable std::vector<Group<E>*> singles_; // for each component type the group of its holders, once asked for
    int64_t nextId_ = 0;
    bool givesIds_ = false;
};

// Below their class, or `extern template` would not keep them out of every file of the game.

template <class E>
E& ContextOf<E>::CreateEntity()
{
    Entity* entity = TakeFree();
    if (!entity) entity = &entities_.emplace_back(*this, NewColumn(), uint32_t(entities_.size()));
    E& created = static_cast<E&>(Activate(*entity));
    if constexpr (requires { created.AddId(0); })
        if (givesIds_) created.AddId(nextId_++);
    return created;
}

template <class E>
Group<E>& ContextOf<E>::GetGroup(const Matcher& matcher)
{
    if (GroupBase* known = FindGroup(matcher)) return static_cast<Group<E>&>(*known);
    Group<E>& group = ownGroups_.emplace_back(matcher);
    AddGroup(group);
    return group;
}

template <class E>
std::vector<E*> ContextOf<E>::entities()
{
    std::vector<E*> alive;
    for (E& entity : entities_)
        if (entity.isEnabled()) alive.push_back(&entity);
    std::sort(alive.begin(), alive.end(),
              [](const E* a, const E* b) { return a->creationIndex() < b->creationIndex(); });
    return alive;
}

template <class E>
E* ContextOf<E>::UniqueEntity(ComponentId id) const
{
    if (singles_.empty()) singles_.resize(components().size());
    Group<E>*& group = singles_[id];
    if (!group) group = &const_cast<ContextOf*>(this)->GetGroup(Matcher::One(id));
    return group->GetSingle(*this);
}

template <class E>
void ContextOf<E>::SetUniqueFlag(ComponentId id, bool value)
{
    E* entity = UniqueEntity(id);
    if ((entity != nullptr) == value) return;
    if (value)
        CreateEntity().SetFlag(id, true);
    else
        Destroy(*entity);
}

template <class T>
void* MakeValue(Context& context, ComponentId id, T&& value)
{
    if constexpr (std::is_trivially_copyable_v<T>) {
        return new (context.TakePlainCell(id, sizeof(T))) T(value);
    } else if (void* cell = context.TakeCell(id)) {
        *static_cast<T*>(cell) = std::move(value);
        return cell;
    } else {
        cell = new T(std::move(value));
        context.AdoptCell(id, cell, [](void* old) { delete static_cast<T*>(old); });
        return cell;
    }
}

template <class T>
void Entity::Add(ComponentId id, T value)
{
    CheckAdd(id);
    Put(id, MakeValue(context_, id, std::move(value)));
}

template <class T>
void Entity::Replace(ComponentId id, T value)
{
    Put(id, MakeValue(context_, id, std::move(value)));
}

template <class T>
void Entity::Overwrite(ComponentId id, T value)
{
    if (!Has(id)) return Replace(id, std::move(value));
    const T before = std::exchange(*static_cast<T*>(Edit(id)), std::move(value));
    context_.TellReplaced(*this, id, &before);
}

} // namespace ecs
