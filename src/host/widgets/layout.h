// Layout: rows, columns and grids place the children of their object, from its upper left corner on.
//
//     "Row": {"Gap": 24, "Padding": [28, 8, 28, 18], "Justify": "Between"}
//
// A child is as large as it is, as its content wants, or as the space that is left allows (see Sizing in object.h).
// Where a row is too narrow, the children that fit their content get narrower. Everything is laid out once a frame, and
// only where something has changed; Scene::Layout does it at once.
#pragma once

#include "host/data/enum_names.h"
#include "host/scene/behaviour.h"

#include <vector>

namespace host {

/// Written as [left, top, right, bottom], or as [all].
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;
    float width() const { return left + right; }
    float height() const { return top + bottom; }
    bool operator==(const Edges&) const = default;
};
void DescribeValue(Fields& fields, Edges& edges);

class LayoutGroup : public Behaviour, public IContent {
public:
    using IsLayoutGroup = void; // for templates

    const Edges& padding() const { return padding_; }
    void SetPadding(const Edges& padding) { Set(padding_, padding); }
    void Describe(Fields& fields) override;

    /// Places the children in the present rectangle.
    virtual void Arrange() = 0;

protected:
    LayoutGroup() : Behaviour(Kind::LayoutGroup) {}

    template <class T>
    void Set(T& setting, const T& value)
    {
        if (setting == value) return;
        setting = value;
        object().NeedLayout();
    }
    /// The children, except those that keep a place of their own.
    std::vector<Object*> children() const;
    /// `corner` is the child's upper left one, from that of the group, y downwards.
    static void Place(Object& child, Vec2 corner, Vec2 size);

private:
    Edges padding_;
};

enum class Align : uint8_t { Start, Center, End, Stretch };   ///< across the line
enum class Justify : uint8_t { Start, Center, End, Between }; ///< along the line
std::span<const EnumEntry> EnumEntries(Align);
std::span<const EnumEntry> EnumEntries(Justify);

/// One after the other.
class Line : public LayoutGroup {
public:
    float gap() const { return gap_; }
    void SetGap(float gap) { Set(gap_, gap); }
    void SetAlign(Align align) { Set(align_, align); }
    void SetJustify(Justify justify) { Set(justify_, justify); }
    void Describe(Fields& fields) override;

    Vec2 PreferredSize(float width) override;
    void Arrange() override;

protected:
    explicit Line(float Vec2::*along) : along_(along), across_(along == &Vec2::x ? &Vec2::y : &Vec2::x) {}

private:
    std::vector<Vec2> Measure(std::span<Object* const> children, Vec2 inside) const;

    float Vec2::*const along_;
    float Vec2::*const across_;
    float gap_ = 0;
    Align align_ = Align::Center;
    Justify justify_ = Justify::Start;
};

class Row final : public Line {
public:
    Row() : Line(&Vec2::x) {}
};
class Column final : public Line {
public:
    Column() : Line(&Vec2::y) {}
};

/// Cells of one size, line by line.
class Grid : public LayoutGroup {
public:
    enum class Constraint : uint8_t { Flexible, Columns, Rows };
    enum class Corner : uint8_t { UpperLeft, UpperRight, LowerLeft, LowerRight };
    enum class Axis : uint8_t { Horizontal, Vertical };

    Vec2 cell() const { return cell_; }
    void SetCell(Vec2 size) { Set(cell_, size); }
    Vec2 gap() const { return gap_; }
    void SetGap(Vec2 gap) { Set(gap_, gap); }
    /// As many columns or rows as fit, or a fixed number of them.
    void SetConstraint(Constraint constraint, int count = 1);
    void SetStartCorner(Corner corner) { Set(startCorner_, corner); }
    /// Along which the cells follow each other.
    void SetStartAxis(Axis axis) { Set(startAxis_, axis); }
    /// Where the block of cells lies in the rectangle: (0, 0) is its upper left corner, (1, 1) its lower right one.
    void SetAlign(Vec2 align) { Set(align_, align); }
    void Describe(Fields& fields) override;

    Vec2 PreferredSize(float width) override;
    void Arrange() override;

protected:
    /// How many cells long a line of `cells` cells is, where `full` make a whole line.
    virtual int LineLength(int /*cells*/, int full) const { return full; }

private:
    struct Block {
        int perLine; // cells
        int columns, rows;
    };
    Block BlockFor(int cells, Vec2 inside) const;

    Vec2 cell_{100, 100};
    Vec2 gap_;
    Constraint constraint_ = Constraint::Flexible;
    int count_ = 1;
    Corner startCorner_ = Corner::UpperLeft;
    Axis startAxis_ = Axis::Horizontal;
    Vec2 align_;
};
std::span<const EnumEntry> EnumEntries(Grid::Constraint);
std::span<const EnumEntry> EnumEntries(Grid::Corner);
std::span<const EnumEntry> EnumEntries(Grid::Axis);

} // namespace host
