/*
 * Turns the text of one SVG into named pictures, grouped by look, and works on text alone: nothing
 * is rendered here. Drawing reads the root tag for frame and scale and, for the folders with
 * layers, splits the content into its outermost groups. The start of the name then decides whether
 * the groups become parts of a puppet, layers of a map or plain pictures. Each way wraps its
 * content in the root's attributes again, so that every picture can be rendered by itself. Colours
 * change either by replacing them in the text or by a style rule for the team's classes.
 */
#include "drawing.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <functional>
#include <iterator>
#include <nlohmann/json.hpp>
#include <sstream>

using Json = nlohmann::json;

std::string Spaced(double number)
{
    char buffer[32];
    std::snprintf(buffer, sizeof buffer, " %.7g", number + 0.); // no -0
    return buffer;
}

namespace {

// ---- What stands in the file

std::string Attribute(std::string_view tag, std::string_view name)
{
    // The space before the name keeps "width" from being found in "stroke-width". It is also why
    // line breaks must have become spaces before. A missing attribute and an empty one both give
    // an empty text.
    const std::string start = " " + std::string(name) + "=\"";
    const size_t at = tag.find(start);
    if (at == std::string_view::npos) return {};
    const size_t begin = at + start.size();
    return std::string(tag.substr(begin, tag.find('"', begin) - begin));
}

std::vector<double> Numbers(const std::string& tag, const std::string& name, size_t count)
{
    std::string list = Attribute(tag, name);
    // SVG allows commas and spaces between numbers, so "0,0 64,64" has to give four.
    std::ranges::replace(list, ',', ' ');
    std::istringstream in(list);
    std::vector<double> found{std::istream_iterator<double>(in), {}};
    // A missing attribute gives no numbers at all and so ends here, too.
    if (found.size() != count)
        throw std::runtime_error("expected " + std::to_string(count) + " numbers as " + name + " of " + tag);
    return found;
}

Box BoxOf(const std::string& tag, const std::string& name)
{
    const std::vector<double> n = Numbers(tag, name, 4);
    return {n[0], n[1], n[2], n[3]};
}

/// A part of a puppet, or a layer.
struct Group {
    std::string id;
    std::string tag;
    std::string art;
};

struct Drawing {
    std::string name;
    Box frame;
    double units;
    std::string head; // its opening tag, also needed for each part: what it declares holds for all
    std::string art;
    std::vector<Group> groups;

    Drawing(std::string path, std::string svg) : name(std::move(path))
    {
        // Drawing programs break lines wherever XML allows it.
        for (char& c : svg)
            if (std::isspace(uint8_t(c))) c = ' ';
        // The last closing tag is taken, so an <svg> nested in the drawing stays part of the
        // content.
        const size_t start = svg.find("<svg "), end = svg.rfind("</svg>");
        if (start == std::string::npos || end == std::string::npos) throw std::runtime_error("not a drawing");
        const size_t inside = svg.find('>', start) + 1;
        const std::string tag = svg.substr(start, inside - start);
        // Cuts off "<svg" and keeps the rest: <svg fill="none"> becomes <g fill="none">, and its
        // children still inherit the fill.
        head = "<g" + tag.substr(4);
        frame = BoxOf(tag, "viewBox");
        // The width is given in units of the game: a width of 2 with a viewBox 200 wide makes 0.01
        // for each unit of the drawing.
        units = Numbers(tag, "width", 1)[0] / frame.w;
        art = svg.substr(inside, end - inside);
        for (const char* layered : {"world/units/", "world/bases/", "world/maps/"})
            if (name.starts_with(layered)) FindGroups();
    }
    std::string id() const { return name.substr(name.rfind('/') + 1); }
    Picture MakePicture(std::string path, std::string content, std::string style) const
    {
        return {std::move(path), head + content + "</g>", std::move(style), frame, frame, units};
    }

private:
    /// Only the outermost groups. Everything beside them, such as gradients, belongs to all.
    void FindGroups()
    {
        // Depth counts the open elements, and begin is where the outermost of them started. In <g
        // id="a"><path/></g> the first tag raises depth to 1, the path is skipped as it closes
        // itself, and the last tag brings depth back to 0, which completes the group.
        size_t depth = 0, begin = 0;
        for (size_t at = 0, end; (at = art.find('<', at)) != std::string::npos; at = end) {
            // A comment ends at its own mark, since it may contain tags. If the end is missing,
            // the rest of the text is taken and the loop stops.
            end = std::min(art.find(art.compare(at, 4, "<!--") == 0 ? "-->" : ">", at), art.size());
            const std::string tag = art.substr(at, end + 1 - at);
            if (tag.find_first_of("!?") == 1 || tag.ends_with("/>")) continue;
            const bool closes = tag.starts_with("</");
            if (!closes && depth++ == 0) begin = at;
            if (!closes || --depth > 0) continue;
            const std::string opening = art.substr(begin, art.find('>', begin) + 1 - begin);
            // Outermost elements of other kinds, such as <defs>, stay where they are and end up in
            // what all groups share.
            if (!opening.starts_with("<g ") && opening != "<g>") continue;
            if (Attribute(opening, "id").empty()) throw std::runtime_error("expected an id in " + opening);
            groups.push_back({Attribute(opening, "id"), opening, art.substr(begin, end + 1 - begin)});
        }
        if (groups.empty() || depth > 0) throw std::runtime_error("expected its parts, each a group of its own");
        std::string beside = art;
        // The groups must be cut out before the loop below changes them, because each is found by
        // its exact text.
        for (const Group& group : groups) beside.erase(beside.find(group.art), group.art.size());
        // Inside <defs> the shared things can be referred to but aren't drawn themselves.
        for (Group& group : groups) group.art.insert(0, "<defs>" + beside + "</defs>");
    }
};

// ---- Colours: "#rrggbb"

using Rgb = std::array<double, 3>;
using Recolour = std::function<std::string(const std::string&)>;

// Must be in lower case, as it is compared with colours that Recoloured has already converted.
constexpr const char* kOutline = "#2e2140";

Rgb RgbOf(const std::string& hex)
{
    const auto channel = [&](size_t at) { return double(std::stoi(hex.substr(at, 2), nullptr, 16)); };
    return {channel(1), channel(3), channel(5)};
}

std::string HexOf(const Rgb& rgb)
{
    const auto byte = [](double value) { return unsigned(std::lround(std::clamp(value, 0., 255.))); };
    char buffer[8];
    std::snprintf(buffer, sizeof buffer, "#%02x%02x%02x", byte(rgb[0]), byte(rgb[1]), byte(rgb[2]));
    return buffer;
}

std::string Recoloured(std::string art, const Recolour& change)
{
    // Starts at 1 because the character before each "#" is looked at. Going on behind the "#" of
    // the replacement means that no colour is changed twice, so a swap of two colours works.
    for (size_t at = 1; (at = art.find('#', at)) != std::string::npos; ++at) {
        const bool isValue = art[at - 1] == '"' || art[at - 1] == ':'; // fill="#…" or style="fill:#…"
        // Exactly six hex digits must follow. Short colours such as #fff and references such as
        // url(#a) stay as they are.
        if (!isValue || art.find_first_not_of("0123456789ABCDEFabcdef", at + 1) != at + 7) continue;
        std::string colour = art.substr(at, 7);
        std::ranges::transform(colour, colour.begin(), [](uint8_t c) { return char(std::tolower(c)); });
        art.replace(at, 7, change(colour));
    }
    return art;
}

std::string Unchanged(const std::string& colour) { return colour; }

// Channel by channel, with 255 as one: "#ff8000" with the tint "#808080" gives "#804000", as 128 *
// 128 / 255 is about 64.
std::string Multiplied(const std::string& colour, const std::string& tint)
{
    const Rgb a = RgbOf(colour), b = RgbOf(tint);
    return HexOf({a[0] * b[0] / 255, a[1] * b[1] / 255, a[2] * b[2] / 255});
}

const Json& AgeOf(const std::string& id, const Json& ages)
{
    // The age is what stands before the first hyphen, or the whole id without one. An unknown age
    // takes the colours of clay. The result refers into `ages`, which has to outlive it.
    const std::string age = id.substr(0, id.find('-'));
    return ages.contains(age) ? ages[age] : ages.at("clay");
}

std::string TeamStyle(const Json& age, const std::string& side, const Recolour& change = Unchanged)
{
    // With !important the rule also wins over a fill in an element's own style attribute. These
    // colours come from the ages and not from the art, so they need a call of `change` of their
    // own.
    return ".team{fill:" + change(age.at(side).at(0)) + "!important}.team-dark{fill:" + change(age.at(side).at(1)) +
           "!important}";
}

// ---- Looks

/// Menus show a layer as it is drawn. If it has things of the class "moves", a battle needs its twin without them,
/// NAME/bare, over which the game moves its own. So the two are on different sheets.
void AddLayer(Pictures& made, const std::string& look, Picture layer)
{
    if (layer.art.find("class=\"moves\"") != std::string::npos) {
        // Copied before the lines below change the layer into its bare twin.
        made.looks[look + kForMenus].push_back(layer);
        layer.name += "/bare";
        layer.style += ".moves{display:none}";
    }
    made.looks[look].push_back(std::move(layer));
}

/// Every part in the colours of both sides, and white and grey for the effects that lie over it.
Pictures PuppetPictures(const Drawing& drawing, const Json& ages)
{
    const Json& age = AgeOf(drawing.id(), ages);
    Pictures made;
    for (const Group& part : drawing.groups) {
        const auto add = [&](const std::string& sheet, const std::string& look, const Recolour& change,
                             std::string style, Tone tone = Tone::Drawn) {
            Picture picture = drawing.MakePicture(drawing.name + "/" + part.id + "/" + look,
                                                  Recoloured(part.art, change), std::move(style));
            // Only the part's own box is rendered, while the frame stays that of the whole
            // drawing, so all parts keep a common origin.
            picture.region = BoxOf(part.tag, "data-box");
            picture.tone = tone;
            made.looks[sheet].push_back(std::move(picture));
        };
        const bool isMetal = part.id == "weapon" || part.id == "ammo";
        for (const std::string side : {"player", "enemy"}) {
            const Recolour tint = [&](const std::string& colour) {
                // Only the enemy's weapon and ammunition are tinted, and their outline keeps its
                // colour.
                if (side == "player" || !isMetal || colour == kOutline) return colour;
                return Multiplied(colour, age.at("enemyWeapon"));
            };
            add(side, side, tint, TeamStyle(age, side, tint));
        }
        add(kTwins, "white", Unchanged, "", Tone::White);
        add(kTwins, "grey", Unchanged, "", Tone::Grey);

        // The parent is written as its position among the groups, -1 for none. A part without the
        // attribute looks for an empty id, which no group has, since FindGroups refuses those.
        const auto parent = std::ranges::find(drawing.groups, Attribute(part.tag, "data-parent"), &Group::id);
        const std::vector<double> pivot = Numbers(part.tag, "data-pivot", 2);
        // The second number is negated, because y points down in SVG.
        made.parts += "part " + drawing.id() + " " + part.id +
                      Spaced(parent == drawing.groups.end() ? -1 : double(parent - drawing.groups.begin())) +
                      Spaced(pivot[0]) + Spaced(-pivot[1]) + "\n";
    }
    return made;
}

/// The layers of a battlefield in the colours and with the scenery of each of its ages.
Pictures MapPictures(const Drawing& drawing, const Json& ages)
{
    // An age without variants gets a single empty one, so the loop runs once and the names have no
    // ending. With two variants, the names end in -0 and -1.
    const Json variants = AgeOf(drawing.id(), ages).value("variants", Json::array({Json::object()}));
    Pictures made;
    for (size_t i = 0; i < variants.size(); ++i) {
        const std::string number = std::to_string(i), ending = variants.size() > 1 ? "-" + number : "";
        const Json swap = variants[i].value("swap", Json::object());
        // A colour that isn't in the swap list is its own default and stays. The keys have to be
        // in lower case to match. In the style, variant 0 gets two rules for the same class, of
        // which the later one wins and shows it.
        for (const Group& layer : drawing.groups)
            AddLayer(made, number,
                     drawing.MakePicture(
                         drawing.name + ending + "/" + layer.id,
                         Recoloured(layer.art, [&](const std::string& colour) { return swap.value(colour, colour); }),
                         ".v0{display:none}.v" + number + "{display:inline}"));
    }
    return made;
}

/// Whole or in layers, and in the colours of both sides if it has them.
Pictures PlainPictures(const Drawing& drawing, const Json& ages)
{
    Pictures made;
    const auto add = [&](const std::string& look, const std::string& path, const std::string& style) {
        for (const Group& layer : drawing.groups)
            AddLayer(made, look, drawing.MakePicture(path + "/" + layer.id, layer.art, style));
        if (drawing.groups.empty()) made.looks[look].push_back(drawing.MakePicture(path, drawing.art, style));
    };
    // The open quote lets this find "team" and "team-dark" alike.
    if (drawing.art.find("class=\"team") == std::string::npos)
        add("", drawing.name, "");
    else
        for (const std::string side : {"player", "enemy"})
            add(side, drawing.name + "/" + side, TeamStyle(AgeOf(drawing.id(), ages), side));
    return made;
}

} // namespace

Pictures PicturesOf(const std::string& name, const std::string& svg, const Json& ages, bool grey)
{
    const Drawing drawing(name, svg);
    if (name.starts_with("world/units/")) return PuppetPictures(drawing, ages);
    if (name.starts_with("world/maps/")) return MapPictures(drawing, ages);
    Pictures made = PlainPictures(drawing, ages);
    if (grey) {
        // One twin for each drawing, copied from the first picture of the look that sorts first.
        Picture twin = made.looks.begin()->second.front();
        twin.name = name + "/grey";
        twin.tone = Tone::Grey;
        made.looks[kTwins].push_back(std::move(twin));
    }
    return made;
}
