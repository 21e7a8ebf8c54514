#include "platform/social/FBNetwork.h"

#include "engine/core/Game.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IHardwareEventsObservable.h"

namespace game::social {

static constexpr double ACTIVATION_PAUSE_SECONDS = 120;  // A longer pause counts as a new activation.

void FBNetwork::Initialize() {
    m_pauseSubscription = m_hardwareEvents->OnAppPause()->Subscribe({this, &FBNetwork::OnApplicationPause});
    if (m_client->IsInitialized()) return m_client->ActivateApp();
    m_isInitInProgress = true;
    m_client->Init({this, &FBNetwork::OnInitialized}, [](bool isGameShown) { Time::SetScale(isGameShown ? 1 : 0); });
}

void FBNetwork::OnInitialized() {
    m_isInitInProgress = false;
    if (m_client->IsInitialized()) m_client->ActivateApp();
}

void FBNetwork::OnApplicationPause(bool paused) {
    if (paused)
        m_pausedTime = Time::Utc();
    else if (Time::Utc() - m_pausedTime > ACTIVATION_PAUSE_SECONDS && m_client->IsInitialized())
        m_client->ActivateApp();
}

Routine FBNetwork::Login(std::string) {
    while (m_isInitInProgress || m_isLoginInProgress) co_await Frames(1);
    if (m_client->IsLoggedIn()) co_return;
    // The callback clears the flag, so that a routine that is stopped meanwhile does not block all later logins.
    m_isLoginInProgress = true;
    m_client->LogInWithReadPermissions({"public_profile"}, {this, &FBNetwork::OnLoginResult});
    while (m_isLoginInProgress) co_await Frames(1);
}

Routine FBNetwork::UpdateFriends() {
    if (m_client->IsLoggedIn()) {
        m_friends.clear();
        m_isFriendsRequestRunning = true;
        m_client->GraphGet("/me/friends?limit=1000&fields=name,id,picture", {this, &FBNetwork::OnFriends});
        while (m_isFriendsRequestRunning) co_await Frames(1);
    }
    co_await Frames(1);
}

void FBNetwork::OnFriends(const IFacebookClient::GraphResult& result) {
    m_isFriendsRequestRunning = false;
    if (!result.Error.empty()) return;
    for (auto& record : result.Body["data"].Items()) {
        std::string id(record["id"].AsText());
        m_friends[id] = {id, std::string(record["name"].AsText()),
                         std::string(record["picture"]["data"]["url"].AsText())};
    }
}

static void InstallFBNetwork(Container& c) { c.Single<FBNetwork, contracts::IFBNetwork>(); }

INSTALLER("App", InstallFBNetwork);

}  // namespace game::social
