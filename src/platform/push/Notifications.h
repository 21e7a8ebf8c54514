// Notifications registers with the phone's messaging adapter and brings its callbacks over to the main thread.
#pragma once
#include <memory>

#include "engine/core/Container.h"
#include "engine/core/Enum.h"
#include "shared/Forward.h"

namespace game::push {

class IPushAdapter;

// The token and the callbacks outlive a new login.
class Notifications : public Object, public ITickable {
public:
    ENUM_MEMBER(ErrorType, InvalidState, SystemError, AuthorizationDeclined)
    ENUM_MEMBER(Status, Unregistered, Pending, Registered)
    using TokenReadyCallback = Action<const std::string&, bool>;  // Passes the token, and whether messages are enabled.
    using NotificationCallback = Action<const std::string&>;      // Passes the payload.
    using ErrorCallback = Action<ErrorType, const std::string&>;

    bool IsAvailable() const;
    // Once a token is known, onTokenReceived gets it inside this call.
    void Register(TokenReadyCallback onTokenReceived, NotificationCallback onNotification, ErrorCallback onError);

    void Tick() override;  // Runs what the adapter reported since the last frame, in order.

private:
    class NotificationsQueue;

    void StartAdapter();
    void TokenReceived(const std::string& deviceToken, bool enabled);
    void RegistrationFailed(const std::string& message);
    void NotificationReceived(const std::string& payload);
    void OnApplicationPause(bool paused);
    void OnApplicationQuit();

    Inject<IPushAdapter> m_adapter;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    std::shared_ptr<NotificationsQueue> m_queue;  // It exists while the adapter runs.
    std::vector<Ref<IDisposable>> m_subscriptions;
    TokenReadyCallback m_tokenReceived;
    NotificationCallback m_notificationReceived;
    ErrorCallback m_registrationError;
    Status m_status = Status::Unregistered;
    std::string m_cachedDeviceToken;
    bool m_cachedEnabledState = false;
};

}  // namespace game::push
