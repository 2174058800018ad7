// Turns the component tables (src/ecs/schema) into C++: enumerations, entities with their accessors, contexts,
// matchers, listener interfaces, and the features of their event and cleanup systems. docs/architecture.md tells how to
// use them.
//
//     generate SCHEMA OUT

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

namespace fs = std::filesystem;
using Strings = std::vector<std::string>;

// ---- reading the tables

struct Row {
    std::string file;
    int line;
    std::map<std::string, std::string> cells;

    const std::string& operator[](const std::string& column) const { return cells.at(column); }
    [[noreturn]] void Fail(const std::string& reason) const
    {
        throw std::runtime_error(file + ":" + std::to_string(line) + ": " + reason);
    }
};

std::string trimmed(const std::string& text)
{
    const size_t from = text.find_first_not_of(' ');
    return from == std::string::npos ? "" : text.substr(from, text.find_last_not_of(' ') - from + 1);
}

/// Splits at a separator that stands outside of <…>.
Strings split(const std::string& text, char separator)
{
    Strings parts;
    int depth = 0;
    std::string part;
    for (char c : text) {
        depth += c == '<' ? 1 : c == '>' ? -1 : 0;
        if (c == separator && depth == 0) {
            parts.push_back(trimmed(part));
            part.clear();
        } else {
            part += c;
        }
    }
    if (!trimmed(part).empty()) parts.push_back(trimmed(part));
    return parts;
}

std::vector<Row> readTable(const fs::path& path)
{
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path.string() + ": can't be read");
    std::vector<Row> rows;
    Strings header;
    std::string text;
    for (int line = 1; std::getline(file, text); ++line) {
        if (text.empty()) continue;
        Strings cells;
        std::stringstream stream(text);
        for (std::string cell; std::getline(stream, cell, '\t');) cells.push_back(trimmed(cell));
        if (header.empty()) {
            header = cells;
            continue;
        }
        Row row{path.filename().string(), line, {}};
        if (cells.size() > header.size()) row.Fail("has more cells than the first line");
        cells.resize(header.size());
        for (size_t i = 0; i < header.size(); ++i) row.cells[header[i]] = cells[i];
        rows.push_back(std::move(row));
    }
    return rows;
}

// ---- the model

const Strings kContexts{"App", "Audio", "Game", "Init", "Input", "Service", "Ui"};

struct Field {
    std::string name;
    std::string type; // C++
};

struct EventDeclaration {
    bool any;
    bool removed;
    int priority;
};

struct Cleanup {
    std::string context;
    bool destroy;
    int order;
};

struct Component {
    Row row;
    std::string name;
    Strings contexts;
    std::vector<Field> fields;
    bool unique = false;
    std::vector<EventDeclaration> events;
    std::vector<Cleanup> cleanups;
    std::string index; // "", "primary" or "plain"
    std::string sortKey;
    std::string flagAccessor;

    bool isFlag() const { return fields.empty(); }
    bool isRecord() const { return fields.size() > 1; }
    std::string valueType() const { return isRecord() ? name + "Component" : fields.front().type; }
    bool isIn(const std::string& context) const
    {
        return std::find(contexts.begin(), contexts.end(), context) != contexts.end();
    }
};

std::string lowered(std::string name)
{
    name.front() = char(std::tolower(name.front()));
    return name;
}

std::string folded(std::string text)
{
    for (char& c : text) c = char(std::tolower(c));
    return text;
}

/// C++ types by their names in the tables.
class Types {
public:
    Types(const std::vector<Row>& types, const std::vector<Row>& enums)
    {
        for (const Row& row : types) {
            known_[row["type"]] = row["kept as"];
            if (!row["declared by"].empty()) declarations_.insert(row["declared by"]);
        }
        for (const Row& row : enums) known_[row["enumeration"]] = "::" + row["enumeration"];
    }

    std::string cpp(const std::string& type, const Row& row) const
    {
        const size_t open = type.find('<');
        if (open == std::string::npos) {
            if (type.ends_with("EntityRef")) return "::" + type;
            const auto found = known_.find(type);
            if (found == known_.end()) row.Fail("unknown type " + type);
            return found->second;
        }
        static const std::map<std::string, std::string> kTemplates{
            {"list", "std::vector"}, {"array", "std::vector"}, {"queue", "std::deque"},      {"set", "std::set"},
            {"map", "std::map"},     {"pair", "std::pair"},    {"optional", "std::optional"}};
        const std::string outer = type.substr(0, open);
        if (outer == "pool" || outer == "completionsource") return cpp(outer, row); // they know what they hold
        const auto found = kTemplates.find(outer);
        if (found == kTemplates.end()) row.Fail("unknown type " + type);
        std::string text = found->second + "<";
        const Strings arguments = split(type.substr(open + 1, type.size() - open - 2), ',');
        for (size_t i = 0; i < arguments.size(); ++i) text += (i ? ", " : "") + cpp(arguments[i], row);
        return text + ">";
    }

    const std::set<std::string>& declarations() const { return declarations_; }

private:
    std::map<std::string, std::string> known_;
    std::set<std::string> declarations_;
};

Component readComponent(const Row& row, const Types& types)
{
    Component component{row,        row["component"],       split(row["contexts"], ','),
                        {},         row["unique"] == "yes", {},
                        {},         row["index"],           row["sorted as"],
                        row["flag"]};
    if (component.name.empty() || !std::isupper(component.name.front()))
        row.Fail("a component's name begins with a capital");
    if (component.contexts.empty()) row.Fail(component.name + " is in no context");
    for (const std::string& context : component.contexts)
        if (std::find(kContexts.begin(), kContexts.end(), context) == kContexts.end())
            row.Fail("unknown context " + context);
    for (const std::string& field : split(row["fields"], ',')) {
        const size_t colon = field.find(':');
        if (colon == std::string::npos) row.Fail("a field is written Name:type, not \"" + field + "\"");
        component.fields.push_back({field.substr(0, colon), types.cpp(field.substr(colon + 1), row)});
    }
    for (const std::string& event : split(row["events"], ',')) {
        std::istringstream words(event);
        std::string target, kind;
        EventDeclaration declaration{false, false, 0};
        words >> target >> kind >> declaration.priority;
        if ((target != "self" && target != "any") || (kind != "added" && kind != "removed"))
            row.Fail("an event is \"self\" or \"any\", then \"added\" or \"removed\", not \"" + event + "\"");
        declaration.any = target == "any";
        declaration.removed = kind == "removed";
        component.events.push_back(declaration);
    }
    for (const std::string& cleanup : split(row["cleanup"], ',')) {
        std::istringstream words(cleanup);
        Cleanup parsed{};
        std::string mode;
        words >> parsed.context >> mode >> parsed.order;
        if (!component.isIn(parsed.context) || (mode != "remove" && mode != "destroy"))
            row.Fail("a cleanup is a context of the component, then \"remove\" or \"destroy\", not \"" + cleanup +
                     "\"");
        parsed.destroy = mode == "destroy";
        component.cleanups.push_back(parsed);
    }
    if (!component.index.empty() && component.index != "primary" && component.index != "plain")
        row.Fail("an index is \"primary\" or \"plain\"");
    if (!component.index.empty() && component.isFlag()) row.Fail("a flag has no value for an index");
    if (component.sortKey.empty()) component.sortKey = component.name + "Component";
    if (component.flagAccessor.empty()) component.flagAccessor = "is" + component.name;
    return component;
}

// ---- one context

struct EventSystem {
    const Component* component;
    EventDeclaration event;
    size_t declared;       // its place among the events of the component
    std::string name;      // AnyActiveBattleRemoved
    std::string operation; // OnAnyActiveBattleRemoved
};

struct Slot {
    std::string name;
    std::string sortKey;
    const Component* component; // nullptr for the listeners of an event
};

struct ContextModel {
    std::string name;
    std::vector<const Component*> components;
    std::vector<EventSystem> events;
    std::vector<Slot> slots; // by component id

    std::string entity() const { return name + "Entity"; }
    std::string lookup() const { return name + "ComponentsLookup"; }
    std::string id(const std::string& component) const { return lookup() + "::" + component; }
};

ContextModel makeContext(const std::string& name, const std::vector<Component>& all)
{
    ContextModel context{name, {}, {}, {}};
    for (const Component& component : all) {
        if (!component.isIn(name)) continue;
        context.components.push_back(&component);
        context.slots.push_back({component.name, component.sortKey, &component});
        for (size_t i = 0; i < component.events.size(); ++i) {
            const EventDeclaration& event = component.events[i];
            const std::string plain =
                std::string(event.any ? "Any" : "") + component.name + (event.removed ? "Removed" : "");
            const std::string full = (component.contexts.size() > 1 ? name : "") + plain;
            context.events.push_back({&component, event, i, full, "On" + plain});
            context.slots.push_back({full + "Listener", full + "ListenerComponent", nullptr});
        }
    }
    // Ids follow the names of the component classes; they count for nothing but a fixed order.
    std::sort(context.slots.begin(), context.slots.end(),
              [](const Slot& a, const Slot& b) { return folded(a.sortKey) < folded(b.sortKey); });
    for (size_t i = 1; i < context.slots.size(); ++i)
        if (context.slots[i].name == context.slots[i - 1].name && context.slots[i].component)
            context.slots[i].component->row.Fail("a second component " + context.slots[i].name);
    std::stable_sort(context.events.begin(), context.events.end(), [](const EventSystem& a, const EventSystem& b) {
        const auto key = [](const EventSystem& e) {
            return std::tuple(e.event.priority, folded(e.component->name), e.declared);
        };
        return key(a) < key(b);
    });
    return context;
}

// ---- writing

/// Leaves a file alone that wouldn't change, so that nothing is compiled for it.
void WriteFile(const fs::path& path, const std::string& text)
{
    const std::string full = "// Made by tools/generate.cpp from src/ecs/schema.\n" + text;
    std::ifstream old(path);
    if (old && std::string(std::istreambuf_iterator<char>(old), {}) == full) return;
    std::ofstream(path) << full;
}

std::string parameters(const Component& component)
{
    std::string text;
    for (const Field& field : component.fields)
        text += (text.empty() ? "" : ", ") + field.type + " new" + char(std::toupper(field.name.front())) +
                field.name.substr(1);
    return text;
}

std::string valueFromParameters(const Component& component)
{
    std::string text;
    for (const Field& field : component.fields)
        text += (text.empty() ? "" : ", ") + std::string("std::move(new") + char(std::toupper(field.name.front())) +
                field.name.substr(1) + ")";
    return component.isRecord() ? component.valueType() + "{" + text + "}" : text;
}

bool isCheapToCopy(const std::string& type)
{
    static const std::set<std::string> kCheap{"bool",           "int32_t",         "int64_t",      "float",
                                              "double",         "host::Vec2",      "host::Vec2i",  "host::DateTime",
                                              "host::TimeSpan", "::GameEntityRef", "::UiEntityRef"};
    return kCheap.contains(type) || type.ends_with('*') || (type.starts_with("::") && type != "::ContentId");
}

std::string readerType(const Component& component)
{
    const std::string type = component.valueType();
    return !component.isRecord() && isCheapToCopy(type) ? type : "const " + type + "&";
}

/// countOr(1), for values that are cheap to copy.
std::string readerOr(const Component& component)
{
    const std::string type = component.valueType(), reader = lowered(component.name);
    if (readerType(component) != type) return "";
    return "    " + type + " " + reader + "Or(" + type + " otherwise) const { return has" + component.name + "() ? " +
           reader + "() : otherwise; }\n";
}

void WriteEnums(const fs::path& out, const std::vector<Row>& enums)
{
    std::string header = "#pragma once\n\n#include \"host/data/enum_names.h\"\n\n";
    std::string source = "#include \"ecs/enums.h\"\n\n";
    for (const Row& row : enums) {
        const std::string& name = row["enumeration"];
        std::string entries, names;
        for (const std::string& value : split(row["values"], ',')) {
            const size_t space = value.find(' ');
            if (space == std::string::npos) row.Fail("a value is written \"Name number\", not \"" + value + "\"");
            entries += "    " + value.substr(0, space) + " = " + value.substr(space + 1) + ",\n";
            names += "    {\"" + value.substr(0, space) + "\", " + value.substr(space + 1) + "},\n";
        }
        const std::string base = row["kept as"].empty() ? "int32_t" : row["kept as"];
        header += "enum class " + name + " : " + base + " {\n" + entries + "};\n";
        header += "std::span<const host::EnumEntry> enumEntries(" + name + ");\n\n";
        source += "static constexpr host::EnumEntry k" + name + "[]{\n" + names + "};\n";
        source += "std::span<const host::EnumEntry> enumEntries(" + name + ") { return k" + name + "; }\n\n";
    }
    WriteFile(out / "enums.h", header);
    WriteFile(out / "enums.cpp", source);
}

void WriteTypes(const fs::path& out, const Types& types)
{
    std::string text = "#pragma once\n\n#include \"ecs/enums.h\"\n#include \"ecs/reference.h\"\n";
    for (const std::string& line : types.declarations())
        if (line.starts_with('#')) text += line + "\n";
    text += "\n#include <deque>\n#include <map>\n#include <memory>\n#include <optional>\n#include <set>\n#include "
            "<string>\n"
            "#include <vector>\n\n";
    for (const std::string& line : types.declarations())
        if (!line.starts_with('#')) text += line + "\n";
    for (const char* context : {"App", "Game", "Ui"})
        text += std::string("class ") + context + "Entity;\nusing " + context + "EntityRef = ecs::Ref<" + context +
                "Entity>;\n";
    WriteFile(out / "types.h", text);
}

/// Components with several fields are records; one that lives in several contexts is the same record in each.
void WriteRecords(const fs::path& out, const std::vector<Component>& components)
{
    std::string text = "#pragma once\n\n#include \"ecs/types.h\"\n\n";
    for (const Component& component : components) {
        if (!component.isRecord()) continue;
        text += "struct " + component.valueType() + " {\n";
        for (const Field& field : component.fields) text += "    " + field.type + " " + field.name + "{};\n";
        text += "};\n";
    }
    WriteFile(out / "records.h", text);
}

void WriteListeners(const fs::path& out, const ContextModel& context)
{
    std::string text =
        "#pragma once\n\n#include \"ecs/entity.h\"\n#include \"ecs/types.h\"\n\nclass " + context.entity() + ";\n\n";
    for (const EventSystem& event : context.events) {
        const size_t id = size_t(std::find_if(context.slots.begin(), context.slots.end(),
                                              [&](const Slot& slot) { return slot.name == event.name + "Listener"; }) -
                                 context.slots.begin());
        text += "struct I" + event.name + "Listener {\n    using Entity = " + context.entity() +
                ";\n    static constexpr ecs::ComponentId kComponent = " + std::to_string(id) +
                ";\n    static constexpr bool kAny = " + (event.event.any ? "true" : "false") + ";\n    virtual void " +
                event.operation + "(" + context.entity() + "& entity";
        std::string types = context.entity() + "&";
        if (!event.event.removed)
            for (const Field& field : event.component->fields) {
                const std::string type = isCheapToCopy(field.type) ? field.type : "const " + field.type + "&";
                types += ", " + type;
                text += ", " + type + " " + lowered(field.name);
            }
        // For those who only want to hear that something happened, whatever the operation is called.
        text += ") = 0;\n    template <class Base>\n    struct Relay final : Base {\n        void " + event.operation +
                "(" + types + ") override { this->Tell(); }\n    };\n";
        text += "\nprotected:\n    ~I" + event.name + "Listener() = default;\n};\n";
    }
    WriteFile(out / (folded(context.name) + "_listeners.h"), text);
}

std::string indexType(const ContextModel& context, const Component& component)
{
    return std::string("ecs::") + (component.index == "primary" ? "PrimaryIndex<" : "MultiIndex<") + context.entity() +
           ", " + component.fields.front().type + ">";
}

std::set<std::string> contextTemplates(const ContextModel& context)
{
    std::set<std::string> types{"ecs::ContextOf<" + context.entity() + ">"};
    for (const Component* component : context.components)
        if (!component->index.empty()) types.insert(indexType(context, *component));
    return types;
}

void WriteEntityHeader(const fs::path& out, const ContextModel& context)
{
    std::string text = "#pragma once\n\n#include \"ecs/context.h\"\n#include \"ecs/entity_index.h\"\n#include \"ecs/" +
                       folded(context.name) + "_listeners.h\"\n#include \"ecs/records.h\"\n\n";
    text += "struct " + context.lookup() + " {\n";
    for (size_t id = 0; id < context.slots.size(); ++id)
        text += "    static constexpr ecs::ComponentId " + context.slots[id].name + " = " + std::to_string(id) + ";\n";
    text += "    static constexpr int TotalComponents = " + std::to_string(context.slots.size()) + ";\n};\n\n";

    text += "\nclass " + context.entity() + " final : public ecs::Entity {\npublic:\n    using Entity::Entity;\n";
    for (const Component* component : context.components) {
        const std::string& name = component->name;
        const std::string id = context.id(name);
        text += "\n";
        if (component->isFlag()) {
            text += "    bool " + component->flagAccessor + "() const { return has(" + id + "); }\n";
            text += "    void " + component->flagAccessor + "(bool value);\n";
            continue;
        }
        text += "    bool has" + name + "() const { return has(" + id + "); }\n";
        text += "    " + readerType(*component) + " " + lowered(name) + "() const { return *static_cast<" +
                component->valueType() + " const*>(value(" + id + ")); }\n";
        text += "    " + component->valueType() + "& Edit" + name + "();\n";
        text += "    void Add" + name + "(" + parameters(*component) + ");\n";
        text += "    void Replace" + name + "(" + parameters(*component) + ");\n";
        text += "    void Remove" + name + "();\n";
        text += "    void TryRemove" + name + "() { if (has(" + id + ")) Remove" + name + "(); }\n";
        text += readerOr(*component);
    }
    for (const EventSystem& event : context.events) {
        const std::string name = event.name + "Listener";
        const std::string id = context.id(name);
        text += "\n    bool has" + name + "() const { return has(" + id + "); }\n";
        text += "    void Add" + name + "(I" + name + "& listener);\n";
        text += "    void Remove" + name + "(I" + name + "& listener, bool removeComponentWhenEmpty = true);\n";
    }
    text += "};\n\n";

    text += "struct " + context.name + "Matcher {\n";
    for (const Slot& slot : context.slots)
        text += "    static constexpr ecs::Single " + slot.name + "{" + context.id(slot.name) + "};\n";
    text += "};\n\n";

    // Made once, in the context's own file, and not again in every file that includes this one.
    for (const std::string& type : contextTemplates(context)) text += "extern template class " + type + ";\n";
    text +=
        "\n/// Unique components are reached through their context. Clearing one here destroys the entity that holds "
        "it.\n";
    text += "class " + context.name + "Context final : public ecs::ContextOf<" + context.entity() + "> {\npublic:\n";
    text +=
        "    explicit " + context.name + "Context(Contexts& contexts);\n    ~" + context.name + "Context() override;\n";
    for (const Component* component : context.components) {
        const std::string& name = component->name;
        const std::string id = context.id(name);
        if (component->unique) {
            const std::string entity = lowered(name) + "Entity";
            text += "\n    " + context.entity() + "* " + entity + "() const { return uniqueEntity(" + id + "); }\n";
            if (component->isFlag()) {
                text += "    bool " + component->flagAccessor + "() const { return " + entity + "() != nullptr; }\n";
                text += "    void " + component->flagAccessor + "(bool value) { SetUniqueFlag(" + id + ", value); }\n";
            } else {
                text += "    bool has" + name + "() const { return " + entity + "() != nullptr; }\n";
                text += "    " + readerType(*component) + " " + lowered(name) + "() const { return holder(" + id +
                        ")." + lowered(name) + "(); }\n";
                text += "    " + context.entity() + "& Set" + name + "(" + parameters(*component) + ");\n";
                text += "    void Replace" + name + "(" + parameters(*component) + ");\n";
                text += "    void Remove" + name + "() { Destroy(holder(" + id + ")); }\n";
                text += "    void TryRemove" + name + "() { if (has" + name + "()) Remove" + name + "(); }\n";
                text += readerOr(*component);
            }
        }
        if (!component->index.empty()) {
            const Field& key = component->fields.front();
            const bool primary = component->index == "primary";
            const std::string argument = isCheapToCopy(key.type) ? key.type : "const " + key.type + "&";
            text += "\n    " +
                    (primary ? context.entity() + "* GetEntityWith"
                             : "const std::vector<" + context.entity() + "*>& GetEntitiesWith") +
                    name + "(" + argument + " " + lowered(key.name) + ")" + (primary ? " const" : "") + " { return by" +
                    name + "_.find(" + lowered(key.name) + "); }\n";
        }
    }
    text += "\nprivate:\n";
    for (const Component* component : context.components)
        if (!component->index.empty())
            text += "    " + indexType(context, *component) + " by" + component->name + "_;\n";
    text += "};\n";
    WriteFile(out / (folded(context.name) + ".h"), text);
}

/// What a context needs to know of its components, and the accessors that store values, in a few files of like size.
void WriteEntitySources(const fs::path& out, const ContextModel& context, int files)
{
    std::vector<std::string> parts(size_t(files),
                                   "#include \"ecs/" + folded(context.name) + ".h\"\n#include \"ecs/print.h\"\n\n");
    std::string infos;
    for (size_t i = 0; i < context.slots.size(); ++i) {
        const Slot& slot = context.slots[i];
        const bool isFlag = slot.component && slot.component->isFlag();
        infos += "    {\"" + slot.name + "\", " + (isFlag ? "nullptr" : "Print" + context.name + slot.name) + "},\n";
    }

    std::string declarations;
    for (size_t i = 0; i < context.slots.size(); ++i) {
        const Slot& slot = context.slots[i];
        const std::string id = context.id(slot.name);
        const std::string member = context.entity() + "::";
        std::string& part = parts[i * size_t(files) / context.slots.size()];
        if (slot.component && slot.component->isFlag()) {
            part +=
                "void " + member + slot.component->flagAccessor + "(bool value) { SetFlag(" + id + ", value); }\n\n";
            continue;
        }
        const std::string print = "void Print" + context.name + slot.name + "(std::string& out, const void* value)";
        declarations += print + ";\n";
        if (!slot.component) {
            part += print + "\n{\n    ecs::PrintListeners(out, value);\n}\n\n";
            part += "void " + member + "Add" + slot.name + "(I" + slot.name + "& listener) { AddListener(" + id +
                    ", &listener); }\n\n";
            part += "void " + member + "Remove" + slot.name + "(I" + slot.name +
                    "& listener, bool removeComponentWhenEmpty)\n{\n    RemoveListener(" + id +
                    ", &listener, removeComponentWhenEmpty);\n}\n\n";
            continue;
        }
        const Component& component = *slot.component;
        part += print + "\n{\n    const auto& component = *static_cast<" + component.valueType() + " const*>(value);\n";
        if (component.isRecord()) {
            std::string opening = "{";
            for (const Field& field : component.fields) {
                part += "    out += R\"(" + opening + "\"" + field.name + "\":)\";\n    ecs::Print(out, component." +
                        field.name + ");\n";
                opening = ",";
            }
            part += "    out += '}';\n}\n\n";
        } else {
            part += "    ecs::Print(out, component);\n}\n\n";
        }
        part += component.valueType() + "& " + member + "Edit" + slot.name + "() { return *static_cast<" +
                component.valueType() + "*>(Edit(" + id + ")); }\n\n";
        part += "void " + member + "Remove" + slot.name + "() { Remove(" + id + "); }\n\n";
        const char* replace = readerType(component) == component.valueType() ? "Overwrite" : "Replace";
        for (const auto& [verb, operation] : {std::pair("Add", "Add"), std::pair("Replace", replace)})
            part += "void " + context.entity() + "::" + verb + component.name + "(" + parameters(component) +
                    ")\n{\n    " + operation + "<" + component.valueType() + ">(" + context.id(component.name) + ", " +
                    valueFromParameters(component) + ");\n}\n\n";
        if (!component.unique) continue;
        std::string arguments;
        for (const Field& field : component.fields)
            arguments += (arguments.empty() ? "" : ", ") + std::string("std::move(new") +
                         char(std::toupper(field.name.front())) + field.name.substr(1) + ")";
        part += context.entity() + "& " + context.name + "Context::Set" + component.name + "(" + parameters(component) +
                ")\n{\n    if (uniqueEntity(" + context.id(component.name) + ")) FailUnique(" +
                context.id(component.name) + ");\n    " + context.entity() +
                "& entity = CreateEntity();\n    entity.Add" + component.name + "(" + arguments +
                ");\n    return entity;\n}\n\n";
        part += "void " + context.name + "Context::Replace" + component.name + "(" + parameters(component) +
                ")\n{\n    if (" + context.entity() + "* entity = " + lowered(component.name) +
                "Entity())\n        entity->Replace" + component.name + "(" + arguments + ");\n    else\n        Set" +
                component.name + "(" + arguments + ");\n}\n\n";
    }

    std::string& last = parts.back();
    last += declarations + "\nstatic constexpr std::array<ecs::ComponentInfo, " + context.lookup() +
            "::TotalComponents> k" + context.name + "Components{{\n" + infos + "}};\n\n";
    last += context.name + "Context::" + context.name + "Context(Contexts& contexts)\n    : ContextOf(contexts, \"" +
            context.name + "\", k" + context.name + "Components)";
    for (const Component* component : context.components) {
        if (component->index.empty()) continue;
        const Field& key = component->fields.front();
        last += ",\n      by" + component->name + "_(*this, " + context.name + "Matcher::" + component->name + "(), " +
                context.id(component->name) + ", [](const void* value) -> const " + key.type +
                "& { return static_cast<" + component->valueType() + " const*>(value)" +
                (component->isRecord() ? "->" + key.name : "[0]") + "; })";
    }
    last += "\n{}\n" + context.name + "Context::~" + context.name + "Context() = default;\n\n";
    for (const std::string& type : contextTemplates(context)) last += "template class " + type + ";\n";
    for (int i = 0; i < files; ++i)
        WriteFile(out / (folded(context.name) + (files > 1 ? "_" + std::to_string(i + 1) : "") + ".cpp"),
                  parts[size_t(i)]);
}

void WriteSystems(const fs::path& out, const std::vector<ContextModel>& contexts)
{
    std::string header = "#pragma once\n\n#include \"ecs/system.h\"\n\nclass Contexts;\n\n";
    std::string source = "#include \"ecs/systems.h\"\n#include \"ecs/contexts.h\"\n#include \"ecs/event_system.h\"\n\n";
    for (const ContextModel& context : contexts) {
        if (!context.events.empty()) {
            header += "/// Tells listeners what changed, once a frame.\nclass " + context.name +
                      "EventSystems final : public ecs::Feature {\npublic:\n    explicit " + context.name +
                      "EventSystems(Contexts& contexts);\n};\n\n";
            source += context.name + "EventSystems::" + context.name + "EventSystems(Contexts& contexts)\n{\n";
            for (const EventSystem& event : context.events) {
                const std::string listener = "I" + event.name + "Listener";
                std::string arguments = "entity";
                if (!event.event.removed) {
                    const std::string value = "entity." + lowered(event.component->name) + "()";
                    if (event.component->fields.size() == 1) arguments += ", " + value;
                    if (event.component->isRecord())
                        for (const Field& field : event.component->fields) arguments += ", " + value + "." + field.name;
                }
                source += "    ecs::AddEventSystem<" + context.entity() + ">(*this, contexts." + lowered(context.name) +
                          ", \"" + event.name + "EventSystem\", " + context.id(event.component->name) + ", " +
                          context.id(event.name + "Listener") + ", " +
                          (event.event.any ? "ecs::Target::Any" : "ecs::Target::Self") + ", " +
                          (event.event.removed ? "ecs::Change::Removed" : "ecs::Change::Added") +
                          ",\n        [](void* listener, " + context.entity() + "& entity) { static_cast<" + listener +
                          "*>(listener)->" + event.operation + "(" + arguments + "); });\n";
            }
            source += "}\n\n";
        }

        std::vector<std::pair<int, std::string>> cleanups;
        for (const Component* component : context.components)
            for (const Cleanup& cleanup : component->cleanups)
                if (cleanup.context == context.name)
                    cleanups.emplace_back(cleanup.order, "    AddNamed<ecs::OneFrameSystem<" + context.entity() +
                                                             ">>(\"" + (cleanup.destroy ? "Destroy" : "Remove") +
                                                             component->name + context.name + "System\", contexts." +
                                                             lowered(context.name) + ", " +
                                                             context.id(component->name) + ", " +
                                                             (cleanup.destroy ? "true" : "false") + ");\n");
        if (cleanups.empty()) continue;
        std::sort(cleanups.begin(), cleanups.end());
        header += "/// Ends what lives for one frame.\nclass " + context.name +
                  "CleanupSystems final : public ecs::Feature {\npublic:\n    explicit " + context.name +
                  "CleanupSystems(Contexts& contexts);\n};\n\n";
        source += context.name + "CleanupSystems::" + context.name + "CleanupSystems(Contexts& contexts)\n{\n";
        for (const auto& [order, line] : cleanups) source += line;
        source += "}\n\n";
    }
    WriteFile(out / "systems.h", header);
    WriteFile(out / "systems.cpp", source);
}

void Generate(const fs::path& schema, const fs::path& out)
{
    const std::vector<Row> enums = readTable(schema / "enums.tsv");
    const Types types(readTable(schema / "types.tsv"), enums);
    std::vector<Component> components;
    for (const Row& row : readTable(schema / "components.tsv")) components.push_back(readComponent(row, types));

    fs::create_directories(out);
    WriteEnums(out, enums);
    WriteTypes(out, types);
    WriteRecords(out, components);
    std::vector<ContextModel> contexts;
    for (const std::string& name : kContexts) contexts.push_back(makeContext(name, components));
    for (const ContextModel& context : contexts) {
        WriteListeners(out, context);
        WriteEntityHeader(out, context);
        WriteEntitySources(out, context, context.slots.size() > 200 ? 4 : 1);
    }
    WriteSystems(out, contexts);
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 3) {
        std::cerr << "generate SCHEMA OUT\n";
        return 2;
    }
    try {
        Generate(argv[1], fs::path(argv[2]) / "ecs");
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
