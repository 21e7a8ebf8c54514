// The contract between the game's reminders and the device that shows them, and the platform of a headless game.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Delegate.h"

namespace game::notifications {

struct GameNotificationChannel {
    enum class NotificationStyle { None = 0, NoSound = 2, Default = 3, Popup = 4 };
    enum class PrivacyMode { Secret = -1, Private, Public };

    std::string Id, Name, Description;
    bool ShowsBadge = true, ShowLights = false, Vibrates = true, HighPriority = false;
    NotificationStyle Style = NotificationStyle::Popup;
    PrivacyMode Privacy = PrivacyMode::Public;
    std::vector<int> VibrationPattern{};
};

struct GameNotification {  // It is a plain value, because a platform may hand it to another thread.
    std::optional<int> InternalId;
    std::string Title, Body;
    std::string Group;  // The id of its channel.
    std::optional<int> BadgeNumber = 0;
    std::optional<double> DeliveryTime;  // Seconds since 1970, UTC.
    std::string SmallIcon, LargeIcon, CustomData;
    bool Scheduled = false;
};

class IGameNotificationsPlatform {
public:
    virtual ~IGameNotificationsPlatform() = default;

    // The first channel becomes the default.
    void RegisterChannel(GameNotificationChannel channel) { m_channels.push_back(std::move(channel)); }

    GameNotification CreateNotification(std::string customData) const;
    // A notification without an id receives one. One with the id of a scheduled notification replaces it.
    void ScheduleNotification(GameNotification& notification);

    virtual void CancelNotification(int id) = 0;
    virtual void DismissNotification(int id) = 0;
    virtual void CancelAllScheduledNotifications() = 0;
    virtual void DismissAllDisplayedNotifications() = 0;

    virtual void OnForeground() {}

    virtual void OnBackground() {}

    virtual void OnQuit() {}  // What is scheduled now must outlive the process.

    virtual bool CanShow() { return true; }  // Whether this device has a place for notifications at all.

    virtual bool Authorized() = 0;
    virtual void AskForAuthorization(Action<bool> callback) = 0;

    Actions<const GameNotification&> NotificationReceived;  // Fires for a delivery while the game runs.

protected:
    virtual void Send(const GameNotification& notification, const GameNotificationChannel& channel) = 0;

private:
    std::vector<GameNotificationChannel> m_channels;
    int m_nextId = INT32_MAX;  // These ids count down, away from the configured ones.
};

// Only keeps a list. The list belongs to the device, so it outlives a restart of the game inside one process.
class ListNotificationsPlatform : public IGameNotificationsPlatform {
public:
    static inline std::vector<GameNotification> s_scheduled;
    static inline bool s_authorized = true;

    void CancelNotification(int id) override;

    void DismissNotification(int) override {}

    void CancelAllScheduledNotifications() override { s_scheduled.clear(); }

    void DismissAllDisplayedNotifications() override {}

    bool Authorized() override { return s_authorized; }

    void AskForAuthorization(Action<bool> callback) override { callback(s_authorized); }

protected:
    void Send(const GameNotification& notification, const GameNotificationChannel&) override;
};

}  // namespace game::notifications
