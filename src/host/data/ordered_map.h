// Ordered map: small, and keeps its keys in the order in which they were added, as saved documents and reports need it.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

namespace host {

template <class K, class V>
class OrderedMap {
public:
    using value_type = std::pair<K, V>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) : entries_(entries) {}

    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }
    size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    void clear() { entries_.clear(); }

    /// nullptr when there is none.
    template <class Key>
    V* find(const Key& key)
    {
        const auto entry = std::ranges::find(entries_, key, &value_type::first);
        return entry == entries_.end() ? nullptr : &entry->second;
    }
    template <class Key>
    const V* find(const Key& key) const
    {
        return const_cast<OrderedMap*>(this)->find(key);
    }
    template <class Key>
    bool contains(const Key& key) const
    {
        return find(key) != nullptr;
    }
    /// A new key goes to the end.
    V& operator[](const K& key)
    {
        if (V* value = find(key)) return *value;
        return entries_.emplace_back(key, V{}).second;
    }
    template <class Key>
    bool erase(const Key& key)
    {
        return std::erase_if(entries_, [&](const value_type& entry) { return entry.first == key; }) > 0;
    }

    bool operator==(const OrderedMap&) const = default;

private:
    friend void DescribeValue(auto& fields, OrderedMap& map) { fields.Value(map.entries_); }
    std::vector<value_type> entries_;
};

} // namespace host
