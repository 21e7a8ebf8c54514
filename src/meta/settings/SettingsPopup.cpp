#include "meta/settings/SettingsPopup.h"

#include "engine/app/Machine.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/Buttons.h"
#include "meta/club/ClubViews.h"
#include "meta/prompts/PromptPopups.h"
#include "meta/settings/SettingsPages.h"
#include "meta/shell/bars/ResourceBar.h"
#include "platform/consent/PlayerConsents.h"
#include "platform/notifications/NotificationsConfig.h"
#include "platform/osprin/Consents.h"
#include "server/errors/InternetErrorState.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/NotificationBases.h"
#include "shared/bases/SocialConnectManagerBase.h"
#include "shared/contracts/IAudioSettingsService.h"
#include "shared/contracts/IPlayerManager.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/ui/accessibility/AccessibilityViews.h"
#include "shared/ui/controls/SocialConnectButton.h"
#include "shared/ui/popups/NoticePopups.h"
#include "shared/ui/tooltips/NoticeTooltips.h"

namespace game::settings {

using namespace contracts;
using ui::PopupHost;

constexpr const char* LAST_CUSTOMER_ID = "LastCustomerId";

void SettingsPopup::OpenSettingsPopup() {
    if (auto bar = PopupHost::GetOpenedBanner<shell::ResourceBar>())
        bar->OpenSettings();
    else
        PopupHost::GetOpenedPopup<SettingsPopup>(/*showIfNotOpen=*/true)->Setup(/*supportTicketsUpdated=*/false);
}

void SettingsPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("BuildInfoLabel", m_buildInfoLabel)("CustomerIDLabel", m_customerIDLabel)("musicMute", m_musicMute)("sfxMute",
                                                                                                          m_sfxMute);
    f("SyncOk", m_syncOk)("SyncPending", m_syncPending)("SyncNotOk", m_syncNotOk);
    f("InternetErrorState", m_internetErrorState)("UpdatingStatus", m_updatingStatus);
    STORED(m_supportButton, m_networkConnectButton, m_corvaneAccountButton, m_adChoicesButton);
    STORED(m_notificationsConfig, m_notificationsButton, m_notificationsDisabledImage);
    STORED(m_notificationsEnabledLocalization, m_notificationsDisabledLocalization, m_notificationsTooltipLocalization);

    const std::pair<const char*, void (SettingsPopup::*)()> OPERATIONS[] = {
        {"CopyPlayerIdToClipboard", &SettingsPopup::CopyPlayerIdToClipboard},
        {"ToggleMusic", &SettingsPopup::ToggleMusic},
        {"ToggleSfx", &SettingsPopup::ToggleSfx},
        {"ToggleNotifications", &SettingsPopup::ToggleNotifications},
        {"NotificationsInfoClicked", &SettingsPopup::NotificationsInfoClicked},
        {"OpenAccessibility", &SettingsPopup::OpenPage<ui::AccessibilityPopup>},
        {"OpenLanguage", &SettingsPopup::OpenPage<LanguagePopup>},
        {"OpenCredits", &SettingsPopup::OpenPage<CreditsPopup>},
        {"OpenSupport", &SettingsPopup::OpenSupport},
        {"OpenTOS", &SettingsPopup::OpenTOS},
        {"OpenAdChoices", &SettingsPopup::OpenAdChoices},
        {"OpenEraseData", &SettingsPopup::OpenEraseData},
    };
    for (auto [name, operation] : OPERATIONS) f.Operation(name, this, operation);
}

// --- What it shows

void SettingsPopup::OnAwake() {
    using parameters::BuildConfig;
    Popup::OnAwake();
    m_buildInfoLabel->SetArguments({{"version", BuildConfig::BuildVersion()}, {"revision", BuildConfig::GitRevision}});
    m_musicMute->SetEnabled(m_audioSettings->IsMusicMuted());
    m_sfxMute->SetEnabled(m_audioSettings->IsSfxMuted());
    m_customerIDLabel->SetArgument("customerId",
                                   m_playerManager->GetPlayerPrefs()->GetString(LAST_CUSTOMER_ID, "Not logged in"));
    Setup(/*supportTicketsUpdated=*/false);
    RefreshNotificationSwitch();
    SetupSocialButtons();
    m_adChoicesButton->SetActive(m_consents->ShouldShowTcfOptionsDialog());
    ShowSyncState();
    Signals::Connect<UnreadMessageCountUpdated>(this, &SettingsPopup::OnUnreadMessageCount);
}

void SettingsPopup::OnStart() { StartRoutine(m_internetErrorState->PingAndShow(m_updatingStatus)); }

void SettingsPopup::OnDestroyed() {
    Signals::Disconnect<UnreadMessageCountUpdated>(this, &SettingsPopup::OnUnreadMessageCount);
    Popup::OnDestroyed();
}

void SettingsPopup::Setup(bool supportTicketsUpdated) {
    m_supportButton->SetBlipVisible(supportTicketsUpdated);
    auto copyButton = m_customerIDLabel->Owner()->FindInParents<Button>();
    copyButton->SetEnabled(m_playerManager->GetPlayerPrefs()->HasKey(LAST_CUSTOMER_ID));
}

bool SettingsPopup::ShowPopupPreview(int index) {
    if (index != 0 && index != 1) return false;
    m_networkConnectButton->SetupConnectButtonLabel(/*isAnyNetworkConnected=*/index == 1);
    return true;
}

void SettingsPopup::SetupSocialButtons() {
    m_networkConnectButton->SetupConnectButton(m_socialConnectManager, this);
    bool offersAccount = m_corvaneAccountController->IsHalvexEnabled() &&
                         !m_socialConnectManager->IsNetworkConnected(NetworkProvider::ProviderCorvaneAccount);
    m_corvaneAccountButton->Owner()->SetActive(offersAccount);
    if (!offersAccount) return HideAccountsIfEmpty();
    m_corvaneAccountButton->SetupConnectButton([this](bool hasStarted) {
        if (!hasStarted) return;
        m_waitForHalvexSignin.Stop();
        m_waitForHalvexSignin = StartRoutine(prompts::OpenClubWhenLinked(this, "settings", "setting_tap"));
    });
}

void SettingsPopup::HideAccountsIfEmpty() {
    if (m_networkConnectButton->Owner()->IsActiveSelf()) return;
    auto accounts = m_networkConnectButton->Owner()->Parent();
    auto& panel = accounts->Parent()->Rect();
    panel.SetSizeDelta(panel.SizeDelta() - Vec2(0, accounts->Rect().Size().y));
    accounts->SetActive(false);
}

void SettingsPopup::ShowSyncState() {
    using records::SyncStatus;
    auto status = m_clientOperationManager->CurrentSyncStatus();
    m_syncOk->SetActive(status == SyncStatus::Ok);
    m_syncPending->SetActive(status == SyncStatus::Pending || status == SyncStatus::Syncing);
    m_syncNotOk->SetActive(status == SyncStatus::Failed);
}

void SettingsPopup::RefreshNotificationSwitch() {
    bool allowed = m_gameNotificationsManager->NotificationsAllowed();
    m_notificationsButton->SetActive(m_notificationsConfig->Data().NotificationsEnabled);
    m_notificationsDisabledImage->SetActive(!allowed);
    m_notificationsButton->FindInChildren<ui::LocalizedRichText>(Include::Inactive)
        ->SetKey(allowed ? m_notificationsEnabledLocalization : m_notificationsDisabledLocalization);
}

void SettingsPopup::OnUnreadMessageCount(UnreadMessageCountUpdated& e) {
    m_supportButton->SetBlipVisibleOnMainThread(e.UnreadMessageCount > 0);
}

// --- Its buttons

void SettingsPopup::CopyPlayerIdToClipboard() {
    Machine::SetClipboard(m_playerManager->GetPlayerPrefs()->GetString(LAST_CUSTOMER_ID));
}

void SettingsPopup::ToggleMusic() { m_musicMute->SetEnabled(m_audioSettings->ToggleMusicMute()); }

void SettingsPopup::ToggleSfx() { m_sfxMute->SetEnabled(m_audioSettings->ToggleSfxMute()); }

void SettingsPopup::ToggleNotifications() {
    m_gameNotificationsManager->SetNotificationsPermission(!m_gameNotificationsManager->NotificationsAllowed(),
                                                           {this, &SettingsPopup::RefreshNotificationSwitch});
}

void SettingsPopup::NotificationsInfoClicked() {
    auto tooltip = PopupHost::ShowToolTip<ui::NotificationsTooltip>("settings");
    if (!tooltip) return;
    tooltip->SetLocalizationKey(m_notificationsTooltipLocalization);
    tooltip->PlayShowAnimation();
}

template <class Page> void SettingsPopup::OpenPage() {
    using analytics::AnalyticsUtils;
    PopupHost::Show<Page>(ui::PopupContent(), AnalyticsUtils::GeneratePopupAnalytics(
                                                  "main_screen", "Meta", AnalyticsUtils::LOCATION_TOP_OPTIONS));
}

void SettingsPopup::OpenSupport() { m_helpshiftManager->ShowFAQs(); }

void SettingsPopup::OpenTOS() { OpenPrivacyPage({}); }

void SettingsPopup::OpenEraseData() { OpenPrivacyPage({{"scrollToErasure", "true"}}); }

// The player may change a consent or erase the account on that page, so the session begins anew.
void SettingsPopup::OpenPrivacyPage(const std::map<std::string, std::string>& arguments) {
    osprin::PrivacyWeb::Open(m_osprinServices->Session(), ui::Localizer::Instance()->CurrentLocale(), arguments);
    StartRoutine(CloseAndReLogin());
}

Routine SettingsPopup::CloseAndReLogin() {
    co_await EndOfFrame();
    bases::GameLoaderBase::LoaderInstance()->ReLogin(/*delay=*/0);
    PopupHost::CloseBanner<shell::ResourceBar>();
    CloseImmediate();
}

void SettingsPopup::OpenAdChoices() { OpenAdChoicesAsync().Forget(); }

Task<> SettingsPopup::OpenAdChoicesAsync() {
    auto blocker = PopupHost::Show<ui::InputBlockerPopup>();
    auto dialog = Run([this](Async) -> Task<> { co_await m_consents->ShowTcfOptionsDialogAsync(); });
    co_await Settled(dialog);
    if (blocker) blocker->CloseImmediate();
    dialog.Result();  // A failure is logged, and the settings stay open.
    if (Owner()) Close();
}

COMPONENT(SettingsPopup);

}  // namespace game::settings
