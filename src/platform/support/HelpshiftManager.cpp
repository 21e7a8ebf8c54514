/*
 * Connects the support desk to the game's login, its signals and its help screens. Init only
 * subscribes; the desk itself is installed at login, and until then help pages and push messages
 * are refused through CheckInstalled. Unread counts travel in a loop: a request signal goes to the
 * desk, and the desk's event comes back through the listener as an update signal. Reset undoes
 * both subscriptions, so Init and a new login are needed before the desk can be used again.
 */
#include "platform/support/HelpshiftManager.h"

#include "engine/core/Game.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::support {

using contracts::RequestUnreadMessageCount;
using contracts::UnreadMessageCountUpdated;
using parameters::BuildConfig;

// These name the game at the support desk. A phone build sets the values that the service assigned.
static constexpr const char *PLATFORM_ID = "plimvale_platform", *DOMAIN_NAME = "support.example.com";

// The end of a session asks for a new count, because ShowFAQSection had set it to 0 when the pages
// were opened. Events with other names are ignored.
void HelpshiftEventsListener::HandleHelpshiftEvent(const std::string& eventName, const Json& eventData) {
    if (eventName == "helpshiftSessionEnded")
        Signals::Send<RequestUnreadMessageCount>();
    else if (eventName == "receivedUnreadMessageCount")
        Signals::Send(UnreadMessageCountUpdated{static_cast<int>(eventData["count"].AsInt())});
}

void HelpshiftEventsListener::AuthenticationFailedForUser(const std::string& reason) {
    LogError("Helpshift AuthenticationFailedForUser: reason = " + reason);
}

void HelpshiftManager::Init() {
    // A second Init does nothing, so the handlers below are not added twice.
    if (std::exchange(m_isInit, true)) return;
    m_osprinServices->OnLogin().Add(this, &HelpshiftManager::InitializeHelpshift);
    Signals::Connect<RequestUnreadMessageCount>(this, &HelpshiftManager::OnRequestUnreadMessageCount);
}

void HelpshiftManager::Reset() {
    m_isInit = m_isInstalled = false;
    m_osprinServices->OnLogin().Remove(this, &HelpshiftManager::InitializeHelpshift);
    Signals::Disconnect<RequestUnreadMessageCount>(this, &HelpshiftManager::OnRequestUnreadMessageCount);
}

void HelpshiftManager::InitializeHelpshift() {
    // Leaving here keeps m_isInstalled false, which is what makes the later calls stop at
    // CheckInstalled.
    if (BuildConfig::Environment == "Development" || !m_support->IsAvailable()) return;
    m_support->Install(PLATFORM_ID, DOMAIN_NAME, Json().MakeObject());
    m_isInstalled = true;
    m_support->SetEventsListener(New<HelpshiftEventsListener>());
    Json user;
    // The user stays a JSON object even if both name and id are empty and neither key is set.
    user.MakeObject();
    if (auto name = m_playerProfile->GetPlayerName(); !name.empty()) user.Set("userName", name);
    if (auto id = m_userPrefs->GetUserId(); !id.empty()) user.Set("userId", id);
    m_support->Login(user);
}

void HelpshiftManager::ShowFAQSection(const std::string& sectionId) {
    // The count is cleared before the checks, so it drops to 0 even if no page opens.
    Signals::Send(UnreadMessageCountUpdated{0});
    if (!m_support->IsAvailable()) {
        ui::PopupHost::Show<ui::TroubleMessagePopup>("SUPPORT/unavailableTitle", "SUPPORT/unavailable");
        return;
    }
    // A desk can be available but not installed, for example before login or in a Development
    // build. Then an error is logged and no popup appears.
    if (!CheckInstalled()) return;
    if (sectionId.empty())
        m_support->ShowFAQs(FaqConfiguration());
    else
        m_support->ShowFAQSection(sectionId, FaqConfiguration());
}

Json HelpshiftManager::FaqConfiguration() const {
    auto parameters = m_gameParameters->Data();
    // The flags are sent as the texts "true" and "false", not as JSON booleans.
    auto text = [](bool flag) { return flag ? "true" : "false"; };
    Json metadata, configuration;
    metadata.Set("VIP_NewPlayer", text(parameters->HelpshiftNewPlayer));
    metadata.Set("VIP_EarlySpender", text(parameters->HelpshiftEarlySpender));
    metadata.Set("VIP_BigSpender", text(parameters->HelpshiftBigSpender));
    configuration.Set("customMetadata", std::move(metadata));
    // With an empty parameter the key is left out altogether.
    if (!parameters->HelpshiftEnableContactUs.empty())
        configuration.Set("enableContactUs", parameters->HelpshiftEnableContactUs);
    return configuration;
}

void HelpshiftManager::RegisterPushToken(const std::string& token) {
    if (CheckInstalled()) m_support->RegisterPushToken(token);
}

void HelpshiftManager::HandlePushNotification(const data::Values& pushNotificationData) {
    if (CheckInstalled()) m_support->HandlePushNotification(pushNotificationData);
}

void HelpshiftManager::OnRequestUnreadMessageCount() {
    // This tests the flag directly, because the signal may arrive before login and that is no
    // error to log.
    if (m_isInstalled) m_support->RequestUnreadMessageCount(/*fetchFromServer=*/true);
}

bool HelpshiftManager::CheckInstalled() const {
    if (!m_isInstalled) LogError("Helpshift has not been initialized.");
    return m_isInstalled;
}

static void InstallHelpshiftManager(Container& c) { c.Single<HelpshiftManager, bases::HelpshiftManagerBase>(); }

INSTALLER("App", InstallHelpshiftManager);
START_UP(18, bases::HelpshiftManagerBase);

}  // namespace game::support
