/*
 * Keeps JSON as a tree of shared nodes that migrations edit in place. Parse builds the tree and
 * Append writes it back as text, which is also how as() converts a place into a typed value. The
 * methods are const because they leave the handle alone, not the tree. A handle may be without a
 * node: Member and Find return such a one when they find nothing.
 */
#include "savegame/migrations/json_object.h"

#include "host/data/json.h"
#include "host/errors.h"
#include "host/log.h"

// The kind decides which field counts: the token for a plain value, the members for lists and
// objects.
struct JsonObject::Node {
    enum class Kind { Plain, List, Object };
    Kind kind = Kind::Object;
    std::string token;                                       ///< a plain value as its file had it
    std::vector<std::pair<std::string, JsonObject>> members; ///< those of a list have no names
};

JsonObject::JsonObject() : node_(std::make_shared<Node>()) {}

JsonObject JsonObject::Parse(std::string_view text)
{
    const auto build = [](const auto& self, const host::Json& json) -> JsonObject {
        JsonObject value;
        Node& node = *value.node_;
        if (json.is_object()) {
            const auto& members = json.get_ref<const host::Json::object_t&>();
            node.members.reserve(members.size());
            for (const auto& [name, member] : members) node.members.emplace_back(name, self(self, member));
        } else if (json.is_array()) {
            node.kind = Node::Kind::List;
            node.members.reserve(json.size());
            for (const host::Json& item : json) node.members.emplace_back(std::string(), self(self, item));
        } else {
            node.kind = Node::Kind::Plain;
            // The token is JSON text, so a string keeps its quotes and escapes and can be written
            // back unchanged.
            node.token = json.dump();
        }
        return value;
    };
    return build(build, host::ParseJson(text, {}));
}

// The list refers to the same nodes as the items passed in, so later changes through either are
// visible in both.
JsonObject JsonObject::From(std::vector<JsonObject> items)
{
    JsonObject list;
    list.node_->kind = Node::Kind::List;
    for (JsonObject& item : items) list.node_->members.emplace_back(std::string(), std::move(item));
    return list;
}

JsonObject JsonObject::operator[](std::string_view name) const
{
    // Makes a list or plain value fail as "expected an object" instead of as a missing property.
    object();
    const JsonObject value = Member(name);
    if (!value.node_) throw host::DataError("Can't read property JsonObject PropertyName " + std::string(name));
    return value;
}

std::vector<JsonObject> JsonObject::ToList() const
{
    if (node_->kind == Node::Kind::Plain) throw host::DataError("expected a list, not " + node_->token);
    std::vector<JsonObject> items;
    for (const auto& [name, value] : node_->members) items.push_back(value);
    return items;
}

// Can be called on a place without a node, so lookups can be chained through parents that may be
// missing.
JsonObject JsonObject::Find(std::string_view name) const
{
    const JsonObject value = Member(name);
    return value ? value : JsonObject(nullptr);
}

// Plain values have no members and are false here, even 5 or true. Find therefore suits only
// objects and lists; TryGet is the way to a plain value.
JsonObject::operator bool() const { return node_ && !node_->members.empty(); }

std::vector<JsonObject> JsonObject::TryGetList(std::string_view name) const
{
    const JsonObject list = Find(name);
    return list ? list.ToList() : std::vector<JsonObject>();
}

// The text "null" has a token with quotes around it and isn't mistaken for a null.
bool JsonObject::isNull() const { return node_->kind == Node::Kind::Plain && node_->token == "null"; }

void JsonObject::Remove(std::string_view name) const
{
    std::erase_if(object().members, [&](const auto& member) { return member.first == name; });
}

// A missing member throws before anything has changed. The target must be another object: on the
// same one, Remove would erase what Put had just stored.
void JsonObject::Move(std::string_view name, const JsonObject& to) const
{
    to.Put(name, (*this)[name]);
    Remove(name);
}

// The new name must differ from the old one, or the member is lost. A member that already has the
// new name is overwritten.
void JsonObject::Rename(std::string_view name, std::string_view newName) const
{
    Put(newName, (*this)[name]);
    Remove(name);
}

const std::vector<std::pair<std::string, JsonObject>>& JsonObject::members() const { return object().members; }

std::string JsonObject::text() const
{
    std::string out;
    Append(out);
    return out;
}

JsonObject JsonObject::Member(std::string_view name) const
{
    if (!node_ || node_->kind != Node::Kind::Object) return JsonObject(nullptr);
    for (const auto& [known, value] : node_->members)
        if (known == name) return value;
    return JsonObject(nullptr);
}

JsonObject::Node& JsonObject::object() const
{
    if (node_->kind != Node::Kind::Object) throw host::DataError("expected an object");
    return *node_;
}

// The call of object() also protects the append below, which uses the node without another check.
void JsonObject::Put(std::string_view name, JsonObject value) const
{
    for (auto& [known, old] : object().members)
        if (known == name) {
            old = std::move(value);
            return;
        }
    node_->members.emplace_back(std::string(name), std::move(value));
}

void JsonObject::Append(std::string& out) const
{
    if (node_->kind == Node::Kind::Plain) {
        out += node_->token;
        return;
    }
    const bool named = node_->kind == Node::Kind::Object;
    out += named ? '{' : '[';
    for (const auto& [name, value] : node_->members) {
        // The first member is recognised by its address, since names can't tell: in a list all of
        // them are empty.
        if (&value != &node_->members.front().second) out += ',';
        if (named) (out += host::ToJson(name)) += ':';
        value.Append(out);
    }
    out += named ? '}' : ']';
}

// Ends as<int32_t>() for numbers that don't fit: 2.6 is rounded to 3, but 3,000,000,000 arrives
// here. TryGet turns the error into a warning and an empty result.
void JsonObject::OutOfRange() { throw host::DataError("out of range"); }

void JsonObject::Warn(std::string_view name, const std::type_info& type, const std::exception& error)
{
    host::log().Warning("Could not read property " + std::string(name) + " of type " + host::TypeName(type));
    host::log().Warning(host::Log::FullText(error));
}
