// Asks in the game's own words whether it may send reminders, before the device is asked.
#pragma once
#include "shared/ui/popups/ConfirmationPopup.h"

namespace game::notifications {

class NotificationsConfig;

class NotificationsPermissionPopup : public ui::ConfirmationPopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(Action<> yesCallback, Action<> noCallback) override;

    void BackButtonPress() override { OnClose(/*accepted=*/false); }

private:
    Ref<Entity> m_oldLayout, m_newLayout, m_livesContent;
    Ref<Button> m_newYesButton, m_newNoButton;
    Inject<NotificationsConfig> m_notificationsConfig;
};

}  // namespace game::notifications
