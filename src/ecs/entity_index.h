// Entity index: finds entities by the value of one component.
#pragma once

#include "ecs/context.h"

namespace ecs {

/// Follows the key of every member of a group. The key is read from the component that changed, so that a replaced key
/// is removed under its old value.
template <class E, class Key>
class KeyObserver : Observer {
public:
    using ReadKey = const Key& (*)(const void* component);

protected:
    KeyObserver(ContextOf<E>& context, const Matcher& matcher, ComponentId component, ReadKey readKey)
        : context_(context),
          component_(component),
          readKey_(readKey)
    {
        context.GetGroup(matcher).Observe(*this);
    }
    ~KeyObserver() override = default;
    virtual void Enter(const Key& key, E& entity) = 0;
    virtual void Leave(const Key& key, E& entity) = 0;

    Context& context_;
    const ComponentId component_;

private:
    void OnChange(const Event& event) override
    {
        E& entity = static_cast<E&>(event.entity);
        const void* old = event.id == component_ && event.before ? event.before : nullptr;
        if (event.change == Change::Replaced && !old) return;
        if (event.change != Change::Added) Leave(readKey_(old ? old : entity.Value(component_)), entity);
        if (event.change != Change::Removed) Enter(readKey_(entity.Value(component_)), entity);
    }

    const ReadKey readKey_;
};

/// At most one entity for each key. A second one is an error and doesn't displace the first.
template <class E, class Key>
class PrimaryIndex final : KeyObserver<E, Key> {
public:
    PrimaryIndex(ContextOf<E>& context, const Matcher& matcher, ComponentId component,
                 typename KeyObserver<E, Key>::ReadKey readKey)
        : KeyObserver<E, Key>(context, matcher, component, readKey)
    {}
    E* Find(const Key& key) const;

private:
    void Enter(const Key& key, E& entity) override
    {
        if (byKey_.contains(key)) return this->context_.NoteDuplicateKey(this->component_);
        if (spare_.empty()) {
            byKey_.emplace(key, &entity);
            return;
        }
        auto node = std::move(spare_.back());
        spare_.pop_back();
        node.key() = key;
        node.mapped() = &entity;
        byKey_.insert(std::move(node));
    }
    void Leave(const Key& key, E& entity) override
    {
        const auto found = byKey_.find(key);
        if (found != byKey_.end() && found->second == &entity) spare_.push_back(byKey_.extract(found));
    }

    std::unordered_map<Key, E*> byKey_;
    std::vector<typename std::unordered_map<Key, E*>::node_type> spare_; // memory for the next keys
};

/// Any number of entities for each key, in the order in which they got it.
template <class E, class Key>
class MultiIndex final : KeyObserver<E, Key> {
public:
    MultiIndex(ContextOf<E>& context, const Matcher& matcher, ComponentId component,
               typename KeyObserver<E, Key>::ReadKey readKey)
        : KeyObserver<E, Key>(context, matcher, component, readKey)
    {}
    /// The live list: it changes as entities gain and lose the key.
    const std::vector<E*>& Find(const Key& key);

private:
    void Enter(const Key& key, E& entity) override { byKey_[key].push_back(&entity); }
    void Leave(const Key& key, E& entity) override { std::erase(byKey_[key], &entity); }

    std::unordered_map<Key, std::vector<E*>> byKey_;
};

// Below their classes, or `extern template` would not keep them out of every file of the game.

template <class E, class Key>
E* PrimaryIndex<E, Key>::Find(const Key& key) const
{
    const auto found = byKey_.find(key);
    return found == byKey_.end() ? nullptr : found->second;
}

template <class E, class Key>
const std::vector<E*>& MultiIndex<E, Key>::Find(const Key& key)
{
    return byKey_[key];
}

} // namespace ecs
