/*
 * Keeps an on or off state, shows it through two objects and a sliding knob, and lets one toggle
 * of a group switch off the others. Taps, SetOn and SetSilently all lead to Change. A group knows
 * only its enabled toggles, as each adds itself in OnEnabled and leaves in OnDisabled.
 */
#include "engine/ui/Toggle.h"

#include "engine/core/Game.h"
#include "engine/tween/Tween.h"

namespace game {

std::vector<Ref<Toggle>> ToggleGroup::Toggles() const {
    auto all = m_toggles;
    std::erase_if(all, [](auto& t) { return !t; });
    return all;
}

Ref<Toggle> ToggleGroup::Chosen() const {
    for (auto& toggle : Toggles())
        if (toggle->IsOn()) return toggle;
    return nullptr;
}

COMPONENT(ToggleGroup);

void Toggle::Describe(Fields& f) {
    Control::Describe(f);
    f("on", m_on)("group", m_group)("shownOn", m_shownOn)("shownOff", m_shownOff)("knob", m_knob);
    f("travel", m_travel)("onChanged", m_onChanged);
}

void Toggle::OnEnabled() {
    Control::OnEnabled();
    if (m_group) m_group->m_toggles.push_back(this);
    Show(true);
}

void Toggle::OnDisabled() {
    Control::OnDisabled();
    if (m_group) std::erase(m_group->m_toggles, Ref<Toggle>(this));
}

void Toggle::SetGroup(const Ref<ToggleGroup>& group) {
    if (m_group) std::erase(m_group->m_toggles, Ref<Toggle>(this));
    m_group = group;
    if (group && IsActiveAndEnabled()) group->m_toggles.push_back(this);
}

void Toggle::OnPointerClick(Pointer&) {
    if (!IsInteractable() || (m_on && m_group && !m_group->MayBeEmpty())) return;
    SetOn(!m_on);
}

void Toggle::SetOn(bool on) { Change(on, /*tell=*/true); }

void Toggle::SetSilently(bool on) { Change(on, /*tell=*/false); }

// The others are given false, so they do not switch off further toggles in turn. Their listeners
// hear of the change before this toggle's own.
void Toggle::Change(bool on, bool tell) {
    if (std::exchange(m_on, on) == on) return;
    Show(false);
    if (on && m_group)
        for (auto& other : m_group->Toggles())
            if (other.Ptr() != this) other->Change(/*on=*/false, tell);
    if (tell) m_onChanged(on);
}

void Toggle::Show(bool instant) {
    if (m_shownOn) m_shownOn->SetActive(m_on);
    if (m_shownOff) m_shownOff->SetActive(!m_on);
    if (!m_knob) return;
    auto& rect = m_knob->Rect();
    // The first call takes the knob's present x as its off position, even if the toggle starts on.
    // With -20 and a travel of 40, on is at 20.
    if (!m_knobOff) m_knobOff = rect.AnchoredPosition().x;
    float x = *m_knobOff + (m_on ? m_travel : 0);
    Tween::KillAll(m_knob);
    if (instant || !IsActiveAndEnabled())
        rect.SetAnchoredPosition({x, rect.AnchoredPosition().y});
    else
        AnchoredXTo(m_knob, x, 0.2f)->SetEase(Ease::OutBack)->SetUnscaled();
}

COMPONENT(Toggle);

}  // namespace game
