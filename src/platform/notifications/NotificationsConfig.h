// The reminders that the game knows, and the rules for asking the player's permission.
#pragma once
#include "framework/runtime/Config.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::notifications {

struct LocalNotificationData {
    std::string Id;  // Requests name it, as in "Lives_Full".
    bool Enabled = false;
    int InternalId = 0;  // The device's id, unless a request brings its own.
    ui::LocalizationKey Title, Message;

    void Describe(Fields& f);
};

struct NotificationsConfigData : runtime::IConfigurable {
    std::string Id;
    bool NotificationsEnabled = false;
    int PermissionAskingFirstLevel = 0, PermissionAskingLevelCooldown = 0, MaxAskingTimes = 0;
    int64_t ForceRepromptTimestampUTC = 0;  // A new value asks those who allow reminders once more.
    bool UseNewLayout = false, ShowLivesContent = false;
    std::vector<LocalNotificationData> Notifications;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { Id = newID; }
};

class NotificationsConfig : public runtime::ConfigContainerBase<NotificationsConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    const LocalNotificationData* GetNotificationData(const std::string& id) const;  // Returns null for an unknown id.
};

}  // namespace game::notifications
