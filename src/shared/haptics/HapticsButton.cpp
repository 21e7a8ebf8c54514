#include "shared/haptics/HapticsButton.h"

#include "engine/scene/Entity.h"
#include "engine/ui/Image.h"
#include "shared/haptics/HapticsManager.h"

namespace game::haptics {

using services::HapticsWrapper;

void HapticsButton::Describe(Fields& f) {
    f("m_disabledImage", m_disabledImage);
    f.Operation("OnPressed", this, &HapticsButton::OnPressed);
}

void HapticsButton::OnAwake() {
    Refresh();
    Owner()->SetActive(m_hapticsManager->IsFeatureEnabled() && HapticsWrapper::IsHapticsSupported());
}

void HapticsButton::OnPressed() {
    Signals::Send<HapticsManager::ToggleHapticsEvent>();
    Refresh();
}

void HapticsButton::Refresh() { m_disabledImage->Owner()->SetActive(!HapticsWrapper::IsHapticsEnabled()); }

COMPONENT(HapticsButton);

}  // namespace game::haptics
