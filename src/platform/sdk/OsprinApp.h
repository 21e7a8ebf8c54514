// OsprinApp starts the platform's SDK, and tells the facade when the application comes back.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "platform/osprin/Session.h"
#include "shared/Forward.h"

namespace game::sdk {

class OsprinServices;

class OsprinApp : public runtime::SceneBehaviour {
public:
    static constexpr int RequestTimeoutInMilliseconds = 10'000;

    static void SetRequestTimeout(int milliseconds) { osprin::OsprinSDK::SetRequestTimeout(milliseconds); }

    virtual void StartOsprin();
    osprin::IdentitySessionParameters CreateSessionParameters();
    void UpdateConsents();

    Ref<OsprinServices> Services() const { return m_osprinServices; }

    void OnDestroyed() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;

    bool IsAppPaused = false, HasAppFocus = true;

private:
    bool m_isStarted = false;  // The splash scene brings a new copy at each re-login, which must stay idle.
    Inject<OsprinServices> m_osprinServices;
    Inject<contracts::IPlayerManager> m_playerManager;
};

class PlimvaleOsprinApp : public OsprinApp {
public:
    void StartOsprin() override;  // It also starts the first login.
};

}  // namespace game::sdk
