// Json object: a savegame as the tree of members that its file holds, for changes of old formats that have no record
// any more.
#pragma once

#include "host/data/record.h"

#include <cmath>

/// One place of the tree. Copies are the same place: a change through one is visible through all.
class JsonObject {
public:
    JsonObject(); ///< an empty object
    /// Throws a DataError unless the text is one JSON value.
    static JsonObject Parse(std::string_view text);
    template <class T>
    static JsonObject From(const T& value)
    {
        return Parse(host::ToJson(value, host::EnumStyle::Number));
    }
    static JsonObject From(const JsonObject& value) { return value; }
    static JsonObject From(std::vector<JsonObject> items);

    // These throw when a member is missing or its parent is null.
    JsonObject operator[](std::string_view name) const;
    template <class T>
    T Get(std::string_view name) const
    {
        return (*this)[name].as<T>();
    }
    /// The items of a list or the values of an object.
    std::vector<JsonObject> ToList() const;

    // These expect that members may be missing: a place that is missing, null or empty is false, and nothing is found
    // in it.
    JsonObject Find(std::string_view name) const;
    explicit operator bool() const;
    /// A value of the wrong type counts as missing, with a warning.
    template <class T>
    std::optional<T> TryGet(std::string_view name) const
    {
        const JsonObject value = Member(name);
        if (!value.node_ || value.isNull()) return {};
        try {
            return value.as<T>();
        } catch (const std::exception& error) {
            Warn(name, typeid(T), error);
            return {};
        }
    }
    /// Empty when there is none.
    std::vector<JsonObject> TryGetList(std::string_view name) const;

    bool Exists(std::string_view name) const { return Member(name).node_ != nullptr; }
    bool isNull() const;

    /// Replaces the member where it stands, or appends it.
    template <class T>
    void Set(std::string_view name, const T& value) const
    {
        Put(name, From(value));
    }
    void SetJson(std::string_view name, std::string_view text) const { Put(name, Parse(text)); }
    void Remove(std::string_view name) const;
    void Move(std::string_view name, const JsonObject& to) const;
    void Rename(std::string_view name, std::string_view newName) const;

    const std::vector<std::pair<std::string, JsonObject>>& members() const;

    std::string text() const;
    template <class T>
    T as() const
    {
        T value{};
        if constexpr (std::same_as<T, int32_t>) {
            // Amounts were fractions at times.
            const double number = std::nearbyint(as<double>());
            if (!(std::abs(number) <= INT32_MAX)) OutOfRange();
            value = int32_t(number);
        } else {
            host::FromJson(text(), value);
        }
        return value;
    }

private:
    struct Node;
    explicit JsonObject(std::shared_ptr<Node> node) : node_(std::move(node)) {}

    JsonObject Member(std::string_view name) const; // without a node when there is none
    Node& object() const;                           // throws unless this is one
    void Put(std::string_view name, JsonObject value) const;
    void Append(std::string& out) const;
    [[noreturn]] static void OutOfRange();
    static void Warn(std::string_view name, const std::type_info& type, const std::exception& error);

    std::shared_ptr<Node> node_;
};
