// Layout: groups arrange the objects below them, and objects say how much room they want. It runs once a frame before
// drawing, and only for what changed: a child that came or went, a rectangle of another size, a longer text.
#pragma once
#include "engine/scene/Entity.h"

namespace game {

enum class Axis { X, Y };

struct LayoutSize {
    float least = 0, preferred = 0;
    float flexible = 0;  // the share of what room is left over
};

// A component that knows the size its object wants. Groups do, and pictures and texts; a LayoutElement overrules them.
struct ILayoutElement {
    virtual ~ILayoutElement() = default;
    virtual LayoutSize WantedSize(Axis axis) const = 0;  // the height for the width the object has by then
};

// Told after its rectangle got another size, while it is active and enabled.
struct IResized {
    virtual ~IResized() = default;
    virtual void OnResized() = 0;
};

class Layout {
public:
    static void Mark(const Ref<Entity>& object);     // something in it wants another size or place
    static void Rebuild(const Ref<Entity>& object);  // at once, with all groups below and those around it
    static void Update();                            // all canvases, and all that is marked, at once
    static LayoutSize WantedSize(const Entity& object, Axis axis);
};

// What an object wants in the groups above it, whatever its picture or text would ask for. Negative: not overruled.
class LayoutElement : public Component {
public:
    void Describe(Fields& f) override;  // ignored, least, preferred, flexible

    void OnEnabled() override { Layout::Mark(Owner()); }

    void OnDisabled() override { Layout::Mark(Owner()); }

    bool IsIgnored() const { return m_ignored; }  // groups leave the object alone

    void SetIgnored(bool ignored);

    void SetLeast(Vec2 size) { Set(m_least, size); }

    void SetPreferred(Vec2 size) { Set(m_preferred, size); }

    void SetFlexible(Vec2 share) { Set(m_flexible, share); }

    void Overrule(LayoutSize& size, Axis axis) const;

private:
    void Set(Vec2& field, Vec2 value);
    Vec2 m_least{-1, -1}, m_preferred{-1, -1}, m_flexible{-1, -1};
    bool m_ignored = false;
};

// Gives its object the size that its content wants.
class FitToContent : public Component {
public:
    ENUM_MEMBER(Fit, None, Least, Preferred)

    void Describe(Fields& f) override { f("horizontal", m_horizontal)("vertical", m_vertical); }

    void OnEnabled() override { Layout::Mark(Owner()); }

    void SetFit(Fit horizontal, Fit vertical);
    void Apply(Axis axis);

private:
    Fit m_horizontal = Fit::None, m_vertical = Fit::None;
};

}  // namespace game
