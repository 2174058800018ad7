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
    // Only the file's name without its folder, so messages read like "components.tsv:12: reason".
    std::string file;
    // Counts from 1 and includes blank lines, so it matches what an editor shows.
    int line;
    // Holds an entry for every column of the table's first line; a row that ends early has empty
    // strings for the rest.
    std::map<std::string, std::string> cells;

    // Throws std::out_of_range when the table has no such column. An empty cell is no error here,
    // so each reader decides whether it may be empty.
    const std::string& operator[](const std::string& column) const { return cells.at(column); }
    // Being [[noreturn]], it lets callers go straight on after a check, as Types::Cpp does when it
    // uses `found` right after its test.
    [[noreturn]] void Fail(const std::string& reason) const
    {
        throw std::runtime_error(file + ":" + std::to_string(line) + ": " + reason);
    }
};

// Strips spaces only, not tabs. Text of nothing but spaces gives "", and that case must be told
// apart first because `from` would be npos.
std::string Trimmed(const std::string& text)
{
    const size_t from = text.find_first_not_of(' ');
    return from == std::string::npos ? "" : text.substr(from, text.find_last_not_of(' ') - from + 1);
}

/// Splits at the commas that stand outside of <…>.
Strings Split(const std::string& text)
{
    Strings parts;
    int depth = 0;
    std::string part;
    for (char c : text) {
        // Commas count only at depth 0, so "map<a,b>, c" gives "map<a,b>" and "c". The brackets
        // stay in the part for Types::Cpp to open later.
        depth += c == '<' ? 1 : c == '>' ? -1 : 0;
        if (c == ',' && depth == 0) {
            parts.push_back(Trimmed(part));
            part.clear();
        } else {
            part += c;
        }
    }
    // Without this the last part would be lost, as no comma follows it. Empty text gives no parts
    // and a comma at the end adds none, but an empty part between two commas is kept as "".
    if (!Trimmed(part).empty()) parts.push_back(Trimmed(part));
    return parts;
}

// The first line that isn't empty names the columns; each later one becomes a Row with its cells
// found by those names, so columns may stand in any order.
std::vector<Row> ReadTable(const fs::path& path)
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
        // getline yields no cell for an empty end of line: "a\tb\t" gives two cells, not three.
        // Rows can thus come out shorter than the header without being wrong.
        for (std::string cell; std::getline(stream, cell, '\t');) cells.push_back(Trimmed(cell));
        if (header.empty()) {
            header = cells;
            continue;
        }
        Row row{path.filename().string(), line, {}};
        if (cells.size() > header.size()) row.Fail("has more cells than the first line");
        // Fills the missing cells at the end with "", so that Row::operator[] finds every column.
        // Longer rows have already failed, so nothing is cut off here.
        cells.resize(header.size());
        for (size_t i = 0; i < header.size(); ++i) row.cells[header[i]] = cells[i];
        rows.push_back(std::move(row));
    }
    return rows;
}

// ---- the model

const Strings kContexts{"App", "Audio", "Game", "Init", "Input", "Service", "Ui"};

// One value of a component. The order of the fields in the table is kept everywhere: in the
// record, the parameters and the arguments, which are matched by position.
struct Field {
    std::string name;
    std::string type; // C++
    // Must be noted while reading, since `type` holds only C++ text by then and a reference to an
    // entity begins with "::" as well.
    bool isEnumeration = false;
};

struct EventDeclaration {
    // True gives the listener's name the prefix "Any" and its system Target::Any; false gives
    // Target::Self.
    bool any;
    bool removed;
    // Systems with smaller numbers come first in the context's feature. It is 0 when the table
    // gives none.
    int priority;
};

// Asks for a system that ends the component, or its whole entity, in one context.
struct Cleanup {
    std::string context;
    bool destroy;
    // Places the system among all cleanups of the context, in ascending order, not just among
    // those of this component.
    int order;
};

// One row of the component table after ReadComponent has checked it. Later code relies on those
// checks: contexts are known, names aren't empty, and an indexed component has at least one field.
struct Component {
    // A copy, kept so that checks made after reading can still name the file and line.
    Row row;
    std::string name;
    Strings contexts;
    std::vector<Field> fields;
    bool unique = false;
    std::vector<EventDeclaration> events;
    std::vector<Cleanup> cleanups;
    std::string index; // "", "primary" or "plain"
    // Decides the component's place among the ids of its context, compared without regard to case.
    // Never empty after reading: the default is the name with "Component" behind it.
    std::string sortKey;
    // The name of both getter and setter of a flag, "isActive" for Active by default. Components
    // with fields don't use it.
    std::string flagAccessor;

    // A component without fields has no value: it is either there or not. Code that needs
    // valueType() or the first field must rule this case out first.
    bool isFlag() const { return fields.empty(); }
    bool isRecord() const { return fields.size() > 1; }
    bool isKind() const { return fields.size() == 1 && fields.front().isEnumeration; }
    // What is stored in the entity's cell. Position with two fields is kept as PositionComponent,
    // while a component with one field is kept as the bare type of that field. Not to be called
    // for a flag, which has no front().
    std::string valueType() const { return isRecord() ? name + "Component" : fields.front().type; }
    bool IsIn(const std::string& context) const
    {
        return std::find(contexts.begin(), contexts.end(), context) != contexts.end();
    }
};

// Changes the first letter only: "MaxHealth" becomes "maxHealth". The name must not be empty.
std::string Lowered(std::string name)
{
    name.front() = char(std::tolower(name.front()));
    return name;
}

// Lowers every letter, for file names and for sorting without regard to case.
std::string Folded(std::string text)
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
            // When a type is listed twice, the later row counts.
            known_[row["type"]] = row["kept as"];
            // Several types may name the same declaration; the set keeps it once and makes the
            // output independent of the order of the rows.
            if (!row["declared by"].empty()) declarations_.insert(row["declared by"]);
        }
        for (const Row& row : enums) enumerations_.insert(row["enumeration"]);
    }

    bool IsEnumeration(const std::string& type) const { return enumerations_.contains(type); }

    // Translates a type from the tables, calling itself for the arguments of templates:
    // "list<GameEntityRef>" becomes "std::vector<::GameEntityRef>". An unknown name at any depth
    // fails with the row it came from.
    std::string Cpp(const std::string& type, const Row& row) const
    {
        const size_t open = type.find('<');
        if (open == std::string::npos) {
            // The leading "::" is more than a scope: IsCheapToCopy later recognises enumerations
            // and references by it.
            if (type.ends_with("EntityRef") || IsEnumeration(type)) return "::" + type;
            const auto found = known_.find(type);
            if (found == known_.end()) row.Fail("unknown type " + type);
            return found->second;
        }
        static const std::map<std::string, std::string> kTemplates{
            {"list", "std::vector"}, {"array", "std::vector"}, {"queue", "std::deque"},      {"set", "std::set"},
            {"map", "std::map"},     {"pair", "std::pair"},    {"optional", "std::optional"}};
        const std::string outer = type.substr(0, open);
        // The arguments are dropped and the bare name is looked up in the type table, so it needs
        // a row of its own there.
        if (outer == "pool" || outer == "completionsource") return Cpp(outer, row); // they know what they hold
        const auto found = kTemplates.find(outer);
        if (found == kTemplates.end()) row.Fail("unknown type " + type);
        std::string text = found->second + "<";
        // Takes what stands between the first '<' and the last character, which is taken to be its
        // '>'. For "list<Foo>", `open` is 4 and the size 9, so 3 characters from 5 on give "Foo".
        const Strings arguments = Split(type.substr(open + 1, type.size() - open - 2));
        for (size_t i = 0; i < arguments.size(); ++i) text += (i ? ", " : "") + Cpp(arguments[i], row);
        return text + ">";
    }

    const std::set<std::string>& declarations() const { return declarations_; }

private:
    std::map<std::string, std::string> known_;
    std::set<std::string> enumerations_;
    std::set<std::string> declarations_;
};

// Cuts at the first colon. Neither side is trimmed, so a space after the colon would become part
// of the type's name.
Field ReadField(const std::string& text, const Row& row, const Types& types)
{
    const size_t colon = text.find(':');
    if (colon == std::string::npos) row.Fail("a field is written Name:type, not \"" + text + "\"");
    const std::string type = text.substr(colon + 1);
    return {text.substr(0, colon), types.Cpp(type, row), types.IsEnumeration(type)};
}

// Reads "any removed 5" as {true, true, 5}. The priority may be left out, and stays 0 then.
EventDeclaration ReadEvent(const std::string& text, const Row& row)
{
    std::istringstream words(text);
    std::string target, kind;
    int priority = 0;
    words >> target >> kind >> priority;
    if ((target != "self" && target != "any") || (kind != "added" && kind != "removed"))
        row.Fail("an event is \"self\" or \"any\", then \"added\" or \"removed\", not \"" + text + "\"");
    return {target == "any", kind == "removed", priority};
}

// Checks the context against those of the component, so ReadComponent must have filled `contexts`
// before it calls this.
Cleanup ReadCleanup(const std::string& text, const Component& component)
{
    std::istringstream words(text);
    std::string context, mode;
    int order = 0;
    words >> context >> mode >> order;
    if (!component.IsIn(context) || (mode != "remove" && mode != "destroy"))
        component.row.Fail("a cleanup is a context of the component, then \"remove\" or \"destroy\", not \"" + text +
                           "\"");
    return {context, mode == "destroy", order};
}

// Turns a row into a Component or fails with the first thing that's wrong. The simple columns are
// copied first, then checked; fields, events and cleanups follow, and defaults come last.
Component ReadComponent(const Row& row, const Types& types)
{
    Component component;
    component.row = row;
    component.name = row["component"];
    component.contexts = Split(row["contexts"]);
    component.unique = row["unique"] == "yes";
    component.index = row["index"];
    component.sortKey = row["sorted as"];
    component.flagAccessor = row["flag"];
    // Has to come before the next check, which looks at the first letter.
    if (component.name.empty()) row.Fail("its columns are separated by tabs");
    if (!std::isupper(component.name.front())) row.Fail("a component's name begins with a capital");
    if (component.contexts.empty()) row.Fail(component.name + " is in no context");
    // Anything but "yes" has been read as false above; this keeps a misspelt "Yes" from passing
    // silently as not unique.
    if (!component.unique && !row["unique"].empty())
        row.Fail("the column \"unique\" has \"yes\" or nothing, not \"" + row["unique"] + '"');
    for (const std::string& context : component.contexts)
        if (std::find(kContexts.begin(), kContexts.end(), context) == kContexts.end())
            row.Fail("unknown context " + context);
    for (const std::string& field : Split(row["fields"])) component.fields.push_back(ReadField(field, row, types));
    for (const std::string& event : Split(row["events"])) component.events.push_back(ReadEvent(event, row));
    for (const std::string& cleanup : Split(row["cleanup"]))
        component.cleanups.push_back(ReadCleanup(cleanup, component));
    if (!component.index.empty() && component.index != "primary" && component.index != "plain")
        row.Fail("an index is \"primary\" or \"plain\"");
    // Needs the fields read above. IndexType and ContextClass take the first field as key without
    // asking again.
    if (!component.index.empty() && component.isFlag()) row.Fail("a flag has no value for an index");
    if (component.sortKey.empty()) component.sortKey = component.name + "Component";
    if (component.flagAccessor.empty()) component.flagAccessor = "is" + component.name;
    return component;
}

// ---- one context

struct EventSystem {
    // Points into the vector that Generate owns, as do the other Component pointers of the model;
    // that vector must neither grow nor go away while contexts are in use.
    const Component* component;
    EventDeclaration event;
    size_t declared;       // its place among the events of the component
    std::string name;      // AnyActiveBattleRemoved
    std::string operation; // OnAnyActiveBattleRemoved

    std::string listener() const { return name + "Listener"; }
};

// One component id of a context. Listeners of an event are kept in a slot of their own, just like
// a component.
struct Slot {
    std::string name;
    std::string sortKey;
    const Component* component; // nullptr for the listeners of an event
};

// What the writers need to know of one context. `components` keeps the order of the table, while
// `events` and `slots` are sorted, and a slot's index is its id.
struct ContextModel {
    std::string name;
    std::vector<const Component*> components;
    std::vector<EventSystem> events;
    std::vector<Slot> slots; // by component id

    std::string entity() const { return name + "Entity"; }
    std::string lookup() const { return name + "ComponentsLookup"; }
    // The id's constant as written into the code, such as GameComponentsLookup::Health.
    std::string Id(const std::string& component) const { return lookup() + "::" + component; }
};

// Picks the components of one context and gives each of them a slot, and one more for each of its
// events. The result points into `all`.
ContextModel MakeContext(const std::string& name, const std::vector<Component>& all)
{
    ContextModel context{name, {}, {}, {}};
    for (const Component& component : all) {
        if (!component.IsIn(name)) continue;
        context.components.push_back(&component);
        context.slots.push_back({component.name, component.sortKey, &component});
        for (size_t i = 0; i < component.events.size(); ++i) {
            const EventDeclaration& event = component.events[i];
            const std::string plain =
                std::string(event.any ? "Any" : "") + component.name + (event.removed ? "Removed" : "");
            // A component in several contexts has the context's name put before its listeners, so
            // that their interfaces don't clash. For Health in Game and Ui, "any removed" gives
            // GameAnyHealthRemovedListener in Game, while the operation remains OnAnyHealthRemoved
            // in both.
            const std::string full = (component.contexts.size() > 1 ? name : "") + plain;
            context.events.push_back({&component, event, i, full, "On" + plain});
            context.slots.push_back({full + "Listener", full + "ListenerComponent", nullptr});
        }
    }
    // Ids follow the names of the component classes; they count for nothing but a fixed order.
    std::sort(context.slots.begin(), context.slots.end(),
              [](const Slot& a, const Slot& b) { return Folded(a.sortKey) < Folded(b.sortKey); });
    // Sorting has brought equal keys together, so neighbours are compared. Slots of listeners have
    // no row to report, hence the test of `component`.
    for (size_t i = 1; i < context.slots.size(); ++i)
        if (context.slots[i].name == context.slots[i - 1].name && context.slots[i].component)
            context.slots[i].component->row.Fail("a second component " + context.slots[i].name);
    // Priority decides first, then the component's name, then the place in its row, so the order
    // of the systems doesn't hang on the order of the table's rows.
    std::stable_sort(context.events.begin(), context.events.end(), [](const EventSystem& a, const EventSystem& b) {
        const auto key = [](const EventSystem& e) {
            return std::tuple(e.event.priority, Folded(e.component->name), e.declared);
        };
        return key(a) < key(b);
    });
    return context;
}

// ---- writing

using Words = std::map<std::string, std::string>;

/// The code with a word in place of each $Name; of several names that fit, the longest one counts.
std::string Filled(std::string_view code, const Words& words)
{
    std::string text;
    // `code` is always what is left to read. Words go straight into `text` and aren't searched
    // again, so a '$' inside a word's text would stay as it is.
    for (size_t at = code.find('$'); at != code.npos; at = code.find('$')) {
        text += code.substr(0, at);
        code.remove_prefix(at + 1);
        // Going backwards through a sorted map meets a longer name before its own beginning: in
        // "$KeyType", "KeyType" is tried before "Key". Walking forwards would put in Key and leave
        // "Type" behind.
        const auto word = std::find_if(words.rbegin(), words.rend(),
                                       [&](const auto& known) { return code.starts_with(known.first); });
        // A logic_error and not Row::Fail, since the template and the words given for it disagree.
        // Words that may be empty must therefore still be set.
        if (word == words.rend()) throw std::logic_error("no word for $" + std::string(code.substr(0, 20)));
        text += word->second;
        code.remove_prefix(word->first.size());
    }
    return text += code;
}

/// Leaves a file alone that wouldn't change, so that nothing is compiled for it.
void WriteFile(const fs::path& path, const std::string& text)
{
    // The first line takes part in the comparison, so changing it rewrites every file.
    const std::string full = "// Made by tools/generate.cpp from src/ecs/schema.\n" + text;
    std::ifstream old(path);
    if (old && std::string(std::istreambuf_iterator<char>(old), {}) == full) return;
    std::ofstream(path) << full;
}

// Judges by the text of the C++ type. "::Rarity" and pointers count as cheap, "std::string" and
// the containers don't. A new small type from the type table must be added to the set, or it's
// passed by reference.
bool IsCheapToCopy(const std::string& type)
{
    static const std::set<std::string> kCheap{"bool",           "int32_t",         "int64_t",      "float",
                                              "double",         "host::Vec2",      "host::Vec2i",  "host::DateTime",
                                              "host::TimeSpan", "::GameEntityRef", "::UiEntityRef"};
    return kCheap.contains(type) || type.ends_with('*') || (type.starts_with("::") && type != "::ContentId");
}

std::string ParameterType(const std::string& type) { return IsCheapToCopy(type) ? type : "const " + type + "&"; }

/// Other values are returned as references to their cell.
bool IsReadByCopy(const Component& component)
{
    // Decides three things together: what the getter returns, whether there is an accessor with a
    // fallback value, and whether Replace is done with Overwrite. Flags and records are never read
    // by copy.
    return component.fields.size() == 1 && IsCheapToCopy(component.fields.front().type);
}

/// Words for the code about one component in one context.
Words WordsFor(const ContextModel& context, const Component& component)
{
    Words words{{"Name", component.name},     {"name", Lowered(component.name)}, {"Id", context.Id(component.name)},
                {"Entity", context.entity()}, {"Context", context.name},         {"Flag", component.flagAccessor}};
    // Flags stop here, as valueType() needs a field. Their templates use none of the words below.
    if (component.isFlag()) return words;
    std::string parameters, arguments;
    for (const Field& field : component.fields) {
        // The field "count" becomes the parameter "newCount", which can't be mistaken for the
        // getter of the same name.
        const std::string name = "new" + std::string(1, char(std::toupper(field.name.front()))) + field.name.substr(1);
        const char* comma = parameters.empty() ? "" : ", ";
        parameters += comma + field.type + " " + name;
        // Parameters are taken by value and moved on, so each template may use $Arguments or $Made
        // only once on any path.
        arguments += comma + ("std::move(" + name + ")");
    }
    words["Parameters"] = parameters;
    words["Arguments"] = arguments;
    // For fields x and y of Position this is "PositionComponent{std::move(newX),
    // std::move(newY)}"; for a single field it is just the moved parameter.
    words["Made"] = component.isRecord() ? component.valueType() + "{" + arguments + "}" : arguments;
    words["Type"] = component.valueType();
    words["Reader"] = IsReadByCopy(component) ? component.valueType() : "const " + component.valueType() + "&";
    return words;
}

/// Words for the code about the listeners of one event.
Words WordsFor(const ContextModel& context, const std::string& listener)
{
    // `listener` must be the name of a slot, like "AnyHealthListener", since $Id is built from it.
    return {
        {"Listener", listener}, {"Id", context.Id(listener)}, {"Entity", context.entity()}, {"Context", context.name}};
}

// $Values brings its own line ends. EnumEntries is overloaded by the enumeration; its argument
// only selects the list.
constexpr char kEnumHeader[] = R"(enum class $Name : $Base {
$Values};
std::span<const host::EnumEntry> EnumEntries($Name);

)";
constexpr char kEnumSource[] = R"(static constexpr host::EnumEntry k$Name[]{
$Entries};
std::span<const host::EnumEntry> EnumEntries($Name) { return k$Name; }

)";

// Writes each value twice, in the enumeration and in its list of names: "Epic 3" gives "Epic = 3,"
// and {"Epic", 3}.
void WriteEnums(const fs::path& out, const std::vector<Row>& enums)
{
    std::string header = "#pragma once\n\n#include \"host/data/enum_names.h\"\n\n";
    std::string source = "#include \"ecs/enums.h\"\n\n";
    for (const Row& row : enums) {
        // Sets no $Values or $Entries yet. They come about with the first value, so an enumeration
        // without any ends in Filled's error.
        Words words{{"Name", row["enumeration"]}, {"Base", row["kept as"].empty() ? "int32_t" : row["kept as"]}};
        for (const std::string& value : Split(row["values"])) {
            const size_t space = value.find(' ');
            if (space == std::string::npos) row.Fail("a value is written \"Name number\", not \"" + value + "\"");
            const std::string name = value.substr(0, space), number = value.substr(space + 1);
            words["Values"] += "    " + name + " = " + number + ",\n";
            words["Entries"] += "    {\"" + name + "\", " + number + "},\n";
        }
        header += Filled(kEnumHeader, words);
        source += Filled(kEnumSource, words);
    }
    WriteFile(out / "enums.h", header);
    WriteFile(out / "enums.cpp", source);
}

void WriteTypes(const fs::path& out, const Types& types)
{
    std::string text = "#pragma once\n\n#include \"ecs/enums.h\"\n#include \"ecs/reference.h\"\n";
    // The declarations mix #include lines with others. The includes are picked out first, so that
    // all of them stand above the forward declarations written further down.
    for (const std::string& line : types.declarations())
        if (line.starts_with('#')) text += line + "\n";
    text += "\n";
    for (const char* header : {"deque", "map", "memory", "optional", "set", "string", "vector"})
        text += "#include <" + std::string(header) + ">\n";
    text += "\n";
    for (const std::string& line : types.declarations())
        if (!line.starts_with('#')) text += line + "\n";
    // The entity classes are only declared here, because fields of components may refer to
    // entities whose headers in turn need these types.
    for (const char* context : {"App", "Game", "Ui"})
        text += Filled("class $EntityName;\nusing $EntityNameRef = ecs::Ref<$EntityName>;\n",
                       {{"EntityName", std::string(context) + "Entity"}});
    WriteFile(out / "types.h", text);
}

/// Components with several fields are records; one that exists in several contexts is the same record in each.
void WriteRecords(const fs::path& out, const std::vector<Component>& components)
{
    std::string text = "#pragma once\n\n#include \"ecs/types.h\"\n\n";
    for (const Component& component : components) {
        if (!component.isRecord()) continue;
        text += "struct " + component.valueType() + " {\n";
        // The {} gives members a defined value when none is passed. The records remain aggregates,
        // which $Made relies on when it fills them in braces in this same order.
        for (const Field& field : component.fields) text += "    " + field.type + " " + field.name + "{};\n";
        text += "};\n";
    }
    WriteFile(out / "records.h", text);
}

// A relay passes the event on to `Base`, whatever the operation is called.
constexpr char kListener[] = R"(struct I$Listener {
    using Entity = $Entity;
    static constexpr ecs::ComponentId kComponent = $Number;
    static constexpr bool kAny = $Any;
    virtual void $Operation($Entity& entity$Parameters) = 0;
    template <class Base>
    struct Relay final : Base {
        void $Operation($Entity& entity$Types) override { this->Tell(entity); }
    };

protected:
    ~I$Listener() = default;
};
)";

// The entity class is only declared, because the context's main header includes this file before
// it defines the class.
void WriteListeners(const fs::path& out, const ContextModel& context)
{
    std::string text =
        "#pragma once\n\n#include \"ecs/entity.h\"\n#include \"ecs/types.h\"\n\nclass " + context.entity() + ";\n\n";
    for (const EventSystem& event : context.events) {
        Words words = WordsFor(context, event.listener());
        // Always found, as MakeContext made a slot for every event. Its position is the id; the
        // plain number is written because the lookup struct is defined only after this header is
        // included.
        const auto slot = std::ranges::find(context.slots, words["Listener"], &Slot::name);
        words["Number"] = std::to_string(slot - context.slots.begin());
        words["Any"] = event.event.any ? "true" : "false";
        words["Operation"] = event.operation;
        // A removed event passes the entity alone. Both words must exist even so, or Filled would
        // throw.
        words["Types"] = words["Parameters"] = "";
        if (!event.event.removed)
            for (const Field& field : event.component->fields) {
                words["Types"] += ", " + ParameterType(field.type);
                // An added event for a field Level of int32_t adds ", int32_t level".
                // EventSystemCode passes the values in the same order.
                words["Parameters"] += ", " + ParameterType(field.type) + " " + Lowered(field.name);
            }
        text += Filled(kListener, words);
    }
    WriteFile(out / (Folded(context.name) + "_listeners.h"), text);
}

// Only the getter is inline; the setter's body is in kFlagSource.
constexpr char kFlagMembers[] = R"(
    bool $Flag() const { return Has($Id); }
    void $Flag(bool value);
)";
// The casts hold because Add and Replace store exactly a $Type under this id. $name() doesn't ask
// whether the value is there, so callers check has$Name() first or use the variants with Or and
// Try.
constexpr char kValueMembers[] = R"(
    bool has$Name() const { return Has($Id); }
    $Reader $name() const { return *static_cast<$Type const*>(Value($Id)); }
    $Type& Edit$Name();
    void Add$Name($Parameters);
    void Replace$Name($Parameters);
    void Remove$Name();
    void TryRemove$Name() { if (Has($Id)) Remove$Name(); }
)";
constexpr char kListenerMembers[] = R"(
    bool has$Listener() const { return Has($Id); }
    void Add$Listener(I$Listener& listener);
    void Remove$Listener(I$Listener& listener, bool removeComponentWhenEmpty = true);
)";
// For entities and contexts, when the value is cheap to copy: countOr(1)
constexpr char kReaderOr[] = "    $Type $nameOr($Type otherwise) const { return has$Name() ? $name() : otherwise; }\n";

// For entities and contexts, when the value is an enumeration: hasRarity(Rarity::Epic). Numbers have none: hasLevel(3)
// could mean "at least 3".
constexpr char kHasKind[] = "    bool has$Name($Type kind) const { return has$Name() && $name() == kind; }\n";

constexpr char kContextBegin[] = R"(
/// Unique components are reached through their context. Clearing one here destroys the entity that holds it.
class $ContextContext final : public ecs::ContextOf<$Entity> {
public:
    explicit $ContextContext(Contexts& contexts);
    ~$ContextContext() override;
)";
// Comes before kUniqueFlag or kUniqueValue, both of which call $nameEntity().
constexpr char kUniqueHolder[] = R"(
    $Entity* $nameEntity() const { return UniqueEntity($Id); }
)";
constexpr char kUniqueFlag[] = R"(    bool $Flag() const { return $nameEntity() != nullptr; }
    void $Flag(bool value) { SetUniqueFlag($Id, value); }
)";
// The context keeps no value of its own: everything goes through the entity that holds the
// component. TryRemove asks first, while Remove expects a holder.
constexpr char kUniqueValue[] = R"(    bool has$Name() const { return $nameEntity() != nullptr; }
    $Reader $name() const { return Holder($Id).$name(); }
    $Entity& Set$Name($Parameters);
    void Replace$Name($Parameters);
    void Remove$Name() { Destroy(Holder($Id)); }
    void TryRemove$Name() { if (has$Name()) Remove$Name(); }
)";
// A primary index yields one entity or a pointer to none, and a plain one below yields a list.
// Both look in the member by$Name_, which ContextClass declares.
constexpr char kPrimaryIndex[] = R"(
    $Entity* GetEntityWith$Name($KeyType $key) const { return by$Name_.Find($key); }
)";
constexpr char kPlainIndex[] = R"(
    const std::vector<$Entity*>& GetEntitiesWith$Name($KeyType $key) { return by$Name_.Find($key); }
)";

// The key is the first field, even of a record. The same text serves for the member and for the
// instantiations, as in ecs::PrimaryIndex<GameEntity, int32_t>.
std::string IndexType(const ContextModel& context, const Component& component)
{
    return std::string("ecs::") + (component.index == "primary" ? "PrimaryIndex<" : "MultiIndex<") + context.entity() +
           ", " + component.fields.front().type + ">";
}

// Used for the "extern template" lines in the header and for their counterparts in the source,
// which have to match one by one. The set is needed because two components with the same key type
// share one index class, and it may be instantiated only once.
std::set<std::string> ContextTemplates(const ContextModel& context)
{
    std::set<std::string> types{"ecs::ContextOf<" + context.entity() + ">"};
    for (const Component* component : context.components)
        if (!component->index.empty()) types.insert(IndexType(context, *component));
    return types;
}

std::string EntityClass(const ContextModel& context)
{
    std::string text =
        "class " + context.entity() + " final : public ecs::Entity {\npublic:\n    using Entity::Entity;\n";
    for (const Component* component : context.components) {
        const Words words = WordsFor(context, *component);
        text += Filled(component->isFlag() ? kFlagMembers : kValueMembers, words);
        if (IsReadByCopy(*component)) text += Filled(kReaderOr, words);
        if (component->isKind()) text += Filled(kHasKind, words);
    }
    for (const EventSystem& event : context.events)
        text += Filled(kListenerMembers, WordsFor(context, event.listener()));
    return text + "};\n\n";
}

// Gathers the indices apart from the methods, since they are private members at the end. They are
// declared in the order of `components`, the same in which WriteEntitySources writes their
// initialisers.
std::string ContextClass(const ContextModel& context)
{
    std::string text = Filled(kContextBegin, {{"Context", context.name}, {"Entity", context.entity()}});
    std::string indices;
    for (const Component* component : context.components) {
        Words words = WordsFor(context, *component);
        if (component->unique) {
            text += Filled(kUniqueHolder, words) + Filled(component->isFlag() ? kUniqueFlag : kUniqueValue, words);
            if (IsReadByCopy(*component)) text += Filled(kReaderOr, words);
            if (component->isKind()) text += Filled(kHasKind, words);
        }
        if (component->index.empty()) continue;
        const Field& key = component->fields.front();
        // Here the key is a parameter, passed by value or by reference as suits its type; the
        // source below uses the bare type instead.
        words["KeyType"] = ParameterType(key.type);
        words["key"] = Lowered(key.name);
        text += Filled(component->index == "primary" ? kPrimaryIndex : kPlainIndex, words);
        indices += "    " + IndexType(context, *component) + " by" + component->name + "_;\n";
    }
    return text + "\nprivate:\n" + indices + "};\n";
}

// The order within the header matters: inline accessors need the ids, and the context needs the
// complete entity class.
void WriteEntityHeader(const fs::path& out, const ContextModel& context)
{
    std::string text = "#pragma once\n\n#include \"ecs/context.h\"\n#include \"ecs/entity_index.h\"\n#include \"ecs/" +
                       Folded(context.name) + "_listeners.h\"\n#include \"ecs/records.h\"\n\n";
    text += "struct " + context.lookup() + " {\n";
    // Ids are positions, so a new component shifts all that sort behind it. They mean nothing
    // outside of code generated in the same run.
    for (size_t id = 0; id < context.slots.size(); ++id)
        text += "    static constexpr ecs::ComponentId " + context.slots[id].name + " = " + std::to_string(id) + ";\n";
    text += "    static constexpr int TotalComponents = " + std::to_string(context.slots.size()) + ";\n};\n\n\n";
    text += EntityClass(context);
    text += "struct " + context.name + "Matcher {\n";
    for (const Slot& slot : context.slots)
        text += "    static constexpr ecs::Single " + slot.name + "{" + context.Id(slot.name) + "};\n";
    text += "};\n\n";
    // Made once, in the context's own file, and not again in every file that includes this one.
    for (const std::string& type : ContextTemplates(context)) text += "extern template class " + type + ";\n";
    WriteFile(out / (Folded(context.name) + ".h"), text + ContextClass(context));
}

constexpr char kFlagSource[] = R"(void $Entity::$Flag(bool value) { SetFlag($Id, value); }

)";
// The printers are free functions, so the context is part of their name; otherwise a component in
// two contexts would be defined twice. $Operation is chosen in SourceOf.
constexpr char kValueSource[] = R"(void Print$Context$Name(std::string& out, const void* value)
{
    const auto& component = *static_cast<$Type const*>(value);
$Print}

$Type& $Entity::Edit$Name() { return *static_cast<$Type*>(Edit($Id)); }

void $Entity::Remove$Name() { Remove($Id); }

void $Entity::Add$Name($Parameters)
{
    Add<$Type>($Id, $Made);
}

void $Entity::Replace$Name($Parameters)
{
    $Operation<$Type>($Id, $Made);
}

)";
// Set first makes sure that nobody holds the component, then makes an entity for it. Replace
// changes the holder if there is one and falls back to Set. Both hand on the separate fields, as
// the entity's own methods build the record.
constexpr char kUniqueSource[] = R"($Entity& $ContextContext::Set$Name($Parameters)
{
    if (UniqueEntity($Id)) FailUnique($Id);
    $Entity& entity = CreateEntity();
    entity.Add$Name($Arguments);
    return entity;
}

void $ContextContext::Replace$Name($Parameters)
{
    if ($Entity* entity = $nameEntity())
        entity->Replace$Name($Arguments);
    else
        Set$Name($Arguments);
}

)";
// The address goes in as an I$Listener*, and kEventSystem casts the void* back to that same type.
// The two must stay alike.
constexpr char kListenerSource[] = R"(void Print$Context$Listener(std::string& out, const void* value)
{
    ecs::PrintListeners(out, value);
}

void $Entity::Add$Listener(I$Listener& listener) { AddListener($Id, &listener); }

void $Entity::Remove$Listener(I$Listener& listener, bool removeComponentWhenEmpty)
{
    RemoveListener($Id, &listener, removeComponentWhenEmpty);
}

)";

/// Statements that append the value as JSON.
std::string Printing(const Component& component)
{
    // A single value is printed bare, without a name or braces.
    if (!component.isRecord()) return "    ecs::Print(out, component);\n";
    std::string text;
    for (const Field& field : component.fields)
        text += Filled("    out += R\"($Opening\"$Field\":)\";\n    ecs::Print(out, component.$Field);\n",
                       {{"Opening", text.empty() ? "{" : ","}, {"Field", field.name}});
    return text + "    out += '}';\n";
}

std::string SourceOf(const ContextModel& context, const Component& component)
{
    Words words = WordsFor(context, component);
    if (component.isFlag()) return Filled(kFlagSource, words);
    words["Print"] = Printing(component);
    words["Operation"] = IsReadByCopy(component) ? "Overwrite" : "Replace";
    return Filled(kValueSource, words) + (component.unique ? Filled(kUniqueSource, words) : "");
}

// $Infos must list the components by id, as the array's index is all that ties them to it.
// $Indices continues the initialiser list and may be empty.
constexpr char kContextSource[] = R"(
static constexpr std::array<ecs::ComponentInfo, $Lookup::TotalComponents> k$ContextComponents{{
$Infos}};

$ContextContext::$ContextContext(Contexts& contexts)
    : ContextOf(contexts, "$Context", k$ContextComponents)$Indices
{}
$ContextContext::~$ContextContext() = default;

)";
// Starts with a comma to follow the base class or the index before it. $Key completes the cast
// pointer: "->x" reads the first field of a record, and "[0]" is the value itself. Either way the
// lambda returns a reference into the cell, not to a copy.
constexpr char kIndexSource[] = R"(,
      by$Name_(*this, $ContextMatcher::$Name(), $Id, [](const void* value) -> const $KeyType& { return static_cast<$Type const*>(value)$Key; }))";

/// The data of a context about its components, and the accessors that store values, in a few files of similar size.
void WriteEntitySources(const fs::path& out, const ContextModel& context, int files)
{
    std::vector<std::string> parts(size_t(files),
                                   "#include \"ecs/" + Folded(context.name) + ".h\"\n#include \"ecs/print.h\"\n\n");
    // The table of components stands in the last file, while the printers may be defined in the
    // others, so it needs their declarations.
    std::string printers;
    Words words{{"Context", context.name}, {"Lookup", context.lookup()}, {"Infos", ""}, {"Indices", ""}};
    for (size_t i = 0; i < context.slots.size(); ++i) {
        const Slot& slot = context.slots[i];
        // Flags have no value to print and get nullptr in the table. Slots of listeners have no
        // component but do have a printer.
        const bool isFlag = slot.component && slot.component->isFlag();
        const std::string printer = "Print" + context.name + slot.name;
        words["Infos"] += "    {\"" + slot.name + "\", " + (isFlag ? "nullptr" : printer) + "},\n";
        if (!isFlag) printers += "void " + printer + "(std::string& out, const void* value);\n";
        // Spreads the slots evenly in the order of their ids. With 240 slots and 4 files, slot 59
        // gives 236 / 240 = 0 and slot 60 gives 1, so each file gets 60.
        parts[i * size_t(files) / context.slots.size()] +=
            slot.component ? SourceOf(context, *slot.component) : Filled(kListenerSource, WordsFor(context, slot.name));
    }
    for (const Component* component : context.components) {
        if (component->index.empty()) continue;
        Words index = WordsFor(context, *component);
        index["KeyType"] = component->fields.front().type;
        index["Key"] = component->isRecord() ? "->" + component->fields.front().name : "[0]";
        words["Indices"] += Filled(kIndexSource, index);
    }

    std::string& last = parts.back();
    // The declarations must come before the table that takes the printers' addresses.
    last += printers + Filled(kContextSource, words);
    for (const std::string& type : ContextTemplates(context)) last += "template class " + type + ";\n";
    // A single file is called "game.cpp", several are "game_1.cpp", "game_2.cpp" and so on.
    for (int i = 0; i < files; ++i)
        WriteFile(out / (Folded(context.name) + (files > 1 ? "_" + std::to_string(i + 1) : "") + ".cpp"),
                  parts[size_t(i)]);
}

constexpr char kFeatureHeader[] = R"(/// $Purpose
class $Feature final : public ecs::Feature {
public:
    explicit $Feature(Contexts& contexts);
};

)";
constexpr char kFeatureSource[] = R"($Feature::$Feature(Contexts& contexts)
{
$Members}

)";
// $Id is the slot of the listeners and $Component the one being watched. The lambda captures
// nothing and restores the listener's type from the void*.
constexpr char kEventSystem[] =
    R"(    ecs::AddEventSystem<$Entity>(*this, contexts.$context, "$EventEventSystem", $Component, $Id, ecs::Target::$Target, ecs::Change::$Change,
        [](void* listener, $Entity& entity) { static_cast<I$Listener*>(listener)->$Operation($Arguments); });
)";
constexpr char kCleanupSystem[] =
    R"(    AddNamed<ecs::OneFrameSystem<$Entity>>("$Verb$Name$ContextSystem", contexts.$context, $Id, $Destroys);
)";

std::string EventSystemCode(const ContextModel& context, const EventSystem& event)
{
    const Component& component = *event.component;
    // These words are about the listener, so $Id is its slot; the component's own id is added as
    // $Component.
    Words words = WordsFor(context, event.listener());
    words["context"] = Lowered(context.name);
    words["Event"] = event.name;
    words["Component"] = context.Id(component.name);
    words["Target"] = event.event.any ? "Any" : "Self";
    words["Change"] = event.event.removed ? "Removed" : "Added";
    words["Operation"] = event.operation;
    words["Arguments"] = "entity";
    // Gives "entity, entity.health()" for a single value and "entity, entity.position().x,
    // entity.position().y" for a record. For a removed event the value isn't read at all.
    if (!event.event.removed)
        for (const Field& field : component.fields)
            words["Arguments"] +=
                ", entity." + Lowered(component.name) + "()" + (component.isRecord() ? "." + field.name : "");
    return Filled(kEventSystem, words);
}

// The system's name joins verb, component and context, as in "DestroyDamageGameSystem".
std::string CleanupSystem(const ContextModel& context, const Component& component, const Cleanup& cleanup)
{
    Words words = WordsFor(context, component);
    words["context"] = Lowered(context.name);
    words["Verb"] = cleanup.destroy ? "Destroy" : "Remove";
    words["Destroys"] = cleanup.destroy ? "true" : "false";
    return Filled(kCleanupSystem, words);
}

void WriteSystems(const fs::path& out, const std::vector<ContextModel>& contexts)
{
    std::string header = "#pragma once\n\n#include \"ecs/system.h\"\n\nclass Contexts;\n\n";
    std::string source = "#include \"ecs/systems.h\"\n#include \"ecs/contexts.h\"\n#include \"ecs/event_system.h\"\n\n";
    const auto add = [&](const std::string& feature, const char* purpose, const std::string& members) {
        // A context without events or cleanups gets no such feature, so code that uses one must
        // know that it exists.
        if (members.empty()) return;
        const Words words{{"Feature", feature}, {"Purpose", purpose}, {"Members", members}};
        header += Filled(kFeatureHeader, words);
        source += Filled(kFeatureSource, words);
    };
    for (const ContextModel& context : contexts) {
        std::string events, cleanups;
        for (const EventSystem& event : context.events) events += EventSystemCode(context, event);
        // The map sorts by the order number. Cleanups with the same number are joined in the order
        // of the component table.
        std::map<int, std::string> inOrder;
        for (const Component* component : context.components)
            for (const Cleanup& cleanup : component->cleanups)
                if (cleanup.context == context.name)
                    inOrder[cleanup.order] += CleanupSystem(context, *component, cleanup);
        for (const auto& [order, system] : inOrder) cleanups += system;
        add(context.name + "EventSystems", "Tells listeners what changed, once a frame.", events);
        add(context.name + "CleanupSystems", "Ends what lives for one frame.", cleanups);
    }
    WriteFile(out / "systems.h", header);
    WriteFile(out / "systems.cpp", source);
}

// All tables are read before the output folder is touched, so a mistake found while reading leaves
// the old files as they were. Two components of one name are noticed only later, by MakeContext.
void Generate(const fs::path& schema, const fs::path& out)
{
    const std::vector<Row> enums = ReadTable(schema / "enums.tsv");
    const Types types(ReadTable(schema / "types.tsv"), enums);
    std::vector<Component> components;
    for (const Row& row : ReadTable(schema / "components.tsv")) components.push_back(ReadComponent(row, types));

    fs::create_directories(out);
    WriteEnums(out, enums);
    WriteTypes(out, types);
    WriteRecords(out, components);
    std::vector<ContextModel> contexts;
    // From here on the contexts hold pointers into `components`, so nothing may be added to it any
    // more.
    for (const std::string& name : kContexts) contexts.push_back(MakeContext(name, components));
    for (const ContextModel& context : contexts) {
        WriteListeners(out, context);
        WriteEntityHeader(out, context);
        // Large contexts, from 201 slots on, are split into four files that can be compiled side
        // by side. Crossing that limit changes the names of the source files.
        WriteEntitySources(out, context, context.slots.size() > 200 ? 4 : 1);
    }
    WriteSystems(out, contexts);
}

} // namespace

// Returns 2 for wrong arguments, 1 when generating fails and 0 otherwise.
int main(int argc, char** argv)
{
    if (argc != 3) {
        std::cerr << "usage: generate SCHEMA_FOLDER OUTPUT_FOLDER\n";
        return 2;
    }
    try {
        // The generated files include each other as "ecs/…", so the folder given is the one to put
        // on the include path.
        Generate(argv[1], fs::path(argv[2]) / "ecs");
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
