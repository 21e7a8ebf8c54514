// Layout: groups arrange the objects below them, and objects say how much room they want. It runs once a frame before
// drawing, and only for what changed: a child that came or went, a rectangle of another size, a longer text.
#pragma once
#include "engine/scene/Entity.h"

namespace game {

enum class Axis { X, Y };

struct LayoutSize {
    float least = 0, preferred = 0;
    float flexible = 0;  // Its share of the room that is left over.
};

// A component that knows the size its object wants, such as a group, a picture or a text. A LayoutElement overrides it.
struct ILayoutElement {
    virtual ~ILayoutElement() = default;
    virtual LayoutSize WantedSize(Axis axis) const = 0;  // The height is asked for after the width has been set.
};

// It is notified after its rectangle was resized, while it is active and enabled.
struct IResized {
    virtual ~IResized() = default;
    virtual void OnResized() = 0;
};

class Layout {
public:
    static void Mark(const Ref<Entity>& object);     // Requests a new layout for the object.
    static void Rebuild(const Ref<Entity>& object);  // Lays it out now, with all groups below and around it.
    static void Update();                            // Fits all canvases and lays out all marked objects now.
    static LayoutSize WantedSize(const Entity& object, Axis axis);
};

// A LayoutElement overrides the size that an object asks for in its group. Negative values override nothing.
class LayoutElement : public Component {
public:
    void Describe(Fields& f) override;  // The fields are ignored, least, preferred and flexible.

    void OnEnabled() override { Layout::Mark(Owner()); }

    void OnDisabled() override { Layout::Mark(Owner()); }

    bool IsIgnored() const { return m_ignored; }  // Groups leave an ignored object alone.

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
