// Small components that keep their object moving.
#pragma once
#include "engine/Forward.h"
#include "engine/tween/Ease.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class UIRotator : public Component {
public:
    ENUM_MEMBER(Orientation, Clockwise, CounterClockwise)

    void Describe(Fields& f) override { f("m_rotationSpeed", m_rotationSpeed)("m_direction", m_direction); }

    void OnFrame() override;

private:
    float m_rotationSpeed = 0;  // The unit is degrees per second.
    Orientation m_direction = Orientation::Clockwise;
};

// Pulses the scale along a curve.
class UIScale : public Component {
public:
    void Describe(Fields& f) override;
    void OnFrame() override;

private:
    float m_scalePeriod = 1, m_scaleAmount = 0, m_timer = 0;
    Curve m_curve;
};

// Lets its object grow in each time it is enabled. It may also spin the object and deactivate it after a while.
class SceneObjectTweener : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    float ScaleStart = 1, ScaleEnd = 1, ScaleDuration = 1;
    Ease ScaleType = Ease::OutElastic;
    float RotationSpeed = 0;    // The unit is turns per second.
    float DeactivateAfter = 0;  // 0 or less means never.

private:
    Ref<Tween> m_scaling, m_deactivation;
    float m_seconds = 0;
};

// Loops the default clip of the ClipPlayer on its object at a random phase, so that neighbours do not move in step.
class RandomLoopOffset : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    void OnDisabled() override { StopAllRoutines(); }

private:
    void PlayFrom(float seconds);
    void ApplyRandomPhase();
    Routine StartAfterDelay();
    Routine ReseedEveryLoop();

    float m_minOffsetSeconds = -3, m_maxOffsetSeconds = 3, m_maxStartDelaySeconds = 3;
    bool m_startWithRandomDelay = false, m_reseedEveryLoop = true;
    Ref<ClipPlayer> m_player;
    float m_clipLength = 0;
};

}  // namespace game::ui
