// Groups: a row, a column or a grid of the objects below them.
//   "VerticalLayout": { "spacing": 20, "padding": [ 30, 30, 30, 30 ], "align": "Top", "controlWidth": true }
#pragma once
#include "engine/ui/Layout.h"

namespace game {

ENUM(ChildAlign, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

class LayoutGroup : public Component, public ILayoutElement {
public:
    void Describe(Fields& f) override;  // The fields are padding and align.

    void OnEnabled() override { Changed(); }

    LayoutSize WantedSize(Axis axis) const override { return m_wanted[static_cast<std::size_t>(axis)]; }

    // These run for X, then for Y. Measure goes from the inside out, and Arrange from the outside in.
    virtual void Measure(Axis axis) = 0;  // It must call SetWanted.
    virtual void Arrange(Axis axis) = 0;  // It must call PlaceChild.

    const Area& Padding() const { return m_padding; }  // The order is left, bottom, right, top.

    void SetPadding(const Area& padding);

    ChildAlign Align() const { return m_align; }

    void SetAlign(ChildAlign align);

    bool IsArrangedFor(Vec2 size) const { return m_arranged == size; }

protected:
    void Changed();  // Call it after changing a setting. The group is laid out before it is next drawn.
    std::vector<Entity*> Children() const;  // Returns the children that are active and not ignored.

    void SetWanted(Axis axis, LayoutSize size) { m_wanted[static_cast<std::size_t>(axis)] = size; }

    float Inner(Axis axis) const;                // Returns the room between the paddings.
    float PaddingOf(Axis axis) const;            // Returns the sum of both paddings.
    float Start(Axis axis, float length) const;  // Returns where content of that length begins, given the alignment.
    // The position counts from the left edge or the top edge.
    void PlaceChild(Entity& child, Axis axis, float from) const;
    void PlaceChild(Entity& child, Axis axis, float from, float size) const;
    void Arranged();  // Call it at the end of Arrange.

    Area m_padding;
    ChildAlign m_align = ChildAlign::TopLeft;

private:
    std::array<LayoutSize, 2> m_wanted;
    Vec2 m_arranged{-1, -1};
};

class LineLayout : public LayoutGroup {  // The base of rows and columns.
public:
    // The fields are spacing, controlWidth, controlHeight, expandWidth and expandHeight.
    void Describe(Fields& f) override;
    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

    float Spacing() const { return m_spacing; }

    void SetSpacing(float spacing);
    // Control means that it sets the children's size along that axis. Expand means that they share the room that is
    // left.
    void SetControl(bool width, bool height);
    void SetExpand(bool width, bool height);

protected:
    explicit LineLayout(Axis along) : m_along(along) {}

private:
    LayoutSize Wanted(const Entity& child, Axis axis) const;
    void ArrangeAlong(const std::vector<Entity*>& children);
    void ArrangeAcross(const std::vector<Entity*>& children);
    Axis m_along;
    float m_spacing = 0;
    std::array<bool, 2> m_control{}, m_expand{};  // Indexed by axis.
};

class HorizontalLayout : public LineLayout {
public:
    HorizontalLayout() : LineLayout(Axis::X) {}
};

class VerticalLayout : public LineLayout {
public:
    VerticalLayout() : LineLayout(Axis::Y) {}
};

class GridLayout : public LayoutGroup {
public:
    ENUM_MEMBER(Corner, TopLeft, TopRight, BottomLeft, BottomRight)
    ENUM_MEMBER(Limit, None, Columns, Rows)

    struct Settings {
        Vec2 cell{100, 100}, spacing;
        Corner start = Corner::TopLeft;
        bool columnsFirst = false;  // If true, a column is filled before the next one.
        Limit limit = Limit::None;  // None takes as many columns as fit into the width.
        int count = 2;              // The number of columns or rows, as the limit says.
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

    const Settings& Get() const { return m_settings; }

    void Set(const Settings& settings);

protected:
    struct Counts {
        int columns = 1, rows = 1;
    };

    Counts Fitting(int children) const;  // Returns how many fit, or are allowed, along each axis.

    virtual Counts ArrangedCounts(int children) const { return Fitting(children); }

    // Returns by how many cells a line is moved along itself.
    virtual float ShiftOfLine(int /*line*/, int /*perLine*/, int /*children*/) const { return 0; }

    Settings m_settings;
};

}  // namespace game
