/*
 * Starts the SDK and ties the login session to the life of a scene component. StartOsprin
 * initializes the SDK before it hands over the session parameters and connects the consent signal,
 * and OnDestroyed takes this back. A copy that was not started must leave the shared services
 * alone, which m_isStarted ensures.
 */
#include "platform/sdk/OsprinApp.h"

#include "engine/core/Game.h"
#include "engine/net/Transport.h"
#include "platform/sdk/OsprinServices.h"
#include "platform/sdk/OsprinSessionManager.h"
#include "shared/contracts/IPlayerManager.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/BuildConfig.h"

namespace game::sdk {

void OsprinApp::StartOsprin() {
    if (m_playerManager->IsDefaultUser())
        osprin::OsprinSDK::InitializeCompat("Corvane", "Plimvale");
    else
        osprin::OsprinSDK::InitializeWithPath(m_playerManager->GetPlayerDataPath());
    SetRequestTimeout(RequestTimeoutInMilliseconds);
    m_osprinServices->SetParameters(CreateSessionParameters());
    m_isStarted = true;
    Signals::Connect<contracts::RequestConsentsUpdate>(this, &OsprinApp::UpdateConsents);
}

osprin::IdentitySessionParameters OsprinApp::CreateSessionParameters() {
    using parameters::BuildConfig;
    auto keys = m_playerManager->GetOsprinAppKeys();
    osprin::IdentitySessionParameters session;
    session.ServerUrl = Transport::ServerUrl();
    session.ClientId = keys.ClientId;
    session.ClientSecret = keys.ClientSecret;
    session.ClientVersion = BuildConfig::BuildVersion();
    session.BuildId = BuildConfig::GitRevision;
    session.DistributionChannel = BuildConfig::DistributionChannel;
    return session;
}

void OsprinApp::UpdateConsents() {
    if (m_isStarted) m_osprinServices->SessionManager()->CheckUserConsents();
}

void OsprinApp::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    // An idle copy stops here; otherwise its end would log out the session that the started copy
    // is using.
    if (!m_isStarted || !m_osprinServices) return;
    Signals::Disconnect<contracts::RequestConsentsUpdate>(this, &OsprinApp::UpdateConsents);
    // Logging out comes before Cleanup, which disposes of the session.
    m_osprinServices->SessionManager()->Logout();
    m_osprinServices->Cleanup();
}

void OsprinApp::OnApplicationPause(bool paused) {
    IsAppPaused = paused;
    if (!paused && m_isStarted) m_osprinServices->OnResume();
}

void OsprinApp::OnApplicationFocus(bool focused) {
    HasAppFocus = focused;
    // UpdateConsents checks m_isStarted itself, so an idle copy does nothing here.
    if (focused) UpdateConsents();
}

void PlimvaleOsprinApp::StartOsprin() {
    OsprinApp::StartOsprin();
    // The base call has to come first: the login needs the initialized SDK and the session
    // parameters.
    Services()->StartSession();
}

COMPONENT(PlimvaleOsprinApp);

}  // namespace game::sdk
