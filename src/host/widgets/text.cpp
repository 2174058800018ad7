#include "host/widgets/text.h"

#include "host/draw/icons.h"
#include "host/draw/renderer.h"
#include "host/language/texts.h"
#include "host/scene/screen.h"
#include "host/text/fonts.h"

#include <charconv>

namespace host {
namespace {

constexpr Color kInk = Color::Hex(0x14173A);
constexpr float kMostStretch = 1.05f;
constexpr float kFinelyPlaced = 32; // pixels; the letters of smaller texts stand on quarters of a pixel

/// Indices for at least so many corners: each four are a rectangle of two triangles.
std::span<const uint16_t> QuadIndices(size_t corners)
{
    static std::vector<uint16_t> indices;
    for (size_t quad = indices.size() / 6; quad < corners / 4; ++quad)
        for (const size_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(quad * 4 + corner));
    return std::span(indices).first(corners / 4 * 6);
}

/// The scale of an object on a canvas, where screens often open small. In the world, a scale lasts and doesn't count.
float GrownBy(const Object& object)
{
    return CanvasOf(object) ? GetLength({object.toWorld().a, object.toWorld().b}) : 1;
}

/// The scale of the glyphs for a text that is drawn at `scale`. `present`: that of the glyphs that it has, or 0. A
/// resting text has glyphs of its exact size. While it grows or shrinks, those that it has are stretched, but never so
/// far that they blur: then it takes the next of a few sizes that all texts share.
float ScaleOfGlyphs(const Object& object, float scale, float present, bool moves)
{
    if (present == 0) return scale / GrownBy(object);
    if (!moves) return scale;
    return scale > present * kMostStretch ? std::exp2(std::ceil(2 * std::log2(scale)) / 2) : present;
}

} // namespace

Text::Text()
{
    catchesTouches = false;
    style_.align = 0.5f;
    SetRole("body");
}
Text::~Text() = default;

void Text::SetRole(std::string_view name)
{
    const TextRole* role = FindTextRole(name);
    if (!role) throw ArgumentError("role");
    style_.size = role->Size;
    style_.typeface = role->Typeface;
    style_.outlined = role->Outline > 0;
    style_.lineHeight = {0, role->LineHeight};
    box_.wraps = role->Wraps;
    Changed();
}

void Text::SetAlign(std::string_view edges)
{
    const auto side = [&](std::string_view low, std::string_view high) {
        return edges.find(low) != edges.npos ? 0 : edges.find(high) != edges.npos ? 1 : 0.5f;
    };
    style_.align = side("left", "right");
    box_.align = side("top", "bottom");
    Changed();
}

void Text::SetText(std::string_view text) { Write(text, true); }
void Text::SetPlainText(std::string_view text) { Write(text, false); }

void Text::SetNumber(int64_t number)
{
    char digits[24];
    Write({digits, std::to_chars(std::begin(digits), std::end(digits), number).ptr}, false);
}

void Text::Write(std::string_view text, bool hasTags)
{
    key_.clear();
    if (text == text_ && hasTags == hasTags_) return;
    text_ = text;
    hasTags_ = hasTags;
    Changed();
}

void Text::Changed()
{
    read_ = false;
    if (hasObject() && (object().sizing().fitWidth || object().sizing().fitHeight)) object().NeedLayout();
}

void Text::SetKey(std::string key)
{
    key_ = std::move(key);
    language_ = 0;
    hasTags_ = true;
    Changed();
}

void Text::SetMaxSize(float size)
{
    if (size == style_.size) return;
    style_.size = size;
    Changed();
}

float Text::fittedSize()
{
    Fit();
    return style_.size * layout_.scale();
}

const std::string& Text::text()
{
    if (!key_.empty() && language_ != texts().version()) {
        language_ = texts().version();
        std::string translated = texts().Translate(key_);
        if (translated != text_) read_ = false;
        text_ = std::move(translated);
    }
    return text_;
}

void Text::Read()
{
    const std::string& now = text();
    if (read_) return;
    layout_.SetText(now, style_, hasTags_);
    read_ = true;
    fitted_ = false;
}

void Text::Fit()
{
    Read();
    const Vec2 size = object().rect().size();
    if (fitted_ && size == box_.size) return;
    box_.size = size;
    layout_.Fit(box_);
    fitted_ = true;
    placed_ = false;
}

Vec2 Text::PreferredSize(float width)
{
    Read();
    return layout_.Measure(width, box_.wraps);
}

std::string_view Text::LinkAt(Vec2 worldPoint)
{
    Fit();
    const Rect rect = object().rect();
    const Vec2 point = object().ToLocal(worldPoint);
    return layout_.LinkAt({point.x - rect.x, rect.top() - point.y});
}

Vec2 Text::CursorAt(size_t byte)
{
    Fit();
    const Rect rect = object().rect();
    const Vec2 place = layout_.CursorAt(byte);
    return {rect.x + place.x, rect.top() - place.y};
}

void Text::Draw(Painter& painter)
{
    Fit();
    const Affine transform = painter.transform;
    const float scale = GetLength({transform.a, transform.b});
    if (layout_.items().empty() || scale == 0) return;

    const bool moves = scale_ > 0 && transform != lastTransform_;
    lastTransform_ = transform;
    const float wanted = ScaleOfGlyphs(object(), scale, scale_, moves);
    const Color opaque = color.WithAlpha(1);
    if (!placed_ || wanted != scale_ || opaque != placedColor_) {
        placedColor_ = opaque;
        PlaceGlyphs(wanted);
    }

    const float alpha = painter.alpha;
    const Rect rect = object().rect();
    Vec2 corner = transform({rect.x, rect.top()});
    if (!moves && scale_ == scale && transform.b == 0) corner = {std::round(corner.x), std::round(corner.y)};
    painter.transform.tx = corner.x;
    painter.transform.ty = corner.y;
    const std::span<const Vertex> vertices = vertices_;
    const auto draw = [&](std::span<const Vertex> layer) {
        painter.Triangles(&page_->texture(), layer, QuadIndices(layer.size()));
    };
    painter.alpha = alpha * color.a;
    painter.alpha *= painter.alpha; // else the outline would darken the letters of a faded text
    draw(vertices.first(outlineVertices_));
    painter.alpha = alpha * color.a;
    draw(vertices.subspan(outlineVertices_));
    for (const auto& [sprite, place] : icons_) painter.Draw(sprite, place);
    painter.alpha = alpha;
    painter.transform = transform;
}

/// Points are units from the upper left corner of the box, y upwards; all glyphs lie on whole pixels from there.
void Text::PlaceGlyphs(float scale)
{
    scale_ = scale;
    placed_ = true;
    const auto place = [&] {
        page_ = fonts().page();
        vertices_.clear();
        icons_.clear();
        const bool outlines = PlaceLayer(true);
        outlineVertices_ = vertices_.size();
        return PlaceLayer(false) && outlines;
    };
    if (place()) return;
    fonts().TurnPage();
    place(); // a glyph that doesn't even fit on an empty page is left out
}

/// False when the page is full.
bool Text::PlaceLayer(bool outlines)
{
    bool complete = true;
    for (const TextLayout::Item& item : layout_.items()) {
        const TextSpan& span = layout_.Span(item);
        if (outlines && (!span.style.outlined || !span.sprite.empty())) continue;
        const float size = span.style.size * layout_.scale();
        if (!span.sprite.empty()) { // on the middle of the capitals
            const float bottom =
                -item.place.y + (GetTypeface(span.style.typeface).capHeight() * size - item.advance) / 2;
            const std::string_view name = span.sprite;
            const size_t slash = name.find('/');
            const Sprite icon =
                slash == name.npos ? FindIcon("sprite", name) : FindIcon(name.substr(0, slash), name.substr(slash + 1));
            icons_.push_back({icon, {item.place.x, bottom, item.advance, item.advance}});
            continue;
        }
        GlyphLook look{size * scale_, outlines ? OutlineWidth(size) * scale_ : 0};
        const float steps = look.size < kFinelyPlaced ? 4 : 1;
        const float x = std::round(item.place.x * scale_ * steps) / steps;
        look.shift = x - std::floor(x);
        const GlyphPatch* patch = page_->Find(span.style.typeface, item.glyph, look);
        if (!patch) complete = false;
        if (!patch || patch->pixels.w == 0) continue;

        const Color tint = outlines ? kInk : span.style.color.value_or(placedColor_);
        const float left = (std::floor(x) + patch->pixels.x) / scale_;
        const float top = -(std::round(item.place.y * scale_) + patch->pixels.y) / scale_;
        const float right = left + patch->pixels.w / scale_;
        const float bottom = top - patch->pixels.h / scale_;
        const Rect& uv = patch->uv;
        vertices_.push_back({{left, top}, {uv.x, uv.y}, tint});
        vertices_.push_back({{right, top}, {uv.right(), uv.y}, tint});
        vertices_.push_back({{right, bottom}, {uv.right(), uv.top()}, tint});
        vertices_.push_back({{left, bottom}, {uv.x, uv.top()}, tint});
    }
    return complete;
}

void Text::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    std::string role, text, key, align;
    fields("Role", role)("Text", text)("Key", key)("Align", align);
    if (!role.empty()) {
        if (!FindTextRole(role)) fields.Fail("there is no role \"" + role + "\" in TextStyles");
        SetRole(role);
    }
    fields("Size", style_.size)("Outlined", style_.outlined)("Wraps", box_.wraps)("Cuts", box_.cuts);
    if (!text.empty()) SetText(text);
    if (!key.empty()) {
        if (!texts().Has(key)) fields.Fail("there is no text \"" + key + "\"");
        SetKey(key);
    }
    SetAlign(align);
    Changed();
}

HOST_BEHAVIOUR(Text);

} // namespace host
