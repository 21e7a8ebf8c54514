// PausePopup: the switches for sound and colours, and the way out of a level.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::level {
class CoreManager;
}

namespace game::ui {
class AccessibilityToggles;
class SocialConnectButton;
}  // namespace game::ui

namespace game::hud {

class PausePopup : public ui::Popup, public contracts::IPausePopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void ToggleMusic();
    void ToggleSfx();
    void ExitLevel();

private:
    void SetupTitle();
    void SetupSocialConnect();

    // Enabled means muted. Either image may be null, and the code tests for that.
    Ref<Image> m_musicMute, m_sfxMute;
    // Alternatives: SetupTitle activates one and deactivates the other.
    Ref<ui::LocalizedRichText> m_titleNumberText, m_titlePeakText;
    Ref<ui::AccessibilityToggles> m_accessibilityToggle;
    Ref<ui::SocialConnectButton> m_socialConnectButton;
    // The container may be null, and then the background keeps its height.
    Ref<Entity> m_background, m_socialConnectContainer;
    // Used just by ExitLevel, which passes it on to the exit popup.
    Inject<Container> m_container;
    Inject<level::CoreManager> m_coreManager;
    Inject<contracts::ISocialConnectManagerBase> m_socialConnectManager;
    // Owns the mute states. The popup keeps no copy and asks or toggles here.
    Inject<contracts::IAudioSettingsService> m_audioSettings;
};

}  // namespace game::hud
