// Image: a sprite on a rectangle; without one, a rectangle in its colour.
//   "Image": { "sprite": "art/ui/panel", "mode": "Sliced" }
#pragma once
#include "engine/render/SpriteShape.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace game {

class Image : public Graphic, public ILayoutElement {
public:
    void Describe(Fields& f) override;  // The fields are sprite, keepAspect and borderScale, and those of SpriteShape.
    void BuildMesh(GraphicMesh& mesh) override;
    // Returns the sprite's size, or that of its borders if it is sliced or tiled.
    LayoutSize WantedSize(Axis axis) const override;

    const Ref<Sprite>& GetSprite() const { return m_sprite; }

    void SetSprite(const Ref<Sprite>& sprite);

    const SpriteShape& Shape() const { return m_shape; }

    void SetShape(const SpriteShape& shape);

    float FillAmount() const { return m_shape.amount; }

    void SetFillAmount(float amount);

    void SetKeepAspect(bool keep);
    Vec2 NativeSize() const;  // Returns the sprite's size in design pixels.
    void SetNativeSize();     // Keeps the anchors.

protected:
    Area DrawingArea() const;  // Returns the rectangle, or its largest part with the sprite's proportions.

private:
    Area FilledPart(Area area) const;

    Ref<Sprite> m_sprite;
    SpriteShape m_shape;
    float m_borderScale = 1;
    bool m_keepAspect = false;
};

// A RawImage shows a texture that is in no atlas, such as a downloaded picture.
class RawImage : public Graphic {
public:
    void BuildMesh(GraphicMesh& mesh) override;

    const Ref<Texture>& GetTexture() const { return m_texture; }

    void SetTexture(const Ref<Texture>& texture);
    void SetUv(const Area& uv);  // Chooses the part that is shown. Its min is the upper left corner.

private:
    Ref<Texture> m_texture;
    Area m_uv{{0, 0}, {1, 1}};
};

}  // namespace game
