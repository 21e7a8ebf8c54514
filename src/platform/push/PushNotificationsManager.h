// Registers the device for push messages, reports taps on campaigns, and passes support messages to the support desk.
#pragma once
#include "platform/push/Notifications.h"
#include "shared/Forward.h"
#include "shared/bases/NotificationBases.h"

namespace game::osprin {
class PushNotifications;
}

namespace game::push {

class PushNotificationsManager : public bases::PushNotificationsManagerBase {
public:
    bool IsInit() const override { return m_isInit; }

    void Init() override { m_isInit = true; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    void Register(bool enabled) override;

private:
    void OnTokenReceived(const std::string& deviceToken, bool isEnabled);
    void OnNotification(const std::string& payload);
    void OnError(Notifications::ErrorType errorType, const std::string& errorMessage);

    Inject<Notifications> m_notifications;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<bases::HelpshiftManagerBase> m_helpshiftManager;
    Inject<contracts::IGameNotificationsManager> m_gameNotificationsManager;
    Ref<osprin::PushNotifications> m_push;  // It is null until a token has arrived.
    bool m_isInit = false;
};

}  // namespace game::push
