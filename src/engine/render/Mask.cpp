/*
 * Keeps a mask listed in Surroundings while it is enabled, and works out the area that its points
 * are tested against.
 */
#include "engine/render/Mask.h"

#include "engine/core/Game.h"
#include "engine/render/Surroundings.h"
#include "engine/scene/Entity.h"

namespace game {

void Mask::Describe(Fields& f) {
    f("shape", m_shape)("size", m_size)("padding", m_padding)("soft", m_soft)("inverted", m_inverted);
    f("showsPicture", m_showsPicture);
}

void Mask::OnEnabled() { Surroundings::Add(*this); }

void Mask::OnDisabled() { Surroundings::Remove(*this); }

Area Mask::Local() const {
    auto& e = *OwnerPtr();
    Area area = m_size == Vec2() && e.HasRect() ? e.Rect().Local() : Area::Around({}, m_size);
    area = {area.min + m_padding.min, area.max - m_padding.max};
    // Padding wider than the area would put max below min, so max is held at min: 0 to 10 with 6
    // on both sides gives 6 to 6, not 6 to 4.
    return {area.min, {std::max(area.min.x, area.max.x), std::max(area.min.y, area.max.y)}};
}

bool Mask::Contains(Vec2 world) const { return Local().Contains(OwnerPtr()->ToLocal(world)) != m_inverted; }

COMPONENT(Mask);

}  // namespace game
