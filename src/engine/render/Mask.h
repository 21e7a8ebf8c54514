// Mask: shows everything below its object only inside a shape: its own area, or the picture that renderers on the
// object itself draw. Masks inside each other add up.
//   "Mask": { "soft": 24 }                                     a list that fades at its edges
//   "Image": { "sprite": "art/ui/circle" }, "Mask": { "shape": "Picture" }       a round portrait
#pragma once
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace game {

class Mask : public Component {
public:
    ENUM_MEMBER(Shape, Area, Picture)
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    Area Local() const;               // In the object's own space.
    bool Contains(Vec2 world) const;  // Tests the area, not the picture. Touches use it.

    Shape GetShape() const { return m_shape; }

    void SetShape(Shape shape) { m_shape = shape; }

    bool IsInverted() const { return m_inverted; }

    void SetInverted(bool inverted) { m_inverted = inverted; }

    float Soft() const { return m_soft; }

    void SetSoft(float width) { m_soft = width; }

    void SetPadding(Area padding) { m_padding = padding; }

    void SetSize(Vec2 size) { m_size = size; }

    bool ShowsPicture() const { return m_showsPicture; }

    void SetShowsPicture(bool shows) { m_showsPicture = shows; }

private:
    Shape m_shape = Shape::Area;
    Vec2 m_size;                 // Zero means the object's rectangle.
    Area m_padding;              // Insets the area at the left, bottom, right and top.
    float m_soft = 0;            // The width over which its edges fade inwards.
    bool m_inverted = false;     // An inverted mask shows what is outside.
    bool m_showsPicture = true;  // If true, the shape itself is drawn too.
};

}  // namespace game
