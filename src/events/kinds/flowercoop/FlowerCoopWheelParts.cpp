#include "events/kinds/flowercoop/FlowerCoopWheelParts.h"

#include "engine/text/RichText.h"
#include "events/kinds/flowercoop/FlowerCoopAudio.h"
#include "events/kinds/flowercoop/FlowerCoopEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::events::flowercoop {
namespace {

constexpr float SHRINK_SECONDS = 0.2f;
constexpr float PEG_REACH = 0.3f;  // The share of a sector in which its peg touches the arrow.

void SetAlpha(const Ref<RichText>& text, float alpha) { text->SetTint(text->Tint().WithAlpha(alpha)); }

}  // namespace

// --- The labels

void FlowerCoopWheelSector::Describe(Fields& f) {
    STORED(m_scoreText, m_toastText, m_multiplierText, m_stateSwitcher, m_superSpinKey, m_transformToScale);
    STORED(m_growEffectDuration, m_growEffectScaleChange);
    STORED(m_toastEffectScaleDuration, m_toastEffectScaleChange, m_toastEffectFadeDuration);
}

void FlowerCoopWheelSector::OnAwake() { m_initialScale = m_transformToScale->LocalScale(); }

void FlowerCoopWheelSector::SetScoreValue(int value, int multiplier, bool isSuperSpin) {
    bool winsSuperSpin = value < 1;
    m_scoreText->SetText(winsSuperSpin ? ui::Localizer::Localize(m_superSpinKey) : std::to_string(value * multiplier));
    m_multiplierText->SetText("x" + std::to_string(multiplier));
    m_multiplierText->Owner()->SetActive(winsSuperSpin && multiplier > 1);
    m_stateSwitcher->ChangeState(winsSuperSpin ? "SuperSpinSector"
                                 : isSuperSpin ? "NormalSectorOnSuperSpin"
                                               : "NormalSector");
}

void FlowerCoopWheelSector::GrowEffect() {
    auto larger = m_initialScale + Vec2(m_growEffectScaleChange, m_growEffectScaleChange);
    auto growing = TweenSequence::Make(Owner());
    growing->Append(ScaleTo(m_transformToScale, larger, m_growEffectDuration)->SetEase(Ease::Linear));
    growing->Append(ScaleTo(m_transformToScale, m_initialScale, SHRINK_SECONDS)->SetEase(Ease::Linear));
}

void FlowerCoopWheelSector::AbsorbEffect(Vec2 position) {
    auto toast = m_toastText->Owner();
    m_toastText->SetText(m_scoreText->Text());
    SetAlpha(m_toastText, 1);
    toast->SetPosition(m_scoreText->Owner()->Position());
    toast->SetLocalScale(m_initialScale);
    toast->SetActive(true);
    auto larger = m_initialScale + Vec2(m_toastEffectScaleChange, m_toastEffectScaleChange);
    auto flying = TweenSequence::Make(Owner());
    flying->Append(ScaleTo(toast, larger, m_toastEffectScaleDuration)->SetEase(Ease::Linear));
    flying->Append(ScaleTo(toast, 0, m_toastEffectFadeDuration)->SetEase(Ease::InExpo));
    flying->Join(MoveTo(toast, position, m_toastEffectFadeDuration)->SetEase(Ease::InExpo));
    flying->AppendCall([toast] { toast->SetActive(false); });
}

void FlowerCoopWheelSector::FadeEffect(float from, float to, float duration) {
    SetAlpha(m_scoreText, from);
    TweenFloat(from, to, duration, [text = m_scoreText](float alpha) { SetAlpha(text, alpha); }, Owner());
}

// --- The ways of turning

void FlowerCoopSpinAnimationConfig::Describe(Fields& f) {
    STORED(ProbabilityToUseThisConfig, Spins, PossibleFinalPositions, SpinVibrationDuration, SpinVibrationAmplitude);
    STORED(TimeToActivateBlur, TimeToDisableBlur, TimeToActivateSectorsBlur, TimeToDisableSectorsBlur);
    STORED(m_spinDuration, m_easeCurve, m_useOvershootAnimation, m_overshootValueForward, m_overshootValueBackward);
    STORED(m_percentageOfSpinTimeToOvershoot, m_percentageOfSpinTimeToGoBack);
}

Ref<Tween> FlowerCoopSpinAnimationConfig::GetSequence(const Ref<Entity>& wheel, float targetAngle) const {
    auto turn = [&](float angle, float seconds) {
        auto turning = TurnTo(wheel, angle, seconds);
        if (!m_easeCurve.Empty()) turning->SetEase(m_easeCurve);
        return turning;
    };
    if (!m_useOvershootAnimation) return turn(targetAngle, m_spinDuration);
    float furthest = targetAngle - static_cast<float>(m_overshootValueForward);
    auto sequence = TweenSequence::Make(wheel);
    sequence->Append(turn(furthest, m_spinDuration * m_percentageOfSpinTimeToOvershoot));
    sequence->Append(TurnTo(wheel, furthest + static_cast<float>(m_overshootValueBackward),
                            m_spinDuration * m_percentageOfSpinTimeToGoBack));
    return sequence;
}

// --- The arrow

void FlowerCoopWheelFlapper::Describe(Fields& f) {
    STORED(m_wheel, m_arrowTopSuperWheel, m_largestAngle, m_returnSpeed, m_vibrationAmplitude, m_vibrationDuration);
}

// The wheel turns clockwise, so its angle falls. The pegs are at the borders, half a sector from the labels.
double FlowerCoopWheelFlapper::PegsPassed() const { return 0.5 - m_wheel->LocalAngle() / (360.0 / SECTORS); }

void FlowerCoopWheelFlapper::OnEnabled() {
    m_pegs = PegsPassed();
    m_angle = 0;
}

void FlowerCoopWheelFlapper::OnLateFrame() {
    double before = std::exchange(m_pegs, PegsPassed());
    auto untilNext = static_cast<float>(std::ceil(m_pegs) - m_pegs);
    float pushed = m_largestAngle * Clamp01(1 - untilNext / PEG_REACH);
    bool hasPassedPeg = std::floor(m_pegs) > std::floor(before);
    if (hasPassedPeg) {
        FlowerCoopAudioStatics::OnFlapperTick(m_arrowTopSuperWheel->IsActiveSelf());
        Signals::Send(
            contracts::HapticsSignals::FlowerCoopCustomHapticFeedback{m_vibrationAmplitude, m_vibrationDuration});
        pushed = m_largestAngle;
    }
    m_angle = std::max(pushed, m_angle - m_returnSpeed * Time::Delta());
    Owner()->SetLocalAngle(m_angle);
}

COMPONENT(FlowerCoopWheelSector);
COMPONENT(FlowerCoopWheelFlapper);
CONFIG_ASSET(FlowerCoopSpinAnimationConfig);

}  // namespace game::events::flowercoop
