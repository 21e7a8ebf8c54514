#include "shared/ui/accessibility/AccessibilityViews.h"

#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/accessibility/AccessibilityManager.h"

namespace game::ui {

using ToggleEvent = AccessibilityManagerBase::ToggleColorBlindnessEvent;

void ColorBlindnessSwitch::Describe(Fields& f) {
    f("m_toggleOn", on)("m_toggleOff", off)("m_colorBlindnessToggle", image);
}

void ColorBlindnessSwitch::Show(bool isOn) const { image->SetSprite(isOn ? on : off); }

void AccessibilityToggles::Describe(Fields& f) {
    m_switch.Describe(f);
    f("m_colorBlindnessPendingKey", m_colorBlindnessPendingKey)("m_colorBlindnessSubText", m_colorBlindnessSubText);
    f.Operation("Setup", this, &AccessibilityToggles::Setup);
    f.Operation("ToggleColorBlindness", this, &AccessibilityToggles::ToggleColorBlindness);
}

void AccessibilityToggles::Setup() {
    m_appliedColorBlindness = m_accessibilityManager->ColorBlindnessEnabled();
    Refresh();
}

void AccessibilityToggles::ToggleColorBlindness() {
    Signals::Send<ToggleEvent>();
    Refresh();
}

void AccessibilityToggles::Refresh() {
    bool enabled = m_accessibilityManager->ColorBlindnessEnabled(), isPending = enabled != m_appliedColorBlindness;
    m_switch.Show(enabled);
    auto note = m_colorBlindnessSubText->Owner();
    note->SetActive(isPending);
    if (!isPending) return;
    m_colorBlindnessSubText->SetKey(m_colorBlindnessPendingKey.Value);
    ScaleTo(note, 1, 0.25f)->SetFrom({1, 0})->SetEase(Ease::OutBack)->SetUnscaled();
}

void AccessibilityPopup::Describe(Fields& f) {
    Popup::Describe(f);
    m_switch.Describe(f);
    f.Operation("ToggleColorBlindness", this, &AccessibilityPopup::ToggleColorBlindness);
}

void AccessibilityPopup::Init(const Ref<PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    Refresh();
}

void AccessibilityPopup::ToggleColorBlindness() {
    Signals::Send<ToggleEvent>();
    Refresh();
}

void AccessibilityPopup::Refresh() {
    m_switch.Show(m_userPrefs->GetInt(AccessibilityManagerBase::ColorBlindnessEnabledKey) == 1);
}

void ColorBlindnessButton::Describe(Fields& f) {
    f("m_disabledImage", m_disabledImage);
    f.Operation("OnPressed", this, &ColorBlindnessButton::OnPressed);
}

void ColorBlindnessButton::OnAwake() { Owner()->SetActive(m_accessibilityManager->ColorBlindnessEnabled()); }

void ColorBlindnessButton::OnPressed() {
    Signals::Send<ToggleEvent>();
    m_disabledImage->Owner()->SetActive(!m_accessibilityManager->ColorBlindnessEnabled());
}

COMPONENT(AccessibilityToggles);
COMPONENT(AccessibilityPopup);
COMPONENT(ColorBlindnessButton);

}  // namespace game::ui
