/*
 * Shows one of two layouts on the permission popup, as the config says, and wires the new layout's
 * buttons to the same answers that the base class receives.
 */
#include "platform/notifications/NotificationsPermissionPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "platform/notifications/NotificationsConfig.h"
#include "shared/contracts/signals/TutorialSignals.h"

namespace game::notifications {

void NotificationsPermissionPopup::Describe(Fields& f) {
    ConfirmationPopup::Describe(f);
    STORED(m_oldLayout, m_newLayout, m_livesContent, m_newYesButton, m_newNoButton);
}

void NotificationsPermissionPopup::OnAwake() {
    ConfirmationPopup::OnAwake();
    Signals::Send(contracts::TutorialStepEvent{"Other", "NotificationPermission", 0});
}

void NotificationsPermissionPopup::Setup(Action<> yesCallback, Action<> noCallback) {
    auto& config = m_notificationsConfig->Data();
    ConfirmationPopup::Setup(yesCallback, noCallback);
    m_oldLayout->SetActive(!config.UseNewLayout);
    m_newLayout->SetActive(config.UseNewLayout);
    // Only this content is optional; the two layouts must be assigned.
    if (m_livesContent) m_livesContent->SetActive(config.ShowLivesContent);
    // The base class does not know these two buttons, so they need the callbacks here.
    m_newYesButton->OnClick().Add(yesCallback);
    m_newNoButton->OnClick().Add(noCallback);
}

COMPONENT(NotificationsPermissionPopup);

}  // namespace game::notifications
