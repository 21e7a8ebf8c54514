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

    Area Local() const;               // in the object's own space
    bool Contains(Vec2 world) const;  // for touches: by the area, not by the picture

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
    Vec2 m_size;                 // zero: the object's rectangle
    Area m_padding;              // left, bottom, right, top: how far inside the area begins
    float m_soft = 0;            // how wide its edges fade, inwards
    bool m_inverted = false;     // shows what lies outside
    bool m_showsPicture = true;  // the shape itself is seen, too
};

}  // namespace game
