/*
 * Turns the JSON files of a folder into trees of scene objects. The library parses and caches the
 * files; Load, Read and Lay call one another to fill in parameters, put used pieces under what is
 * written over them, and work out each place from the parent's size, so a parent is resolved
 * before its children. The resulting tree of drafts is flattened into a list with parents first,
 * from which Build makes a new object tree at each call. Bad data ends in a DataError that names
 * the file and the object.
 */
#include "host/scene/template.h"

#include "host/data/files.h"
#include "host/data/json.h"
#include "host/scene/scene.h"
#include "host/scene/template_watch.h"
#include "host/widgets/layout.h"

#include <cmath>

namespace host {
namespace {

// Every file's root is first resolved against this size, also when the file is a piece inside
// another one. Read then resolves that root again in its real parent.
constexpr Vec2 kDesign{1080, 1920};

/// The anchors of a rectangle along one axis: fractions of the parent's side and the distances from there, from left to
/// right or from top to bottom.
struct Hold {
    // A span from 100 to 300 in a parent 1080 wide, pinned left, has the anchors 0 and 0 and the
    // distances 100 and 300. Pinned on both sides it has the anchors 0 and 1 and the distances 100
    // and -780.
    float anchorStart = 0, anchorEnd = 0;
    float start = 0, end = 0;
};

// "center" sets none of these. Both or neither along an axis means the middle, except in HoldSide,
// where both make the box stretch.
struct Pins {
    bool left = false, top = false, right = false, bottom = false;
};

struct Part {
    const BehaviourType* type;
    // Kept as JSON until Build, so that a later layer can change single settings without knowing
    // the behaviour.
    Json settings;
};

/// An object of a template while the template is put together. What is written down last counts.
struct Draft {
    std::string name;
    // More than one when the root of a file is itself a used piece; the innermost comes first,
    // because each Load adds its path after reading.
    std::vector<std::string> rootOf; // paths of templates
    bool active = true;
    // This, `fill` and `at` exclude each other across layers: writing one of them in a later layer
    // clears what the earlier ones had.
    std::optional<Vec2> corner;         // from "box"
    // Empty means that the content decides, unless `fill` or `at` places the object.
    std::optional<float> width, height; // from "box" or "size"
    std::optional<Pins> pins;
    std::optional<Edges> fill;
    std::optional<Vec2> at;
    // Pivots are counted from the top here, as in the files. Build turns them over.
    Vec2 min, pivot{0.5f, 0.5f}, scale{1, 1};
    float grow = 0, rotation = 0;
    int order = 0;
    std::vector<Part> parts;
    std::vector<Draft> children;

    // What follows from that and from the parent
    Hold across, down;
    Sizing sizing;
    Vec2 design; // its size there; 0 where that depends on the content

    bool isGroup() const
    {
        // Decides how children without a size are placed and whether they may grow, so the
        // behaviours must be laid before the children are read.
        return std::ranges::any_of(parts, [](const Part& part) { return part.type->isGroup; });
    }
};

/// The members of an object that are neither behaviours nor other objects, as they are written.
struct Members {
    // Empty means "not written", which leaves the value of the layer below. A default value here
    // would overwrite it.
    std::optional<std::string> name, pin, use;
    std::optional<bool> active;
    // Single entries may be empty too: a width or height without a value goes back to fitting the
    // content.
    std::optional<std::vector<std::optional<float>>> box, size;
    std::optional<Edges> fill;
    std::optional<std::vector<float>> pivot, scale;
    std::optional<Vec2> at, min;
    std::optional<float> grow, rotation;
    std::optional<int> order;

    void Describe(Fields& fields)
    {
        fields("name", name)("use", use)("active", active)("box", box)("pin", pin)("fill", fill)("size", size);
        fields("min", min)("grow", grow)("pivot", pivot)("rotation", rotation)("scale", scale)("at", at);
        fields("order", order);
    }
};

// An empty name is no behaviour either, since member[0] is then the terminating zero.
bool IsBehaviour(const std::string& member) { return member[0] >= 'A' && member[0] <= 'Z'; }

[[noreturn]] void Fail(const std::string& place, const std::string& reason) { throw DataError(place + ": " + reason); }

Pins ParsePins(const std::string& words, const std::string& place)
{
    Pins pins;
    for (size_t begin = 0; begin < words.size();) {
        // Without a further space find gives npos, which min cuts to the length. "left top" gives
        // the words 0 to 4 and 5 to 8, then begin is 9 and the loop ends. Two spaces in a row give
        // an empty word, which fails below.
        const size_t end = std::min(words.find(' ', begin), words.size());
        const std::string word = words.substr(begin, end - begin);
        begin = end + 1;
        if (word == "left")
            pins.left = true;
        else if (word == "top")
            pins.top = true;
        else if (word == "right")
            pins.right = true;
        else if (word == "bottom")
            pins.bottom = true;
        else if (word != "center")
            Fail(place, "expected left, top, right, bottom or center, not \"" + word + "\"");
    }
    return pins;
}

// A name for error messages. The real location comes from Library::files.
std::string FileOf(const std::string& path) { return "templates/" + path + ".json"; }

/// "templates/shop.json: Offers/Buy"
std::string Within(const std::string& place, const std::string& name)
{
    return place + (place.ends_with(".json") ? ": " : "/") + name;
}

/// How an object is called in errors, as a child at this index.
std::string GetLabel(const Json& json, size_t index)
{
    // Runs before the child is checked, so it has to cope with anything, also with a child that
    // isn't an object. A piece that gets its name from its own file shows up by its index here.
    const auto name = json.is_object() ? json.find("name") : json.end();
    return name != json.end() && name->is_string() ? name->get<std::string>() : "[" + std::to_string(index) + "]";
}

/// Where a pin is along a side, as a fraction of it: 0 at the first edge, 1 at the second.
float FractionAt(bool first, bool second) { return first == second ? 0.5f : second ? 1 : 0; }

Members ReadMembers(const Json& json, const std::string& place)
{
    // Works on a copy in which the short forms are written out, so that Members needs one type for
    // each entry: a scale of 2 becomes [2], and pivot words become two fractions.
    Json own = Json::object();
    for (const auto& [name, value] : json.items()) {
        if (name.empty()) Fail(place, "a member without a name");
        // Read, Load, Lay and LayBehaviours take these from the original JSON.
        if (IsBehaviour(name) || name == "children" || name == "set" || name == "with" || name == "parameters")
            continue;
        own[name] = value;
        if (value.is_number() && (name == "fill" || name == "scale")) own[name] = Json::array({value});
        if (value.is_string() && name == "pivot") {
            const Pins pins = ParsePins(value.get<std::string>(), place);
            own[name] = {FractionAt(pins.left, pins.right), FractionAt(pins.top, pins.bottom)};
        }
    }
    Members members;
    ReadJson(own, place, Reading::Settings)->Value(members);
    // LayMembers and the test for box below index into these lists without looking at their
    // length, so this has to come first.
    const auto check = [&](const char* name, const auto& list, std::initializer_list<size_t> sizes) {
        if (list && std::ranges::find(sizes, list->size()) == sizes.end())
            Fail(place, std::string(name) + " has a wrong number of entries");
    };
    check("box", members.box, {2, 3, 4});
    check("size", members.size, {2});
    check("pivot", members.pivot, {2});
    check("scale", members.scale, {1, 2});
    if (members.box && !((*members.box)[0] && (*members.box)[1])) Fail(place, "box needs its left and top");
    return members;
}

/// Puts the values that a piece was given in the place of "$name" and "…$name…".
class Parameters {
public:
    // The declared values are the defaults; null marks a parameter without one. Giving null
    // explicitly therefore fails as well.
    Parameters(const Json& declared, const Json& given, const std::string& place) : values_(declared)
    {
        for (const auto& [name, value] : given.items()) {
            if (!values_.contains(name)) Fail(place, "there is no parameter \"" + name + "\"");
            values_[name] = value;
        }
        for (const auto& [name, value] : values_.items())
            if (value.is_null()) Fail(place, "the parameter \"" + name + "\" must be given");
    }

    void Fill(Json& json, const std::string& place) const
    {
        // Goes through the values of lists and objects at any depth. The names of members stay as
        // they are.
        if (json.is_structured())
            for (Json& member : json) Fill(member, place);
        if (!json.is_string()) return;
        std::string text = json.get<std::string>();
        // The search goes on behind the inserted text, so a "$" inside a value isn't replaced in
        // turn.
        for (size_t at = text.find('$'); at != text.npos; at = text.find('$', at)) {
            size_t end = at + 1;
            // Takes the longest possible name: "$size2" asks for "size2", while "$size-2" asks for
            // "size".
            while (end < text.size() && (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '_'))
                ++end;
            const std::string name = text.substr(at + 1, end - at - 1);
            // Has to come before the access below: operator[] of a const Json must not be asked
            // for a name that isn't there.
            if (!values_.contains(name)) host::Fail(place, "there is no parameter \"" + name + "\"");
            const Json& value = values_[name];
            // A string that is just the parameter takes the value with its type. With width = 300,
            // "$width" becomes the number 300, but "w$width" becomes the string "w300".
            if (at == 0 && end == text.size()) {
                json = value;
                return;
            }
            const std::string inserted = value.is_string() ? value.get<std::string>() : value.dump();
            text.replace(at, end - at, inserted);
            at += inserted.size();
        }
        json = text;
    }

private:
    Json values_;
};

void LayMembers(const Members& members, Draft& node, const std::string& place)
{
    // Resolve looks at `at`, then the corner, then `fill`. Without this reset an `at` from a used
    // piece would win over a box written where it is used. Width and height stay, so a box of two
    // entries moves a piece and keeps its size.
    if (members.box || members.fill || members.at) {
        node.corner.reset();
        node.fill.reset();
        node.at.reset();
    }
    if (members.name) node.name = *members.name;
    if (members.active) node.active = *members.active;
    if (members.box) {
        const auto& box = *members.box;
        node.corner = Vec2{*box[0], *box[1]};
        if (box.size() > 2) node.width = box[2];
        if (box.size() > 3) node.height = box[3];
    }
    if (members.size) {
        node.width = (*members.size)[0];
        node.height = (*members.size)[1];
    }
    if (members.pin) node.pins = ParsePins(*members.pin, place);
    if (members.fill) node.fill = members.fill;
    if (members.at) node.at = members.at;
    if (members.min) node.min = *members.min;
    if (members.grow) node.grow = *members.grow;
    if (members.pivot) node.pivot = {(*members.pivot)[0], (*members.pivot)[1]};
    if (members.rotation) node.rotation = *members.rotation;
    // With a single entry front and back are the same, which scales both axes alike.
    if (members.scale) node.scale = {members.scale->front(), members.scale->back()};
    if (members.order) node.order = *members.order;
}

void LayBehaviours(const Json& json, Draft& node, const std::string& place)
{
    for (const auto& [name, settings] : json.items()) {
        if (!IsBehaviour(name)) continue;
        const BehaviourType* type = BehaviourType::Find(name);
        if (!type) Fail(place, "there is no behaviour \"" + name + "\"");
        // An object has at most one part of each type here, so the type is enough to find what a
        // lower layer wrote.
        const auto present = std::ranges::find(node.parts, type, &Part::type);
        // null takes away a behaviour that came with a used piece.
        if (settings.is_null()) {
            if (present == node.parts.end()) Fail(place, "there is no \"" + name + "\" to remove");
            node.parts.erase(present);
        } else if (!settings.is_object()) {
            Fail(place, "expected the settings of \"" + name + "\"");
        } else if (present == node.parts.end()) {
            node.parts.push_back({type, settings});
        } else {
            // Replaces setting by setting, one level deep: "text" laid over "text" and "color"
            // keeps the color, but a setting that is itself an object is exchanged as a whole.
            present->settings.update(settings);
        }
    }
}

/// One side of a box that starts at `start` and follows its pins.
Hold HoldSide(float start, float length, float parent, bool first, bool second)
{
    // For start 100, length 200 and parent 1080: the first edge gives anchors 0, 0 and distances
    // 100, 300; the second gives 1, 1 and -980, -780; neither gives 0.5, 0.5 and -440, -240; both
    // give 0, 1 and 100, -780.
    const float anchorStart = first ? 0 : FractionAt(first, second), anchorEnd = second ? 1 : FractionAt(first, second);
    return {anchorStart, anchorEnd, start - anchorStart * parent, start + length - anchorEnd * parent};
}

/// Finds the place in a parent of the size `design`.
void Resolve(Draft& node, Vec2 design, bool inGroup, const std::string& place)
{
    // A missing size counts as 0 in the sums below, and the same 0 in `design` tells the children
    // that it is unknown.
    const float width = node.width.value_or(0), height = node.height.value_or(0);
    // Begins afresh and so loses grow and min; Lay writes them again after each call.
    node.sizing = {!node.width, !node.height, true, 0, {}};
    node.design = {width, height};
    // `at` is the place of the pivot, counted from the middle of the parent with y upwards, hence
    // the minus. With y = 100, height 50 and a pivot of 0.5, the object reaches from -125 to -75
    // below the middle.
    if (node.at) {
        node.across = {0.5f, 0.5f, node.at->x - node.pivot.x * width, node.at->x + (1 - node.pivot.x) * width};
        node.down = {0.5f, 0.5f, -node.at->y - node.pivot.y * height, -node.at->y + (1 - node.pivot.y) * height};
        node.sizing.fitWidth = node.sizing.fitHeight = false;
    } else if (node.corner) {
        const Pins pins = node.pins.value_or(Pins{true, true, false, false});
        // A box is written from the parent's top left corner. Moving it to another anchor takes
        // the parent's size, which is unknown at 0.
        if ((pins.right || !pins.left) && design.x == 0) Fail(place, "the parent has no width of its own to pin to");
        if ((pins.bottom || !pins.top) && design.y == 0) Fail(place, "the parent has no height of its own to pin to");
        // The distance to the far edge is start + length - parent, so a box held at both edges
        // can't leave its length to the content.
        if (pins.left && pins.right && !node.width) Fail(place, "pinned left and right, the box needs a width");
        if (pins.top && pins.bottom && !node.height) Fail(place, "pinned top and bottom, the box needs a height");
        node.across = HoldSide(node.corner->x, width, design.x, pins.left, pins.right);
        node.down = HoldSide(node.corner->y, height, design.y, pins.top, pins.bottom);
    } else if (node.fill || (!inGroup && !node.width && !node.height)) {
        const Edges fill = node.fill.value_or(Edges{});
        node.across = {0, 1, fill.left, -fill.right};
        node.down = {0, 1, fill.top, -fill.bottom};
        node.sizing.fitWidth = node.sizing.fitHeight = false;
        // An unknown side stays 0 instead of turning negative, so that the tests for 0 further
        // down the tree still work.
        node.design = {design.x > 0 ? design.x - fill.width() : 0, design.y > 0 ? design.y - fill.height() : 0};
    } else { // at its pin or, without one, wherever a group puts it
        const Pins pins = node.pins.value_or(Pins{});
        // The object touches the pin from inside: at the right edge with width 200 it reaches from
        // -200 to 0, in the middle from -100 to 100.
        const float x = FractionAt(pins.left, pins.right), y = FractionAt(pins.top, pins.bottom);
        node.across = {x, x, -x * width, (1 - x) * width};
        node.down = {y, y, -y * height, (1 - y) * height};
        node.sizing.free = node.pins.has_value();
    }
}

/// The nearest one below with this name or path, with its parent.
std::pair<Draft*, Draft*> FindBelow(Draft& node, std::string_view path)
{
    const size_t slash = path.find('/');
    std::vector<Draft*> queue{&node};
    // Goes level by level, which makes the first match the nearest. The pointers hold because no
    // list of children changes during the search.
    for (size_t i = 0; i < queue.size(); ++i) {
        for (Draft& child : queue[i]->children) {
            queue.push_back(&child);
            if (child.name != path.substr(0, slash)) continue;
            if (slash == path.npos) return {&child, queue[i]};
            // When the rest of the path isn't below this child, the search goes on to others of
            // the same name. The steps of a path needn't be direct children: "Offers/Buy" also
            // finds a Buy deeper inside Offers.
            if (const auto found = FindBelow(child, path.substr(slash + 1)); found.first) return found;
        }
    }
    return {};
}

TemplateWatcher templateWatcher;

struct Made {
    Draft node; // without its children
    // Index into the same list, always smaller than the object's own; -1 for the root.
    int parent;
    // Ends in ": ", ready for the name of a behaviour.
    std::string place;
};

} // namespace

// Doesn't change once it is constructed, so Build can be called any number of times.
class Template {
public:
    Template(std::string id, Draft root);
    std::unique_ptr<Object> Build() const;

private:
    void Flatten(Draft node, int parent, const std::string& place);

    std::string id_;
    std::vector<Made> objects_; // parents first
};

struct Templates::Library {
    std::map<std::string, std::filesystem::path, std::less<>> files; // by path without ending
    std::map<std::string, std::string, std::less<>> paths; // by the name of the file alone; "" when not unique
    // As parsed, with parameters still unfilled, because each use may give other values.
    std::map<std::string, Json, std::less<>> documents;
    // Held by pointer, as Find hands out addresses that must outlast later insertions.
    std::map<std::string, std::unique_ptr<Template>, std::less<>> templates;
    // The chain of files being loaded, by which Load notices a circle.
    std::vector<std::string> open; // each is used by the one before

    const std::string* PathOf(std::string_view id) const;
    const Json& Document(const std::string& path);
    Draft Load(const std::string& path, const Json& given, const std::string& place);
    Draft Read(const Json& json, const std::string& place, Vec2 design, bool inGroup);
    void Lay(const Json& json, Draft& node, const std::string& place, Vec2 design, bool inGroup, bool isNew);
};

const std::string* Templates::Library::PathOf(std::string_view id) const
{
    // A full path wins over a bare name: with "shop" and "old/shop", "shop" means the first and
    // isn't ambiguous.
    if (const auto file = files.find(id); file != files.end()) return &file->first;
    const auto path = paths.find(id);
    if (path == paths.end()) return nullptr;
    if (path->second.empty()) throw DataError("templates: \"" + std::string(id) + "\" stands for several files");
    return &path->second;
}

const Json& Templates::Library::Document(const std::string& path)
{
    // `path` must be a key of `files`, or at() throws. The returned reference stays valid while
    // further documents are added, since a map doesn't move its elements.
    auto known = documents.find(path);
    if (known == documents.end())
        known = documents.emplace(path, ParseJson(ReadFile(files.at(path)).value_or(""), FileOf(path))).first;
    return known->second;
}

/// A file, with the parameters that it is given. `place` is where it is used.
Draft Templates::Library::Load(const std::string& path, const Json& given, const std::string& place)
{
    const std::string file = FileOf(path);
    if (std::ranges::find(open, path) != open.end()) Fail(place, "\"" + path + "\" uses itself");
    // Taken off again at the end if all goes well. After an exception it stays, which is why Find
    // clears the list before it starts.
    open.push_back(path);
    // A copy, because filling in the parameters changes it and the cached document serves other
    // uses.
    Json json = Document(path);
    if (!json.is_object()) Fail(file, "expected an object");
    const Json declared = json.contains("parameters") ? json["parameters"] : Json::object();
    // Taken out before Fill, so that the defaults themselves aren't searched for "$".
    json.erase("parameters");
    const Parameters parameters(declared, given, place);
    parameters.Fill(json, file);
    Draft root = Read(json, file, kDesign, false);
    root.rootOf.push_back(path);
    open.pop_back();
    return root;
}

/// One object with everything below it.
Draft Templates::Library::Read(const Json& json, const std::string& place, Vec2 design, bool inGroup)
{
    if (!json.is_object()) Fail(place, "expected an object");
    Draft node;
    if (const auto use = json.find("use"); use != json.end()) {
        const std::string* path = use->is_string() ? PathOf(use->get<std::string>()) : nullptr;
        if (!path) Fail(place, "there is no template " + use->dump());
        // The piece comes first, complete with its children; the members written next to "use" are
        // then laid over it.
        node = Load(*path, json.contains("with") ? json["with"] : Json::object(), place);
    } else if (json.contains("with")) {
        Fail(place, "\"with\" needs a \"use\"");
    }
    // Counts as new even if it comes from a piece: that was resolved as the root of its own file
    // and has another parent here.
    Lay(json, node, place, design, inGroup, true);
    return node;
}

/// Lays what is written here over what the object has already.
void Templates::Library::Lay(const Json& json, Draft& node, const std::string& place, Vec2 design, bool inGroup,
                             bool isNew)
{
    const Members members = ReadMembers(json, place);
    // The order matters: Resolve needs the members, and the children further down need this
    // object's design size and its behaviours, which tell whether it is a group.
    LayMembers(members, node, place);
    LayBehaviours(json, node, place);
    // The sizes computed in a piece's own design stay, also where the piece is used larger.
    if (isNew || members.box || members.size || members.pin || members.fill || members.at)
        Resolve(node, design, inGroup, place);
    // Outside the condition, so that a layer that writes nothing but grow or min takes effect too.
    node.sizing.grow = node.grow;
    node.sizing.min = node.min;

    // Comes before the children, so its paths reach what the piece brought along and not the
    // children added here.
    if (const auto set = json.find("set"); set != json.end())
        for (const auto& [path, laid] : set->items()) {
            const auto [inner, parent] = FindBelow(node, path);
            if (!inner) Fail(place, "there is no \"" + path + "\" to set");
            if (laid.contains("use")) Fail(Within(place, path), "\"use\" has no place in \"set\"");
            // Not new: without a member that concerns the place, the inner object keeps its old
            // layout.
            Lay(laid, *inner, Within(place, path), parent->design, parent->isGroup(), false);
        }
    if (const auto children = json.find("children"); children != json.end()) {
        if (!children->is_array()) Fail(place, "expected a list of children");
        for (const Json& child : *children) {
            // Children are added behind those of the piece, so the index goes on from there.
            const std::string inner = Within(place, GetLabel(child, node.children.size()));
            node.children.push_back(Read(child, inner, node.design, node.isGroup()));
            // Checked after reading, because grow may also come from the piece that the child
            // uses.
            if (node.children.back().grow > 0 && !node.isGroup()) Fail(inner, "grow needs a row or column around it");
        }
    }
}

Templates::Templates(const std::filesystem::path& folder) : library_(std::make_unique<Library>())
{
    // A missing folder leaves the library empty, and Find then returns null for every id.
    if (!std::filesystem::exists(folder)) return;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        // "offers/buy.json" below the folder becomes "offers/buy", with forward slashes on each
        // platform.
        const std::string path = entry.path().lexically_relative(folder).replace_extension().generic_string();
        library_->files.emplace(path, entry.path());
        const auto [place, isNew] = library_->paths.emplace(entry.path().stem().string(), path);
        // An empty path marks a name that several files share. It stays empty for a third one,
        // since emplace leaves an existing entry alone.
        if (!isNew) place->second.clear();
    }
}

// Stands here because destroying the library needs the complete type, which the header doesn't
// have.
Templates::~Templates() = default;

const Template* Templates::Find(std::string_view id)
{
    const std::string* path = library_->PathOf(id);
    if (!path) return nullptr;
    // If loading throws, the entry remains null and the next call tries again.
    std::unique_ptr<Template>& made = library_->templates[*path];
    if (!made) {
        library_->open.clear();
        // No parameters are given, so a template that requires one throws here.
        made = std::make_unique<Template>(*path, library_->Load(*path, Json::object(), FileOf(*path)));
    }
    return made.get();
}

std::vector<std::string> Templates::all()
{
    std::vector<std::string> paths;
    for (const auto& [path, file] : library_->files) {
        const Json& json = library_->Document(path);
        const Json parameters = json.is_object() ? json.value("parameters", Json::object()) : Json::object();
        // Leaves out the pieces that can't stand alone because a parameter must be given. A file
        // that isn't an object is listed and fails in Find.
        if (std::ranges::none_of(parameters, [](const Json& value) { return value.is_null(); })) paths.push_back(path);
    }
    return paths;
}

void DescribeValue(Fields& fields, TemplateId& id)
{
    fields.Value(static_cast<std::string&>(id));
    if (fields.isReading() && Templates::exists() && !FindTemplate(id)) fields.Fail("no template \"" + id + '"');
}

// Building

Template::Template(std::string id, Draft root) : id_(std::move(id))
{
    // "offers/buy" gives "buy". Without a slash rfind returns npos, and npos + 1 is 0, which takes
    // the whole id.
    if (root.name.empty()) root.name = id_.substr(id_.rfind('/') + 1);
    Flatten(std::move(root), -1, FileOf(id_));
}

void Template::Flatten(Draft node, int parent, const std::string& place)
{
    const int index = int(objects_.size());
    // Taken out before the node moves into the list; otherwise they would go with it.
    std::vector<Draft> children = std::move(node.children);
    objects_.push_back({std::move(node), parent, place + ": "});
    for (size_t i = 0; i < children.size(); ++i) {
        // Must be read before the draft is moved from in the next line.
        const std::string name = children[i].name.empty() ? "[" + std::to_string(i) + "]" : children[i].name;
        Flatten(std::move(children[i]), index, Within(place, name));
    }
}

std::unique_ptr<Object> Template::Build() const
{
    std::unique_ptr<Object> root;
    // Runs parallel to objects_, so a parent's index there finds the object built for it here. The
    // tree under `root` owns them.
    std::vector<Object*> objects;
    objects.reserve(objects_.size());
    for (const Made& made : objects_) {
        const Draft& node = made.node;
        auto object = std::make_unique<Object>(node.name);
        if (templateWatcher)
            for (const std::string& path : node.rootOf) templateWatcher(*object, path);
        object->SetActive(node.active);
        // Drafts count downwards from the top, objects upwards from the bottom, so start and end
        // change places along y. Pinned to the top from 100 to 300, an object gets the anchors 1
        // and 1 and the offsets -300 and -100.
        object->SetAnchors({node.across.anchorStart, 1 - node.down.anchorEnd},
                           {node.across.anchorEnd, 1 - node.down.anchorStart});
        object->SetPivot({node.pivot.x, 1 - node.pivot.y});
        object->SetOffsets({node.across.start, -node.down.end}, {node.across.end, -node.down.start});
        object->SetRotation(node.rotation);
        object->SetScale(node.scale);
        object->SetSizing(node.sizing);
        object->SetDrawOrder(node.order);
        for (const Part& part : node.parts) {
            std::unique_ptr<Behaviour> behaviour = part.type->make();
            // Settings are read anew for each build, so a wrong one shows up here and not when the
            // file is loaded.
            if (!part.settings.empty())
                ReadJson(part.settings, made.place + std::string(part.type->name), Reading::Settings)
                    ->Value(*behaviour);
            object->Attach(std::move(behaviour));
        }
        if (made.parent < 0)
            objects.push_back((root = std::move(object)).get());
        else
            objects.push_back(&objects[size_t(made.parent)]->AddChild(std::move(object)));
    }
    std::string missing;
    // A second pass, because a behaviour may look for children that didn't exist when it was
    // attached. All complaints are gathered into one error; substr(2) cuts off the first "; ".
    for (const Object* object : objects)
        for (const auto& behaviour : object->behaviours())
            if (const std::string needs = behaviour->FindChildren(); !needs.empty()) missing += "; " + needs;
    if (!missing.empty()) Fail(FileOf(id_), missing.substr(2));
    return root;
}

// Replaces the previous watcher and concerns objects built from now on. Build skips the calls
// while it is empty.
void WatchTemplates(TemplateWatcher watcher) { templateWatcher = std::move(watcher); }

Object& Instantiate(const Template& made, Object* parent)
{
    return (parent ? *parent : scene().root()).AddChild(made.Build());
}

// `position` and `degrees` are meant in the world and replace the place and rotation that the
// template gives its root.
Object& Instantiate(const Template& made, Vec2 position, float degrees, Object* parent)
{
    if (!parent) parent = &scene().root();
    std::unique_ptr<Object> object = made.Build();
    const Affine& world = parent->toWorld();
    object->SetAnchors(parent->pivot(), parent->pivot());
    object->SetAnchoredPosition(parent->ToLocal(position));
    // Takes off the parent's own turn, read from the direction of its x axis: for 90 degrees under
    // a parent turned by 30, the object gets 60.
    object->SetRotation(degrees - std::atan2(world.b, world.a) * 180 / kPi);
    return parent->AddChild(std::move(object));
}

} // namespace host
