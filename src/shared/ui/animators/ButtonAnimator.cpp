#include "shared/ui/animators/ButtonAnimator.h"

#include "engine/core/Game.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::ui {

void ButtonAnimator::Describe(Fields& f) {
    f("m_targetGraphic", m_targetGraphic)("m_scaleTo", m_scaleTo)("m_scaleTime", m_scaleTime);
    f("m_bounceOnClick", m_bounceOnClick)("m_vibrateOnClick", m_vibrateOnClick);
    f("m_updateInitialScaleOnClick", m_updateInitialScaleOnClick);
    f("m_playAudioOnClick", m_playAudioOnClick)("m_buttonSoundTypeArg", m_buttonSoundTypeArg);
}

void ButtonAnimator::OnAwake() {
    if (!m_targetGraphic) m_targetGraphic = Owner();
    m_initialScale = m_targetGraphic->LocalScale();
}

void ButtonAnimator::OnPointerDown(Pointer&) {
    if (m_updateInitialScaleOnClick) m_initialScale = m_targetGraphic->LocalScale();
    AnimateTo(m_scaleTo);
    if (m_bounceOnClick && m_scaleTime > 0) m_scaleTween->SetLoops(-1, Loop::BackAndForth);
    if (m_vibrateOnClick) Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Selection});
}

void ButtonAnimator::OnPointerUp(Pointer&) { AnimateTo(m_initialScale); }

// A button that is hidden while it is held never hears of the release.
void ButtonAnimator::OnDisabled() {
    if (!m_scaleTween) return;
    std::exchange(m_scaleTween, nullptr)->Kill();
    if (m_targetGraphic) m_targetGraphic->SetLocalScale(m_initialScale);
}

void ButtonAnimator::AnimateTo(Vec2 scale) {
    if (m_scaleTween) m_scaleTween->Kill();
    m_scaleTween = ScaleTo(m_targetGraphic, scale, m_scaleTime);
    m_scaleTween->SetUnscaled();
}

COMPONENT(ButtonAnimator);

void ButtonWithAnimationAnimator::Describe(Fields& f) {
    ButtonAnimator::Describe(f);
    f("m_animation", m_animation)("m_animator", m_animator);
}

void ButtonWithAnimationAnimator::OnPointerDown(Pointer& pointer) {
    if (m_animation) m_animation->Stop();
    if (m_animator) m_animator->SetEnabled(false);
    ButtonAnimator::OnPointerDown(pointer);
}

void ButtonWithAnimationAnimator::OnPointerUp(Pointer& pointer) {
    ButtonAnimator::OnPointerUp(pointer);
    if (m_animation) m_animation->Play();
    if (m_animator) m_animator->SetEnabled(true);
}

COMPONENT(ButtonWithAnimationAnimator);

void ButtonAnimated::Describe(Fields& f) {
    Button::Describe(f);
    f("m_controller", m_controller);
}

COMPONENT(ButtonAnimated);

}  // namespace game::ui
