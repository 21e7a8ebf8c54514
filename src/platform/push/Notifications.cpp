/*
 * Registration with the phone's messaging adapter runs as a small state machine, from Unregistered
 * through Pending to Registered, and back to Unregistered on failure. The adapter reports on its
 * own thread into a locked queue, and Tick empties that queue on the main thread. The status, the
 * cached token and the callbacks are therefore touched by the main thread alone and need no lock.
 * The queue is created on the first start and dropped when the game quits, which also ends the
 * work of Tick.
 */
#include "platform/push/Notifications.h"

#include <mutex>

#include "engine/core/Game.h"
#include "framework/signals/Reactive.h"
#include "platform/push/IPushAdapter.h"
#include "shared/contracts/IHardwareEventsObservable.h"

namespace game::push {

// The adapter's thread touches only this queue, which holds plain values.
class Notifications::NotificationsQueue : public IPushListener {
public:
    using Call = std::function<void(Notifications&)>;

    void OnTokenReceived(const std::string& deviceToken, bool isEnabled) override {
        // The lambda copies the text, because the adapter's reference need not outlive this call
        // while the lambda runs in a later Tick.
        Enqueue([=](Notifications& target) { target.TokenReceived(deviceToken, isEnabled); });
    }

    void OnRegistrationFailed(const std::string& errorMessage) override {
        Enqueue([=](Notifications& target) { target.RegistrationFailed(errorMessage); });
    }

    void OnNotification(const std::string& payload) override {
        Enqueue([=](Notifications& target) { target.NotificationReceived(payload); });
    }

    std::vector<Call> Take() {
        std::scoped_lock lock(m_mutex);
        // The whole list is swapped out under the lock and run after its release. A callback may
        // thus take its time, or cause a new report, without blocking the adapter's thread.
        return std::exchange(m_calls, {});
    }

private:
    void Enqueue(Call call) {
        std::scoped_lock lock(m_mutex);
        m_calls.push_back(std::move(call));
    }

    std::mutex m_mutex;
    std::vector<Call> m_calls;
};

bool Notifications::IsAvailable() const { return m_adapter->IsAvailable(); }

void Notifications::Register(TokenReadyCallback onTokenReceived, NotificationCallback onNotification,
                             ErrorCallback onError) {
    // The checks come before any callback is stored, so a refused call leaves those of an earlier
    // registration in place. The refusal goes to the onError of the new call.
    if (!onTokenReceived || !onNotification || !onError) throw ArgumentError("All three push callbacks are required.");
    if (m_status == Status::Pending) return onError(ErrorType::InvalidState, "Wrong state! Registration is pending!");
    if (!IsAvailable()) return onError(ErrorType::SystemError, "This device has no messaging adapter.");
    m_tokenReceived = std::move(onTokenReceived);
    m_notificationReceived = std::move(onNotification);
    m_registrationError = std::move(onError);
    // A repeated registration replaces the callbacks and is answered from the cache, without
    // starting the adapter again.
    if (m_status == Status::Registered) return m_tokenReceived(m_cachedDeviceToken, m_cachedEnabledState);
    // While Pending, further calls are refused. The status leaves this state when Tick runs the
    // adapter's answer.
    m_status = Status::Pending;
    StartAdapter();
}

void Notifications::StartAdapter() {
    // After a failed registration the next attempt reuses the queue and the subscriptions, so
    // pause and quit are not handled twice.
    if (!m_queue) m_queue = std::make_shared<NotificationsQueue>();
    if (m_subscriptions.empty())
        m_subscriptions = {m_hardwareEvents->OnAppPause()->Subscribe({this, &Notifications::OnApplicationPause}),
                           m_hardwareEvents->OnAppQuit()->Subscribe({this, &Notifications::OnApplicationQuit})};
    m_adapter->Initialize(m_queue);
}

void Notifications::Tick() {
    if (!m_queue) return;
    for (auto& call : m_queue->Take()) Guarded("a push callback", [&] { call(*this); });
}

// The callback is kept after use, so a token that the adapter reports later is cached and passed
// on as well.
void Notifications::TokenReceived(const std::string& deviceToken, bool enabled) {
    m_status = Status::Registered;
    m_cachedDeviceToken = deviceToken;
    m_cachedEnabledState = enabled;
    if (m_tokenReceived) m_tokenReceived(deviceToken, enabled);
}

void Notifications::RegistrationFailed(const std::string& message) {
    // The error callback is moved out and the state reset before it is called. The handler can
    // therefore call Register again at once, and its new callbacks are not wiped.
    auto onError = std::exchange(m_registrationError, {});
    m_tokenReceived = {};
    m_notificationReceived = {};
    m_status = Status::Unregistered;
    if (onError) onError(ErrorType::SystemError, message);
}

void Notifications::NotificationReceived(const std::string& payload) {
    // After a failed registration there is no callback, and the payload is dropped.
    if (m_notificationReceived) m_notificationReceived(payload);
}

void Notifications::OnApplicationPause(bool paused) {
    // Only a return to the foreground counts, since a tap on a message can be what brought the
    // game back.
    if (!paused && m_queue) m_adapter->ProcessActivityExtras();
}

void Notifications::OnApplicationQuit() {
    LogInfo("Disposing CorvaneNotifications service");
    // Clearing the queue in the same step makes a second quit event do nothing, and an adapter
    // that was not started is not disposed.
    if (std::exchange(m_queue, nullptr)) m_adapter->Dispose();
}

static void InstallNotifications(Container& c) { c.Single<Notifications>(); }

INSTALLER("App", InstallNotifications);

}  // namespace game::push
