/*
 * Works out where a sprite lies, and leaves the drawing itself to m_shape. Local gives the area
 * around the pivot, flips included, and both Bounds and Draw start from it.
 */
#include "engine/render/SpriteRenderer.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {

void SpriteRenderer::Describe(Fields& f) {
    Renderer::Describe(f);
    f("sprite", m_sprite)("size", m_size)("flipX", m_flipX)("flipY", m_flipY)("dark", m_dark);
    m_shape.Describe(f);
}

Vec2 SpriteRenderer::Size() const { return m_size != Vec2() ? m_size : m_sprite ? m_sprite->Size() : Vec2(); }

Area SpriteRenderer::Local() const {
    Vec2 size = Size(), pivot = m_sprite ? m_sprite->pivot : Vec2(0.5f, 0.5f);
    // A flip turns the picture about its pivot: with pivot 0.2 and width 10, the area of -2 to 8
    // becomes -8 to 2.
    if (m_flipX) pivot.x = 1 - pivot.x;
    if (m_flipY) pivot.y = 1 - pivot.y;
    return {-(pivot * size), (Vec2(1, 1) - pivot) * size};
}

Area SpriteRenderer::Bounds() const { return OwnerPtr()->World().Bounds(Local()); }

void SpriteRenderer::Draw(Painter& painter) {
    Affine place = OwnerPtr()->World();
    Area area = Local();
    if (m_flipX || m_flipY) {  // The place is mirrored instead of the picture.
        Vec2 mirror(m_flipX ? -1.0f : 1.0f, m_flipY ? -1.0f : 1.0f), a = area.min * mirror, b = area.max * mirror;
        place = place * Affine{mirror.x, 0, 0, mirror.y, {}};
        // Mirroring swaps the ends, so the area is built anew from both: -8 to 2 becomes -2 to 8,
        // which the mirrored place carries back.
        area = Area(a, a).With(b);
    }
    float pixel = 1 / (m_sprite ? m_sprite->pixelsPerUnit : PIXELS_PER_UNIT);
    m_shape.Draw(painter, m_sprite, place, area, pixel, {m_color, m_dark, m_material.Get(), &m_overrides});
}

COMPONENT(SpriteRenderer);

}  // namespace game
