#include "engine/ui/Control.h"

#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasGroup.h"

namespace game {
namespace {
// Popups lock their buttons while they come and go. That must not flicker, so a lock is shown only when it lasts.
constexpr float LOCK_SHOWN_AFTER = 0.4f;  // In real seconds.
}  // namespace

void Control::Describe(Fields& f) {
    f("interactable", m_interactable)("target", m_target)("colors", m_colors)("pressedSprite", m_pressedSprite);
    f("disabledSprite", m_disabledSprite)("pressedScale", m_pressedScale);
    f("disabledMaterial", m_disabledMaterial);
}

void Control::OnEnabled() { RefreshState(true); }

void Control::OnDisabled() {
    m_down = m_over = false;
    m_state = ControlState::Normal;
    if (m_waiting) m_waiting->Kill();
    ScaleTo(1, /*instant=*/true);
}

bool Control::IsInteractable() const { return m_interactable && CanvasGroup::AllowsControls(*OwnerPtr()); }

void Control::SetInteractable(bool interactable) {
    m_interactable = interactable;
    RefreshState();
}

void Control::SetColors(const ControlColors& colors) {
    m_colors = colors;
    if (IsActiveAndEnabled()) ShowState(m_state, /*instant=*/true);
}

Ref<Graphic> Control::Target() const { return m_target ? m_target : OwnerPtr()->Find<Graphic>(); }

void Control::RefreshState(bool instant) {
    if (!IsActiveAndEnabled()) return;
    auto state = !IsInteractable()  ? ControlState::Disabled
                 : m_down && m_over ? ControlState::Pressed
                                    : ControlState::Normal;
    if (std::exchange(m_state, state) == state && !instant) return;
    if (m_waiting) m_waiting->Kill();
    bool late = state == ControlState::Disabled && !instant;
    ShowState(late ? ControlState::Normal : state, instant);
    if (late) {
        m_waiting = CallAfter(LOCK_SHOWN_AFTER, [this] { ShowState(m_state, /*instant=*/false); }, Owner());
        m_waiting->SetUnscaled();
    }
}

void Control::OnPointerDown(Pointer&) {
    m_down = m_over = true;
    RefreshState();
}

void Control::OnPointerUp(Pointer&) {
    m_down = false;
    RefreshState();
}

void Control::OnPointerEnter(Pointer&) {
    m_over = true;
    RefreshState();
}

void Control::OnPointerExit(Pointer&) {
    m_over = false;
    RefreshState();
}

void Control::ShowState(ControlState state, bool instant) {
    bool pressed = state == ControlState::Pressed, disabled = state == ControlState::Disabled;
    if (auto target = Target()) {
        auto& c = m_colors;
        target->FadeShade(pressed ? c.pressed : disabled ? c.disabled : c.normal, instant ? 0 : c.seconds);
    }
    if (m_pressedSprite || m_disabledSprite) ShowSprite(state);
    if (m_disabledMaterial) ShowMaterial(disabled);
    ScaleTo(pressed ? m_pressedScale : 1, instant);
}

void Control::ShowSprite(ControlState state) {
    auto image = Target().As<Image>();
    if (!image) return;
    auto other = state == ControlState::Pressed    ? m_pressedSprite
                 : state == ControlState::Disabled ? m_disabledSprite
                                                   : nullptr;
    if (other) {
        if (!m_normalSprite) m_normalSprite = image->GetSprite();
        image->SetSprite(other);
    } else if (m_normalSprite) {
        image->SetSprite(std::exchange(m_normalSprite, nullptr));
    }
}

void Control::ShowMaterial(bool disabled) {
    for (auto& [renderer, usual] : std::exchange(m_usualMaterials, {}))
        if (renderer) renderer->SetMaterial(usual);
    if (!disabled) return;
    for (auto& renderer : OwnerPtr()->FindAllInChildren<Renderer>()) {
        m_usualMaterials.emplace_back(renderer, renderer->SharedMaterial());
        renderer->SetMaterial(m_disabledMaterial);
    }
}

// Down fast, back with a little swing. The area that takes touches keeps its size, or a press near the edge would end
// itself.
void Control::ScaleTo(float scale, bool instant) {
    if (scale == 1 && !m_restScale) return;
    auto& e = *OwnerPtr();
    if (!m_restScale) m_restScale = e.LocalScale();
    if (m_scaling) m_scaling->Kill();
    if (auto graphic = e.Find<Graphic>()) graphic->SetTouchSlack(e.Rect().Size() * ((1 / scale - 1) / 2));
    if (instant) {
        e.SetLocalScale(*m_restScale * scale);
        if (scale == 1) m_restScale.reset();
        return;
    }
    auto tween = game::ScaleTo(Owner(), *m_restScale * scale, scale == 1 ? 0.35f : 0.07f);
    tween->SetEase(scale == 1 ? Ease::OutBack : Ease::OutQuad)->SetUnscaled();
    if (scale == 1) tween->OnComplete([this] { m_restScale.reset(); });
    m_scaling = tween;
}

}  // namespace game
