#include "shared/ui/popups/SpinnerPopup.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "framework/data/StoredFields.h"

namespace game::ui {

void SpinnerPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_defaultVisuals, m_ruskWaitingAnimation, m_ruskWaitingOverlay);
}

void SpinnerPopup::SetMessage(const std::string& text) {
    for (auto& tag : FindTags("message")) tag->SetContent(text);
}

void SpinnerPopup::UseRuskWaitingAnimation() {
    if (!m_ruskWaitingAnimation) return;
    for (auto& visual : m_defaultVisuals) visual->SetActive(false);
    if (m_ruskWaitingOverlay) m_ruskWaitingOverlay->SetActive(true);
    m_ruskWaitingAnimation->SetActive(true);
}

COMPONENT(SpinnerPopup);

}  // namespace game::ui
