// SettingsPopup has the player's switches and the ways to languages, support, terms and accounts.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/IHomePopups.h"

namespace game::bases {
// Forward declarations are enough for types that this header names only as arguments of Ref and
// Inject or behind a reference. A source file that calls their members needs the full definitions.
class SocialConnectManagerBase;
}  // namespace game::bases

namespace game::club {
class CorvaneAccountButton;
}

namespace game::consent {
class PlayerConsents;
}

namespace game::contracts {
struct UnreadMessageCountUpdated;
}  // namespace game::contracts

namespace game::errors {
class InternetErrorState;
}

namespace game::notifications {
class NotificationsConfig;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::ui {
class ButtonWithBlip;
class SocialConnectButton;
}  // namespace game::ui

namespace game::settings {

// Each method marked override must keep the signature of its base. If a base changes, the build
// fails here instead of leaving a method that nobody calls.
class SettingsPopup : public ui::Popup, public contracts::ISettingsPopup {
public:
    // Static, so a caller needs no popup at hand to open one.
    static void OpenSettingsPopup();

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnDestroyed() override;
    bool ShowPopupPreview(int index) override;
    void Setup(bool supportTicketsUpdated) override;

private:
    void SetupSocialButtons();
    void HideAccountsIfEmpty();
    void ShowSyncState();
    void RefreshNotificationSwitch();
    // The signal comes by reference, so the forward declaration above serves here, but the body
    // needs the whole struct to read it.
    void OnUnreadMessageCount(contracts::UnreadMessageCountUpdated& e);

    void CopyPlayerIdToClipboard();
    void ToggleMusic();
    void ToggleSfx();
    void ToggleNotifications();
    void NotificationsInfoClicked();
    // The template has no body here, so it can be used only where its definition is visible. A
    // call from a source file without that definition compiles but does not link, unless the page
    // is instantiated explicitly elsewhere.
    template <class Page> void OpenPage();
    void OpenSupport();
    void OpenTOS();
    void OpenEraseData();
    // The map is borrowed for the call. Work that goes on after the return needs its own copy of
    // the arguments.
    void OpenPrivacyPage(const std::map<std::string, std::string>& arguments);
    Routine CloseAndReLogin();
    void OpenAdChoices();
    // OpenAdChoices returns nothing, so a caller that has to wait for the end of this work needs
    // the Task.
    Task<> OpenAdChoicesAsync();

    Ref<ui::LocalizedRichText> m_buildInfoLabel, m_customerIDLabel;
    Ref<Entity> m_syncOk, m_syncPending, m_syncNotOk, m_updatingStatus;
    Ref<errors::InternetErrorState> m_internetErrorState;
    Ref<Image> m_musicMute, m_sfxMute;  // Each is enabled while its sound is muted.
    Ref<ui::ButtonWithBlip> m_supportButton;
    Ref<ui::SocialConnectButton> m_networkConnectButton;
    Ref<club::CorvaneAccountButton> m_corvaneAccountButton;
    Ref<Entity> m_adChoicesButton, m_notificationsButton, m_notificationsDisabledImage;
    Ref<notifications::NotificationsConfig> m_notificationsConfig;
    std::string m_notificationsEnabledLocalization, m_notificationsDisabledLocalization,
        m_notificationsTooltipLocalization;
    // As a member, the handle outlives the call that sets it, so the other methods can reach the
    // same wait.
    RoutineHandle m_waitForHalvexSignin;

    Inject<contracts::IGameNotificationsManager> m_gameNotificationsManager;
    Inject<contracts::IPlayerManager> m_playerManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<consent::PlayerConsents> m_consents;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<bases::HelpshiftManagerBase> m_helpshiftManager;
    Inject<bases::SocialConnectManagerBase> m_socialConnectManager;
    Inject<contracts::ICorvaneAccountController> m_corvaneAccountController;
    Inject<contracts::IAudioSettingsService> m_audioSettings;
};

}  // namespace game::settings
