#include "core/rules/stability/LevelStability.h"

#include "engine/core/Game.h"
#include "engine/scene/Layers.h"

namespace game::rules {

// --- LevelStabilityTracker

void LevelStabilityTracker::OnFrame() {
    bool stable = IsCurrentlyStable();
    if (stable != m_isLevelStable)
        Approach(stable);
    else
        m_stableTimer = m_unstableTimer = 0;
}

void LevelStabilityTracker::Approach(bool stable) {
    auto& timer = stable ? m_stableTimer : m_unstableTimer;
    (stable ? m_unstableTimer : m_stableTimer) = 0;
    timer += Time::Delta();
    if (timer < (stable ? m_stableDelaySeconds : m_unstableDelaySeconds)) return;
    timer = 0;
    m_isLevelStable = stable;
}

void LevelStabilityTracker::Reset() {
    m_movingObjectCount = m_holds = 0;
    m_isLevelStable = false;
    m_stableTimer = m_unstableTimer = 0;
}

COMPONENT(LevelStabilityTracker);

// --- MovementTracker

void MovementTracker::OnEnabled() { m_lastPosition = Owner()->Position(); }

void MovementTracker::OnDisabled() { UnregisterFromTracker(); }

void MovementTracker::OnPhysicsStep() {
    static const int GROUND = Layers::Find("Ground");
    if (!m_stabilityTracker || Time::Frame() % 3 == 0 || OwnerPtr()->Layer() == GROUND) return;
    Vec2 position = OwnerPtr()->Position();
    bool moving = (position - m_lastPosition).LengthSquared() > MovementThreshold * MovementThreshold;
    m_lastPosition = position;
    if (moving == std::exchange(m_isMoving, moving)) return;
    if (moving)
        m_stabilityTracker->RegisterMovingObject();
    else
        m_stabilityTracker->UnregisterMovingObject();
}

void MovementTracker::RegisterWithTracker(const Ref<LevelStabilityTracker>& tracker) {
    UnregisterFromTracker();
    m_stabilityTracker = tracker;
    m_lastPosition = Owner()->Position();
}

void MovementTracker::UnregisterFromTracker() {
    if (m_stabilityTracker && m_isMoving) m_stabilityTracker->UnregisterMovingObject();
    m_isMoving = false;
    m_stabilityTracker = nullptr;
}

COMPONENT(MovementTracker);

}  // namespace game::rules
