/*
 * Ties the reminder settings to their stored fields, loads them from one config asset through the
 * container, and looks up single reminders by id.
 */
#include "platform/notifications/NotificationsConfig.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"

namespace game::notifications {

void LocalNotificationData::Describe(Fields& f) { STORED(Id, Enabled, InternalId, Title, Message); }

void NotificationsConfigData::Describe(Fields& f) {
    STORED(Id, NotificationsEnabled, PermissionAskingFirstLevel, PermissionAskingLevelCooldown, MaxAskingTimes);
    STORED(ForceRepromptTimestampUTC, UseNewLayout, ShowLivesContent, Notifications);
}

const LocalNotificationData* NotificationsConfig::GetNotificationData(const std::string& id) const {
    // The first entry with this id wins. The pointer leads into the config's own vector, so it
    // must not be kept across a change of that list.
    auto found = std::ranges::find(m_data.Notifications, id, &LocalNotificationData::Id);
    return found == m_data.Notifications.end() ? nullptr : &*found;
}

static void InstallNotificationsConfig(Container& c) {
    c.TransientFrom<NotificationsConfig>(
        [](Container&) { return Assets::Get<NotificationsConfig>("config/NotificationsConfig"); });
}

CONFIG_ASSET(NotificationsConfig);
INSTALLER("App", InstallNotificationsConfig);

}  // namespace game::notifications
