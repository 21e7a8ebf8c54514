#include "engine/render/Sway.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {

void Sway::Describe(Fields& f) {
    f("seconds", m_seconds)("start", m_start)("by", m_by)("turn", m_turn)("grow", m_grow)("spin", m_spin);
}

void Sway::OnEnabled() { m_time = 0; }

void Sway::OnFrame() {
    m_time += Time::Delta();
    Place(m_seconds > 0 ? std::sin(2 * PI * (m_time / m_seconds + m_start)) : 0);
}

void Sway::OnDisabled() {
    m_time = 0;
    Place(0);
}

// Adds only what changed since the last time, so that others may move the object, too.
void Sway::Place(float wave) {
    auto& e = *OwnerPtr();
    Vec2 move = m_by * wave;
    float turn = m_turn * wave + m_spin * m_time, grow = 1 + m_grow * wave;
    e.SetLocalPosition(e.LocalPosition() + move - std::exchange(m_moved, move));
    e.SetLocalAngle(e.LocalAngle() + turn - std::exchange(m_turned, turn));
    e.SetLocalScale(e.LocalScale() * (grow / std::exchange(m_grown, grow)));
}

COMPONENT(Sway);

}  // namespace game
