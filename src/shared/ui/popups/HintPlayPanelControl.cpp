/*
 * Passes taps on the accept button on to an observable, and a localisation key on to the text.
 * OnAwake adds a listener that captures this, so OnDestroyed clears it before the button can call
 * a destroyed panel.
 */
#include "shared/ui/popups/HintPlayPanelControl.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::ui {

void HintPlayPanelControl::Describe(Fields& f) { f("m_AcceptButton", m_AcceptButton)("m_Text", m_Text); }

void HintPlayPanelControl::OnAwake() {
    m_AcceptButton->OnClick().Add([this] { m_onAccept.Invoke(); });
}

void HintPlayPanelControl::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    if (m_AcceptButton) m_AcceptButton->OnClick().Clear();
}

void HintPlayPanelControl::SetLocalization(const std::string& key) { m_Text->SetText(key); }

COMPONENT(HintPlayPanelControl);

}  // namespace game::ui
