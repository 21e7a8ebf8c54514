// Collects the reminders that features request by signal, and hands them to the device when the game leaves the front.
// Coming back removes them all from the device, so a feature requests its reminders again after each return.
#pragma once
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "platform/notifications/NotificationsPlatform.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::contracts {
struct NotificationCancelEvent;
struct NotificationRequestEvent;
}  // namespace game::contracts

namespace game::notifications {

class NotificationsConfig;

class GameNotificationsManager : public Object,
                                 public runtime::IInitializableWithInit,
                                 public contracts::IGameNotificationsManager {
public:
    static constexpr double MinimumNotificationTime = 15;  // A reminder that is due in fewer seconds is dropped.

    void Init() override;

    bool IsInit() const override { return static_cast<bool>(m_platform); }

    void BeforeReset() override {}

    void Reset() override;

    bool NotificationsAllowed() override { return m_allowed; }

    bool NeedsPermissionAsking() override;
    void CommitPermissionAskedTimestamp() override;
    // Calls back with true when the popup has closed, or at once with false if none is shown.
    void ShowNotificationsPermissionPopup(Action<bool> onComplete) override;
    void SetNotificationsPermission(bool enabled, Action<> callback) override;

private:
    void OnNotificationRequested(contracts::NotificationRequestEvent& request);
    void OnNotificationCancelled(contracts::NotificationCancelEvent& request);
    std::optional<GameNotification> CreateNotification(const contracts::NotificationRequestEvent& request);
    void OnAppFocus(bool hasFocus);
    void OnAppQuit();
    void OnAppConfigLoaded();
    void ScheduleAllPendingNotifications();

    void UpdateNotificationAllowedStatus();
    int GetNextPermissionAskingLevel();
    void AnswerPermission(bool wanted, bool fromPopup, Action<> onStored);
    void SetNotificationsPermissionInternal(bool allowed, bool fromPopup);

    Inject<contracts::IUserPrefs> m_prefs;
    Inject<NotificationsConfig> m_config;
    Inject<contracts::ICoreProgress> m_progress;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IAnalyticsManager> m_analytics;
    Ref<IGameNotificationsPlatform> m_platform;
    OrderedMap<int, GameNotification> m_pending;  // The key is the device's id, so the latest request wins.
    signals::CompositeDisposable m_subscriptions;
    bool m_allowed = false;
};

}  // namespace game::notifications
