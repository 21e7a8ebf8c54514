// Whether the board has come to rest: each piece tells when it begins and ends to move.
#pragma once
#include "core/objects/LevelElement.h"

namespace game::rules {

class LevelStabilityTracker : public Component {
public:
    static constexpr float DefaultStableDelay = 1, DefaultUnstableDelay = 0.1f;  // In seconds.
    void OnFrame() override;

    bool IsLevelStable() const { return m_isLevelStable; }

    int MovingObjectCount() const { return m_movingObjectCount; }

    void RegisterMovingObject() { ++m_movingObjectCount; }

    void UnregisterMovingObject() { m_movingObjectCount = std::max(0, m_movingObjectCount - 1); }

    void SetStableDelay(float seconds) { m_stableDelaySeconds = std::max(0.0f, seconds); }

    void SetUnstableDelay(float seconds) { m_unstableDelaySeconds = std::max(0.0f, seconds); }

    // What works on a board that lies still, such as paint, holds it unstable for that time.
    void Hold() { ++m_holds; }

    void Release() { m_holds = std::max(0, m_holds - 1); }

    bool IsCurrentlyStable() const { return m_holds == 0 && m_movingObjectCount == 0; }

    void Reset();

private:
    void Approach(bool stable);
    float m_stableTimer = 0, m_unstableTimer = 0;
    float m_stableDelaySeconds = DefaultStableDelay, m_unstableDelaySeconds = DefaultUnstableDelay;
    bool m_isLevelStable = false;
    int m_movingObjectCount = 0, m_holds = 0;
};

class MovementTracker : public Component, public objects::IMovementTrackable {
public:
    static constexpr float MovementThreshold = 0.02f;  // The distance between two checks.
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPhysicsStep() override;

    bool IsMoving() override { return m_isMoving; }

    void RegisterWithTracker(const Ref<LevelStabilityTracker>& tracker) override;
    void UnregisterFromTracker() override;

private:
    Vec2 m_lastPosition;
    Ref<LevelStabilityTracker> m_stabilityTracker;
    bool m_isMoving = false;
};

}  // namespace game::rules
