/*
 * Draws a ball from parts found by the name of its sprite, turning only the sign with the object.
 * The parts are looked up again when the sprite changes, not at each drawing.
 */
#include "core/objects/presentation/BallRenderer.h"

#include "core/objects/presentation/BoardContrast.h"
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game::objects {

void BallRenderer::Draw(Painter& painter) {
    auto& sprite = GetSprite();
    if (sprite && sprite != m_partsOf) {
        m_partsOf = sprite;
        m_base = Atlas::Find(sprite->name + "#base");
        m_sign = Atlas::Find(sprite->name + "#sign");
        m_shine = Atlas::Find(sprite->name + "#shine");
        m_bold = m_contrast && m_contrast->IsHigh() ? Atlas::Find(sprite->name + "#bold") : nullptr;
    }
    // The bold part is not required here; without it the sign and shine are drawn.
    if (!sprite || !m_base || !m_sign || !m_shine) return SpriteRenderer::Draw(painter);

    // The upright place shares position and scale with the rolling one, but its angle is 0.
    Affine rolling = OwnerPtr()->World(), upright = Affine::Of(rolling.at, 0, rolling.Scale());
    auto draw = [&](const Ref<Sprite>& part, const Affine& place) {
        Shape().Draw(painter, part, place, part->Local(), 1 / part->pixelsPerUnit,
                     {m_color, Dark(), m_material.Get(), &m_overrides});
    };
    draw(m_base, upright);
    if (m_bold) return draw(m_bold, upright);
    draw(m_sign, rolling);
    draw(m_shine, upright);
}

COMPONENT(BallRenderer);

}  // namespace game::objects
