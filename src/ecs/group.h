// Group: the entities that match, always up to date.
#pragma once

#include "ecs/matcher.h"

namespace ecs {

enum class Change : uint8_t { Added, Removed, Replaced };

/// What happened to a member's component: an entity came into the group, left it, or holds a new value.
struct Event {
    Entity& entity;
    ComponentId id;
    Change change;
    const void* before; ///< nullptr: there was none
};

/// Records changes for later. It must not change any entity itself.
class Observer {
public:
    virtual ~Observer() = default;
    virtual void OnChange(const Event& event) = 0;
    /// All members lose this component with the end of the frame: whoever hasn't seen one by now never will.
    virtual void OnFrameEnd(ComponentId) {}
};

/// Members stand in the order in which they joined. They may change during a loop over the group: a member that leaves
/// is skipped, a new one waits for the next loop.
class GroupBase {
public:
    explicit GroupBase(Matcher matcher) : matcher_(std::move(matcher)) {}
    GroupBase(const GroupBase&) = delete;
    GroupBase& operator=(const GroupBase&) = delete;

    const Matcher& matcher() const { return matcher_; }
    int size() const { return int(members_.size() - holes_); }
    bool isEmpty() const { return members_.size() == holes_; }
    bool Contains(const Entity& entity) const { return entity.slot() < place_.size() && place_[entity.slot()] != 0; }

    void Observe(Observer& observer) { observers_.push_back(&observer); }
    void Unobserve(Observer& observer) { std::erase(observers_, &observer); }
    /// To be called before the end of the frame takes the component away.
    void TellFrameEnd(ComponentId id) const
    {
        for (Observer* observer : observers_) observer->OnFrameEnd(id);
    }

protected:
    Entity* first() const;
    Entity* GetSingle(const Context& context) const; ///< the only member or nullptr; several are an error

    class Visit {
    public:
        explicit Visit(GroupBase& group) : group_(group), end_(group.members_.size())
        {
            ++group_.visits_;
            Skip();
        }
        ~Visit()
        {
            --group_.visits_;
            group_.CloseHoles();
        }
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;
        Visit& operator++()
        {
            ++at_;
            Skip();
            return *this;
        }
        bool operator!=(std::nullptr_t) const { return at_ != end_; }

    protected:
        Entity* current() const { return group_.members_[at_]; }

    private:
        void Skip()
        {
            while (at_ != end_ && group_.members_[at_] == nullptr) ++at_;
        }
        GroupBase& group_;
        size_t at_ = 0;
        const size_t end_;
    };

private:
    friend Context;
    bool Join(Entity& entity);
    bool Leave(Entity& entity);
    void CloseHoles();
    void Tell(const Event& event) const
    {
        for (Observer* observer : observers_) observer->OnChange(event);
    }

    const Matcher matcher_;
    std::vector<Observer*> observers_;
    std::vector<Entity*> members_; // nullptr: the hole that a member left
    std::vector<uint32_t> place_;  // for each entity slot the index in members_, plus 1
    size_t holes_ = 0;
    int visits_ = 0;
};

/// for (GameEntity& unit : units_) …
template <class E>
class Group final : public GroupBase {
public:
    using GroupBase::GroupBase;

    class Iterator : public Visit {
    public:
        using Visit::Visit;
        E& operator*() const { return static_cast<E&>(*this->current()); }
    };
    Iterator begin() { return Iterator(*this); }
    std::nullptr_t end() const { return nullptr; }

    E* first() const { return static_cast<E*>(GroupBase::first()); }
    E* GetSingle(const Context& context) const { return static_cast<E*>(GroupBase::GetSingle(context)); }
    std::vector<E*> entities()
    {
        std::vector<E*> list;
        list.reserve(size_t(size()));
        for (E& entity : *this) list.push_back(&entity);
        return list;
    }
};

} // namespace ecs
