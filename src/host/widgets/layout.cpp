/*
 * Gives the objects of a scene their sizes and positions in one walk from the root down. An object
 * that fits its content first asks its behaviours for a size, and a group among them measures its
 * own children in turn. Each enabled group then places its children, which settles their sizes
 * before Arrange goes on to them. Line serves both directions through the member pointers along_
 * and across_, while Grid spreads cells of one size over lines. Both use one helper for measuring
 * and for placing, Measure and BlockFor.
 */
#include "host/widgets/layout.h"

#include "host/data/record.h"
#include "host/scene/scene.h"

#include <cmath>

namespace host {
namespace {

/// The largest size that the behaviours of an object want. `width` as in IContent. In a group, pictures are only
/// background and don't count.
Vec2 ContentSize(const Object& object, float width)
{
    Vec2 size;
    for (const auto& behaviour : object.behaviours()) {
        if (!behaviour->isEnabled()) continue;
        if (behaviour->kind() == Behaviour::Kind::LayoutGroup)
            return static_cast<LayoutGroup&>(*behaviour).PreferredSize(width);
        auto* content = dynamic_cast<IContent*>(behaviour.get());
        if (!content) continue;
        const Vec2 wanted = content->PreferredSize(width);
        size = {std::max(size.x, wanted.x), std::max(size.y, wanted.y)};
    }
    return size;
}

/// With no more than `width`, unless that is 0.
Vec2 WantedSize(const Object& object, float width)
{
    Vec2 size = object.size();
    const Sizing& sizing = object.sizing();
    if (!sizing.fitWidth && !sizing.fitHeight) return size;
    // An object that fits only its height is measured at the width it already has.
    const Vec2 content = ContentSize(object, sizing.fitWidth ? width : size.x);
    if (sizing.fitWidth) size.x = std::max(content.x, sizing.min.x);
    if (sizing.fitHeight) size.y = std::max(content.y, sizing.min.y);
    return size;
}

// For a child whose width has been decided by its line: the content is asked again, as text may
// need more lines in a smaller width.
float HeightAt(const Object& object, float width)
{
    const Sizing& sizing = object.sizing();
    return sizing.fitHeight ? std::max(ContentSize(object, width).y, sizing.min.y) : object.size().y;
}

} // namespace

HOST_BEHAVIOUR(Row);
HOST_BEHAVIOUR(Column);
HOST_BEHAVIOUR(Grid);

void Scene::Layout() { root_.Arrange(false); }

/// From the top down: the size of an object is final before its children are placed in it.
void Object::Arrange(bool placedByGroup)
{
    // An object without the mark ends the walk for everything below it, so a change further down
    // needs the mark on all its ancestors too.
    if (!needsLayout_) return;
    if (!placedByGroup && (sizing_.fitWidth || sizing_.fitHeight)) {
        // Kept for the shift below. With a pivot of 0.5 and an anchor of 0, growing from 100 to
        // 140 moves the position by 20, and the edge at the anchor stays where it was.
        const Vec2 before = size();
        SetSize(WantedSize(*this, 0));
        // It grows away from the edge that it is held by.
        SetAnchoredPosition(anchoredPosition_ + (size() - before) * (pivot_ - anchorMin_));
    }
    bool isGroup = false;
    for (const auto& behaviour : behaviours_) {
        if (behaviour->kind() != Behaviour::Kind::LayoutGroup || !behaviour->isEnabled()) continue;
        isGroup = true;
        // Must run before the children are arranged, since it sets their sizes.
        static_cast<LayoutGroup&>(*behaviour).Arrange();
    }
    // A free child isn't placed by the group, so it still has to fit itself to its content.
    // Inactive children are passed over and keep their mark.
    for (const auto& child : children_)
        if (child->active_) child->Arrange(isGroup && !child->sizing_.free);
    // Cleared at the end, together with any mark that the steps above have set on this object.
    needsLayout_ = false;
}

void DescribeValue(Fields& fields, Edges& edges)
{
    std::vector<float> list{edges.left, edges.top, edges.right, edges.bottom};
    fields.Value(list);
    // A single number counts for all edges: [8] becomes 8, 8, 8, 8.
    if (list.size() == 1) list.resize(4, list[0]);
    if (list.size() != 4) fields.Fail("expected [left, top, right, bottom] or [all]");
    edges = {list[0], list[1], list[2], list[3]};
}

void LayoutGroup::Describe(Fields& fields) { fields("Padding", padding_); }

std::vector<Object*> LayoutGroup::children() const
{
    std::vector<Object*> children;
    // Measuring and placing both start from this list, so hidden and free children take no room
    // and leave no gap.
    for (const auto& child : object().children())
        if (child->isActive() && !child->sizing().free) children.push_back(child.get());
    return children;
}

void LayoutGroup::Place(Object& child, Vec2 corner, Vec2 size)
{
    // With both anchors on the upper left corner, the size delta is the size itself. `corner`
    // counts downwards and positions count upwards: corner (10, 20), size (100, 40) and a pivot in
    // the middle give (60, -40).
    child.SetAnchors({0, 1}, {0, 1});
    child.SetSizeDelta(size);
    child.SetAnchoredPosition({corner.x + size.x * child.pivot().x, -corner.y - size.y * (1 - child.pivot().y)});
}

// Rows and columns

void Line::Describe(Fields& fields)
{
    LayoutGroup::Describe(fields);
    fields("Gap", gap_)("Align", align_)("Justify", justify_);
}

/// `inside` is the space without the padding; 0 means not known yet.
std::vector<Vec2> Line::Measure(std::span<Object* const> children, Vec2 inside) const
{
    const bool isRow = along_ == &Vec2::x;
    const float room = inside.*along_;
    // One gap less than there are children. The maximum keeps the unsigned subtraction from
    // wrapping when there are none.
    float used = gap_ * float(std::max<size_t>(children.size(), 1) - 1), growing = 0, giving = 0;
    std::vector<Vec2> sizes;
    for (const Object* child : children) {
        const Sizing& sizing = child->sizing();
        Vec2 size = WantedSize(*child, inside.x);
        // In a stretched column the width is known beforehand, so the height is measured at that
        // width.
        if (!isRow && align_ == Align::Stretch && inside.x > 0) size = {inside.x, HeightAt(*child, inside.x)};
        // A growing child starts from its minimum and not from its content; its share of the rest
        // comes on top.
        if (sizing.grow > 0) size.*along_ = sizing.min.*along_;
        growing += sizing.grow;
        // Only these children can give way when a row is too narrow.
        if (isRow && sizing.fitWidth && sizing.grow == 0) giving += size.x;
        used += size.*along_;
        sizes.push_back(size);
    }
    const float rest = room - used;
    // Without a known room there is nothing to share out, and the wanted sizes stand.
    if (room <= 0 || rest == 0) return sizes;
    for (size_t i = 0; i < sizes.size(); ++i) {
        const Sizing& sizing = children[i]->sizing();
        // A rest of 200 with grow values 1 and 3 adds 50 and 150. A rest of -60 over widths of 100
        // and 200 leaves 80 and 160. The minimum width goes before that, so a row can still end up
        // too long.
        if (rest > 0 && sizing.grow > 0)
            sizes[i].*along_ += rest * sizing.grow / growing;
        else if (rest < 0 && isRow && sizing.fitWidth && sizing.grow == 0)
            sizes[i].x = std::max(sizing.min.x, sizes[i].x + rest * sizes[i].x / giving);
        else
            continue;
        // The new width can change how high the content is.
        if (isRow) sizes[i].y = HeightAt(*children[i], sizes[i].x);
    }
    return sizes;
}

Vec2 Line::PreferredSize(float width)
{
    const std::vector<Object*> children = this->children();
    // A width that is used up by the padding also becomes 0, which Measure takes as not known.
    const float inside = width > 0 ? std::max(width - padding().width(), 0.f) : 0;
    Vec2 size;
    for (Vec2 child : Measure(children, {inside, 0})) {
        size.*along_ += child.*along_ + gap_;
        size.*across_ = std::max(size.*across_, child.*across_);
    }
    // The loop has added a gap after the last child as well.
    if (!children.empty()) size.*along_ -= gap_;
    return size + Vec2{padding().width(), padding().height()};
}

void Line::Arrange()
{
    const std::vector<Object*> children = this->children();
    if (children.empty()) return;
    const Vec2 inside = object().size() - Vec2{padding().width(), padding().height()};
    const std::vector<Vec2> sizes = Measure(children, inside);

    // The extra gap makes up for the one that is subtracted after the last child: 300 inside, a
    // gap of 10 and two children of 100 leave 90.
    float rest = inside.*along_ + gap_;
    for (Vec2 size : sizes) rest -= size.*along_ + gap_;
    Vec2 corner{padding().left, padding().top};
    const Vec2 start = corner;
    float gap = gap_;
    // If the children are too long, rest is negative and they stick out on both sides, or with End
    // at the beginning.
    if (justify_ == Justify::Center) corner.*along_ += rest / 2;
    if (justify_ == Justify::End) corner.*along_ += rest;
    // With the 90 from above and two children, the gap grows from 10 to 100. A single child stays
    // at the start.
    if (justify_ == Justify::Between && sizes.size() > 1) gap += std::max(rest, 0.f) / float(sizes.size() - 1);

    for (size_t i = 0; i < sizes.size(); ++i) {
        Vec2 size = sizes[i];
        if (align_ == Align::Stretch) size.*across_ = inside.*across_;
        const float free = inside.*across_ - size.*across_;
        corner.*across_ = start.*across_ + (align_ == Align::Center ? free / 2 : align_ == Align::End ? free : 0);
        Place(*children[i], corner, size);
        corner.*along_ += size.*along_ + gap;
    }
}

// Grids

void Grid::SetConstraint(Constraint constraint, int count)
{
    Set(constraint_, constraint);
    Set(count_, count);
}

void Grid::Describe(Fields& fields)
{
    LayoutGroup::Describe(fields);
    fields("Cell", cell_)("Gap", gap_)("Constraint", constraint_)("Count", count_)("StartCorner", startCorner_);
    fields("StartAxis", startAxis_)("Align", align_);
}

Grid::Block Grid::BlockFor(int cells, Vec2 inside) const
{
    const auto fitting = [](float room, float cell, float gap) {
        // n cells need n - 1 gaps, hence the added gap: a room of 320 with cells of 100 and gaps
        // of 10 gives 330 / 110 = 3. The small extra keeps rounding errors from losing a cell that
        // just fits. The result is at least 1, because it is used as a divisor.
        return cell + gap > 0 ? std::max(int(std::floor((room + gap + 0.001f) / (cell + gap))), 1) : 1;
    };
    // Rounded up: 7 cells with 3 per line need 3 lines.
    const auto lines = [&](int perLine) { return std::max((cells + perLine - 1) / perLine, 1); };
    int columns = fitting(inside.x, cell_.x, gap_.x), rows = fitting(inside.y, cell_.y, gap_.y);
    if (constraint_ == Constraint::Columns) {
        columns = std::max(count_, 1);
        rows = lines(columns);
    } else if (constraint_ == Constraint::Rows) {
        rows = std::max(count_, 1);
        columns = lines(rows);
    }
    const int perLine = startAxis_ == Axis::Horizontal ? columns : rows;
    // Counted anew from the cells, so the block has no empty lines: 2 cells with room for 3 per
    // line are only 2 long.
    const int across = lines(perLine), along = std::clamp(cells, 1, perLine);
    return startAxis_ == Axis::Horizontal ? Block{perLine, along, across} : Block{perLine, across, along};
}

Vec2 Grid::PreferredSize(float width)
{
    const int cells = int(children().size());
    // Without a limit, a flexible grid is about as wide as it is high.
    const float wide = std::ceil(std::sqrt(float(cells))) * (cell_.x + gap_.x) - gap_.x;
    // For 10 cells of 100 with gaps of 10, `wide` is 430, which holds 4 columns.
    const float inside = width > 0 ? width - padding().width() : wide;
    // The present height matters only to a flexible grid whose lines run downwards.
    const Block block = BlockFor(cells, {inside, object().size().y - padding().height()});
    return Vec2{float(block.columns), float(block.rows)} * (cell_ + gap_) - gap_ +
           Vec2{padding().width(), padding().height()};
}

void Grid::Arrange()
{
    const std::vector<Object*> children = this->children();
    const int cells = int(children.size());
    const Vec2 inside = object().size() - Vec2{padding().width(), padding().height()};
    const Block block = BlockFor(cells, inside);
    const bool isHorizontal = startAxis_ == Axis::Horizontal;
    const bool fromRight = startCorner_ == Corner::UpperRight || startCorner_ == Corner::LowerRight;
    const bool fromBelow = startCorner_ == Corner::LowerLeft || startCorner_ == Corner::LowerRight;

    for (int i = 0; i < cells; ++i) {
        const int line = i / block.perLine, place = i % block.perLine;
        const int full = isHorizontal ? block.columns : block.rows;
        // The last line may be shorter: of 7 cells with 3 per line, 1 is left for the third. The
        // length found here is what mirroring and alignment below go by.
        const int length = LineLength(std::min(cells - line * block.perLine, block.perLine), full);
        const int columns = isHorizontal ? length : block.columns, rows = isHorizontal ? block.rows : length;
        int column = isHorizontal ? place : line, row = isHorizontal ? line : place;
        // Mirrored within the line: of 3 columns, 0 becomes 2.
        if (fromRight) column = columns - 1 - column;
        if (fromBelow) row = rows - 1 - row;
        const Vec2 space = Vec2{float(columns), float(rows)} * (cell_ + gap_) - gap_;
        // Worked out for every cell, since the space differs when its line is shorter. An align_
        // of 0 keeps to the upper left, 0.5 to the middle and 1 to the far edges.
        const Vec2 corner = Vec2{padding().left, padding().top} + (inside - space) * align_;
        Place(*children[i], corner + Vec2{float(column), float(row)} * (cell_ + gap_), cell_);
    }
}

// Names

std::span<const EnumEntry> EnumEntries(Align)
{
    // Static, because the returned span points into the table after the function has ended.
    static constexpr EnumEntry entries[] = {{"Start", 0}, {"Center", 1}, {"End", 2}, {"Stretch", 3}};
    return entries;
}
std::span<const EnumEntry> EnumEntries(Justify)
{
    static constexpr EnumEntry entries[] = {{"Start", 0}, {"Center", 1}, {"End", 2}, {"Between", 3}};
    return entries;
}
std::span<const EnumEntry> EnumEntries(Grid::Constraint)
{
    static constexpr EnumEntry entries[] = {{"Flexible", 0}, {"Columns", 1}, {"Rows", 2}};
    return entries;
}
std::span<const EnumEntry> EnumEntries(Grid::Corner)
{
    static constexpr EnumEntry entries[] = {{"UpperLeft", 0}, {"UpperRight", 1}, {"LowerLeft", 2}, {"LowerRight", 3}};
    return entries;
}
std::span<const EnumEntry> EnumEntries(Grid::Axis)
{
    static constexpr EnumEntry entries[] = {{"Horizontal", 0}, {"Vertical", 1}};
    return entries;
}

} // namespace host
