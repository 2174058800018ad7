/*
 * Turns a tagged text into plain characters and a row of spans, each with one style. Run copies
 * characters up to the next "<" and hands what may be a tag to Read, which opens or closes it or
 * adds an icon. A change of style ends the running span before it takes effect, so the spans
 * follow each other through the plain text without gaps. A "<" that begins no known tag stays in
 * the text as a character.
 */
#include "host/text/markup.h"

#include <array>
#include <charconv>

namespace host {
namespace {

constexpr std::string_view kObject = "\uFFFC"; // stands for an icon in the plain text
// Bounds the search for ">", so that a text full of "<" isn't scanned to its end for each one.
constexpr size_t kLongestTag = 1024;

enum class Tag {
    Color,
    Bold,
    NoBreak,
    Material,
    Size,
    Raise,
    Width,
    Align,
    LineHeight,
    Link, // the tags up to here can be closed
    Position,
    Sprite,
    LineBreak
};
// In the order of Tag: Read turns the index of a name straight into the enumerator, so both lists
// must change together.
constexpr std::array<std::string_view, 13> kTagNames{"color",   "b",      "nobr",  "material",    "size",
                                                     "voffset", "width",  "align", "line-height", "link",
                                                     "pos",     "sprite", "br"};

std::string_view Unquoted(std::string_view value)
{
    if (value.starts_with('"')) value.remove_prefix(1);
    if (value.ends_with('"')) value.remove_suffix(1); // also when there was none in front
    return value;
}

struct Number {
    float value = 0;
    std::string_view unit;
};

// from_chars accepts a minus but no plus, so the plus goes first. What follows the number becomes
// the unit: "80%" gives 80 and "%". Infinity and NaN are refused.
std::optional<Number> ParseNumber(std::string_view text)
{
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number.value);
    if (error != std::errc() || !std::isfinite(number.value)) return {};
    number.unit = text.substr(size_t(end - text.data()));
    return number;
}

// A percentage stays a part, to be resolved later by Length::Of; "em" is resolved at once. At font
// size 36, "50%" gives the part 0.5 and "1.5em" gives 54 units. Other units count as plain units.
std::optional<Length> ParseLength(std::string_view text, float fontSize)
{
    const std::optional<Number> number = ParseNumber(text);
    if (!number) return {};
    if (number->unit == "%") return Length{0, number->value / 100};
    return Length{number->unit == "em" ? number->value * fontSize : number->value, 0};
}

class Parser {
public:
    Parser(Markup& out, const TextStyle& style) : out_(out), base_(style), style_(style) {}

    void Run(std::string_view text)
    {
        while (!text.empty()) {
            const size_t plain = std::min(text.find('<'), text.size());
            out_.plain += text.substr(0, plain);
            text.remove_prefix(plain);
            if (text.empty()) break;
            const size_t end = text.substr(0, kLongestTag).find('>');
            // Read returns false before it has changed anything, so only the "<" is taken as text
            // and the rest is searched again: in "a < b <b>x" the second bracket still opens a
            // tag.
            if (end != text.npos && Read(text.substr(1, end - 1))) {
                text.remove_prefix(end + 1);
            } else { // only a "less than" sign
                out_.plain += '<';
                text.remove_prefix(1);
            }
        }
        // No change of style follows the last stretch, so it is ended here.
        EndSpan();
    }

private:
    /// False when it is no tag that we know.
    bool Read(std::string_view tag)
    {
        const bool closes = tag.starts_with('/');
        if (closes) tag.remove_prefix(1);
        const std::string_view name = tag.substr(0, tag.find_first_of("= "));
        const auto found = std::find(kTagNames.begin(), kTagNames.end(), name);
        if (found == kTagNames.end()) return false;
        const Tag kind = Tag(found - kTagNames.begin());
        // A closing tag with a known name vanishes from the text, even if nothing was open.
        if (closes) {
            Close(kind);
            return true;
        }
        if (kind == Tag::Sprite) return AddSprite(tag);
        const std::string_view value = name.size() < tag.size() ? Unquoted(tag.substr(name.size() + 1)) : "";
        return Open(kind, value);
    }

    bool Open(Tag tag, std::string_view value)
    {
        // Works on a copy: a value that can't be read returns false and leaves the current style
        // as it was.
        TextStyle style = style_;
        switch (tag) {
        case Tag::Color:
            style.color = value == "yellow" ? Color::Hex(0xFFEB04) : ParseColor(value);
            if (!style.color) return false;
            break;
        case Tag::Bold:
            style.typeface = kBoldTypeface;
            break;
        case Tag::NoBreak:
            style.keepTogether = true;
            break;
        case Tag::Material: {
            const TextMaterial material = GetTextMaterial(value);
            // An unknown name gives a plain material, which turns the outline off and keeps the
            // color.
            style.outlined = material.Outline;
            if (material.Color) style.color = material.Color;
            break;
        }
        case Tag::Size: {
            const std::optional<Number> size = ParseNumber(value);
            if (!size) return false;
            // ParseNumber drops the plus, so the sign is looked up in the value itself. With a
            // base size of 36, "+4" gives 40, "-4" gives 32, "30" gives 30 and "80%" gives 28.8,
            // whatever size tags are open around it.
            const bool relative = value.starts_with('+') || value.starts_with('-');
            style.size = size->unit == "%" ? base_.size * size->value / 100 : size->value + (relative ? base_.size : 0);
            style.size = std::clamp(style.size, 1.f, kLargestText);
            break;
        }
        case Tag::Raise: {
            const std::optional<Length> rise = ParseLength(value, style.size);
            if (!rise) return false;
            // Resolved with the size in force at this tag; a size tag inside doesn't change it.
            style.rise = rise->Of(style.size);
            break;
        }
        case Tag::Width: {
            const std::optional<Length> width = ParseLength(value, style.size);
            if (!width) return false;
            style.width = *width;
            break;
        }
        case Tag::LineHeight: {
            const std::optional<Length> height = ParseLength(value, style.size);
            if (!height) return false;
            // A percentage multiplies the base's line height: 1.2 and "150%" give 1.8.
            style.lineHeight = {height->units, height->part * base_.lineHeight.part};
            break;
        }
        case Tag::Align:
            style.align = value == "right" ? 1 : value == "center" ? 0.5f : 0;
            break;
        case Tag::Link:
            // The index that the address gets in the next line, so the order matters.
            style.link = int(out_.links.size());
            out_.links.emplace_back(value);
            break;
        case Tag::Position: {
            const std::optional<Length> start = ParseLength(value, style.size);
            if (!start) return false;
            // The text so far must end its span first, or it would take the new start itself.
            // Nothing goes onto open_, as the place holds for one span only.
            EndSpan();
            start_ = start;
            return true;
        }
        case Tag::LineBreak:
            out_.plain += '\n';
            return true;
        case Tag::Sprite:
            return false;
        }
        open_.push_back({tag, style_});
        SetStyle(style);
        return true;
    }

    /// Undoes what the tag has changed; a tag that was never opened changes nothing.
    void Close(Tag tag)
    {
        // Searches from the back for the innermost tag of this kind. Only the fields that it set
        // are restored, so tags may overlap: in "<b><size=50%>x</b>y" the y is still small.
        const auto last = std::find_if(open_.rbegin(), open_.rend(), [&](const Opened& o) { return o.tag == tag; });
        if (last == open_.rend()) return;
        const TextStyle& before = last->before;
        TextStyle style = style_;
        switch (tag) {
        case Tag::Color:
            style.color = before.color;
            break;
        case Tag::Bold:
            style.typeface = before.typeface;
            break;
        case Tag::NoBreak:
            style.keepTogether = before.keepTogether;
            break;
        case Tag::Material:
            style.outlined = before.outlined;
            style.color = before.color;
            break;
        case Tag::Size:
            style.size = before.size;
            break;
        case Tag::Raise:
            style.rise = before.rise;
            break;
        case Tag::Width:
            style.width = before.width;
            break;
        case Tag::Align:
            style.align = before.align;
            break;
        case Tag::LineHeight:
            style.lineHeight = before.lineHeight;
            break;
        case Tag::Link:
            style.link = before.link;
            break;
        default:
            break;
        }
        // `before` refers into this list, so the erasing comes after its last use. base() of the
        // next reverse iterator is the found element itself; tags opened later stay open.
        open_.erase(std::next(last).base());
        SetStyle(style);
    }

    /// <sprite name=coin>, <sprite="Sheet" name=coin>. All sheets share one list of names, except that of the relics'
    /// skills, whose icons are named with their group: "relic-skill/rush".
    bool AddSprite(std::string_view tag)
    {
        const size_t name = tag.find("name=");
        if (name == tag.npos) return false;
        EndSpan();
        const std::string_view icon = Unquoted(tag.substr(name + 5));
        if (icon.empty()) return true; // a value without an icon of its own
        out_.plain += kObject;
        // Together with the EndSpan above, this gives the icon a span of its own. The object
        // character has just been added, so a span is sure to be pushed and back() is the icon's.
        EndSpan();
        out_.spans.back().sprite = (tag.find("\"RelicStatIcons\"") < name ? "relic-skill/" : "") + std::string(icon);
        return true;
    }

    void SetStyle(const TextStyle& style)
    {
        // A tag that changes nothing doesn't split the span.
        if (style == style_) return;
        EndSpan();
        style_ = style;
    }

    void EndSpan()
    {
        const uint32_t end = uint32_t(out_.plain.size());
        // Without new text there is no span, and start_ waits: in "<pos=10><b>x" it still reaches
        // the x.
        if (end == begin_) return;
        out_.spans.push_back({begin_, end, style_, std::exchange(start_, {}), {}});
        begin_ = end;
    }

    struct Opened {
        Tag tag;
        TextStyle before;
    };

    Markup& out_;
    const TextStyle base_;
    TextStyle style_;
    std::vector<Opened> open_;
    std::optional<Length> start_;
    uint32_t begin_ = 0;
};

} // namespace

void Markup::Parse(std::string_view text, const TextStyle& style, bool hasTags)
{
    plain.clear();
    spans.clear();
    links.clear();
    if (hasTags) {
        Parser(*this, style).Run(text);
    } else if (!text.empty()) {
        plain = text;
        spans.push_back({0, uint32_t(text.size()), style, {}, {}});
    }
}

} // namespace host
