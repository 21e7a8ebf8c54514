/*
 * Shows the pause screen of a level. On waking it reads the mute states, picks one of two titles
 * and fits the panel to the social connect button. The toggles and the exit are offered by name as
 * operations in Describe. Leaving the level takes two steps: the popup closes, and an action
 * stored for that moment then hands over to the exit popup.
 */
#include "core/hud/popups/PausePopup.h"

#include "core/hud/popups/ExitLevelPopup.h"
#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IAudioSettingsService.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/ui/accessibility/AccessibilityViews.h"
#include "shared/ui/controls/SocialConnectButton.h"

namespace game::hud {

void PausePopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("musicMute", m_musicMute)("sfxMute", m_sfxMute);
    STORED(m_titleNumberText, m_titlePeakText, m_accessibilityToggle, m_socialConnectButton, m_background,
           m_socialConnectContainer);
    f.Operation("ToggleMusic", this, &PausePopup::ToggleMusic);
    f.Operation("ToggleSfx", this, &PausePopup::ToggleSfx);
    f.Operation("ExitLevel", this, &PausePopup::ExitLevel);
}

void PausePopup::OnAwake() {
    Popup::OnAwake();
    m_accessibilityToggle->Setup();
    if (m_musicMute) m_musicMute->SetEnabled(m_audioSettings->IsMusicMuted());
    if (m_sfxMute) m_sfxMute->SetEnabled(m_audioSettings->IsSfxMuted());
    SetupTitle();
    SetupSocialConnect();
    Signals::Connect<contracts::LevelCompleted>(this, &PausePopup::Close);
}

void PausePopup::OnDestroyed() {
    // Pairs with the Connect in OnAwake. Left connected, a later signal would still be aimed at
    // this object.
    Signals::Disconnect<contracts::LevelCompleted>(this, &PausePopup::Close);
    Popup::OnDestroyed();
}

void PausePopup::SetupTitle() {
    auto source = m_coreManager->ActiveLevelSource();
    auto number = source ? source->GetPauseLevelNumber() : "";
    // One title is active at a time: an empty number, which is also the result without a level
    // source, switches to the peak text.
    m_titleNumberText->SetArgument("LevelNumber", number);
    m_titleNumberText->Owner()->SetActive(!number.empty());
    m_titlePeakText->Owner()->SetActive(number.empty());
}

// The panel also closes the gap when the button has hidden itself, because no network is on offer.
void PausePopup::SetupSocialConnect() {
    // This call comes before the check, which reads whether the button's owner is still active
    // afterwards.
    m_socialConnectButton->SetupConnectButton(m_socialConnectManager, this);
    bool isOffered = !m_socialConnectManager->IsAnyNetworkConnected() && m_socialConnectButton->Owner()->IsActiveSelf();
    if (isOffered || !m_socialConnectContainer) return;
    auto& panel = m_background->Rect();
    // A panel with a size of 600 and a container of 120 gets 480. A second run would take the
    // height off again, so this belongs in OnAwake alone.
    panel.SetSizeDelta(panel.Size() - Vec2{0, m_socialConnectContainer->Rect().Size().y});
    m_socialConnectContainer->SetActive(false);
}

void PausePopup::ToggleMusic() {
    // The result is shown like IsMusicMuted in OnAwake, so it has to be the state after the
    // toggle.
    if (m_musicMute) m_musicMute->SetEnabled(m_audioSettings->ToggleMusicMute());
}

void PausePopup::ToggleSfx() {
    if (m_sfxMute) m_sfxMute->SetEnabled(m_audioSettings->ToggleSfxMute());
}

void PausePopup::ExitLevel() {
    // The action captures the container and not the popup, so it doesn't need the popup when it
    // runs. It is added before Close, to be in the list when closing begins.
    OnCloseActions().push_back([services = Ref<Container>(m_container)] { ExitLevelPopup::AskOrLeave(*services); });
    Close();
}

COMPONENT(PausePopup);

}  // namespace game::hud
