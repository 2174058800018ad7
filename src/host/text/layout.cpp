/*
 * Turns marked-up text into glyphs with places in a box. SetText comes first: it shapes the text
 * once, at the size of its style. Measure and Fit then break the shaped items into lines through
 * BreakLines, which fills them one by one with FindLine and StackLine. Smaller sizes are reached
 * with scale_ alone, so lines are kept in unscaled units, and Place converts them to those of the
 * box. LinkAt and CursorAt search the items that the last Fit placed.
 */
#include "host/text/layout.h"

#include "host/text/fonts.h"

#include <cctype>

namespace host {
namespace {

constexpr float kSmallest = 0.7f; ///< of its size, to which a text shrinks before it wraps
constexpr float kIconSize = 1.25f;
constexpr float kDisplaySpacing = 0.5f; ///< units between the outlined letters
constexpr float kMostSpacing = 0.02f;   ///< of the size: in the world, a letter is less than a unit high
constexpr float kShortLine = 0.4f;      ///< of the longest one
constexpr float kRounding = 0.01f;
constexpr float kNoLimit = 1e9f;
constexpr int kLongestWord = 30; ///< letters; an address may have more, and the whole text would shrink with it

bool IsWordPart(std::string_view text, size_t at)
{
    // Bytes from 0x80 on count as letters: in UTF-8 they are parts of characters beyond ASCII.
    return at < text.size() && (std::isalpha(uint8_t(text[at])) || uint8_t(text[at]) >= 0x80);
}

} // namespace

void TextLayout::SetText(std::string_view text, const TextStyle& style, bool hasTags)
{
    markup_.Parse(text, style, hasTags);
    size_ = style.size;
    isTyped_ = !hasTags;
    shaped_.clear();
    for (uint32_t i = 0; i < markup_.spans.size(); ++i) ShapeSpan(i);
}

void TextLayout::ShapeSpan(uint32_t index)
{
    const TextSpan& span = markup_.spans[index];
    const float size = span.style.size;
    if (!span.sprite.empty()) {
        shaped_.push_back({{0, span.begin, index, size * kIconSize, {}}, Kind::Icon, false});
        return;
    }
    // At size 44 the limit is 0.88, so 0.5 counts; at size 10 it is 0.2.
    const float spacing =
        span.style.typeface == TypefaceId::Display ? std::min(kDisplaySpacing, size * kMostSpacing) : 0;
    const std::string_view text = markup_.plain;
    for (uint32_t begin = span.begin; begin < span.end;) {
        const uint32_t end = uint32_t(std::min<size_t>(text.find('\n', begin), span.end));
        glyphs_.clear();
        GetTypeface(span.style.typeface).Shape(text.substr(begin, end - begin), glyphs_);
        int letters = 0; // of the word so far
        for (const ShapedGlyph& glyph : glyphs_) {
            const uint32_t byte = begin + glyph.byte;
            const bool space = uint8_t(text[byte]) <= ' '; // or a tab, or a line end of other systems
            // "well-known" may break after its hyphen, "-5" may not.
            const bool hyphen =
                text[byte] == '-' && byte > 0 && IsWordPart(text, byte - 1) && IsWordPart(text, byte + 1);
            letters = space ? 0 : letters + 1;
            const Vec2 offset{glyph.offset.x * size, -glyph.offset.y * size};
            shaped_.push_back({{glyph.glyph, byte, index, glyph.advance * size + spacing, offset},
                               space ? Kind::Space : Kind::Glyph,
                               (space || hyphen || letters > kLongestWord) && !span.style.keepTogether});
        }
        if (end < span.end) shaped_.push_back({{0, end, index, 0, {}}, Kind::LineBreak, false});
        begin = end + 1;
    }
}

Vec2 TextLayout::Measure(float width, bool wraps) const
{
    std::vector<Line> lines;
    if (wraps && width > 0) return BreakLines(width, true, lines);
    const Vec2 size = BreakLines(0, false, lines);
    if (width <= 0 || size.x <= width) return size;
    // 130 units for a width of 100 shrink to 91 at the smallest, so the text stays unwrapped. 150
    // would still need 105, so it is broken at about 143 and the result scaled by 0.7.
    if (size.x * kSmallest <= width) return {width, size.y};
    return BreakLines(width / kSmallest, true, lines) * kSmallest;
}

// Takes items until one is too long, then goes back to the last place for a break. Without such a
// place the long word stays whole, and the line is wider than allowed, which Fit corrects. At
// least one item is taken, or FillLines would not end.
TextLayout::Line TextLayout::FindLine(uint32_t begin, float width, bool wraps) const
{
    Line line{begin, begin};
    Line atBreak = line; // up to the last place where it may end
    float x = 0;
    while (line.end < shaped_.size()) {
        const Shaped& shaped = shaped_[line.end++];
        if (shaped.kind == Kind::LineBreak) break;
        const TextSpan& around = Span(shaped.item);
        if (around.start && shaped.item.byte == around.begin) x = around.start->Of(width);
        x += shaped.item.advance;
        if (shaped.kind != Kind::Space) {
            const bool isTooLong = wraps && x > around.style.width.Of(width) + kRounding;
            if (isTooLong && atBreak.end > begin) return atBreak;
            // Spaces move x but count only when something visible follows, so one at the end never
            // wraps a line.
            line.width = std::max(line.width, x);
        }
        if (shaped.mayBreak) atBreak = line;
    }
    return line;
}

void TextLayout::StackLine(Line& line, float top) const
{
    const TextStyle* tallest = &Span(shaped_[line.begin].item).style;
    float raised = 0, lowered = 0;
    for (uint32_t i = line.begin; i < line.end && shaped_[i].kind != Kind::LineBreak; ++i) {
        const TextStyle& style = Span(shaped_[i].item).style;
        if (style.size > tallest->size) tallest = &style;
        raised = std::max(raised, style.rise);
        lowered = std::max(lowered, -style.rise);
    }
    const float height = Span(shaped_[line.end - 1].item).style.lineHeight.Of(tallest->size);
    const Typeface& face = GetTypeface(tallest->typeface);
    // Centres ascent and descent in the line: with height 24, size 20, ascent 0.8 and descent 0.2,
    // the baseline is at 18, with 2 units free above and below.
    line.baseline = top + raised + (height + (face.ascent() - face.descent()) * tallest->size) / 2;
    line.bottom = top + raised + height + lowered;
}

Vec2 TextLayout::FillLines(float width, bool wraps, std::vector<Line>& lines) const
{
    lines.clear();
    Vec2 taken;
    for (uint32_t begin = 0; begin < shaped_.size(); begin = lines.back().end) {
        Line& line = lines.emplace_back(FindLine(begin, width, wraps));
        StackLine(line, taken.y);
        taken = {std::max(taken.x, line.width), line.bottom};
    }
    return taken;
}

Vec2 TextLayout::BreakLines(float width, bool wraps, std::vector<Line>& lines) const
{
    Vec2 taken = FillLines(width, wraps, lines);
    if (!wraps || isTyped_) return taken;

    // A last word doesn't stand alone: the longest line gives one away, unless that takes a further line.
    std::vector<Line> others;
    while (lines.size() > 1 && lines.back().width <= taken.x * kShortLine && taken.x <= width + kRounding &&
           shaped_[lines.back().begin - 1].kind != Kind::LineBreak) {
        // Just too narrow for the longest line, even with the rounding that FindLine allows. With
        // lines of 100 and 30 units, 99.98 is tried. The width shrinks in each round, so the loop
        // ends.
        width = taken.x - 2 * kRounding;
        const Vec2 size = FillLines(width, true, others);
        if (others.size() > lines.size()) break;
        lines.swap(others);
        taken = size;
    }
    return taken;
}

void TextLayout::Fit(const TextBox& box)
{
    const float width = box.size.x > 0 ? box.size.x + kRounding : kNoLimit;
    const float height = box.size.y > 0 ? box.size.y + kRounding : kNoLimit;
    const float smallest = size_ * kSmallest;
    Vec2 taken;
    const auto lay = [&](float size, bool wraps) {
        // Glyphs aren't shaped again: the text is broken in a box enlarged by 1 / scale_, and the
        // result is scaled back.
        scale_ = size / size_;
        taken = BreakLines(box.size.x / scale_, wraps && box.size.x > 0, lines_) * scale_;
    };

    lay(size_, box.wraps);
    if (!box.wraps && taken.x > width) {
        // Size 40 with 120 units for a width of 100 gives 33. With 160 units it would be 25, below
        // the smallest of 28, so the text is laid at 28 and wraps, unless it may be cut.
        const float size = std::floor(size_ * width / taken.x);
        lay(std::max(size, smallest), size < smallest && !box.cuts);
    }
    // Broken anew at each size, since smaller letters let more words into a line.
    if (box.wraps)
        for (float size = size_ - 1; size >= smallest && (taken.x > width || taken.y > height); --size) lay(size, true);

    if (taken.x > width && !box.cuts) { // one long word
        // No new breaking: only the scale changes, below kSmallest if need be.
        scale_ *= width / taken.x;
        taken = taken * (width / taken.x);
    }
    if (box.cuts && (taken.x > width || taken.y > height)) Cut(Vec2{width, height} / scale_);
    Place(box);
}

/// Leaves the lines that fit and makes room for "…" in the last one.
void TextLayout::Cut(Vec2 room)
{
    size_t count = 1;
    while (count < lines_.size() && lines_[count].bottom <= room.y) ++count;
    lines_.resize(count);

    Line& last = lines_.back();
    const Item& first = shaped_[last.begin].item;
    glyphs_.clear();
    GetTypeface(Span(first).style.typeface).Shape("…", glyphs_);
    ellipsis_ = glyphs_.front();
    float width = ellipsis_.advance * Span(first).style.size;
    // Takes what fits beside the "…", then gives back spaces and icons at the end, so that it
    // follows a letter.
    uint32_t end = last.begin;
    while (end < last.end && width + shaped_[end].item.advance <= room.x) width += shaped_[end++].item.advance;
    while (end > last.begin && shaped_[end - 1].kind != Kind::Glyph) width -= shaped_[--end].item.advance;
    last.end = end;
    last.width = width;
    last.cut = true;
}

void TextLayout::Place(const TextBox& box)
{
    items_.clear();
    if (lines_.empty()) return;
    const float width = box.size.x / scale_;
    // With a height of 100 and 40 units of text, an align of 0 starts at the top, 0.5 at 30 and 1
    // at 60.
    const float top = (box.size.y - lines_.back().bottom * scale_) * box.align;
    for (const Line& line : lines_) {
        const TextStyle& style = Span(shaped_[line.begin].item).style;
        float x = (width - line.width) * style.align;
        const auto add = [&](Item item) {
            // x runs in unscaled units, so this is kept before the item is scaled.
            const float advance = item.advance;
            const float baseline = line.baseline - Span(item).style.rise;
            item.place = Vec2{x + item.place.x, baseline + item.place.y} * scale_ + Vec2{0, top};
            item.advance *= scale_;
            items_.push_back(item);
            x += advance;
        };
        for (uint32_t i = line.begin; i < line.end; ++i) {
            const Shaped& shaped = shaped_[i];
            const TextSpan& around = Span(shaped.item);
            if (around.start && shaped.item.byte == around.begin) x = around.start->Of(width);
            if (shaped.kind != Kind::LineBreak) add(shaped.item);
        }
        if (line.cut) {
            // When nothing fitted, the line's first item lends its byte and style.
            const Item& last = shaped_[std::max(line.end, line.begin + 1) - 1].item;
            add({ellipsis_.glyph, last.byte, last.span, ellipsis_.advance * Span(last).style.size, {}});
        }
    }
}

std::string_view TextLayout::LinkAt(Vec2 point) const
{
    for (const Item& item : items_) {
        const TextStyle& style = Span(item).style;
        if (style.link < 0) continue;
        const float size = style.size * scale_;
        // From one size above the baseline to 0.3 below it: at size 20 and baseline 50, from 30 to
        // 56.
        const Rect touched{item.place.x, item.place.y - size, item.advance, size * 1.3f};
        if (touched.Contains(point)) return markup_.links[size_t(style.link)];
    }
    return {};
}

Vec2 TextLayout::CursorAt(size_t byte) const
{
    for (const Item& item : items_)
        if (item.byte >= byte) return item.place;
    // Behind the last item, the cursor stands at its right edge.
    return items_.empty() ? Vec2{} : items_.back().place + Vec2{items_.back().advance, 0};
}

} // namespace host
