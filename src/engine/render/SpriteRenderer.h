// SpriteRenderer: shows a sprite at its object's place in the world.
//   "SpriteRenderer": { "sprite": "art/bubbles/red", "order": 2 }
#pragma once
#include "engine/render/Renderer.h"
#include "engine/render/SpriteShape.h"

namespace game {

class SpriteRenderer : public Renderer {
public:
    void Describe(Fields& f) override;  // The fields are sprite, size, flipX, flipY and dark, and those of SpriteShape.
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    const Ref<Sprite>& GetSprite() const { return m_sprite; }

    void SetSprite(const Ref<Sprite>& sprite) { m_sprite = sprite; }

    Vec2 Size() const;  // Returns its own size or else the sprite's, in units before the object's scale.

    void SetSize(Vec2 size) { m_size = size; }  // Zero means the sprite's size.

    void SetFlip(bool x, bool y) {
        m_flipX = x;
        m_flipY = y;
    }

    SpriteShape& Shape() { return m_shape; }

    // A grey picture is dyed with two colours: white becomes the tint and black becomes this one.
    Color Dark() const { return m_dark; }

    void SetDark(Color dark) { m_dark = dark; }

protected:
    Area Local() const;  // Returns its area around the object's position.

private:
    Ref<Sprite> m_sprite;  // Without a sprite, it draws a plain rectangle.
    Vec2 m_size;
    SpriteShape m_shape;
    Color m_dark{0, 0, 0, 1};
    bool m_flipX = false, m_flipY = false;
};

}  // namespace game
