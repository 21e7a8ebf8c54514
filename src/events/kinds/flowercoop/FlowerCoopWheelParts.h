// The pieces of the wheel: the labels of its sectors, the ways in which it turns, and the arrow that ticks at its pegs.
#pragma once
#include "engine/scene/Assets.h"
#include "engine/tween/Tween.h"
#include "shared/Forward.h"

namespace game::events::flowercoop {

class FlowerCoopWheelSector : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void SetScoreValue(int value, int multiplier, bool isSuperSpin);
    void GrowEffect();
    void AbsorbEffect(Vec2 position);  // The points fly to this place of the world.
    void FadeEffect(float from, float to, float duration);

private:
    Ref<RichText> m_scoreText, m_toastText, m_multiplierText;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    std::string m_superSpinKey;
    Ref<Entity> m_transformToScale;
    float m_growEffectDuration = 0.1f, m_growEffectScaleChange = 0.3f;
    float m_toastEffectScaleDuration = 0.1f, m_toastEffectScaleChange = 0.8f, m_toastEffectFadeDuration = 0.3f;
    Vec2 m_initialScale{1, 1};
};

// One way of turning the wheel. Times are in seconds, angles in degrees.
class FlowerCoopSpinAnimationConfig : public ConfigAsset {
public:
    float ProbabilityToUseThisConfig = 1;     // Its weight among the others.
    int Spins = 6;                            // Whole turns before the wheel reaches its target.
    std::vector<int> PossibleFinalPositions;  // Offsets inside the sector. One is drawn for each spin.
    float SpinVibrationDuration = 0.5f, SpinVibrationAmplitude = 0.5f;
    float TimeToActivateBlur = 0, TimeToDisableBlur = 0.8f;
    float TimeToActivateSectorsBlur = 0, TimeToDisableSectorsBlur = 1;

    void Describe(Fields& f) override;

    // Turns the wheel to the angle, past whole turns. With an overshoot it goes a little further first.
    Ref<Tween> GetSequence(const Ref<Entity>& wheel, float targetAngle) const;

    float GetDuration() const { return m_spinDuration; }

private:
    float m_spinDuration = 3;
    Curve m_easeCurve;
    bool m_useOvershootAnimation = false;
    int m_overshootValueForward = 0, m_overshootValueBackward = 0;
    float m_percentageOfSpinTimeToOvershoot = 0.5f, m_percentageOfSpinTimeToGoBack = 0.5f;
};

// The arrow above the wheel. A peg at the border of two sectors pushes it aside until it snaps back. Its place follows
// from the wheel's angle, because the wheel turns faster than the physics can move a body.
class FlowerCoopWheelFlapper : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    double PegsPassed() const;

    Ref<Entity> m_wheel, m_arrowTopSuperWheel;       // The second is shown while a super spin waits.
    float m_largestAngle = 34, m_returnSpeed = 320;  // The speed is in degrees a second.
    float m_vibrationAmplitude = 0.3f, m_vibrationDuration = 0.1f;
    double m_pegs = 0;
    float m_angle = 0;
};

}  // namespace game::events::flowercoop
