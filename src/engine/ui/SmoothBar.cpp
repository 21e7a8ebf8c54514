/*
 * Shows a value from 0 to 1 as an image's fill amount or as the right anchor of an object. m_value
 * is the target and m_shown is what is drawn; they differ while a tween runs.
 */
#include "engine/ui/SmoothBar.h"

#include "engine/core/Game.h"

namespace game {

void SmoothBar::OnEnabled() { Show(m_value); }

void SmoothBar::OnDisabled() {
    if (m_running) m_running->Kill();
}

void SmoothBar::SetAtOnce(float value) {
    if (m_running) m_running->Kill();
    m_value = Clamp01(value);
    Show(m_value);
}

void SmoothBar::SetValue(float value) {
    if (std::exchange(m_value, Clamp01(value)) == m_value) return;
    if (!IsActiveAndEnabled()) return;  // It shows the value once it is active.
    if (m_running) m_running->Kill();
    // The run starts from what is shown, so a change halfway through an earlier run causes no
    // jump.
    auto run = TweenFloat(m_shown, m_value, m_seconds, Action<float>(this, &SmoothBar::Show), Owner());
    run->SetEase(Ease::OutCubic)->SetUnscaled();
    m_running = run;
}

void SmoothBar::SetFill(const Ref<Entity>& fill) {
    m_fill = fill;
    Show(m_shown);
}

void SmoothBar::Show(float value) {
    m_shown = value;
    if (!m_fill) return;
    auto image = m_fill->Find<Image>();
    if (image && image->Shape().mode == SpriteMode::Filled)
        image->SetFillAmount(value);
    else
        m_fill->Rect().SetAnchors(m_fill->Rect().AnchorMin(), {value, m_fill->Rect().AnchorMax().y});
}

COMPONENT(SmoothBar);

}  // namespace game
