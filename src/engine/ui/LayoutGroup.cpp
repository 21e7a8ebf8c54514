/*
 * Sizes and places the children of rows, columns and grids. Measure adds up what the children want
 * on one axis and stores it with SetWanted. Arrange later divides the real rectangle and hands
 * each child its position through PlaceChild. A line reads its own measured total while arranging,
 * so Measure must have run for that axis first. X comes before Y, because the number of rows in a
 * grid without a limit follows from the width. Setters move nothing themselves; they mark the
 * owner for the next layout.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/core/Game.h"

namespace game {
namespace {
float Of(Vec2 v, Axis axis) { return axis == Axis::X ? v.x : v.y; }

// X gives 0 and Y gives 1, so the flag pairs must be stored in the order width, height.
std::size_t Index(Axis axis) { return static_cast<std::size_t>(axis); }
}  // namespace

void LayoutGroup::Describe(Fields& f) { f("padding", m_padding)("align", m_align); }

void LayoutGroup::Changed() { Layout::Mark(Owner()); }

void LayoutGroup::SetPadding(const Area& padding) {
    m_padding = padding;
    Changed();
}

void LayoutGroup::SetAlign(ChildAlign align) {
    m_align = align;
    Changed();
}

// Collects afresh on each call, so a child that was hidden or ignored since the last pass drops
// out. The pointers own nothing and should not be kept beyond the pass.
std::vector<Entity*> LayoutGroup::Children() const {
    std::vector<Entity*> children;
    for (auto& child : OwnerPtr()->Children()) {
        if (!child->IsActive() || !child->HasRect()) continue;
        auto element = child->Find<LayoutElement>();
        if (!element || !element->IsIgnored()) children.push_back(child.Ptr());
    }
    return children;
}

float LayoutGroup::PaddingOf(Axis axis) const { return Of(m_padding.min + m_padding.max, axis); }

// Becomes negative when the paddings exceed the rectangle.
float LayoutGroup::Inner(Axis axis) const { return Of(OwnerPtr()->Rect().Size(), axis) - PaddingOf(axis); }

// The enumerators must stay in reading order, three to a row: the remainder by 3 is the column and
// the quotient is the row, and halving gives a share of 0, 0.5 or 1. Right is 5, so it yields 1
// across and 0.5 down. With 200 of inner room and a length of 100, Center adds 50 to the padding.
// Content that is too long gives a negative remainder and sticks out on the side away from its
// alignment, or on both when centred.
float LayoutGroup::Start(Axis axis, float length) const {
    auto align = static_cast<int>(m_align);
    float share = static_cast<float>(axis == Axis::X ? align % 3 : align / 3) / 2;
    return (axis == Axis::X ? m_padding.min.x : m_padding.max.y) + (Inner(axis) - length) * share;
}

void LayoutGroup::PlaceChild(Entity& child, Axis axis, float from) const {
    PlaceChild(child, axis, from, Of(child.Rect().Size(), axis));
}

// Pins the child to the parent's left or top edge on this axis and leaves its values on the other
// axis as they were. The position is that of the pivot, so from 30 with size 100 and a pivot in
// the middle gives x = 80, or y = -80 because y points up while from counts down.
void LayoutGroup::PlaceChild(Entity& child, Axis axis, float from, float size) const {
    auto& rect = child.Rect();
    // Everything is read before the anchors change, since the size and position are written back
    // afterwards.
    Vec2 min = rect.AnchorMin(), max = rect.AnchorMax(), whole = rect.Size(), at = rect.AnchoredPosition();
    if (axis == Axis::X) {
        min.x = max.x = 0;
        whole.x = size;
        at.x = from + size * rect.Pivot().x;
    } else {
        min.y = max.y = 1;
        whole.y = size;
        at.y = -from - size * (1 - rect.Pivot().y);
    }
    rect.SetAnchors(min, max);
    rect.SetSize(whole);
    rect.SetAnchoredPosition(at);
}

// Remembers the size that the arrangement was made for, so that IsArrangedFor can tell whether the
// group has been resized since.
void LayoutGroup::Arranged() { m_arranged = OwnerPtr()->Rect().Size(); }

// --- rows and columns

void LineLayout::Describe(Fields& f) {
    LayoutGroup::Describe(f);
    f("spacing", m_spacing)("controlWidth", m_control[0])("controlHeight", m_control[1]);
    f("expandWidth", m_expand[0])("expandHeight", m_expand[1]);
}

void LineLayout::SetSpacing(float spacing) {
    m_spacing = spacing;
    Changed();
}

void LineLayout::SetControl(bool width, bool height) {
    m_control = {width, height};
    Changed();
}

void LineLayout::SetExpand(bool width, bool height) {
    m_expand = {width, height};
    Changed();
}

// A child that is not controlled reports its present size as both least and preferred, so it is
// never squeezed. Expanding raises the flexible share to at least 1, and a child that asks for
// more keeps its larger share.
LayoutSize LineLayout::Wanted(const Entity& child, Axis axis) const {
    LayoutSize size;
    if (m_control[Index(axis)])
        size = Layout::WantedSize(child, axis);
    else
        size.least = size.preferred = Of(const_cast<Entity&>(child).Rect().Size(), axis);
    if (m_expand[Index(axis)]) size.flexible = std::max(size.flexible, 1.0f);
    return size;
}

// Sizes add up along the line, while across it the largest child decides. Three children of 100
// with spacing 10 and paddings of 20 on both sides want 360 along and 140 across.
void LineLayout::Measure(Axis axis) {
    LayoutSize all;
    auto children = Children();
    for (auto* child : children) {
        auto size = Wanted(*child, axis);
        if (axis == m_along) {
            all.least += size.least;
            all.preferred += size.preferred;
            all.flexible += size.flexible;
        } else {
            all.least = std::max(all.least, size.least);
            all.preferred = std::max(all.preferred, size.preferred);
            all.flexible = std::max(all.flexible, size.flexible);
        }
    }
    float around = PaddingOf(axis);
    // The size is unsigned, so without the check for an empty list, subtracting 1 would wrap to a
    // huge number.
    if (axis == m_along && !children.empty()) around += m_spacing * static_cast<float>(children.size() - 1);
    all.least += around;
    all.preferred += around;
    SetWanted(axis, all);
}

void LineLayout::Arrange(Axis axis) {
    auto children = Children();
    if (axis == m_along)
        ArrangeAlong(children);
    else
        ArrangeAcross(children);
    Arranged();
}

void LineLayout::ArrangeAcross(const std::vector<Entity*>& children) {
    Axis across = m_along == Axis::X ? Axis::Y : Axis::X;
    float room = Inner(across);
    for (auto* child : children) {
        auto size = Wanted(*child, across);
        // A flexible child fills the room and others stop at what they prefer, but neither goes
        // below its least. With least 50 and preferred 100, a room of 300 gives 100, or 300 if
        // flexible, and a room of 30 gives 50.
        float length = Clamp(room, size.least, size.flexible > 0 ? std::max(room, size.least) : size.preferred);
        if (m_control[Index(across)])
            PlaceChild(*child, across, Start(across, length), length);
        else
            PlaceChild(*child, across, Start(across, size.preferred));
    }
}

// Everybody gets the least, then all grow alike towards what they prefer, then the flexible ones share the rest.
void LineLayout::ArrangeAlong(const std::vector<Entity*>& children) {
    auto all = WantedSize(m_along);
    // The measured totals already contain padding and spacing, so they are compared with the whole
    // rectangle and not with the inner room.
    float room = Of(OwnerPtr()->Rect().Size(), m_along), left = room - all.preferred;
    // With least 100, preferred 200 and a room of 150 this is 0.5, and each child gets halfway
    // from its least to its preferred size. Equal totals would divide by zero and count as fully
    // grown.
    float towards = all.preferred > all.least ? Clamp01((room - all.least) / (all.preferred - all.least)) : 1;
    float share = left > 0 && all.flexible > 0 ? left / all.flexible : 0;
    // Once flexible children take up the rest, the line fills the inner room; otherwise the
    // alignment moves the block as a whole.
    float at = Start(m_along, share > 0 ? Inner(m_along) : all.preferred - PaddingOf(m_along));
    // A squeezed line also fills the inner room, so it begins at the near padding whatever the
    // alignment.
    if (left < 0 && towards < 1) at = Start(m_along, Inner(m_along));
    for (auto* child : children) {
        auto size = Wanted(*child, m_along);
        float length = Lerp(size.least, size.preferred, towards) + size.flexible * share;
        if (m_control[Index(m_along)]) {
            PlaceChild(*child, m_along, at, length);
        } else {  // It keeps its own size, aligned within its part.
            // The padding cancels out in the difference. A child of 100 in a part of 150 is
            // shifted by 25 when centred.
            float own = size.preferred, shift = Start(m_along, own) - Start(m_along, length);
            PlaceChild(*child, m_along, at + shift);
        }
        at += length + m_spacing;
    }
}

COMPONENT(HorizontalLayout);
COMPONENT(VerticalLayout);

// --- grids

void GridLayout::Settings::Describe(Fields& f) {
    f("cell", cell)("spacing", spacing)("start", start)("columnsFirst", columnsFirst)("limit", limit)("count", count);
}

void GridLayout::Describe(Fields& f) {
    LayoutGroup::Describe(f);
    m_settings.Describe(f);
}

void GridLayout::Set(const Settings& settings) {
    m_settings = settings;
    Changed();
}

GridLayout::Counts GridLayout::Fitting(int children) const {
    auto& s = m_settings;
    // Rounds up: 7 children in 3 columns need (7 + 2) / 3 = 3 rows. Both numbers are at least 1,
    // even for an empty grid.
    int count = std::max(1, s.count), others = std::max(1, (children + count - 1) / count);
    if (s.limit == Limit::Columns) return {count, others};
    if (s.limit == Limit::Rows) return {others, count};
    auto fit = [&](Axis axis) {
        float step = Of(s.cell + s.spacing, axis);
        // The last cell needs no spacing after it, so one spacing is added to the room: 320 with
        // cells of 100 and spacing 10 gives 330 / 110 = 3. The small addend keeps rounding errors
        // from losing a column that just fits. A step of zero or less cannot be divided by and
        // puts no practical limit on the line.
        return step > 0 ? std::max(1, ToInt((Inner(axis) + Of(s.spacing, axis) + 0.001f) / step)) : 1 << 20;
    };
    return {fit(Axis::X), fit(Axis::Y)};
}

void GridLayout::Measure(Axis axis) {
    auto& s = m_settings;
    int n = static_cast<int>(Children().size());
    auto length = [&](int cells) {
        return PaddingOf(axis) + Of(s.cell + s.spacing, axis) * static_cast<float>(cells) - Of(s.spacing, axis);
    };
    LayoutSize size;
    if (s.limit == Limit::None && axis == Axis::X) {
        // Without a limit, the least width is one column and the preferred one makes the grid
        // about square: 10 children ask for 4 columns.
        size = {length(1), length(std::max(1, ToInt(std::ceil(std::sqrt(static_cast<float>(n)))))), 0};
    } else {
        auto fitting = Fitting(n);
        int cells = axis == Axis::X ? fitting.columns : fitting.rows;
        if (s.limit == Limit::None) cells = (n + fitting.columns - 1) / fitting.columns;  // The width limits them.
        // An empty grid still asks for the room of one cell.
        size.least = size.preferred = length(std::max(1, cells));
    }
    SetWanted(axis, size);
}

void GridLayout::Arrange(Axis axis) {
    // Comes before the early return, so that the X pass and an empty grid record their size too.
    Arranged();
    auto children = Children();
    auto& s = m_settings;
    if (axis == Axis::X || children.empty()) return;  // The height's pass arranges both.
    int n = static_cast<int>(children.size());
    auto fitting = ArrangedCounts(n);
    // Limiting the line to the number of children keeps the block as small as what it holds, so 2
    // children where 5 columns fit are aligned as 2 columns. The list is not empty here, which
    // keeps the bounds of the clamp in order.
    int line = std::clamp(s.columnsFirst ? fitting.rows : fitting.columns, 1, n), lines = (n + line - 1) / line;
    int columns = s.columnsFirst ? lines : line, rows = s.columnsFirst ? line : lines;
    Vec2 step = s.cell + s.spacing;
    Vec2 block = step * Vec2(static_cast<float>(columns), static_cast<float>(rows)) - s.spacing;
    Vec2 start(Start(Axis::X, block.x), Start(Axis::Y, block.y));
    for (int i = 0; i < n; ++i) {
        int column = s.columnsFirst ? i / line : i % line, row = s.columnsFirst ? i % line : i / line;
        auto& child = *children[static_cast<std::size_t>(i)];
        Vec2 cell(static_cast<float>(column), static_cast<float>(row));
        (s.columnsFirst ? cell.y : cell.x) += ShiftOfLine(i / line, line, n);
        // Mirrors the cell within the block, after the line's shift, so the shift is mirrored as
        // well. Of 3 columns, 0 becomes 2. The block itself stays where the alignment put it.
        if (s.start == Corner::TopRight || s.start == Corner::BottomRight)
            cell.x = static_cast<float>(columns - 1) - cell.x;
        if (s.start == Corner::BottomLeft || s.start == Corner::BottomRight)
            cell.y = static_cast<float>(rows - 1) - cell.y;
        PlaceChild(child, Axis::X, start.x + step.x * cell.x, s.cell.x);
        PlaceChild(child, Axis::Y, start.y + step.y * cell.y, s.cell.y);
    }
}

COMPONENT(GridLayout);

}  // namespace game
