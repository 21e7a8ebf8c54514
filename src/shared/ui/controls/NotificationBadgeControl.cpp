#include "shared/ui/controls/NotificationBadgeControl.h"

#include "engine/core/Game.h"

namespace game::ui {

void NotificationBadgeControl::Describe(Fields& f) { f("m_notificationIcon", m_notificationIcon); }

void NotificationBadgeControl::SetNotificationIconVisibility(bool shouldShow) {
    m_notificationIcon->SetActive(shouldShow);
}

void NotificationBadgeControl::OnModelUpdate(const Ref<NotificationBadgeModel>& model) {
    SetNotificationIconVisibility(model && model->Count > 0);
}

COMPONENT(NotificationBadgeControl);

}  // namespace game::ui
