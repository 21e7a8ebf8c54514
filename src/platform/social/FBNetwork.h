// FBNetwork starts Facebook's library, reports activations of the game, logs in and reads the list of friends.
#pragma once
#include <map>

#include "engine/core/Container.h"
#include "platform/social/SignInClients.h"
#include "shared/Forward.h"
#include "shared/contracts/ISocial.h"

namespace game::social {

class FBNetwork : public Object, public IInitialize, public contracts::IFBNetwork {
public:
    struct FriendInfo {
        std::string userId, name, avatarUrl;
    };

    void Initialize() override;

    // The caller reads the outcome from the library's login state afterwards.
    Routine Login(std::string accessToken) override;
    Routine UpdateFriends() override;

    const std::map<std::string, FriendInfo>& Friends() const { return m_friends; }

private:
    void OnInitialized();
    void OnApplicationPause(bool paused);

    void OnLoginResult() { m_isLoginInProgress = false; }

    void OnFriends(const IFacebookClient::GraphResult& result);

    Inject<IFacebookClient> m_client;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    bool m_isInitInProgress = false, m_isLoginInProgress = false, m_isFriendsRequestRunning = false;
    double m_pausedTime = 0;  // Seconds since 1970, UTC.
    std::map<std::string, FriendInfo> m_friends;
    Ref<IDisposable> m_pauseSubscription;
};

}  // namespace game::social
