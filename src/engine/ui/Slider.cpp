/*
 * Turns a press or a drag on a track into a value between two limits. Along gives the finger's
 * place as a fraction of the track, OnDrag maps it to the range, and SetValue stores the permitted
 * value, redraws and tells the listeners if it changed. Show places the handle and the fill by
 * their anchors.
 */
#include "engine/ui/Slider.h"

#include "engine/core/Game.h"

namespace game {

void Slider::Describe(Fields& f) {
    Control::Describe(f);
    f("least", m_least)("most", m_most)("whole", m_whole)("value", m_value)("direction", m_direction);
    f("handle", m_handle)("fill", m_fill)("onChanged", m_onChanged);
}

void Slider::OnEnabled() {
    Control::OnEnabled();
    Show();
}

// Rounding comes before the clamp, so a limit that is not whole can still be the result.
float Slider::Allowed(float value) const {
    value = Clamp(m_whole ? std::round(value) : value, m_least, m_most);
    return std::isfinite(value) ? value : m_least;
}

float Slider::Fraction() const { return m_most > m_least ? (m_value - m_least) / (m_most - m_least) : 0; }

void Slider::SetValue(float value) {
    float old = m_value;
    SetSilently(value);
    if (m_value != old) m_onChanged(m_value);
}

void Slider::SetSilently(float value) {
    m_value = Allowed(value);
    Show();
}

void Slider::SetRange(float least, float most) {
    m_least = least;
    m_most = most;
    SetSilently(m_value);
}

float Slider::Along(const Pointer& pointer) const {
    auto track = m_handle && m_handle->Parent() ? m_handle->Parent() : Owner();
    Area area = track->Rect().Local();
    Vec2 at = pointer.On(*track) - area.min, size = area.Size();
    float along = IsUpright() ? at.y / size.y : at.x / size.x;
    return IsReversed() ? 1 - along : along;
}

void Slider::OnPointerDown(Pointer& pointer) {
    Control::OnPointerDown(pointer);
    if (!IsInteractable()) return;
    bool onHandle = m_handle && pointer.hit && pointer.hit->IsChildOf(m_handle.Ptr());
    // The grip keeps the handle from jumping to the finger. With the handle at 0.5 and a press at
    // 0.53 it is 0.03, so a finger at 0.73 then gives 0.7. A press beside the handle moves the
    // value there at once.
    m_grip = onHandle ? Along(pointer) - Fraction() : 0;
    if (!onHandle) OnDrag(pointer);
}

void Slider::OnPotentialDrag(Pointer& pointer) { pointer.wantsThreshold = false; }

void Slider::OnDrag(Pointer& pointer) {
    if (IsInteractable()) SetValue(Lerp(m_least, m_most, Clamp01(Along(pointer) - m_grip)));
}

void Slider::Show() {
    float along = IsReversed() ? 1 - Fraction() : Fraction();
    if (m_handle) {
        auto& rect = m_handle->Rect();
        Vec2 min = rect.AnchorMin(), max = rect.AnchorMax();
        (IsUpright() ? min.y : min.x) = (IsUpright() ? max.y : max.x) = along;
        rect.SetAnchors(min, max);
    }
    // In a reversed direction a fraction of 0.3 makes along 0.7, so the fill spans 0.7 to 1.
    if (m_fill) {
        auto& rect = m_fill->Rect();
        Vec2 min = rect.AnchorMin(), max = rect.AnchorMax();
        (IsUpright() ? min.y : min.x) = IsReversed() ? along : 0;
        (IsUpright() ? max.y : max.x) = IsReversed() ? 1 : along;
        rect.SetAnchors(min, max);
    }
}

COMPONENT(Slider);

}  // namespace game
