// SpriteRenderer: shows a sprite at its object's place in the world.
//   "SpriteRenderer": { "sprite": "art/bubbles/red", "order": 2 }
#pragma once
#include "engine/render/Renderer.h"
#include "engine/render/SpriteShape.h"

namespace game {

class SpriteRenderer : public Renderer {
public:
    void Describe(Fields& f) override;  // sprite, size, flipX, flipY, dark; and those of its shape: mode, fill, ...
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    const Ref<Sprite>& GetSprite() const { return m_sprite; }

    void SetSprite(const Ref<Sprite>& sprite) { m_sprite = sprite; }

    Vec2 Size() const;  // in units, before the object's scale: its own, or the sprite's

    void SetSize(Vec2 size) { m_size = size; }  // zero: the sprite's

    void SetFlip(bool x, bool y) {
        m_flipX = x;
        m_flipY = y;
    }

    SpriteShape& Shape() { return m_shape; }

    // Two colours for a grey picture: white becomes the tint, black this one.
    Color Dark() const { return m_dark; }

    void SetDark(Color dark) { m_dark = dark; }

protected:
    Area Local() const;  // around the object's place

private:
    Ref<Sprite> m_sprite;  // none: a plain area of the colour
    Vec2 m_size;
    SpriteShape m_shape;
    Color m_dark{0, 0, 0, 1};
    bool m_flipX = false, m_flipY = false;
};

}  // namespace game
