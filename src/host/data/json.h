// The JSON library, for the few sources that look into documents without a record. Too large for headers.
#pragma once

#include "host/data/record.h"

#include <nlohmann/json.hpp>

namespace host {

/// An object's members in their order. The library's own ordered objects copy all that is in them when they grow.
template <class Key, class Value, class, class>
struct JsonMembers : std::vector<std::pair<Key, Value>> {
    using List = std::vector<std::pair<Key, Value>>;
    using List::List;
    using key_type = Key;
    using mapped_type = Value;
    using key_compare = std::equal_to<>;

    auto find(std::string_view key) { return std::ranges::find(*this, key, &List::value_type::first); }
    auto find(std::string_view key) const { return std::ranges::find(*this, key, &List::value_type::first); }
    std::pair<typename List::iterator, bool> emplace(Key key, Value value)
    {
        const auto known = find(key);
        if (known != this->end()) return {known, false};
        this->emplace_back(std::move(key), std::move(value));
        return {std::prev(this->end()), true};
    }
    auto insert(typename List::value_type member) { return emplace(std::move(member.first), std::move(member.second)); }
    Value& operator[](const Key& key) { return emplace(key, nullptr).first->second; }
};

using Json = nlohmann::basic_json<JsonMembers>;

/// Throws a DataError with the name and the place of the first fault.
Json ParseJson(std::string_view text, std::string_view name);

enum class Reading {
    Asset,    ///< any member too many or too few is an error
    Settings, ///< members may be missing, unknown ones are an error
    Saved,    ///< tolerant
};

/// Reads records from a part of a document, which must outlive the reader. `place` begins its error messages.
std::unique_ptr<Fields> ReadJson(const Json& value, std::string place, Reading reading);

} // namespace host
