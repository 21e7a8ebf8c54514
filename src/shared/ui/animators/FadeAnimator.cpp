#include "shared/ui/animators/FadeAnimator.h"

#include "engine/core/Game.h"
#include "engine/tween/Fade.h"

namespace game::ui {

void FadeAnimator::Describe(Fields& f) {
    f("m_maskableGraphic", m_maskableGraphic)("m_groups", m_groups)("m_duration", m_duration);
}

void FadeAnimator::OnDestroyed() {
    if (!m_sequence || !m_sequence->IsRunning()) return;
    // Graphics on other objects outlive the animator and must not stay half faded.
    m_sequence->Kill();
    SetMaskableAlphaTo(1);
}

Task<> FadeAnimator::AnimateRevealAsync(bool show, bool keepDisabledIfHidden) {
    if (m_sequence) m_sequence->Kill();
    auto sequence = m_sequence = TweenSequence::Make(Owner());
    float target = show ? 1 : 0;
    for (auto& graphic : m_maskableGraphic) {
        if (!graphic) continue;
        Color color = graphic->Tint();
        if (keepDisabledIfHidden && !graphic->Owner()->IsActiveSelf()) {
            graphic->SetTint(color.WithAlpha(target));
            continue;
        }
        graphic->Owner()->SetActive(true);
        graphic->SetTint(color.WithAlpha(1 - target));
        sequence->Insert(0, ColorTo(graphic, color.WithAlpha(target), m_duration));
    }
    for (auto& group : m_groups) sequence->Insert(0, AlphaTo(group, target, m_duration));
    co_await sequence->Done();
}

void FadeAnimator::SetMaskableAlphaTo(float alpha) {
    for (auto& graphic : m_maskableGraphic)
        if (graphic) graphic->SetTint(graphic->Tint().WithAlpha(alpha));
    for (auto& group : m_groups)
        if (group) SetAlpha(*group, alpha);
}

COMPONENT(FadeAnimator);

}  // namespace game::ui
