/*
 * Does the part of scheduling that platforms share, which is to check the channel and give out an
 * id, before Send hands the notification to the platform.
 */
#include "platform/notifications/NotificationsPlatform.h"

#include "engine/core/Game.h"

namespace game::notifications {

GameNotification IGameNotificationsPlatform::CreateNotification(std::string customData) const {
    GameNotification notification;
    notification.CustomData = std::move(customData);
    if (!m_channels.empty()) notification.Group = m_channels.front().Id;
    return notification;
}

void IGameNotificationsPlatform::ScheduleNotification(GameNotification& notification) {
    auto channel = std::ranges::find(m_channels, notification.Group, &GameNotificationChannel::Id);
    if (channel == m_channels.end()) throw ArgumentError("The notification's channel is not registered.");
    // The first free id is INT32_MAX, the next one less. It is written to the caller's object,
    // which can use it to cancel.
    if (!notification.InternalId) notification.InternalId = m_nextId--;
    notification.Scheduled = true;
    Send(notification, *channel);
}

void ListNotificationsPlatform::CancelNotification(int id) {
    std::erase_if(s_scheduled, [id](auto& notification) { return notification.InternalId == id; });
}

void ListNotificationsPlatform::Send(const GameNotification& notification, const GameNotificationChannel&) {
    // Removing the old entry first keeps one entry per id.
    CancelNotification(*notification.InternalId);
    s_scheduled.push_back(notification);
}

}  // namespace game::notifications
