/*
 * Passes the root's local height, as a share of the caustic's height, to the sprite renderer on
 * every frame.
 */
#include "core/boosters/effects/EffectHelpers.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"

namespace game::boosters {

void CausticPosition::Describe(Fields& f) {
    f("caustic", m_caustic)("root", m_root)("spriteRenderer", m_spriteRenderer);
}

void CausticPosition::OnFrame() {
    if (!m_caustic || !m_root || !m_spriteRenderer) return;
    float height = m_caustic->Bounds().Size().y;
    // Height 4 and y 1 give 0.75; a height of zero would divide by zero.
    if (height > 0) m_spriteRenderer->Overrides().floats["_pos"] = 0.5f + m_root->LocalPosition().y / height;
}

COMPONENT(CausticPosition);

}  // namespace game::boosters
