/*
 * Turns an arrow to one of four directions, then slides, stretches and fades it by a time from 0
 * to 1; Setup finds the renderer that UpdateTime uses, so it must run first.
 */
#include "core/boosters/effects/BoosterPreviewArrow.h"

#include <numbers>

#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"

namespace game::boosters {

using records::BlastFlag;

void BoosterPreviewArrow::Describe(Fields& f) {
    f("m_ruskTint", m_ruskTint)("m_quilloTint", m_quilloTint)("m_arrow", m_arrow);
    f("m_delay", m_delay)("m_animTime", m_animTime)("m_offset", m_offset);
}

void BoosterPreviewArrow::Setup(Direction direction, float maxDistance, BlastFlag blastFlags) {
    // The order follows Direction: left, down, right, up.
    static constexpr Vec2 UNIT_VECTORS[] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}};
    m_arrow->SetLocalAngle(90.0f * static_cast<float>(direction));
    m_arrow->SetLocalPosition3({});
    m_direction = UNIT_VECTORS[Bits(direction)];
    m_maxDistance = maxDistance;
    m_arrowSpriteRenderer = m_arrow->Find<SpriteRenderer>();
    if (blastFlags == BlastFlag::FourWay) m_arrowSpriteRenderer->SetTint(m_quilloTint);
    if (blastFlags == BlastFlag::Horizontal) m_arrowSpriteRenderer->SetTint(m_ruskTint);
    if (m_animTime == 0) m_animTime = 0.001f;
}

void BoosterPreviewArrow::UpdateTime(float time) {
    m_arrow->SetLocalPosition3({m_direction * (m_maxDistance * time), m_offset});
    // Twice the sine, cut off at 1, keeps the arrow at full length from time 1/6 to 5/6; at 0.1 it
    // is about 0.62.
    m_arrow->SetLocalScale({Clamp01(2 * std::sin(time * std::numbers::pi_v<float>)), m_arrow->LocalScale().y});
    // With m_delay 0.5 and m_animTime 2, time 0.75 gives alpha 0.5.
    float alpha = Clamp01(1 - m_animTime * Clamp01(time - m_delay));
    m_arrowSpriteRenderer->SetTint(m_arrowSpriteRenderer->Tint().WithAlpha(alpha));
}

COMPONENT(BoosterPreviewArrow);

}  // namespace game::boosters
