// Groups: a row, a column or a grid of the objects below them.
//   "VerticalLayout": { "spacing": 20, "padding": [ 30, 30, 30, 30 ], "align": "Top", "controlWidth": true }
#pragma once
#include "engine/ui/Layout.h"

namespace game {

ENUM(ChildAlign, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

class LayoutGroup : public Component, public ILayoutElement {
public:
    void Describe(Fields& f) override;  // padding, align

    void OnEnabled() override { Changed(); }

    LayoutSize WantedSize(Axis axis) const override { return m_wanted[static_cast<std::size_t>(axis)]; }

    // Called in turn for X, then for Y: first from the inside out, then from the outside in.
    virtual void Measure(Axis axis) = 0;  // calls SetWanted
    virtual void Arrange(Axis axis) = 0;  // calls PlaceChild

    const Area& Padding() const { return m_padding; }  // left, bottom, right, top

    void SetPadding(const Area& padding);

    ChildAlign Align() const { return m_align; }

    void SetAlign(ChildAlign align);

    bool IsArrangedFor(Vec2 size) const { return m_arranged == size; }

protected:
    void Changed();                         // a setting: lays out anew before the next picture
    std::vector<Entity*> Children() const;  // those it arranges: active, and not told to be ignored

    void SetWanted(Axis axis, LayoutSize size) { m_wanted[static_cast<std::size_t>(axis)] = size; }

    float Inner(Axis axis) const;                // the room between the paddings
    float PaddingOf(Axis axis) const;            // both together
    float Start(Axis axis, float length) const;  // where something of that length begins, by the alignment
    // From the left edge, or the top one.
    void PlaceChild(Entity& child, Axis axis, float from) const;
    void PlaceChild(Entity& child, Axis axis, float from, float size) const;
    void Arranged();  // at the end of Arrange

    Area m_padding;
    ChildAlign m_align = ChildAlign::TopLeft;

private:
    std::array<LayoutSize, 2> m_wanted;
    Vec2 m_arranged{-1, -1};
};

class LineLayout : public LayoutGroup {  // what rows and columns share
public:
    void Describe(Fields& f) override;  // spacing, controlWidth, controlHeight, expandWidth, expandHeight
    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

    float Spacing() const { return m_spacing; }

    void SetSpacing(float spacing);
    // Along x and along y: whether it sets the children's size, and whether they share all room that is left.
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
    std::array<bool, 2> m_control{}, m_expand{};  // by axis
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
        bool columnsFirst = false;  // fills a column before the next
        Limit limit = Limit::None;  // None: as many as fit into the width
        int count = 2;              // of what is limited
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

    Counts Fitting(int children) const;  // how many fit, or are allowed, along each axis
    Settings m_settings;
};

}  // namespace game
